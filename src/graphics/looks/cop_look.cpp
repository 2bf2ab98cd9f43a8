/*
 * Draws controls in shaded greys and blues from fills, bevels and short strokes, with icons for
 * the marks and the drop-down arrow. `DrawPart` binds the painter, this look and the text into a
 * `PartPainter` and picks a helper by part; parts it doesn't handle go to the Mac look. The
 * helpers name colours by ramp and shade, and `GetColor` turns those numbers into RGB, so the
 * ramps and the colour table must stay in step. Parts with two directions are drawn by one routine
 * in coordinates along and across the part, which `TurnedPart` maps to the rectangle.
 */
#include "graphics/looks/cop_look.h"

#include "graphics/looks/bevelled_parts.h"

namespace oldpack {
namespace {

using enum LookColor;
using enum LookState;

/// Two ramps from light to dark: the greys 1 to 12 and the blues 1 to 8.
constexpr LookColor Gray(int32_t shade) {
    // `Gray(1)` is 37, the number after `kToolTip`, and `Gray(12)` is 48.
    return LookColor{36 + shade};
}
constexpr LookColor Blue(int32_t shade) {
    // The blues follow the greys without a gap: `Blue(1)` is 49 and `Blue(8)` is 56. `kOwnColors`
    // lists both ramps in one run and depends on this.
    return LookColor{48 + shade};
}

/// From `Gray(1)` on. The tenth grey is undefined, and draws white.
constexpr ColorRef kOwnColors[] = {
    0xEEEEEE, 0xDDDDDD, 0xCCCCCC, 0xBBBBBB, 0xAAAAAA, 0x999999, 0x888888, 0x777777, 0x666666, kUndefinedColor,
    0x444444, 0x222222, 0xEEEEEE, 0xFFCCCC, 0xFF9999, 0xCC6666, 0x993333, 0x880000, 0x550000, 0x000000,
    0xCC6666, 0x880000, 0x888888, 0xBBBBBB, 0x000000, 0xBBBBBB, 0xFF0FFF, 0xFF0FFF, 0x888888,
};

// `GetMetric` reports the same number, so a change here moves both the drawing and the room that
// callers are told of.
constexpr int32_t kPopupButtonWidth = 22;
constexpr int32_t kComboGap = 2;
constexpr int32_t kGripperThickness = 6;
/// A field of this height or more has a margin inside its frame.
constexpr int32_t kRoomyFieldHeight = 18;
/// A narrower thumb has no ridges.
constexpr int32_t kRidgedThumbWidth = 10;

// Asked of the system at every call rather than kept, so a changed highlight colour takes effect
// at the next drawing.
ColorRef SelectedTextColor() {
    const ColorRef selection = ::GetSysColor(COLOR_HIGHLIGHT);
    return selection == kBlackRGB || selection == kWhiteRGB ? kWhiteRGB : kBlackRGB;
}

// For tracks and corners of scroll bars. It compares whole codes, so `kDisabledOn` and
// `kDisabledMixed` don't count as idle.
bool IsIdle(LookState state) {
    return state == kDisabled || state == kInactive;
}

/// The two corners where the edges would meet stay as they are.
void DrawOpenBevel(const PartPainter& draw, LookColor top_left, LookColor bottom_right, const VRect& rect) {
    // In a 10 by 10 rectangle the first edge covers 0 to 8 and the second 1 to 9, so the pixels
    // (9, 0) and (0, 9) are left alone.
    draw.TopLeftEdge(top_left, Trimmed(rect, 0, 0, 1, 1));
    draw.BottomRightEdge(bottom_right, Trimmed(rect, 1, 1, 0, 0));
}

/// Draws a bevel whose two corners, where the edges meet, have the first colour.
void DrawBevel(const PartPainter& draw, LookColor top_left, LookColor bottom_right, const VRect& rect) {
    // The first edge runs the full length and takes both shared corners; the second starts one
    // pixel in, so it can't paint over them.
    draw.TopLeftEdge(top_left, rect);
    draw.BottomRightEdge(bottom_right, Trimmed(rect, 1, 1, 0, 0));
}

// Works from the outside in: fill, sunken outer edge, frame, then the content. A disabled field
// goes without the outer edge and has a paler frame.
void DrawEditField(const PartPainter& draw, LookState state, const VRect& rect) {
    draw.Fill(Gray(2), rect);
    if (state != kDisabled) {
        draw.TopLeftEdge(Gray(5), Trimmed(rect, 0, 0, 1, 1));
        // The second pair is an offset from the start, not an end point. Both white lines start
        // one pixel in, which keeps them off the ends of the grey edge.
        draw.Line(kWhite, {rect.Right() - 1, rect.top + 1}, {0, rect.height - 1});
        draw.Line(kWhite, {rect.left + 1, rect.Bottom() - 1}, {rect.width - 1, 0});
    }
    draw.Frame(state == kDisabled ? Gray(10) : kBlack, rect.InsetBy(1, 1));
    // The frame takes up the second pixel, so an inset of 2 puts the content right against it and
    // 3 leaves one pixel free. A height of 18 leaves 12 for the content, and 17 leaves 13.
    const int32_t inset = rect.height >= kRoomyFieldHeight ? 3 : 2;
    DrawBevelledPart(draw, LookPart::kListItem, state, rect.InsetBy(inset, inset), {});
}

/// Answers the room that is left for the label.
VRect DrawButtonFrame(const PartPainter& draw, LookPart part, LookState state, VRect rect) {
    // `rect` is a copy that shrinks as rings are drawn. A raised push button of 20 by 20 gets an
    // outer bevel, then an inner one in 18 by 18 from (1, 1), and returns 17 by 17 from there. A
    // tool button has just the inner bevel.
    const Relief relief = ButtonRelief(part, state);
    if (relief == Relief::kNone) return rect;
    const bool raised = relief == Relief::kRaised;
    // Tested before the relief's direction, so a disabled button has the same single pale bevel
    // whether raised or sunken.
    if (state == kDisabled) {
        DrawBevel(draw, Gray(5), Gray(6), rect);
    } else {
        if (part == LookPart::kPushButton) {
            DrawBevel(draw, raised ? Gray(9) : Gray(12), raised ? kBlack : Gray(11), rect);
            rect = rect.InsetBy(1, 1);
        }
        DrawBevel(draw, raised ? kWhite : Gray(10), raised ? Gray(6) : Gray(5), rect);
    }
    return Trimmed(rect, 0, 0, 1, 1);
}

void DrawButton(const PartPainter& draw, LookPart part, LookState state, const VRect& rect) {
    // Asks about a push button whatever `part` is, while `DrawButtonFrame` asks about the part
    // itself. For a tool button the face and the edge are therefore decided separately.
    const bool has_face = ButtonRelief(LookPart::kPushButton, state) != Relief::kNone;
    if (has_face) draw.Fill(state == kOn || state == kPressedMixed ? Gray(7) : Gray(2), rect);
    // The frame must come after the fill, which would cover it. The label goes last, into the room
    // that the frame leaves.
    DrawButtonLabel(draw, state, DrawButtonFrame(draw, part, state, rect));
}

// Works on a copy whose shorter side is set to 6 while the position stays: 10 by 40 becomes 6 by
// 40, and 40 by 10 becomes 40 by 6. A square loses width.
void DrawGripper(const PartPainter& draw, VRect rect) {
    static constexpr PatternBits kDots[] = {{0xAA, 0, 0xAA, 0, 0xAA, 0, 0xAA, 0},
                                            {0, 0x55, 0, 0x55, 0, 0x55, 0, 0x55}};
    (rect.width <= rect.height ? rect.width : rect.height) = kGripperThickness;
    VPainter& painter = draw.Painter();
    painter.SetFillBackColorRGB(draw.Color(Gray(4)));
    // An even top takes the first pattern and an odd top the second. The mask also gives 1 for a
    // negative odd top, where a remainder would give -1 and miss the array.
    painter.SetFillPatternBits(kDots[rect.top & 1]);
    draw.Fill(kWhite, rect);
    // The pattern and back colour set above would otherwise show in whatever is filled next.
    draw.UsePlainInk();
}

// An idle track is one flat fill. Otherwise two nested rings shade it as a groove, darker on the
// near sides and lighter on the far one.
void DrawTrack(const PartPainter& draw, LookPart part, LookState state, const VRect& rect) {
    draw.Fill(IsIdle(state) ? Gray(1) : Gray(5), rect);
    if (IsIdle(state)) return;
    const TurnedPart track(draw, rect, part == LookPart::kScrollTrackV);
    const int32_t end = track.Length() - 1;
    const int32_t side = track.Thickness() - 2;
    for (const int32_t ring : {0, 1}) {
        // With length 100 and thickness 16, `end` is 99 and `side` 14. Ring 0 runs along row 1 and
        // down column 0 to row 13; ring 1 runs along row 2 and down column 1 to row 12.
        track.Line(Gray(8 - ring), {ring, 1 + ring}, {end, 1 + ring});
        track.Line(Gray(8 - ring), {ring, 1 + ring}, {ring, side - 1 - ring});
    }
    // In the same example these lie on rows 14 and 13, just past the ends of the two strokes drawn
    // across the track.
    for (const int32_t ring : {0, 1}) track.Line(Gray(3 + ring), {1 + ring, side - ring}, {end, side - ring});
}

void DrawThumb(const PartPainter& draw, LookPart part, LookState state, const VRect& rect) {
    // A pressed thumb takes the next darker shade. The highest shade asked for is 5, so the result
    // stays within the ramp; the frame is at its last shade already and uses `Blue` directly.
    const auto blue = [state](int32_t shade) { return Blue(state == kPressed ? shade + 1 : shade); };
    draw.Fill(blue(3), rect);
    draw.Frame(Blue(8), rect);
    DrawOpenBevel(draw, blue(2), blue(4), rect.InsetBy(1, 1));
    // This is the rectangle's width in both directions: the thickness of a vertical thumb, but the
    // length of a horizontal one.
    if (rect.width < kRidgedThumbWidth) return;
    const TurnedPart thumb(draw, rect, part == LookPart::kScrollThumbV);
    // Four ridges, two pixels apart, about the middle. For length 30 and thickness 16 they stand
    // at 11, 13, 15 and 17 and begin at row 4: a light dot, a light stroke below it, and a dark
    // stroke one pixel further along.
    for (const int32_t offset : {-4, -2, 0, 2}) {
        const VPoint ridge = {(thumb.Length() >> 1) + offset, (thumb.Thickness() >> 1) - 4};
        thumb.Line(blue(1), ridge, ridge);
        thumb.Line(blue(2), ridge + VPoint{0, 1}, ridge + VPoint{0, 6});
        thumb.Line(blue(5), ridge + VPoint{1, 1}, ridge + VPoint{1, 7});
    }
}

void DrawSplitBox(const PartPainter& draw, LookPart part, LookState state, const VRect& rect) {
    draw.Fill(state == kInactive ? Gray(2) : Gray(10), rect);
    // Lines across the two ends belong to `kNormal` alone; in other states the box is just its
    // fill.
    if (state != kNormal) return;
    const TurnedPart box(draw, rect, part == LookPart::kSplitBox0);
    for (const int32_t end : {0, box.Length()}) box.Line(kBlack, {end, 0}, {end, box.Thickness()});
}

void DrawArrowButton(const PartPainter& draw, LookPart part, LookState state, const VRect& rect) {
    // Nothing is drawn at all, so what was under the button stays visible.
    if (state == kInactive) return;
    const bool pressed = state == kPressed;
    draw.Fill(pressed ? Gray(8) : Gray(2), rect);
    if (state != kDisabled)
        DrawOpenBevel(draw, pressed ? Gray(10) : kWhite, pressed ? Gray(6) : Gray(5), rect.InsetBy(1, 1));

    const LookColor ink = state == kDisabled ? Gray(8) : kBlack;
    const TurnedPart button(draw, rect, part == LookPart::kArrowUp || part == LookPart::kArrowDown);
    // These close the button off from its neighbours along the bar; the long sides get no line
    // here.
    for (const int32_t end : {0, button.Length() - 1}) button.Line(ink, {end, 0}, {end, button.Thickness()});
    const bool tip_first = part == LookPart::kArrowLeft || part == LookPart::kArrowUp;
    const int32_t middle = button.Thickness() >> 1;
    // The arrow is four strokes side by side, each two pixels longer than the one before, or
    // shorter when the tip comes last. For a left arrow in 16 by 16 they stand at 6 to 9; the
    // first covers rows 7 to 8 and the last 4 to 11.
    for (const int32_t step : {0, 1, 2, 3}) {
        const int32_t along = (button.Length() >> 1) - 2 + step;
        const int32_t reach = tip_first ? step : 3 - step;
        button.Line(ink, {along, middle - 1 - reach}, {along, middle + reach});
    }
}

void DrawDropDownArrow(const PartPainter& draw, VIcon& arrow, LookState state, const VRect& rect) {
    const int32_t push = state == kPressed ? 1 : 0;
    // The icon is shared by all buttons of this look, so it is placed anew before every drawing.
    // In a width of 22, an icon 10 wide starts 6 pixels in, or 7 when pressed.
    arrow.SetPosition(rect.left + ((rect.width - arrow.Bounds().width) >> 1) + push,
                      rect.top + ((rect.height - arrow.Bounds().height) >> 1) + push);
    DrawArrowIcon(draw, arrow, state);
}

/// The shading of an enabled pop-up box, whose button begins at `divider`.
void ShadePopupBox(const TurnedPart& box, int32_t divider) {
    const int32_t right = box.Length();
    const int32_t bottom = box.Thickness();
    // In a combo box the box is no wider than its button, so `divider` is 0 and the part to its
    // left is skipped.
    const bool has_text_room = divider > 3;
    // For a box of 100 by 20 this shadow lies just inside the outline, on row 18 and column 98,
    // with a dot at (97, 17) to fill the cut corner.
    box.Line(Gray(6), {2, bottom - 2}, {right - 3, bottom - 2});
    box.Line(Gray(6), {right - 3, bottom - 3}, {right - 3, bottom - 3});
    box.Line(Gray(6), {right - 2, 3}, {right - 2, bottom - 3});
    if (has_text_room) {
        box.Line(kWhite, {2, 1}, {2, bottom - 3});
        box.Line(kWhite, {2, 1}, {divider - 1, 1});
        box.Line(Gray(1), {divider, 1}, {divider, 1});
        box.Line(Gray(5), {divider, 2}, {divider, bottom - 2});
    }
    // The button's own bevel lies inside that shadow. With the divider at 78, the dark lines are
    // on column 97 and row 17, and the white ones on column 80 and row 2.
    box.Line(Gray(5), {right - 3, 3}, {right - 3, bottom - 4});
    box.Line(Gray(5), {divider + 1, bottom - 3}, {right - 4, bottom - 3});
    box.Line(kWhite, {divider + 2, 2}, {divider + 2, bottom - 4});
    box.Line(kWhite, {divider + 2, 2}, {right - 4, 2});
}

void DrawPopupBox(const PartPainter& draw, LookState state, const VRect& rect) {
    // The outline's cut corners pass through (1, 1), where this fill begins, so no grey shows
    // outside them.
    draw.Fill(Gray(2), rect.InsetBy(1, 1));
    const LookColor ink = state == kDisabled ? Gray(7) : kBlack;
    // Two corners of 2 pixels plus one, since the last pixel is at width - 1. The offsets below
    // add up to zero and close the outline: 2 + (width - 5) + 2 reaches just that pixel.
    const VPoint straight = {rect.width - 5, rect.height - 5};
    draw.SetPen(ink);
    draw.Painter().DrawLines({rect.left + 2, rect.top}, {{straight.x, 0},
                                                         {2, 2},
                                                         {0, straight.y},
                                                         {-2, 2},
                                                         {-straight.x, 0},
                                                         {-2, -2},
                                                         {0, -straight.y},
                                                         {2, -2}});

    const TurnedPart box(draw, rect, false);
    // An upward arrow widens from row 4 to row 7 and a downward one narrows from row 10 to row 13.
    // The rows are fixed and don't follow the box's height.
    const int32_t tip = rect.width - 12;
    for (const int32_t reach : {0, 1, 2, 3}) {
        for (const int32_t row : {4 + reach, 13 - reach})
            box.Line(ink, {tip - reach, row}, {tip + reach, row});
    }
    const int32_t divider = rect.width - kPopupButtonWidth;
    // A disabled box has this one line in place of the shading.
    if (state == kDisabled) return box.Line(Gray(5), {divider, 1}, {divider, rect.height - 2});
    ShadePopupBox(box, divider);
}

}  // namespace

bool VCopLookHandler::DrawPart(VPainter& painter, LookPart part, LookState state, const VRect& rect,
                               const VString* text, const LookExtra& extra) {
    const PartPainter draw(painter, *this, text);
    // Parts leave the painter's colours and patterns changed, so drawing can't rely on what it
    // finds there.
    draw.UsePlainInk();
    switch (part) {
        case LookPart::kEditField: DrawEditField(draw, state, rect); break;
        case LookPart::kMenuTitle:
        case LookPart::kMenuItem:
            DrawMenuEntry(draw, part, state, rect, kMenuSelectedText, HorizontalAlign::kLeft);
            break;
        case LookPart::kMenuButton: DrawMenuEntry(draw, part, state, rect, kMenuSelectedText); break;
        case LookPart::kMenuSeparator:
            DrawBevelledPart(draw, part, state, rect, extra);
            // The separator's rectangle has height 0, which makes this offset a level line, one
            // row below the top.
            draw.Line(kWhite, {rect.left, rect.top + 1}, {rect.width, rect.height});
            break;
        case LookPart::kPushButton:
        case LookPart::kToolButton: DrawButton(draw, part, state, rect); break;
        case LookPart::kButtonLabel: DrawButtonLabel(draw, state, rect); break;
        case LookPart::kRadioButton: DrawMark(draw, icons_.Mark(L"CopRadio", state), state, rect); break;
        case LookPart::kCheckBox: DrawMark(draw, icons_.Mark(L"CopCheck", state), state, rect); break;
        case LookPart::kGripper: DrawGripper(draw, rect); break;
        case LookPart::kRaisedPanel: draw.Fill(Gray(2), rect); [[fallthrough]];
        case LookPart::kRaisedBorder:
            // Drawn in this order, the grey edge takes the two shared corners, unlike in
            // `DrawBevel`.
            draw.TopLeftEdge(kWhite, rect);
            draw.BottomRightEdge(Gray(5), rect);
            break;
        case LookPart::kScrollTrackH:
        case LookPart::kScrollTrackV: DrawTrack(draw, part, state, rect); break;
        case LookPart::kScrollThumbH:
        case LookPart::kScrollThumbV: DrawThumb(draw, part, state, rect); break;
        case LookPart::kScrollCorner: draw.Frame(IsIdle(state) ? Gray(10) : kBlack, rect); break;
        case LookPart::kSplitBox1:
        case LookPart::kSplitBox0: DrawSplitBox(draw, part, state, rect); break;
        case LookPart::kArrowLeft:
        case LookPart::kArrowRight:
        case LookPart::kArrowUp:
        case LookPart::kArrowDown: DrawArrowButton(draw, part, state, rect); break;
        case LookPart::kDropDownButton:
            // Negative trims enlarge: the face reaches one pixel beyond the rectangle at the top,
            // right and bottom. The null text keeps the label out, and the arrow is still centred
            // in the unchanged rectangle.
            DrawPart(painter, LookPart::kPushButton, state, Trimmed(rect, 0, -1, -1, -1), nullptr, {});
            DrawDropDownArrow(draw, icons_.Arrow(part), state, rect);
            break;
        case LookPart::kProgressFill: draw.Fill(Gray(11), rect); break;
        case LookPart::kPopupBox: DrawPopupBox(draw, state, rect); break;
        case LookPart::kPopupText:
            return DrawPart(painter, LookPart::kMenuItem, state, Trimmed(rect, 0, 0, kPopupButtonWidth, 0),
                            text, {});
        case LookPart::kComboBox:
            // A width of 100 gives a field of 76, a gap of 2 and a button of 22.
            DrawEditField(draw, state, Trimmed(rect, 0, 0, kPopupButtonWidth + kComboGap, 0));
            DrawPopupBox(draw, state, Trimmed(rect, rect.width - kPopupButtonWidth, 0, 0, 0));
            break;
        case LookPart::kComboText: DrawBevelledPart(draw, LookPart::kListItem, state, rect, extra); break;
        case LookPart::kHeaderItem:
        case LookPart::kHeaderItemLeft:
        case LookPart::kHeaderItemRight:
        case LookPart::kTreeExpander: DrawDefaultBox(painter, rect); break;
        // The base method builds its `PartPainter` with this same object, and `GetColor` is
        // virtual, so inherited parts still take this look's colours.
        default: return VMacLookHandler::DrawPart(painter, part, state, rect, text, extra);
    }
    return true;
}

// The special roles must be tested first, as the Mac look and the table also have entries for some
// of them. Numbers up to 36 then go to the Mac look and 37 to 65 to the table. A negative index
// wraps to a huge position and ends as magenta, like 66.
ColorRef VCopLookHandler::GetColor(LookColor index) const {
    if (index == kSelectedText || index == LookColor{61}) return SelectedTextColor();
    if (index == kHighlight) return kWhiteRGB;
    if (index == kShadow) return GetColor(Gray(7));
    if (index == kMenuSelection) return GetColor(Blue(5));
    if (index >= kWhite && index < Gray(1)) return VMacLookHandler::GetColor(index);
    const size_t own = static_cast<size_t>(index) - static_cast<size_t>(Gray(1));
    return own < std::size(kOwnColors) ? kOwnColors[own] : GetFixedLookColor(kMagenta);
}

int32_t VCopLookHandler::GetMetric(LookMetric index) const {
    switch (index) {
        // The same sum that `DrawPart` takes off a combo box's field, 24 in all. The Mac look
        // answers 16 here.
        case LookMetric::kSpare7: return kPopupButtonWidth + kComboGap;
        case LookMetric::kDropDownButtonWidth:
        case LookMetric::kSpare9: return kPopupButtonWidth;
        case LookMetric::kSpare11: return 0;
        default: return VMacLookHandler::GetMetric(index);
    }
}

}  // namespace oldpack
