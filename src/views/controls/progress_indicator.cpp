/*
 * Turns the progress of an operation into the width of a bar and draws it beside a title. Advance
 * adds up the amounts and calls ShowBar only once a threshold is passed; ShowBar stores the width
 * that Draw uses.
 */
#include "views/controls/progress_indicator.h"

#include "files/resources/resource_file.h"
#include "graphics/painter/painter.h"

namespace oldpack {
namespace {

constexpr int32_t kWellWidth = VProgressIndicator::kFullBarWidth + 2;
constexpr int32_t kTitleLeft = kWellWidth + 4;
constexpr int32_t kRightMargin = 5;
constexpr int32_t kBaselineFromBottom = 6;

void UseTitleStyle(VPainter& painter) {
    painter.SetTextColor(LookColor::kWindowText);
    painter.SetLookFont(LookFont::kMenu);
}

}  // namespace

VProgressIndicator::VProgressIndicator(VView* parent, VPainter& painter, VResourceFile_base* file,
                                       int16_t list, int16_t item, int32_t maximum)
    : VControl(parent), title_(file ? file->GetString(list, item) : std::wstring()), maximum_(maximum) {
    UseTitleStyle(painter);
    const auto title_width = static_cast<int32_t>(painter.GetStringWidth(title_));
    SetSize(kTitleLeft + title_width + kRightMargin, GetHeight(), RedrawMode::kInvalidate);
}

void VProgressIndicator::Advance(int32_t delta) {
    // Added in 64 bits and then limited, so that a large amount cannot overflow.
    current_ = Saturated(int64_t{current_} + delta);
    if (maximum_ <= 0 || current_ <= next_threshold_) return;
    current_ = std::min(current_, maximum_);
    const auto width = static_cast<int32_t>(int64_t{kFullBarWidth} * current_ / maximum_);
    // With a maximum of 1000, a count of 10 gives width 1 and threshold 1000 * 2 / 158 = 12. A
    // count of 12 draws nothing; 13 gives width 2.
    next_threshold_ = Saturated(int64_t{maximum_} * (width + 1) / kFullBarWidth);
    ShowBar(width);
}

void VProgressIndicator::ShowBar(int32_t width) {
    bar_width_ = width;
    // Redraws at once, without waiting for the host to process updates. A hidden bar just keeps
    // its width.
    if (IsVisible()) Invalidate(RedrawMode::kNow);
}

void VProgressIndicator::Draw(VPainter& painter) {
    DrawPart(painter, LookPart::kBackground);
    if (IsFlat()) return DrawPart(painter, LookPart::kSunkenBorder);

    const VRect well(1, 1, kWellWidth, GetHeight() - 4);
    painter.DrawPart(LookPart::kSunkenBorder, LookState::kNormal, well);
    painter.DrawPart(LookPart::kProgressFill, LookState::kNormal, {1, 2, bar_width_, well.height - 2});
    UseTitleStyle(painter);
    painter.MoveTo(kTitleLeft, GetHeight() - kBaselineFromBottom);
    painter.DrawString(title_);
}

}  // namespace oldpack
