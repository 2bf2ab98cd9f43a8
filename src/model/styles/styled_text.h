// Drawing text as a cell style asks.
#pragma once

#include <functional>

#include "graphics/geometry/rect.h"
#include "model/styles/display_format.h"
#include "views/grid/axis.h"

namespace oldpack {
class VPainter;
}
class tsFontNameList;

/// Where a text lies in its cell along one axis, in the order of the painter's alignments.
enum class tsTextAnchor { kStart, kMiddle, kEnd };

/// `kind` is that of the value shown.
[[nodiscard]] PerAxis<tsTextAnchor> AnchorsOf(const tsTextPlacement& placement, ValueKind kind);
/// In degrees, as the painter takes them.
[[nodiscard]] float AngleOf(tsRotation rotation);

/// The colours of a text that shows a value of that sign.
[[nodiscard]] tsColorPair TextColorsFor(const tsStyleFont& font, tsSignClass sign);

/// Gives the painter the font's name, face and size times `zoom`, and the text colour for the row and the
/// sign.
void SetPainterFromStyle(const tsStyleFont& font, const tsFontNameList& fonts, VPainter& painter,
                         double zoom = 1.0, bool even_row = true, tsSignClass sign = tsSignClass::kPositive);

/// The height of one unzoomed line on the screen. The system is asked once for each font.
[[nodiscard]] int32_t GetLineHeightOf(const tsStyleFont& font, const tsFontNameList& fonts);

/// How far a text runs past its cell, on each of the sides that it does.
struct tsTextOverflow {
    Axis axis = Axis::kHorizontal;
    bool before = false;  ///< To the left, or upwards.
    bool after = false;
    int32_t excess = 0;
};

/// Widens a cell's rectangle into the free cells next to it.
using tsOverflowWidener = std::function<VRect(const VRect& cell, const tsTextOverflow& overflow)>;

/// Gives what to show in place of a text that is longer than `room` pixels.
using tsTextShortener = std::function<VText(int32_t room)>;

/// Draws the text in the cell with the painter's font and colour. `kind` is that of the value shown. Without
/// `widen`, the text keeps to the cell; without `shorten`, what does not fit is clipped.
void DrawStyledText(const tsTextPlacement& placement, bool wrap, const VStringView& text, ValueKind kind,
                    const VRect& cell, VPainter& painter, const tsOverflowWidener& widen = nullptr,
                    const tsTextShortener& shorten = nullptr);

/// A number, date or time must not be cut, or it reads as another. This is the text to show in `room` pixels
/// of the painter's font instead: an unformatted number with fewer digits, or else a row of "#" within
/// `cell_room`.
[[nodiscard]] VText ShortenFigure(const VValue& value, const tsStyleFormats& formats, int32_t room,
                                  int32_t cell_room, VPainter& painter);
