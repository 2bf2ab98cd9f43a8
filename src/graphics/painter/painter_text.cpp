// The painter's text position, and the text drawn there.
#include <cmath>

#include "graphics/gdi/font_buffer.h"
#include "graphics/painter/painter.h"
#include "graphics/painter/text_layout.h"

namespace oldpack {

void VPainter::MoveTo(double x, double y, bool clear_carry) {
    // Positions are stored multiplied by the transform's factors; GetTextPosition divides by them
    // again and leaves the carry out.
    const ScaleFactors factors = transform_.Factors();
    cursor_ = {x * factors.x, y * factors.y, clear_carry ? 0 : cursor_.carry};
}

void VPainter::Move(double dx, double dy) {
    if (transform_.IsZoomedOrScaled()) {
        const ScaleFactors factors = transform_.Factors();
        // Scaled steps are cut to whole pixels and leave the carry alone: 3 units at a factor of
        // 1.5 move the cursor by 4.
        cursor_.x += std::trunc(dx * factors.x);
        cursor_.y += std::trunc(dy * factors.y);
        return;
    }
    // The carry holds what rounding left over, so that many small steps add up to the true
    // distance. From x 10 and carry 0, a step of 2.6 gives 12.6, stored as x 13 and carry -0.4;
    // the next 2.6 gives 15.2, stored as 15 and 0.2.
    const auto exact = static_cast<float>(cursor_.x + dx + cursor_.carry);
    cursor_.x = std::trunc(exact + 0.5);
    cursor_.carry = exact - static_cast<float>(cursor_.x);
    cursor_.y += dy;
}

void VPainter::AdvanceText(float width) {
    if (transform_.IsZoomedOrScaled()) {
        cursor_.x += std::trunc(width * static_cast<float>(transform_.Factors().x));
    } else {
        Move(width, 0);
    }
}

TextPosition VPainter::GetTextPosition() const {
    const ScaleFactors factors = transform_.Factors();
    return {cursor_.x / factors.x, cursor_.y / factors.y};
}

void VPainter::PushTextPosition() {
    saved_cursors_.push_back({std::trunc(cursor_.x), std::trunc(cursor_.y), cursor_.carry});
}

void VPainter::PopTextPosition() {
    // A pop without a matching push puts the cursor back to its default instead of failing.
    cursor_ = saved_cursors_.empty() ? TextCursor() : saved_cursors_.back();
    if (!saved_cursors_.empty()) saved_cursors_.pop_back();
}

void VPainter::SelectTextState(double scale) {
    SelectFont(scale);
    SelectDrawMode(DrawMode::kText);
}

void VPainter::DrawString(const VStringView& text, double scale) {
    SelectTextState(scale);
    DrawAtPosition(text, kAnyWidth);
}

void VPainter::DrawStringWithin(const VStringView& text, int32_t width) {
    SelectTextState();
    DrawAtPosition(text, TruncateToPixel(width * transform_.Scale().x));
}

void VPainter::DrawAtPosition(const VStringView& text, int32_t device_width) {
    // The tabs are replaced first, and the second call draws the result.
    if (text.View().find(L'\t') != std::wstring_view::npos)
        return DrawAtPosition(WithSpacesForTabs(text), device_width);
    const VPoint origin = transform_.Origin();
    // GDI's current position includes the origin and the cursor does not, so the origin is added
    // here and taken off again once the text has moved the position to its end.
    POINT position = {TruncateToPixel(origin.x + cursor_.x), TruncateToPixel(origin.y + cursor_.y)};
    ::MoveToEx(dc_, position.x, position.y, nullptr);
    DrawTextOnward(dc_, text, device_width);
    ::GetCurrentPositionEx(dc_, &position);
    cursor_.x = SubtractPixels(position.x, origin.x);
    cursor_.y = SubtractPixels(position.y, origin.y);
}

float VPainter::ToPainterWidth(int32_t device_width) const {
    return static_cast<float>(device_width / transform_.Scale().x);
}

float VPainter::GetStringWidth(const VStringView& text, double scale) {
    if (text.IsEmpty()) return 0;
    SelectFont(scale);
    return ToPainterWidth(MeasureText(dc_, text));
}

float VPainter::GetCharWidth(wchar_t character) {
    return ToPainterWidth(SelectFont().GetCharWidth(character, dc_));
}

}  // namespace oldpack
