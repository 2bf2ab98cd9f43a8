// The frames and the dragger through which the user makes, moves and removes splits. Their axis is the
// one along which the split divides: `Axis::kHorizontal` puts panes side by side.
#pragma once

#include "views/splitters/band_dragger.h"

namespace oldpack {

/// The thickness of split bars, and the length of split areas.
inline constexpr int32_t kSplitBarSize = 5;

[[nodiscard]] constexpr CursorID SplitCursor(Axis axis) {
    return axis == Axis::kHorizontal ? cursor::kSplitColumns : cursor::kSplitRows;
}

/// Draws a raised bar that divides along `axis`.
void DrawSplitBar(VPainter& painter, Axis axis, const VRect& bar);

/// The small box at the start of a scroll bar, out of which a new split is dragged.
class VSplitArea : public VFrame {
public:
    VSplitArea(VView* parent, Axis axis);

    [[nodiscard]] Axis GetAxis() const { return axis_; }
    /// Decides only whether the area shows the split cursor.
    void SetDraggable(bool draggable) { SetCursor(draggable ? SplitCursor(axis_) : cursor::kDefault); }

    VFrame* Clone(VView* parent) const override;
    void Draw(VPainter& painter) override;
    bool MouseDown(VClic& click) override;

private:
    Axis axis_;
};

/// The bar between the two halves of a `VViewSplitter`.
class VSplitBar : public VFrame {
public:
    VSplitBar(VView* parent, Axis axis);

    [[nodiscard]] Axis GetAxis() const { return axis_; }

    VFrame* Clone(VView* parent) const override;
    void Draw(VPainter& painter) override;
    bool MouseDown(VClic& click) override;

private:
    Axis axis_;
};

/// Shows where a split would go.
class VSplitDragger : public VBandDragger {
public:
    VSplitDragger(VFrame& view, const VClic& click, Axis axis, const Travel& travel)
        : VBandDragger(view, click, axis, travel, kSplitBarSize, 0) {}

    /// Tracks a press on `pressed`, a frame inside `view`, and answers how far it was dragged.
    static int32_t Drag(VFrame& view, const VFrame& pressed, VClic click, Axis axis, const Travel& travel);
};

}  // namespace oldpack
