#pragma once

#include "views/grid/cell_scrolled_view.h"
#include "views/splitters/band_dragger.h"

namespace oldpack {

/// Follows the drag of a column's right border or a row's lower one, with a line across the whole grid.
class VCellRowColSizer : public VBandDragger {
public:
    /// The click is in the grid's coordinates. `cells` scrolls when the mouse leaves it. The size and its
    /// limits, which must be set, are zoomed.
    VCellRowColSizer(VCellScrolledView& cells, const VClic& click, Axis axis, int32_t size,
                     VSizeLimits limits);

    /// The size that the drag asks for, zoomed.
    [[nodiscard]] int32_t GetSize() const { return limits_.Clamp(AddPixels(size_, GetDistance())); }

protected:
    void AutoScroll(int32_t dx, int32_t dy) override;

private:
    VCellScrolledView& cells_;
    int32_t size_;  ///< At the start, plus what has scrolled by since.
    VSizeLimits limits_;
};

}  // namespace oldpack
