// How the Windows look draws the parts of controls.
#include "graphics/looks/bevelled_parts.h"
#include "graphics/looks/windows_look.h"

namespace oldpack {
namespace {

using enum LookColor;

// A sunken border is the raised one with its two colours exchanged. The pressed state keeps the
// direction of the light and only raises the contrast, to pure white and black. Any part other
// than `kRaisedBorder` comes out sunken.
void DrawBorder(const PartPainter& draw, LookPart part, LookState state, const VRect& rect) {
    const LookColor lit = state == LookState::kPressed ? kWhite : kHighlight;
    const LookColor dark = state == LookState::kPressed ? kBlack : kShadow;
    const bool raised = part == LookPart::kRaisedBorder;
    draw.TopLeftEdge(raised ? lit : dark, rect);
    // Starts one pixel further right and down, which keeps it out of the row and column where the
    // top left edge runs.
    draw.BottomRightEdge(raised ? dark : lit, Trimmed(rect, 1, 1, 0, 0));
}

void DrawIndicator(const PartPainter& draw, LookState state, const VRect& rect) {
    draw.Fill(kFace, rect);
    DrawBorder(draw, LookPart::kSunkenBorder, state, rect);
    DrawIndicatorText(draw, state, rect);
}

/// Answers the room that is left for the label.
VRect DrawButtonFrame(const PartPainter& draw, LookPart part, Relief relief, const VRect& rect) {
    // Without relief no edge is drawn, and the label gets the whole rectangle.
    if (relief == Relief::kNone) return rect;
    const bool raised = relief == Relief::kRaised;
    // Everything but a push button has a single edge on each side. The label loses one pixel at
    // the right and bottom, so 24 by 22 leaves 23 by 21.
    if (part != LookPart::kPushButton) {
        draw.TopLeftEdge(raised ? kHighlight : kShadow, rect);
        draw.BottomRightEdge(raised ? kShadow : kHighlight, rect);
        return Trimmed(rect, 0, 0, 1, 1);
    }
    draw.TopLeftEdge(raised ? kHighlight : kBlack, rect);
    draw.BottomRightEdge(raised ? kBlack : kHighlight, rect);
    // A push button has a second edge inside the first at the right and bottom. That is why two
    // pixels are trimmed there and one at the left and top: 75 by 23 leaves 72 by 20 for the
    // label.
    draw.BottomRightEdge(raised ? kShadow : kHighlight, rect.InsetBy(1, 1));
    return Trimmed(rect, 1, 1, 2, 2);
}

void DrawButton(const PartPainter& draw, LookPart part, LookState state, const VRect& rect) {
    DrawButtonFace(draw, state, rect);
    // The frame is drawn while the arguments are evaluated, so it is finished before the label
    // goes on top.
    DrawButtonLabel(draw, state, DrawButtonFrame(draw, part, ButtonRelief(part, state), rect));
}

/// A raised bar, three pixels thick, along the longer side.
void DrawGripper(const PartPainter& draw, const VRect& rect) {
    const bool upright = rect.width < rect.height;
    // Lets the lines below be written once, as distances along and across the bar. A square
    // rectangle counts as lying flat.
    const auto step = [upright](int32_t along, int32_t across) {
        return upright ? VPoint{across, along} : VPoint{along, across};
    };
    const VPoint corner = rect.Position() + VPoint{1, 1};
    // The bar starts one pixel in and ends one pixel short of the far side. In a width of 40 the
    // length is 37, which puts the near edge at 1 and the far edge at 38.
    const int32_t length = (upright ? rect.height : rect.width) - 3;
    draw.Line(kWhite, corner, step(0, 1));
    draw.Line(kWhite, corner, step(length - 1, 0));
    draw.Line(kShadow, corner + step(length, 0), step(0, 2));
    draw.Line(kShadow, corner + step(0, 2), step(length - 1, 0));
}

void DrawArrowButton(const PartPainter& draw, VIcon& arrow, LookState state, const VRect& rect) {
    const bool pressed = state == LookState::kPressed;
    DrawArrowFace(draw, state, rect);
    // The uneven trim puts the centre of a raised button up and left of that of a pressed one, so
    // the arrow seems to move when pressed. In 16 pixels the centre goes from 1 + 6 = 7 to 8. In
    // 17 it is 8 both times, because the halves are rounded down.
    const VRect area = pressed ? rect : Trimmed(rect, 1, 1, 2, 2);
    const VExtent size = arrow.Bounds().Size();
    // The icon is passed by reference and moved in place, so its position has to be set before
    // each drawing.
    arrow.SetPosition(area.left + (area.width >> 1) - (size.width >> 1),
                      area.top + (area.height >> 1) - (size.height >> 1));
    DrawArrowIcon(draw, arrow, state);
}

/// Through the look, so that a derived look's field and button show.
void DrawPopupBox(const PartPainter& draw, VLookHandler& look, LookState state, const VRect& rect) {
    // The field covers the whole box and writes the text. The button comes second, on top of its
    // right end, and gets no text.
    look.DrawPart(draw.Painter(), LookPart::kEditField, state, rect, draw.Text(), {});
    // Leaves a square at the right end, two pixels inside the box. For 100 by 20 the left trim is
    // 82, which gives a button of 16 by 16.
    const VRect button = Trimmed(rect, rect.width - rect.height + 2, 2, 2, 2);
    look.DrawPart(draw.Painter(), LookPart::kDropDownButton, state, button, nullptr, {});
}

void DrawTreeExpander(const PartPainter& draw, bool expanded, const VRect& rect) {
    // The fill comes first, since it would cover the outline.
    draw.Fill(kWhite, ExpanderBox(rect));
    DrawExpanderOutline(draw, kShadow, expanded, rect);
}

}  // namespace

bool VWinLookHandler::DrawPart(VPainter& painter, LookPart part, LookState state, const VRect& rect,
                               const VString* text, const LookExtra& extra) {
    const PartPainter draw(painter, *this, text);
    draw.UsePlainInk();
    switch (part) {
        case LookPart::kIndicator: DrawIndicator(draw, state, rect); break;
        case LookPart::kPopupText:
        case LookPart::kComboText: DrawBevelledPart(draw, LookPart::kListItem, state, rect, extra); break;
        case LookPart::kMenuTitle:
        case LookPart::kMenuItem:
        case LookPart::kMenuButton: DrawMenuEntry(draw, part, state, rect, kMenuSelectedText); break;
        case LookPart::kPushButton:
        case LookPart::kToolButton:
        case LookPart::kGridHeader: DrawButton(draw, part, state, rect); break;
        case LookPart::kButtonLabel: DrawButtonLabel(draw, state, rect); break;
        case LookPart::kRadioButton: DrawMark(draw, icons_.Mark(L"WinRadio", state), state, rect); break;
        case LookPart::kCheckBox: DrawMark(draw, icons_.Mark(L"WinCheck", state), state, rect); break;
        case LookPart::kGripper: DrawGripper(draw, rect); break;
        case LookPart::kRaisedBorder:
        case LookPart::kSunkenBorder: DrawBorder(draw, part, state, rect); break;
        case LookPart::kArrowLeft:
        case LookPart::kArrowRight:
        case LookPart::kArrowUp:
        case LookPart::kArrowDown:
        case LookPart::kDropDownButton: DrawArrowButton(draw, icons_.Arrow(part), state, rect); break;
        // `GetColor` answers this index with the system's highlight colour, so progress bars
        // follow the user's selection colour.
        case LookPart::kProgressFill: draw.Fill(kMenuSelection, rect); break;
        case LookPart::kPopupBox:
        case LookPart::kComboBox: DrawPopupBox(draw, *this, state, rect); break;
        case LookPart::kTreeExpander: DrawTreeExpander(draw, extra.expanded, rect); break;
        default: DrawBevelledPart(draw, part, state, rect, extra);
    }
    // True even for parts that went to the default case, so `VPainter::DrawPart` doesn't add its
    // plain box for this look.
    return true;
}

}  // namespace oldpack
