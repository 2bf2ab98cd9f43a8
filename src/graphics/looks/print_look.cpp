/*
 * Draws marks, scroll bars, arrows and header items with flat boxes and patterns, and hands other
 * parts to the Mac look. DrawPart puts the painter in plain ink before it chooses, so the parts
 * handed on start from that too. Strokes made here get their colours through GetColor below,
 * because the PartPainter is built on this look.
 */
#include "graphics/looks/print_look.h"

#include "graphics/looks/bevelled_parts.h"

namespace oldpack {
namespace {

using enum LookColor;

constexpr int32_t kArrowDepth = 4;
// Odd, so that the tip is a single pixel on the middle line.
constexpr int32_t kArrowBase = 2 * kArrowDepth - 1;

/// Outlined in the painter's pen colour.
void DrawFlatBox(const PartPainter& draw, const VRect& rect) {
    draw.Fill(kLight, rect);
    draw.Painter().FrameRect(rect);
}

void DrawArrowButton(const PartPainter& draw, LookPart part, const VRect& rect) {
    draw.SetPen(kShadow);
    DrawFlatBox(draw, rect);
    // A drop-down button counts as upright with its tip last, so it gets the down arrow.
    const TurnedPart button(draw, rect, part != LookPart::kArrowLeft && part != LookPart::kArrowRight);
    const bool tip_first = part == LookPart::kArrowLeft || part == LookPart::kArrowUp;
    const int32_t start = (button.Length() - kArrowDepth) / 2;
    // For a thickness of 16 this is 4 + 3 = 7, and the widest row covers 4 to 10.
    const int32_t middle = (button.Thickness() - kArrowBase) / 2 + kArrowBase / 2;
    for (int32_t step = 0; step < kArrowDepth; ++step) {
        const int32_t reach = tip_first ? step : kArrowDepth - 1 - step;
        button.Line(kShadow, {start + step, middle - reach}, {start + step, middle + reach});
    }
}

}  // namespace

bool VPrintLookHandler::DrawPart(VPainter& painter, LookPart part, LookState state, const VRect& rect,
                                 const VString* text, const LookExtra& extra) {
    const PartPainter draw(painter, *this, text);
    draw.UsePlainInk();
    switch (part) {
        case LookPart::kRadioButton:
        case LookPart::kCheckBox: DrawCrossedBox(draw, state, rect, kCheckBoxSize - 1); break;
        case LookPart::kScrollTrackH:
        case LookPart::kScrollTrackV: draw.FillChecker(TrackColor(state), rect, Pattern::kLightGray); break;
        case LookPart::kScrollThumbH:
        case LookPart::kScrollThumbV: DrawFlatBox(draw, rect); break;
        case LookPart::kArrowLeft:
        case LookPart::kArrowRight:
        case LookPart::kArrowUp:
        case LookPart::kArrowDown:
        case LookPart::kDropDownButton: DrawArrowButton(draw, part, rect); break;
        case LookPart::kHeaderItem:
        case LookPart::kHeaderItemLeft:
        case LookPart::kHeaderItemRight:
            // The box grows by one pixel up and left while its right and bottom ends stay, so that
            // between adjoining items the two outlines share a column instead of doubling the
            // line.
            DrawFlatBox(draw, Trimmed(rect, -1, -1, 0, 0));
            draw.SortArrow(extra, rect, kSortArrowRows);
            break;
        default: return VMacLookHandler::DrawPart(painter, part, state, rect, text, extra);
    }
    return true;
}

ColorRef VPrintLookHandler::GetColor(LookColor index) const {
    if (index == kSelection || index == kToolTip || index == LookColor{62}) return 0xAAAAAA;
    if (index == LookColor{60}) return 0xCCCCCC;
    const ColorRef color = VMacLookHandler::GetColor(index);
    return color == kUndefinedColor ? kBlackRGB : color;
}

}  // namespace oldpack
