#pragma once

#include <optional>

#include "abi/drags.h"
#include "core/may_run_host.h"
#include "sheet/dragging/drop_target.h"

namespace oldpack {
class VCellScrolledView;
class VClic;
class VDragDropDragger;
}  // namespace oldpack

/// One end of a drag, as the host's programs read it.
struct tsDragRecord {
    // The host's own data, number and object, which are handed on unread.
    AreaDescription host_data = {};
    int32_t host_number = 0;
    int64_t host_object = 0;

    tsCellPosition cell = {-1, -1};
    /// What is dragged or where it lands. A source has the `SelectionKind` while the sheet drags, and the
    /// drag's actions once it has been dropped on the sheet. A destination has the `tsDropPlace`.
    int32_t kind = 0;
    /// The pointer's distance from the cell's top left corner.
    VPoint offset = {};
    void* drag_reference = nullptr;
};

/// A sheet's part in the drags that the host runs. It shows where a drop would land and reports it; moving or
/// copying anything is left to the host's method. Points are in the sheet's coordinates.
class tsCellDragging {
public:
    explicit tsCellDragging(tsTessera& sheet) : sheet_(sheet) {}

    /// What is dragged: while the sheet drags, and from a drop on it until its next drag or drop.
    [[nodiscard]] const std::optional<tsDragRecord>& GetSource() const { return source_; }
    /// Where the last drop on the sheet has landed, until a drag comes over the sheet again.
    [[nodiscard]] const std::optional<tsDragRecord>& GetDestination() const { return destination_; }

    // ---- Dragging from the sheet. A click is in the content coordinates of a pane's cells.

    /// Whether the settings and the host let the click drag the present selection.
    [[nodiscard]] bool ClickStartsDrag(const VClic& click) const;
    /// Has the host drag the selection, and returns when that has ended. False when it tells of no drag, as
    /// for a click that has not moved.
    bool StartCellDrag(const VCellScrolledView& view, const VClic& click, tsCellPosition cell);
    /// Answers the host's call from within `StartCellDrag`: names the dragged cell on the drag's pasteboard,
    /// and reports it.
    MAY_RUN_HOST void BeginCellDrag(VDragDropDragger& drag);

    // ---- Dropping on the sheet

    /// Whether the drag could be dropped at the point.
    [[nodiscard]] bool AcceptsCellDrag(const VDragDropDragger& drag, VPoint point) const;
    /// Shows where a drop would land. `state` is one of `drag_state`.
    void TrackCellDrag(const VDragDropDragger& drag, VPoint point, int32_t state);
    /// Takes a drop where the last tracking has shown that it lands.
    void ReceiveCellDrop(VDragDropDragger& drag, const HostDropRecord& record);
    /// Calls the host's method for drops.
    MAY_RUN_HOST void ReportCellDrop();

private:
    /// Takes the last target's mark away.
    void DrawDropFeedback(const tsDropTarget& target);

    tsTessera& sheet_;
    std::optional<tsDragRecord> source_;
    bool has_begun_ = false;
    std::optional<tsDragRecord> destination_;
    /// Where a drop would land, with the mark that shows.
    tsDropTarget target_;
};
