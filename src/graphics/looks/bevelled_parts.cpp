/*
 * Draws the bevelled parts of controls out of fills, lines, edges and frames in named look
 * colours. DrawBevelledPart chooses the drawing by part, while the other public functions are
 * pieces for buttons, menus, marks, arrows and expanders. Later strokes cover earlier ones, so a
 * fill comes first and the edges, text or icon follow. Nothing is remembered between calls, but
 * the functions for indicator text and menu entries change the painter's font and don't put it
 * back.
 */
#include "graphics/looks/bevelled_parts.h"

#include "graphics/shapes/icon.h"

namespace oldpack {
namespace {

using enum LookColor;

/// A shadow line with a lit one beside it, from `from` by `step`.
void DrawGroove(const PartPainter& draw, VPoint from, VPoint step, VPoint beside) {
    draw.Line(kShadow, from, step);
    draw.Line(kHighlight, from + beside, step);
}

void DrawSeparator(const PartPainter& draw, const VRect& rect) {
    // A width of 0 marks an upright separator as long as the height. With another width the groove
    // runs along the top, and the height is ignored.
    if (rect.width == 0) return DrawGroove(draw, rect.Position(), {0, rect.height}, {1, 0});
    DrawGroove(draw, rect.Position(), {rect.width, 0}, {0, 1});
}

void DrawToolSeparator(const PartPainter& draw, const VRect& rect) {
    // This goes by the longer side and centres the groove: with left 0 and width 8 the shadow
    // starts in column 3 and the highlight in column 4. A square gets a level groove.
    if (rect.width < rect.height)
        return DrawGroove(draw, {rect.left + rect.width / 2 - 1, rect.top}, {0, rect.height}, {1, 0});
    DrawGroove(draw, {rect.left, rect.top + rect.height / 2 - 1}, {rect.width, 0}, {0, 1});
}

void DrawEtchedFrame(const PartPainter& draw, const VRect& rect) {
    draw.Frame(kHighlight, Trimmed(rect, 1, 1, 0, 0));
    // The two frames are offset against each other and cross, so the shadow has to come last to
    // stay whole.
    draw.Frame(kShadow, Trimmed(rect, 0, 0, 1, 1));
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
    // Only the inside is filled again with the background for the state, so a margin in the window
    // colour remains between it and the bevel.
    DrawListItem(draw, state, Trimmed(rect, 4, 4, 5, 5));
}

void DrawMenuSeparator(const PartPainter& draw, const VRect& rect) {
    draw.Fill(kMenu, rect);
    draw.Line(kGrayText, rect.Position(), {rect.width, rect.height});
}

void DrawRaisedBox(const PartPainter& draw, const VRect& rect) {
    draw.Fill(kFace, rect);
    draw.BottomRightEdge(kBlack, rect);
    // The highlight starts one pixel in, so the outermost top and left edges keep the face colour.
    draw.TopLeftEdge(kHighlight, rect.InsetBy(1, 1));
    draw.BottomRightEdge(kShadow, rect.InsetBy(1, 1));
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
    // The arrow comes after the fill and the bevel, which would otherwise cover it.
    draw.SortArrow(extra, rect, kSortArrowRows);
}

}  // namespace

void DrawBevelledPart(const PartPainter& draw, LookPart part, LookState state, const VRect& rect,
                      const LookExtra& extra) {
    switch (part) {
        case LookPart::kBackground: return draw.Fill(kFace, rect);
        case LookPart::kSeparator: return DrawSeparator(draw, rect);
        case LookPart::kListItem: return DrawListItem(draw, state, rect);
        case LookPart::kEditField: return DrawEditField(draw, state, rect);
        case LookPart::kMenuSeparator: return DrawMenuSeparator(draw, rect);
        case LookPart::kToolSeparator: return DrawToolSeparator(draw, rect);
        case LookPart::kEtchedFrame: return DrawEtchedFrame(draw, rect);
        case LookPart::kScrollTrackH:
        case LookPart::kScrollTrackV: return draw.FillChecker(TrackColor(state), rect);
        case LookPart::kScrollThumbH:
        case LookPart::kScrollThumbV:
        case LookPart::kSplitBox1:
        case LookPart::kSplitBox0: return DrawRaisedBox(draw, rect);
        // A case of its own keeps the corner from getting the default box.
        case LookPart::kScrollCorner: return;
        case LookPart::kHeaderItem:
        case LookPart::kHeaderItemLeft:
        case LookPart::kHeaderItemRight: return DrawHeaderItem(draw, state, rect, extra);
        default: return DrawDefaultBox(draw.Painter(), rect);
    }
}

void DrawIndicatorText(const PartPainter& draw, LookState state, const VRect& rect) {
    // Without a text the painter's font stays as it was.
    if (!draw.Text()) return;
    draw.Painter().SetLookFont(LookFont::kMenu);
    // Any state but kNormal gives grey, so a caller that passes kHot or kPressed gets grey text
    // too.
    draw.Label(state == LookState::kNormal ? kWindowText : kGrayText, HorizontalAlign::kCenter, rect);
}

void DrawMenuEntry(const PartPainter& draw, LookPart part, LookState state, const VRect& rect,
                   LookColor selected_text, HorizontalAlign align) {
    const bool selected = state == LookState::kPressed;
    // The background is filled even for an entry without text. A disabled entry gets the plain
    // one, since a state can't be disabled and pressed at once.
    draw.Fill(selected ? kMenuSelection : kMenu, rect);
    if (!draw.Text()) return;
    draw.Painter().SetLookFont(part == LookPart::kMenuTitle ? LookFont::kMenuTitle : LookFont::kMenu);
    if (state == LookState::kDisabled) {
        // The light copy is set off from the grey one and drawn first, so that it shows only as a
        // rim beside the grey letters.
        draw.Label(kHighlight, align, Trimmed(rect, 1, 1, -2, -2));
        draw.Label(kGrayText, align, rect);
    } else {
        draw.Label(selected ? selected_text : kMenuText, align, rect);
    }
}

void DrawButtonLabel(const PartPainter& draw, LookState state, const VRect& box) {
    switch (state) {
        case LookState::kPressed:
        // The label moves one pixel right and down, in step with the sunken relief that
        // ButtonRelief gives these two states.
        case LookState::kOn: return draw.Label(kWindowText, HorizontalAlign::kCenter, box.MovedBy({1, 1}));
        case LookState::kDisabled: return draw.EmbossedLabel(HorizontalAlign::kCenter, box);
        case LookState::kMixed: return draw.Label(kGrayText, HorizontalAlign::kCenter, box);
        default: return draw.Label(kWindowText, HorizontalAlign::kCenter, box);
    }
}

// A tool button at rest is flat and rises only when hot, whereas other buttons are raised at rest
// as well. Mixed states are raised, even when pressed.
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
        // The checker stays one pixel inside, and the outermost pixels keep what was drawn there
        // before.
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

void DrawMark(const PartPainter& draw, VIcon& mark, LookState state, const VRect& rect) {
    // The shift rounds down also when the mark is taller than the rectangle: heights 10 and 13
    // give -3 >> 1 = -2, so the mark starts two pixels above the top. The caller's icon is itself
    // moved and stays at the new place.
    mark.SetPosition(rect.left + kMarkIndent, rect.top + ((rect.height - mark.Bounds().height) >> 1));
    draw.Painter().DrawIcon(mark);
    draw.MarkTitle(state, rect);
}

void DrawArrowFace(const PartPainter& draw, LookState state, const VRect& rect) {
    // Pressed, the button loses its bevel and gets a flat frame in the shadow colour.
    if (state != LookState::kPressed) return DrawRaisedBox(draw, rect);
    draw.Fill(kFace, rect);
    draw.Frame(kShadow, rect);
}

void DrawArrowIcon(const PartPainter& draw, const VIcon& arrow, LookState state) {
    if (state == LookState::kPressed || state == LookState::kNormal) draw.Painter().DrawIcon(arrow);
    if (state == LookState::kDisabled) draw.Painter().DrawIconEmbossed(arrow);
}

VRect ExpanderBox(const VRect& rect) {
    // The halves are cut one by one: with left 0 and width 16 the box starts at 8 - 4 = 4 and
    // covers columns 4 to 12.
    return {rect.left + rect.width / 2 - kExpanderSize / 2, rect.top + rect.height / 2 - kExpanderSize / 2,
            kExpanderSize, kExpanderSize};
}

void DrawExpanderOutline(const PartPainter& draw, LookColor frame, bool expanded, const VRect& rect) {
    const VRect box = ExpanderBox(rect);
    draw.Frame(frame, box);
    // Row 4 and column 4 are the middle of a box of nine pixels, and both strokes pass through it.
    // Another kExpanderSize needs other offsets here.
    draw.Line(kBlack, box.Position() + VPoint{2, 4}, {4, 0});
    // The upright stroke turns the minus of an open branch into the plus of a closed one.
    if (!expanded) draw.Line(kBlack, box.Position() + VPoint{4, 2}, {0, 4});
}

}  // namespace oldpack
