#pragma once

#include <optional>

#include "abi/drags.h"
#include "sheet/dragging/drop_target.h"

namespace oldpack {
class VCellScrolledView;
class VClic;
class VDragDropDragger;
}  // namespace oldpack

/// One end of a drag, as the host's programs read it.
struct tsDragRecord {
    // These three are the host's, and are handed on unread.
    AreaDescription host_data = {};
    int32_t host_number = 0;
    int64_t host_object = 0;

    tsCellPosition cell = {-1, -1};
    /// Of a source, the `SelectionKind` while the sheet drags, and the drag's actions once it has been
    /// dropped on the sheet. Of a destination, the `tsDropPlace`.
    int32_t kind = 0;
    /// Of the pointer, from the cell's top left corner.
    VPoint offset = {};
    void* drag_reference = nullptr;
};

/// A sheet's part in the drags that the host runs. It shows where a drop would land and reports it; moving or
/// copying anything is left to the host's method. Points are in the sheet's coordinates.
class tsCellDragging {
public:
    explicit tsCellDragging(tsTessera& sheet) : sheet_(sheet) {}

    /// While the sheet drags, and from a drop on it until its next drag or drop.
    [[nodiscard]] const std::optional<tsDragRecord>& GetSource() const { return source_; }
    /// From a drop on the sheet until a drag comes over it again.
    [[nodiscard]] const std::optional<tsDragRecord>& GetDestination() const { return destination_; }

    // ---- Dragging from the sheet. A click is in the content coordinates of a pane's cells.

    /// Whether the settings and the host let the click drag the present selection.
    [[nodiscard]] bool ClickStartsDrag(const VClic& click) const;
    /// Returns when the host has ended the drag. False when it tells of none, as for a click that has not
    /// moved.
    bool StartCellDrag(const VCellScrolledView& view, const VClic& click, tsCellPosition cell);
    /// The host's call from within that: names the dragged cell on the drag's pasteboard, and reports it.
    void BeginCellDrag(VDragDropDragger& drag);

    // ---- Dropping on the sheet

    [[nodiscard]] bool AcceptsCellDrag(const VDragDropDragger& drag, VPoint point) const;
    /// `state` is one of `drag_state`.
    void TrackCellDrag(const VDragDropDragger& drag, VPoint point, int32_t state);
    /// The drop lands where the last tracking has shown.
    void ReceiveCellDrop(VDragDropDragger& drag, const HostDropRecord& record);
    void ReportCellDrop();

private:
    /// Takes the last target's mark away.
    void DrawDropFeedback(const tsDropTarget& target);

    tsTessera& sheet_;
    std::optional<tsDragRecord> source_;
    bool has_begun_ = false;
    std::optional<tsDragRecord> destination_;
    /// Its mark shows.
    tsDropTarget target_;
};
