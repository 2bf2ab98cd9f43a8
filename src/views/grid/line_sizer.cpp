/*
 * Turns the drag of a line's border into a size, keeping border, size and limits in step while the
 * cells scroll underneath.
 */
#include "views/grid/line_sizer.h"

#include "views/grid/cell_view.h"

namespace oldpack {
namespace {

constexpr int32_t kLineThickness = 3;

VBandDragger::Travel TravelOf(int32_t border, int32_t size, VSizeLimits limits) {
    // The line starts at `border - size`. With the border at 200, size 80 and limits 20 to 300, it
    // may travel from 140 to 420.
    return {border, border - size + limits.minimum, border - size + limits.maximum};
}

}  // namespace

VCellRowColSizer::VCellRowColSizer(VCellScrolledView& cells, const VClic& click, Axis axis, int32_t size,
                                   VSizeLimits limits)
    : VBandDragger(cells.GetGrid(), click, axis, TravelOf(Along(click, axis), size, limits), kLineThickness,
                   HalfOf(kLineThickness)),
      cells_(cells),
      size_(size),
      limits_(limits) {
    SetAutoScrollView(&cells, {axis == Axis::kHorizontal, axis == Axis::kVertical});
}

void VCellRowColSizer::AutoScroll(int32_t dx, int32_t dy) {
    const Axis axis = GetAxis();
    // Drops the movement across the dragged axis.
    const VPoint step = PointAlong(axis, cells_.AdjustScrollDelta(axis, Along(VPoint{dx, dy}, axis)));
    if (step == VPoint{}) return;
    const int32_t old_position = cells_.GetScrollPosition(axis);
    VBandDragger::AutoScroll(step.x, step.y);
    if (!GetAutoScrollView()) return;

    // The limits belong to the content, and move with it.
    const int32_t scrolled = cells_.GetScrollPosition(axis) - old_position;
    MoveLimitsBy(-scrolled);
    size_ = AddPixels(size_, scrolled);
}

}  // namespace oldpack
