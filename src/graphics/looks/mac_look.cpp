/*
 * Draws the Mac look and serves as the base for other looks. `DrawPart` handles the parts with a
 * shape of their own here and passes the rest to `DrawBevelledPart`. Helpers name colours by role,
 * and `GetColor` is virtual, so a derived look can recolour the same drawing. Order matters inside
 * the helpers, since later edges cover earlier fills and shared corners.
 */
#include "graphics/looks/mac_look.h"

#include "graphics/looks/bevelled_parts.h"

namespace oldpack {
namespace {

using enum LookColor;

constexpr int32_t kCheckTitleIndent = 20;
// Each groove is a dark and a light line side by side, which leaves three pixels of background
// before the next.
constexpr int32_t kGripperPitch = 5;
/// Between the text of a combo box and its button.
constexpr int32_t kComboGap = 6;

// The roles after `kCyan`, plus a few numbers without a name. The values hold blue in the high
// byte and red in the low one, so 0xFFCC99 is a light blue.
constexpr std::pair<LookColor, ColorRef> kColors[] = {
    {kFace, 0xDDDDDD},         {kGrowBox, 0xDDDDDD},
    {kLight, 0xEEEEEE},        {kHighlight, 0xEEEEEE},
    {kShadow, 0x666666},       {kDarkShadow, 0x666666},
    {kScrollBar, 0x999999},    {kCaptionText, 0xFFFFFF},
    {kWindowText, 0x000000},   {kButtonText, 0x000000},
    {kWindow, 0xFFFFFF},       {kSelectedText, 0x000000},
    {kGrayText, 0x888888},     {kSelection, 0xFFCC99},
    {kMenuText, 0x000000},     {kMenuSelectedText, 0xFFFFFF},
    {kMenu, 0xDDDDDD},         {kMenuSelection, 0x666666},
    {kToolTipText, 0xFFFFFF},  {kToolTip, 0xAAFFFF},
    {LookColor{61}, 0x000000}, {LookColor{62}, 0xFFCC99},
    {LookColor{65}, 0x888888},
};

// Anything but `kRaised` is drawn sunken. The second edge covers the first at the two corners they
// share.
void DrawBorder(const PartPainter& draw, Relief relief, const VRect& rect) {
    draw.TopLeftEdge(relief == Relief::kRaised ? kHighlight : kShadow, rect);
    draw.BottomRightEdge(relief == Relief::kRaised ? kShadow : kHighlight, rect);
}

void DrawLabel(const PartPainter& draw, LookState state, const VRect& box) {
    // The font is changed only when there is text to draw with it.
    if (draw.Text()) draw.Painter().SetLookFont(LookFont::kControl);
    DrawButtonLabel(draw, state, box);
}

void DrawButton(const PartPainter& draw, LookPart part, LookState state, const VRect& rect) {
    // The face comes first, because the edges lie on top of it.
    DrawButtonFace(draw, state, rect);
    const Relief relief = ButtonRelief(part, state);
    // A raised button has its double edge at the bottom right, black outside and shadow inside; a
    // sunken one has it at the top left. With no relief there are no edges.
    if (relief == Relief::kRaised) {
        draw.TopLeftEdge(kHighlight, rect);
        draw.BottomRightEdge(kBlack, rect);
        draw.BottomRightEdge(kShadow, rect.InsetBy(1, 1));
    } else if (relief == Relief::kSunken) {
        draw.TopLeftEdge(kBlack, rect);
        draw.BottomRightEdge(kHighlight, rect);
        draw.TopLeftEdge(kShadow, rect.InsetBy(1, 1));
    }
    // The extra pixel off the right and bottom makes room for the double edge there: 20 by 20
    // leaves 17 by 17 from (1, 1).
    DrawLabel(draw, state, relief == Relief::kNone ? rect : Trimmed(rect, 1, 1, 2, 2));
}

/// Slanted grooves, which run beyond both ends of the rectangle.
void DrawGripper(const PartPainter& draw, const VRect& rect) {
    for (const auto& [color, start] : {std::pair(kShadow, -2), std::pair(kHighlight, -1)}) {
        // The lines lean left on the way down by the full height, so starts must go on past the
        // right side to cover the lower right corner. For 10 by 20 the dark ones start at -2, 3, 8
        // and so on to 28, and the last ends at 8 on the bottom.
        for (int32_t x = start; x < rect.width + rect.height; x += kGripperPitch)
            draw.Line(color, {rect.left + x, rect.top}, {-rect.height, rect.height});
    }
}

void DrawArrowButton(const PartPainter& draw, VIcon& arrow, LookState state, const VRect& rect) {
    DrawArrowFace(draw, state, rect);
    // Placed one pixel in from the corner, not centred. The icon is shared between buttons, so the
    // position is set at every drawing.
    arrow.SetPosition(rect.left + 1, rect.top + 1);
    DrawArrowIcon(draw, arrow, state);
}

void DrawShadowedBox(const PartPainter& draw, const VRect& rect) {
    // The box gives up a pixel at the right and bottom for its shadow, whose lines begin two
    // pixels in so that it looks cast down and to the right.
    DrawDefaultBox(draw.Painter(), Trimmed(rect, 0, 0, 1, 1));
    draw.Line(kBlack, {rect.left + 2, rect.Bottom() - 1}, {rect.width - 2, 0});
    draw.Line(kBlack, {rect.Right() - 1, rect.top + 2}, {0, rect.height - 2});
}

}  // namespace

bool VMacLookHandler::DrawPart(VPainter& painter, LookPart part, LookState state, const VRect& rect,
                               const VString* text, const LookExtra& extra) {
    const PartPainter draw(painter, *this, text);
    draw.UsePlainInk();
    // The button is as wide as the box is high: in 100 by 20 the text gets 74.
    const VRect combo_text = Trimmed(rect, 0, 0, rect.height + kComboGap, 0);
    switch (part) {
        case LookPart::kIndicator:
            draw.Fill(kFace, rect);
            DrawBorder(draw, Relief::kSunken, rect);
            DrawIndicatorText(draw, state, rect);
            break;
        case LookPart::kMenuTitle:
        case LookPart::kMenuItem:
        case LookPart::kMenuButton: DrawMenuEntry(draw, part, state, rect, kSelectedText); break;
        case LookPart::kPushButton:
        case LookPart::kToolButton: DrawButton(draw, part, state, rect); break;
        case LookPart::kButtonLabel: DrawLabel(draw, state, rect); break;
        case LookPart::kRadioButton:
        case LookPart::kCheckBox: DrawCrossedBox(draw, state, rect, kCheckBoxSize); break;
        case LookPart::kGripper: DrawGripper(draw, rect); break;
        case LookPart::kRaisedBorder: DrawBorder(draw, Relief::kRaised, rect); break;
        case LookPart::kSunkenBorder: DrawBorder(draw, Relief::kSunken, rect); break;
        case LookPart::kArrowLeft:
        case LookPart::kArrowRight:
        case LookPart::kArrowUp:
        case LookPart::kArrowDown:
        // The ending picks this look's own arrows, such as "ArrowLeftMac".
        case LookPart::kDropDownButton: DrawArrowButton(draw, icons_.Arrow(part, L"Mac"), state, rect); break;
        case LookPart::kProgressFill: draw.Fill(kGray7, rect); break;
        case LookPart::kPopupBox: DrawShadowedBox(draw, rect); break;
        case LookPart::kPopupText:
            // Nested calls are virtual, so in a derived look they reach that look's own version of
            // the part.
            return DrawPart(painter, LookPart::kMenuItem, state, Trimmed(rect, 0, 0, rect.height, 0), text,
                            {});
        case LookPart::kComboBox:
            DrawPart(painter, LookPart::kEditField, state, combo_text, text, {});
            DrawShadowedBox(draw, Trimmed(rect, rect.width - rect.height - kComboGap, 0, kComboGap, 0));
            break;
        case LookPart::kComboText: return DrawPart(painter, LookPart::kMenuItem, state, combo_text, text, {});
        case LookPart::kTreeExpander: DrawExpanderOutline(draw, kBlack, extra.expanded, rect); break;
        // The answer is true even for parts left to `DrawBevelledPart`, so the painter isn't asked
        // for a plain box.
        default: DrawBevelledPart(draw, part, state, rect, extra);
    }
    return true;
}

void VMacLookHandler::DrawCrossedBox(const PartPainter& draw, LookState state, const VRect& rect,
                                     int32_t reach) {
    using enum LookState;
    // Each of the three facts is spread over several codes, since the states are a list and not
    // flags; a new state must be added to each test it belongs to.
    const bool on = state == kOn || state == kPressedOn || state == kDisabledOn;
    const bool mixed = state == kMixed || state == kPressedMixed || state == kDisabledMixed;
    const bool disabled = state == kDisabled || state == kDisabledOn || state == kDisabledMixed;
    const LookColor ink = disabled ? kGrayText : kBlack;

    // Indented from the left and centred in the height.
    const VRect box(rect.left + kMarkIndent, rect.top + ((rect.height - kCheckBoxSize) >> 1), kCheckBoxSize,
                    kCheckBoxSize);
    // A mixed box is told by its grey fill and has no cross.
    draw.Fill(mixed ? kGray3 : kWhite, box);
    draw.Frame(ink, box);
    if (on) {
        // Offsets from the box's corner: with a `reach` of 12 the strokes go from (0, 0) to (12,
        // 12) and from (0, 12) to (12, 0).
        draw.Line(ink, box.Position(), {reach, reach});
        draw.Line(ink, box.Position() + VPoint{0, reach}, {reach, -reach});
    }
    // Without text the mark stands alone and the painter's font is left as it was.
    if (!draw.Text()) return;
    draw.Painter().SetLookFont(LookFont::kControl);
    draw.Label(disabled ? kGrayText : kWindowText, HorizontalAlign::kLeft,
               Trimmed(rect, kCheckTitleIndent, 0, 0, 0));
}

ColorRef VMacLookHandler::GetColor(LookColor index) const {
    // The one colour here that follows the system's settings; it is read at every call.
    if (index == LookColor{60}) return ::GetSysColor(COLOR_BTNFACE);
    for (const auto& [role, color] : kColors) {
        if (role == index) return color;
    }
    // Takes the numbers up to `kCyan`. A higher one that the table lacks, such as 63, comes out as
    // `kUndefinedColor`.
    return GetFixedLookColor(index);
}

// The device context is ignored, as the sizes are constants in points.
std::optional<LookFontInfo> VMacLookHandler::GetFont(HDC, LookFont kind) const {
    switch (kind) {
        case LookFont::kMenuTitle:
        case LookFont::kControl: return LookFontInfo{.name = L"Arial", .size = 10, .bold = true};
        case LookFont::kMenu:
        case LookFont::kIconTitle:
        case LookFont::kField: return LookFontInfo{.name = L"MS Sans Serif", .size = 8};
        case LookFont::kSerif: return LookFontInfo{.name = L"Times New Roman", .size = 10};
        case LookFont::kSansSerif: return LookFontInfo{.name = L"Arial", .size = 10};
        default: return std::nullopt;
    }
}

int32_t VMacLookHandler::GetMetric(LookMetric index) const {
    switch (index) {
        case LookMetric::kScrollArrowWidth:
        case LookMetric::kScrollBarWidth:
        case LookMetric::kScrollThumbMin:
        case LookMetric::kSmallScrollBarWidth:
        case LookMetric::kSpare7:
        case LookMetric::kDropDownButtonWidth:
        case LookMetric::kSpare9: return 16;
        case LookMetric::kSpare10: return 18;
        case LookMetric::kSpare11: return 12;
        // For flags such as `kProportionalThumb` and `kThemed` this 0 means no.
        default: return 0;
    }
}

}  // namespace oldpack
