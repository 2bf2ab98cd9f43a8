#pragma once

#include <optional>

#include "views/dragging/dragger.h"
#include "views/grid/cell_scrolled_view.h"

namespace oldpack {

/// Selects cells, rows or columns from a press in a pane's cells or in one of its headers.
class VCellSelectionDragger : public VDragger {
public:
    /// Makes the change that the press alone asks for. The click is in the view's content coordinates, and
    /// `pressed` is what it means. Something else may have come under the mouse since.
    VCellSelectionDragger(VCellScrolledView& view, const VClic& click, VCellPosition pressed);

    /// Extends the selection to a point in the view's content coordinates.
    void DragTo(VPoint point);

    /// Outlines a block that is being taken out of the selection.
    void DrawFeedback(VPainter& painter) override;

protected:
    void BeginTracking(DragDropInfo& info) override;
    void TrackMouse(VFrame* old_target, VFrame* new_target, int32_t dx, int32_t dy,
                    DragDropInfo& info) override;
    void EndTracking(VFrame* target, DragDropInfo& info) override;
    /// The nearer the mouse is to the view, the slower.
    void AutoScroll(int32_t dx, int32_t dy) override;

private:
    /// How much a selection mode lets the user select, be it rows, columns or cells.
    enum class Reach { kNothing, kOne, kBlock, kBlocks };

    [[nodiscard]] static Reach ReachOf(SelectionKind mode);
    void Press(KeyModifiers keys);
    void ToggleRange(const VCellRange& range, bool remove);
    /// The lines or the block that the two cells span.
    [[nodiscard]] VCellRange RangeBetween(VCellPosition one, VCellPosition other) const;
    void ExtendFromCurrentCell(VCellPosition to);

    VCellView& grid_;
    VWeakRef<VCellScrolledView> part_;
    SelectionKind mode_;
    Reach reach_;
    VCellPosition anchor_;
    VCellPosition last_cell_;  ///< Under the mouse.
    /// While ranges are being added or removed: the selection after the press.
    std::optional<VCellRangeList> saved_selection_;
    bool removing_ = false;
};

}  // namespace oldpack
