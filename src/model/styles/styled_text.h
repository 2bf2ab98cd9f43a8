// Drawing text as a cell style asks.
#pragma once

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
/// of a ruler: a window without zoom, on a screen with the standard resolution. It holds at any zoom, on
/// every screen, on paper and in pictures, where a text that turns out wider is set closer.
struct tsTextRoom {
    VRect rect;        ///< In the painter's units.
    VExtent unzoomed;  ///< In pixels of the ruler.
    double zoom;       ///< With which the painter's font was set.

    /// For a part of a cell, whose unzoomed size nothing tells.
    tsTextRoom(const VRect& part, double factor = 1.0);
    /// `unzoomed_size` is in pixels of the screen that there is.
    tsTextRoom(const VRect& cell, VExtent unzoomed_size, double factor);
};

/// The pixels of the screen that `length` pixels of the ruler need.
[[nodiscard]] int32_t ToScreenPixels(int32_t length);
/// The pixels of the ruler that `length` pixels of the screen have room for.
[[nodiscard]] int32_t ToRulerPixels(int32_t length);

/// How far a text runs past its cell on one line, on each of the sides that it does.
struct tsTextOverflow {
    Axis axis = Axis::kHorizontal;
    bool before = false;  ///< To the left, or upwards.
    bool after = false;
    int32_t excess = 0;  ///< In pixels of the ruler. Negative for what it leaves free.
};

/// The free room on either side of a cell into which its text may run.
struct tsRoomBeside {
    int32_t before = 0;
    int32_t after = 0;
};

/// Whether a value of that kind is shown as a number, date or time, which must not be cut or broken, or it
/// reads as another.
[[nodiscard]] bool ShowsFigure(ValueKind kind, const tsStyleFormats& formats);

/// A text in its cell: measured first, then drawn, both with the font that the painter has.
class tsTextLayout {
public:
    /// `kind` is that of the value shown.
    tsTextLayout(const tsTextPlacement& placement, bool wrap, VText text, ValueKind kind,
                 const tsTextRoom& room, VPainter& painter);

    /// Whether the text runs past its cell. One that wraps does not.
    [[nodiscard]] bool Overflows() const { return !wraps_ && overflow_.excess > 0; }
    [[nodiscard]] const tsTextOverflow& GetOverflow() const { return overflow_; }
    /// What a figure covers of the cell, and beyond it, where nothing is zoomed, as on paper.
    [[nodiscard]] VRect GetFigureBox() const;
    /// The cell with the room beside it, in the painter's units.
    [[nodiscard]] VRect BoxWith(const tsRoomBeside& beside) const;

    /// Replaces a figure that does not show whole in the cell and the room beside it, in pixels of the ruler:
    /// an unformatted number by one with fewer digits, and what is still too long by a row of "#".
    void ShortenFigure(const VValue& value, const tsStyleFormats& formats, const tsRoomBeside& beside);
    /// Replaces a figure by a row of "#" that fills the cell.
    void HideFigure();

    /// Draws the text, and clips what does not fit into `BoxWith(beside)`.
    void Draw(const tsRoomBeside& beside = {}) const;

private:
    void Measure();
    void DrawLine(const tsRoomBeside& beside) const;
    void DrawLines(const VRect& box) const;

    VText text_;
    bool wraps_;
    tsRotation rotation_;
    PerAxis<tsTextAnchor> anchors_;
    tsTextRoom room_;
    VPainter& painter_;
    int32_t length_ = 0;  ///< On one line, in pixels of the ruler.
    tsTextOverflow overflow_;
};
