// What the looks that draw their own bevels have in common.
#pragma once

#include "graphics/looks/part_painter.h"

namespace oldpack {

/// The side of the box that opens and closes a branch of a list, in pixels.
inline constexpr int32_t kExpanderSize = 9;
/// The distance from the left of a check box or radio button to its mark.
inline constexpr int32_t kMarkIndent = 4;
inline constexpr int32_t kSortArrowRows = 4;

enum class Relief { kNone, kRaised, kSunken };

/// The parts in which the Windows and Mac looks differ by their colours alone; the default box for others.
void DrawBevelledPart(const PartPainter& draw, LookPart part, LookState state, const VRect& rect,
                      const LookExtra& extra);

void DrawIndicatorText(const PartPainter& draw, LookState state, const VRect& rect);
void DrawMenuEntry(const PartPainter& draw, LookPart part, LookState state, const VRect& rect,
                   LookColor selected_text, HorizontalAlign align = HorizontalAlign::kCenter);

Relief ButtonRelief(LookPart part, LookState state);
void DrawButtonFace(const PartPainter& draw, LookState state, const VRect& rect);
/// Draws the button's text, in the painter's font.
void DrawButtonLabel(const PartPainter& draw, LookState state, const VRect& box);
/// A check box or radio button whose mark is an icon.
void DrawMark(const PartPainter& draw, VIcon& mark, LookState state, const VRect& rect);

void DrawArrowFace(const PartPainter& draw, LookState state, const VRect& rect);
/// Draws the arrow of an arrow button where the icon has been placed. Only a normal, pressed or disabled
/// button shows one.
void DrawArrowIcon(const PartPainter& draw, const VIcon& arrow, LookState state);

VRect ExpanderBox(const VRect& rect);
void DrawExpanderOutline(const PartPainter& draw, LookColor frame, bool expanded, const VRect& rect);

constexpr LookColor TrackColor(LookState state) {
    return state == LookState::kPressed ? LookColor::kDarkShadow : LookColor::kScrollBar;
}

}  // namespace oldpack
