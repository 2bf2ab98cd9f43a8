#pragma once

#include "graphics/looks/look_handler.h"
#include "graphics/painter/painter.h"

namespace oldpack {

/// The strokes that looks build their parts from, in the colours of one look.
class PartPainter {
public:
    /// `text` is the part's, and may be null.
    PartPainter(VPainter& painter, const VLookHandler& look, const VString* text)
        : painter_(painter), look_(look), text_(text) {}

    VPainter& Painter() const { return painter_; }
    const VString* Text() const { return text_; }
    ColorRef Color(LookColor index) const { return look_.GetColor(index); }

    /// Solid patterns and a pen of 1 in copy mode.
    void UsePlainInk() const;
    void SetPen(LookColor color) const { painter_.SetPenColorRGB(look_.GetColor(color)); }

    void Fill(LookColor color, const VRect& rect) const;
    /// Pixels of `color` among white ones.
    void FillChecker(LookColor color, const VRect& rect, Pattern pattern = Pattern::kGray) const;
    void Frame(LookColor color, const VRect& rect) const;
    void Line(LookColor color, VPoint from, VPoint step) const;
    void TopLeftEdge(LookColor color, const VRect& rect) const;
    void BottomRightEdge(LookColor color, const VRect& rect) const;

    /// The texts are centred vertically. Without a text these draw nothing.
    void Label(LookColor color, HorizontalAlign align, const VRect& box) const;
    /// Grey, over a light copy one pixel down and right.
    void EmbossedLabel(HorizontalAlign align, const VRect& box) const;
    /// The one line of a field or a list row, in the colour for `state`.
    void FieldText(LookState state, const VRect& box) const;
    /// The title beside the mark of a check box or radio button that fills `rect`.
    void MarkTitle(LookState state, const VRect& rect) const;

    /// The triangle of `rows` rows that `extra` asks for, if any, near the right end of a header item.
    void SortArrow(const LookExtra& extra, const VRect& item, int32_t rows) const;

private:
    void DrawText(LookColor color, HorizontalAlign align, const VRect& box, TextFit fit) const;

    VPainter& painter_;
    const VLookHandler& look_;
    const VString* text_;
};

/// Draws the upright form of a part with the strokes of the lying one. Points count from the part's corner:
/// x along its length and y across it.
class TurnedPart {
public:
    TurnedPart(const PartPainter& draw, const VRect& rect, bool upright)
        : draw_(draw), rect_(rect), upright_(upright) {}

    int32_t Length() const { return upright_ ? rect_.height : rect_.width; }
    int32_t Thickness() const { return upright_ ? rect_.width : rect_.height; }
    /// Draws a line in which both of its ends are included.
    void Line(LookColor color, VPoint from, VPoint to) const {
        draw_.Line(color, rect_.Position() + Turn(from), Turn(to - from));
    }

private:
    VPoint Turn(VPoint point) const { return upright_ ? VPoint{point.y, point.x} : point; }

    const PartPainter& draw_;
    VRect rect_;
    bool upright_;
};

/// What lies behind the text of a field or a list row.
constexpr LookColor FieldBackground(LookState state) {
    return state == LookState::kPressed ? LookColor::kSelection : LookColor::kWindow;
}

/// `rect` without so many pixels on each side; empty when nothing remains.
constexpr VRect Trimmed(const VRect& rect, int32_t left, int32_t top, int32_t right, int32_t bottom) {
    return VRect::Signed(AddPixels(rect.left, left), AddPixels(rect.top, top),
                         SubtractPixels(rect.width, left + right), SubtractPixels(rect.height, top + bottom));
}

}  // namespace oldpack
