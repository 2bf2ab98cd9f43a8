#include "model/cells/cell_data.h"

#include <algorithm>

#include "graphics/painter/computing_painter.h"
#include "graphics/pictures/image_data.h"
#include "model/sheet_access.h"
#include "model/styles/display_format.h"
#include "model/styles/styled_text.h"

namespace {

constexpr int32_t kPadding = 3;
constexpr int32_t kPaddingOfTurnedLine = 5;
/// A column is fitted to no more than this many characters.
constexpr int32_t kLongestMeasuredLine = 255;
/// And a row to this many, which mostly make the tallest one.
constexpr int32_t kLongestMeasuredText = 65536;

int32_t PictureSize(Axis axis, const VValue* value) {
    const auto* picture = dynamic_cast<const VImageData*>(value);
    if (!picture) return 0;
    return axis == Axis::kHorizontal ? picture->GetWidth() : picture->GetHeight();
}

bool IsOneLine(std::wstring_view text) {
    return !text.empty() && std::ranges::none_of(text, [](wchar_t c) { return c == L'\r' || c == L'\n'; });
}

}  // namespace

std::unique_ptr<VValue> tsCellData::GetContentValue(tsTessera& sheet, tsCellPosition position) {
    if (!IsFormula()) return GetValueCopy(sheet, position);
    return std::make_unique<VText>(GetEditText(sheet, position).value_or(VText()));
}

int32_t tsCellData::GetOptimalSize(Axis axis, tsTessera& sheet, tsCellPosition position,
                                   const tsCellStyle& style, VPainter& painter) {
    const bool is_constant = IsValue();
    const ValueKind kind = GetValueKind(sheet, position);
    // A formula may have had the host replace this very cell.
    tsCellData* const content = is_constant ? this : sheet_access::GetContent(sheet, position);
    if (!content) return 0;
    if (kind == ValueKind::kPicture || kind == kHostPictureKind) {
        return PictureSize(axis, content->GetValueCopy(sheet, position).get());
    }

    const auto& fonts = sheet_access::GetStyles(sheet).fonts;
    const auto present_size = [&](Axis of) { return sheet_access::GetCellSize(sheet, position, of); };
    const Axis writing = style.placement.IsQuarterTurn() ? Axis::kVertical : Axis::kHorizontal;
    const bool wrap = style.wrap == tsFlag::kOn;
    if (axis == writing && wrap) return present_size(axis);

    // This runs for every cell that is entered, and writing a number out costs more than all the rest.
    const auto one_line = [&] { return GetLineHeightOf(style.font, fonts) + kPadding; };
    // In a column that is dragged shut, each letter would have a line of its own.
    if (axis != writing && wrap && present_size(writing) == 0) return one_line();
    if (axis != writing && kind == ValueKind::kReal && ShowsPlainNumbers(style.formats)) return one_line();

    VText text = content->GetDisplayText(sheet, position, style);
    const int32_t measured = axis == Axis::kHorizontal ? kLongestMeasuredLine : kLongestMeasuredText;
    if (text.GetLength() > measured) text.SetLength(measured);
    // Wrapping breaks a figure at its spaces only.
    const bool may_break =
        wrap && (!ShowsFigure(kind, style.formats) || text.View().find(L' ') != std::wstring_view::npos);
    if (axis != writing && !may_break && IsOneLine(text)) return one_line();
    SetPainterFromStyle(style.font, fonts, painter);
    VPainter& ruler = VComputingPainter::StandardRulerFor(painter);

    if (axis != writing) {
        const int32_t line_length =
            ToRulerPixels(present_size(writing) - (writing == Axis::kHorizontal ? 1 : 0));
        const VExtent size = ruler.GetTextSize(text, wrap ? std::optional(line_length) : std::nullopt);
        return ToScreenPixels(size.height + kPadding);
    }
    if (text.IsEmpty()) return 0;
    return ToScreenPixels(ruler.GetTextSize(text).width +
                          (axis == Axis::kHorizontal ? kPadding : kPaddingOfTurnedLine));
}
