// How the Windows look draws the parts of controls.
#include "graphics/looks/part_painter.h"
#include "graphics/looks/windows_look.h"

namespace oldpack {
namespace {

using enum LookColor;

constexpr int32_t kMarkIndent = 4;
constexpr int32_t kSortArrowRows = 4;

/// A shadow line with a lit one beside it, from `from` by `step`.
void DrawGroove(const PartPainter& draw, VPoint from, VPoint step, VPoint beside) {
    draw.Line(kShadow, from, step);
    draw.Line(kHighlight, from + beside, step);
}

void DrawSeparator(const PartPainter& draw, const VRect& rect) {
    if (rect.width == 0) return DrawGroove(draw, rect.Position(), {0, rect.height}, {1, 0});
    DrawGroove(draw, rect.Position(), {rect.width, 0}, {0, 1});
}

void DrawToolSeparator(const PartPainter& draw, const VRect& rect) {
    if (rect.width < rect.height)
        return DrawGroove(draw, {rect.left + rect.width / 2 - 1, rect.top}, {0, rect.height}, {1, 0});
    DrawGroove(draw, {rect.left, rect.top + rect.height / 2 - 1}, {rect.width, 0}, {0, 1});
}

void DrawBorder(const PartPainter& draw, LookPart part, LookState state, const VRect& rect) {
    const LookColor lit = state == LookState::kPressed ? kWhite : kHighlight;
    const LookColor dark = state == LookState::kPressed ? kBlack : kShadow;
    const bool raised = part == LookPart::kRaisedBorder;
    draw.TopLeftEdge(raised ? lit : dark, rect);
    draw.BottomRightEdge(raised ? dark : lit, Trimmed(rect, 1, 1, 0, 0));
}

void DrawEtchedFrame(const PartPainter& draw, const VRect& rect) {
    draw.Frame(kHighlight, Trimmed(rect, 1, 1, 0, 0));
    draw.Frame(kShadow, Trimmed(rect, 0, 0, 1, 1));
}

void DrawIndicator(const PartPainter& draw, LookState state, const VRect& rect) {
    draw.Fill(kFace, rect);
    DrawBorder(draw, LookPart::kSunkenBorder, state, rect);
    if (!draw.Text()) return;
    draw.Painter().SetLookFont(LookFont::kMenu);
    draw.Label(state == LookState::kNormal ? kWindowText : kGrayText, HorizontalAlign::kCenter, rect);
}

void DrawListItem(const PartPainter& draw, LookState state, const VRect& rect) {
    draw.Fill(FieldBackground(state), rect);
    draw.FieldText(state, rect);
}

void DrawEditField(const PartPainter& draw, LookState state, const VRect& rect) {
    draw.Fill(kWindow, rect);
    draw.TopLeftEdge(kShadow, rect);
    draw.BottomRightEdge(kHighlight, rect);
    draw.TopLeftEdge(kBlack, rect.InsetBy(1, 1));
    draw.BottomRightEdge(kLight, rect.InsetBy(1, 1));
    DrawListItem(draw, state, Trimmed(rect, 4, 4, 5, 5));
}

void DrawMenuEntry(const PartPainter& draw, LookFont font, LookState state, const VRect& rect) {
    const bool selected = state == LookState::kPressed;
    draw.Fill(selected ? kMenuSelection : kMenu, rect);
    if (!draw.Text()) return;
    draw.Painter().SetLookFont(font);
    if (state == LookState::kDisabled) {
        draw.Label(kHighlight, HorizontalAlign::kCenter, Trimmed(rect, 1, 1, -2, -2));
        draw.Label(kGrayText, HorizontalAlign::kCenter, rect);
    } else {
        draw.Label(selected ? kMenuSelectedText : kMenuText, HorizontalAlign::kCenter, rect);
    }
}

void DrawMenuSeparator(const PartPainter& draw, const VRect& rect) {
    draw.Fill(kMenu, rect);
    draw.Line(kGrayText, rect.Position(), {rect.width, rect.height});
}

void DrawButtonLabel(const PartPainter& draw, LookState state, const VRect& box) {
    switch (state) {
        case LookState::kPressed:
        case LookState::kOn: return draw.Label(kWindowText, HorizontalAlign::kCenter, box.MovedBy({1, 1}));
        case LookState::kDisabled: return draw.EmbossedLabel(HorizontalAlign::kCenter, box);
        case LookState::kMixed: return draw.Label(kGrayText, HorizontalAlign::kCenter, box);
        default: return draw.Label(kWindowText, HorizontalAlign::kCenter, box);
    }
}

enum class Relief { kNone, kRaised, kSunken };

Relief ButtonRelief(LookPart part, LookState state) {
    switch (state) {
        case LookState::kNormal:
        case LookState::kDisabled: return part == LookPart::kToolButton ? Relief::kNone : Relief::kRaised;
        case LookState::kMixed:
        case LookState::kHot:
        case LookState::kHotMixed:
        case LookState::kPressedMixed: return Relief::kRaised;
        case LookState::kOn:
        case LookState::kHotOn:
        case LookState::kPressed:
        case LookState::kPressedOn: return Relief::kSunken;
        default: return Relief::kNone;
    }
}

void DrawButtonFace(const PartPainter& draw, LookState state, const VRect& rect) {
    switch (state) {
        case LookState::kOn:
        case LookState::kPressedMixed: return draw.FillChecker(kFace, rect);
        case LookState::kMixed: return draw.FillChecker(kFace, rect.InsetBy(1, 1));
        case LookState::kNormal:
        case LookState::kHot:
        case LookState::kHotOn:
        case LookState::kHotMixed:
        case LookState::kPressed:
        case LookState::kPressedOn:
        case LookState::kDisabled: return draw.Fill(kFace, rect);
        default: return;
    }
}

/// Answers the room that is left for the label.
VRect DrawButtonFrame(const PartPainter& draw, LookPart part, Relief relief, const VRect& rect) {
    if (relief == Relief::kNone) return rect;
    const bool raised = relief == Relief::kRaised;
    if (part != LookPart::kPushButton) {
        draw.TopLeftEdge(raised ? kHighlight : kShadow, rect);
        draw.BottomRightEdge(raised ? kShadow : kHighlight, rect);
        return Trimmed(rect, 0, 0, 1, 1);
    }
    draw.TopLeftEdge(raised ? kHighlight : kBlack, rect);
    draw.BottomRightEdge(raised ? kBlack : kHighlight, rect);
    draw.BottomRightEdge(raised ? kShadow : kHighlight, rect.InsetBy(1, 1));
    return Trimmed(rect, 1, 1, 2, 2);
}

void DrawButton(const PartPainter& draw, LookPart part, LookState state, const VRect& rect) {
    DrawButtonFace(draw, state, rect);
    DrawButtonLabel(draw, state, DrawButtonFrame(draw, part, ButtonRelief(part, state), rect));
}

void DrawMark(const PartPainter& draw, VIcon& mark, LookState state, const VRect& rect) {
    mark.SetPosition(rect.left + kMarkIndent, rect.top + ((rect.height - mark.Bounds().height) >> 1));
    draw.Painter().DrawIcon(mark);
    draw.MarkTitle(state, rect);
}

/// A raised bar, three pixels thick, along the longer side.
void DrawGripper(const PartPainter& draw, const VRect& rect) {
    const bool upright = rect.width < rect.height;
    const auto step = [upright](int32_t along, int32_t across) {
        return upright ? VPoint{across, along} : VPoint{along, across};
    };
    const VPoint corner = rect.Position() + VPoint{1, 1};
    const int32_t length = (upright ? rect.height : rect.width) - 3;
    draw.Line(kWhite, corner, step(0, 1));
    draw.Line(kWhite, corner, step(length - 1, 0));
    draw.Line(kShadow, corner + step(length, 0), step(0, 2));
    draw.Line(kShadow, corner + step(0, 2), step(length - 1, 0));
}

void DrawRaisedBox(const PartPainter& draw, const VRect& rect) {
    draw.Fill(kFace, rect);
    draw.BottomRightEdge(kBlack, rect);
    draw.TopLeftEdge(kHighlight, rect.InsetBy(1, 1));
    draw.BottomRightEdge(kShadow, rect.InsetBy(1, 1));
}

void DrawArrowButton(const PartPainter& draw, VIcon& arrow, LookState state, const VRect& rect) {
    const bool pressed = state == LookState::kPressed;
    if (pressed) {
        draw.Fill(kFace, rect);
        draw.Frame(kShadow, rect);
    } else {
        DrawRaisedBox(draw, rect);
    }
    const VRect area = pressed ? rect : Trimmed(rect, 1, 1, 2, 2);
    const VExtent size = arrow.Bounds().Size();
    arrow.SetPosition(area.left + (area.width >> 1) - (size.width >> 1),
                      area.top + (area.height >> 1) - (size.height >> 1));
    if (pressed || state == LookState::kNormal) draw.Painter().DrawIcon(arrow);
    if (state == LookState::kDisabled) draw.Painter().DrawIconEmbossed(arrow);
}

/// Through the look, so that a derived look's field and button show.
void DrawPopupBox(const PartPainter& draw, VLookHandler& look, LookState state, const VRect& rect) {
    look.DrawPart(draw.Painter(), LookPart::kEditField, state, rect, draw.Text(), {});
    const VRect button = Trimmed(rect, rect.width - rect.height + 2, 2, 2, 2);
    look.DrawPart(draw.Painter(), LookPart::kDropDownButton, state, button, nullptr, {});
}

void DrawHeaderItem(const PartPainter& draw, LookState state, const VRect& rect, const LookExtra& extra) {
    draw.Fill(kFace, rect);
    if (state == LookState::kPressed) {
        draw.Frame(kShadow, rect);
    } else {
        draw.TopLeftEdge(kHighlight, Trimmed(rect, 0, 0, 1, 1));
        draw.BottomRightEdge(kDarkShadow, rect);
        draw.BottomRightEdge(kShadow, rect.InsetBy(1, 1));
    }
    draw.SortArrow(extra, rect, kSortArrowRows);
}

void DrawTreeExpander(const PartPainter& draw, bool expanded, const VRect& rect) {
    const VPoint center = rect.Position() + VPoint{rect.width / 2, rect.height / 2};
    const VRect box(center - VPoint{kExpanderSize / 2, kExpanderSize / 2}, {kExpanderSize, kExpanderSize});
    draw.Fill(kWhite, box);
    draw.Frame(kShadow, box);
    draw.Line(kBlack, center - VPoint{2, 0}, {4, 0});
    if (!expanded) draw.Line(kBlack, center - VPoint{0, 2}, {0, 4});
}

}  // namespace

bool VWinLookHandler::DrawPart(VPainter& painter, LookPart part, LookState state, const VRect& rect,
                               const VString* text, const LookExtra& extra) {
    const PartPainter draw(painter, *this, text);
    draw.UsePlainInk();
    switch (part) {
        case LookPart::kBackground: draw.Fill(kFace, rect); break;
        case LookPart::kSeparator: DrawSeparator(draw, rect); break;
        case LookPart::kIndicator: DrawIndicator(draw, state, rect); break;
        case LookPart::kListItem:
        case LookPart::kPopupText:
        case LookPart::kComboText: DrawListItem(draw, state, rect); break;
        case LookPart::kEditField: DrawEditField(draw, state, rect); break;
        case LookPart::kMenuTitle: DrawMenuEntry(draw, LookFont::kMenuTitle, state, rect); break;
        case LookPart::kMenuItem:
        case LookPart::kMenuButton: DrawMenuEntry(draw, LookFont::kMenu, state, rect); break;
        case LookPart::kMenuSeparator: DrawMenuSeparator(draw, rect); break;
        case LookPart::kPushButton:
        case LookPart::kToolButton:
        case LookPart::kGridHeader: DrawButton(draw, part, state, rect); break;
        case LookPart::kButtonLabel: DrawButtonLabel(draw, state, rect); break;
        case LookPart::kRadioButton: DrawMark(draw, icons_.Mark(L"WinRadio", state), state, rect); break;
        case LookPart::kCheckBox: DrawMark(draw, icons_.Mark(L"WinCheck", state), state, rect); break;
        case LookPart::kGripper: DrawGripper(draw, rect); break;
        case LookPart::kToolSeparator: DrawToolSeparator(draw, rect); break;
        case LookPart::kRaisedBorder:
        case LookPart::kSunkenBorder: DrawBorder(draw, part, state, rect); break;
        case LookPart::kEtchedFrame: DrawEtchedFrame(draw, rect); break;
        case LookPart::kScrollTrackH:
        case LookPart::kScrollTrackV:
            draw.FillChecker(state == LookState::kPressed ? kDarkShadow : kScrollBar, rect);
            break;
        case LookPart::kScrollThumbH:
        case LookPart::kScrollThumbV:
        case LookPart::kSplitBox1:
        case LookPart::kSplitBox0: DrawRaisedBox(draw, rect); break;
        case LookPart::kScrollCorner: break;
        case LookPart::kArrowLeft:
        case LookPart::kArrowRight:
        case LookPart::kArrowUp:
        case LookPart::kArrowDown:
        case LookPart::kDropDownButton: DrawArrowButton(draw, icons_.Arrow(part), state, rect); break;
        case LookPart::kProgressFill: draw.Fill(kMenuSelection, rect); break;
        case LookPart::kPopupBox:
        case LookPart::kComboBox: DrawPopupBox(draw, *this, state, rect); break;
        case LookPart::kHeaderItem:
        case LookPart::kHeaderItemLeft:
        case LookPart::kHeaderItemRight: DrawHeaderItem(draw, state, rect, extra); break;
        case LookPart::kTreeExpander: DrawTreeExpander(draw, extra.expanded, rect); break;
        default: DrawDefaultBox(painter, rect);
    }
    return true;
}

}  // namespace oldpack
