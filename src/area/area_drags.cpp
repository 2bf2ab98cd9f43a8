// A sheet area passes the host's drags on to its sheet.

#include "area/sheet_area.h"
#include "sheet/dragging/cell_dragging.h"
#include "sheet/tessera.h"

void tsPlugIn::BeginDrag(VDragDropDragger& drag) {
    if (tsTessera* sheet = GetSheet()) sheet->Dragging().BeginCellDrag(drag);
}

// The tests run from left to right and all must hold, so the sheet is asked last, about a drag
// that the base class has accepted. It gets the point relative to its own position: with the sheet
// at (10, 20), a point (15, 50) becomes (5, 30).
bool tsPlugIn::AcceptsDrag(VDragDropDragger& drag, const VPoint& point) {
    const tsTessera* sheet = GetSheet();
    return sheet && GetSizeState() != SizeState::kTooSmall && VPlugIn::AcceptsDrag(drag, point) &&
           sheet->Dragging().AcceptsCellDrag(drag, point - sheet->GetPosition());
}

// Moves the point as `AcceptsDrag` does, so that the sheet gets both in the same coordinates.
void tsPlugIn::TrackDrag(VDragDropDragger& drag, const VPoint& point, int32_t state) {
    if (tsTessera* sheet = GetSheet())
        sheet->Dragging().TrackCellDrag(drag, point - sheet->GetPosition(), state);
}

void tsPlugIn::Drop(VDragDropDragger& drag, const HostDropRecord& record) {
    if (tsTessera* sheet = GetSheet()) sheet->Dragging().ReceiveCellDrop(drag, record);
}

void tsPlugIn::DragLeave(VDragDropDragger&, const VPoint&) {
    if (tsTessera* sheet = GetSheet()) sheet->Dragging().ReportCellDrop();
}
