// Drawing text as a cell style asks.
#pragma once

#include <functional>

#include "graphics/geometry/rect.h"
#include "model/styles/display_format.h"
#include "views/grid/axis.h"
#include "views/grid/line_sizes.h"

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

/// The room that a cell has for its text. What fits there, and where lines break, is decided on the measures
/// of a window without zoom, on a screen with the standard resolution. It holds at any zoom, on every screen,
/// on paper and in pictures, where a text that turns out wider is set closer.
struct tsTextRoom {
    VRect rect;        ///< In the painter's units.
    VExtent unzoomed;  ///< In pixels of that screen.
    double zoom;       ///< With which the painter's font was set.

    /// For a part of a cell, whose unzoomed size nothing tells.
    tsTextRoom(const VRect& part, double factor = 1.0);
    /// `unzoomed_size` is in pixels of the screen that there is.
    tsTextRoom(const VRect& cell, VExtent unzoomed_size, double factor);
};

/// What needs `length` pixels of the ruler, in those of the screen.
[[nodiscard]] int32_t ToScreenPixels(int32_t length);
/// The pixels of the ruler in so many of the screen.
[[nodiscard]] int32_t ToRulerPixels(int32_t length);

/// How far a text runs past its cell, without zoom, on each of the sides that it does.
struct tsTextOverflow {
    Axis axis = Axis::kHorizontal;
    bool before = false;  ///< To the left, or upwards.
    bool after = false;
    int32_t excess = 0;  ///< Negative for what it leaves free.

    /// What the text covers of a cell's interior, and beyond it. `scale` is that of the painter.
    [[nodiscard]] VRect PlaceIn(const VRect& interior, double scale) const;
};

/// Of a text that does not wrap, in a cell of that unzoomed size.
[[nodiscard]] tsTextOverflow MeasureOverflow(const tsTextPlacement& placement, const VStringView& text,
                                             ValueKind kind, VExtent cell, VPainter& ruler);

/// Widens a cell's rectangle into the free cells next to it. It is the room's own or, without zoom, the one
/// in pixels of the ruler.
using tsOverflowWidener = std::function<VRect(const VRect& cell, const tsTextOverflow& overflow, Zoom zoom)>;

/// Gives what to show in place of a text that is longer than `room` pixels of the ruler.
using tsTextShortener = std::function<VText(int32_t room, VPainter& ruler)>;

/// The text less a middle that no cell of that unzoomed size shows. A formula can make one of a million
/// letters, over which the system would take minutes.
[[nodiscard]] VText WithoutEndlessMiddle(VText text, VExtent cell);

/// Draws the text in the cell with the painter's font and colour. `kind` is that of the value shown. Without
/// `widen`, the text keeps to the cell; without `shorten`, what does not fit is clipped.
void DrawStyledText(const tsTextPlacement& placement, bool wrap, const VStringView& text, ValueKind kind,
                    const tsTextRoom& room, VPainter& painter, const tsOverflowWidener& widen = nullptr,
                    const tsTextShortener& shorten = nullptr);

/// Whether a value of that kind is shown as a number, date or time, which must not be cut or broken, or it
/// reads as another.
[[nodiscard]] bool ShowsFigure(ValueKind kind, const tsStyleFormats& formats);

/// The text to show in `room` pixels of the painter's font in place of a figure: an unformatted number with
/// fewer digits, or else a row of "#" within `cell_room`.
[[nodiscard]] VText ShortenFigure(const VValue& value, const tsStyleFormats& formats, int32_t room,
                                  int32_t cell_room, VPainter& painter);
