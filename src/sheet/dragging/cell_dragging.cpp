/*
 * Carries a sheet through both ends of a drag that the host runs. On the way out,
 * `ClickStartsDrag` judges the click, and `StartCellDrag` fills `source_` and stays in the host's
 * call, from which `BeginCellDrag` puts the cell on the pasteboard. On the way in, tracking keeps
 * `target_` and its inverted mark up to date, `ReceiveCellDrop` turns the last target into
 * `destination_`, and `ReportCellDrop` passes that to the host's method. So a drop depends on the
 * tracking before it, and the report on the drop.
 */
#include "sheet/dragging/cell_dragging.h"

#include "core/byte_reader.h"
#include "core/byte_writer.h"
#include "graphics/painter/painter_guards.h"
#include "host/engine/engine.h"
#include "host/scrap/scrap.h"
#include "sheet/gate/user_actions.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"
#include "views/dragging/drag_drop_dragger.h"
#include "views/frames/screen_places.h"

namespace {

using namespace drag_source;

struct SelectionDrag {
    /// What the sheet announces to the host.
    int32_t action;
    /// The drag sources that let it be dragged.
    int32_t sources;
};

constexpr int32_t kAnyBlock = kBlock | kSeveralBlocks;
constexpr int32_t kAnyRows = kRow | kAdjacentRows | kSeparateRows;

/// What can be dragged, by the `SelectionKind` of the selection.
constexpr SelectionDrag kSelectionDrags[] = {
    {0, 0},
    {kRow, kAnyRows | kAnyBlock},
    {kAdjacentRows, kAdjacentRows | kSeparateRows | kAnyBlock},
    {kSeparateRows, kSeparateRows | kSeveralBlocks},
    {kColumn, kColumn | kAdjacentColumns | kSeparateColumns | kAnyBlock},
    {kAdjacentColumns, kAdjacentColumns | kSeparateColumns | kAnyBlock},
    {kSeparateColumns, kSeparateColumns | kSeveralBlocks},
    {kCell, kCell | kAnyBlock},
    {kBlock, kAnyBlock},
    {kSeveralBlocks, kSeveralBlocks},
    {kAdjacentRows | kAdjacentColumns, kCell | kAnyBlock | kAnyRows},
};

// The kind is the index, so the table needs an entry for each `SelectionKind`, in the order of the
// enum's numbers.
const SelectionDrag& DragOf(SelectionKind kind) {
    return kSelectionDrags[static_cast<size_t>(kind)];
}

// What one sheet tells another through the drag's pasteboard.
constexpr wchar_t kDraggedCellType[] = L"org.tessera.dragged-cell";
constexpr OSType kDraggedCellTag = FourCC("TSDI");

void PutDraggedCell(const tsDragRecord& source, VScrap& scrap) {
    VByteWriter writer(ByteOrder::kLittleEndian);
    writer.U32(kDraggedCellTag);
    // The reader depends on this order: after the tag come three values that it skips, then the
    // cell and the offset, 32 bytes in all.
    for (const int32_t value : {static_cast<int32_t>(source.host_object), source.host_number, source.kind,
                                source.cell.column, source.cell.row, source.offset.x, source.offset.y}) {
        writer.I32(value);
    }
    scrap.PutDataNamed(kDraggedCellType, writer.View());
}

/// Takes the cell and the offset, if the pasteboard has them.
void GetDraggedCell(VScrap& scrap, tsDragRecord& source) {
    const VOwnedHandle data = scrap.GetDataNamed(kDraggedCellType);
    if (!data) return;
    const VHandleLock lock(data);
    VByteReader reader(lock.Bytes(), ByteOrder::kLittleEndian);
    if (reader.U32() != kDraggedCellTag) return;
    reader.Skip(3 * sizeof(int32_t));
    const tsCellPosition cell{reader.I32(), reader.I32()};
    const VPoint offset{reader.I32(), reader.I32()};
    // Nothing is taken until all four values have been read, so short data leaves the cell at -1,
    // -1.
    if (!reader.Ok()) return;
    source.cell = cell;
    source.offset = offset;
}

}  // namespace

// ---- Dragging from the sheet

bool tsCellDragging::ClickStartsDrag(const VClic& click) const {
    const tsSheetSettings& settings = sheet_.Settings();
    if (click.IsMouseUp() || click.IsContextClick() || settings.drag_sources == 0) return false;
    const tsSheetOwner* area = sheet_.GetArea();
    // The kind of click must be among the start actions, and one of the selection's sources among
    // the allowed ones. With just `kSeveralBlocks` allowed, a single cell still passes, as its
    // sources include `kAnyBlock`.
    return area && area->IsDraggable() && (GetClickKind(click) & settings.drag_start_actions) != 0 &&
           sheet_.GetCellAt(click.x, click.y, Zoom::kZoomed).IsCell() &&
           (DragOf(sheet_.ClassifySelection()).sources & settings.drag_sources) != 0;
}

bool tsCellDragging::StartCellDrag(const VCellScrolledView& view, const VClic& click, tsCellPosition cell) {
    const SelectionKind kind = sheet_.ClassifySelection();
    const uint32_t area = sheet_.GetAreaReference();
    source_.reset();
    // Without a description the drag still starts, but with no source: the pasteboard gets no
    // cell, and the event reports -1, -1.
    if (const std::optional<AreaDescription> description = gEngine->GetDragReference(area)) {
        source_ = tsDragRecord{.host_data = *description,
                               .host_number = gEngine->GetWindowValue(sheet_.GetNativeWindow()),
                               .host_object = AddressParam(sheet_.GetArea()),
                               .cell = cell,
                               .kind = static_cast<int32_t>(kind),
                               .offset = click - sheet_.GetCellRect(cell, Zoom::kZoomed).Position()};
    }
    const VPoint start = ToScreen(sheet_, click + view.GetContentOrigin());
    // An older host counts as having begun the drag at once. With a newer one this stays false
    // until `BeginCellDrag` runs inside the call below, so it must be set before that call.
    has_begun_ = gEngine->GetHostVersion() < kHostBeginsDrags;
    // If this is dropped on another sheet, its method may clear here what it has moved. That is the person's
    // doing too, and an Undo there does not bring it back.
    const StHostMethod of_drop(sheet_.Turn(), tsReason::kAsked);
    gEngine->StartAreaDrag({.x = start.x, .y = start.y, .argument = area, .mode = DragOf(kind).action});
    source_.reset();
    return has_begun_;
}

void tsCellDragging::BeginCellDrag(VDragDropDragger& drag) {
    has_begun_ = true;
    if (source_ && drag.GetDragReference()) {
        source_->drag_reference = drag.GetDragReference();
        PutDraggedCell(*source_, drag.GetScrap());
    }
    sheet_.CallHostAreaEvent(tsHostEvent::kDragStarted, source_.value_or(tsDragRecord()).cell);
}

// ---- Dropping on the sheet

bool tsCellDragging::AcceptsCellDrag(const VDragDropDragger& drag, VPoint point) const {
    return IsOverDropZone(sheet_, point, drag.GetActions());
}

void tsCellDragging::TrackCellDrag(const VDragDropDragger& drag, VPoint point, int32_t state) {
    destination_.reset();
    // A leave forgets the target and has the sheet repainted, which removes the mark without
    // inverting it again.
    if (state == drag_state::kLeave) {
        target_ = {};
        sheet_.Invalidate();
        return;
    }
    const tsSheetOwner* area = sheet_.GetArea();
    // The area's option word limits the actions. Without an area none remain, and the target is
    // empty.
    const uint32_t welcome = area ? area->GetHostOptionWord() : 0;
    DrawDropFeedback(FindDropTarget(sheet_, point, drag.GetActions() & welcome));
}

void tsCellDragging::DrawDropFeedback(const tsDropTarget& target) {
    // The new target is stored even if its mark is the same, since its place or cell may differ.
    // An equal mark needs no drawing, as inverting it twice would leave it as it was.
    const VRect old_mark = std::exchange(target_, target).mark;
    if (old_mark == target.mark) return;
    const VDrawScope painter(sheet_);
    if (!painter) return;
    const StClip clip(*painter,
                      VRect::Signed(0, 0, sheet_.GetWidth() - sheet_.GetScrollBarRoom(Axis::kHorizontal),
                                    sheet_.GetHeight() - sheet_.GetScrollBarRoom(Axis::kVertical)));
    const StPenMode invert(*painter, PenMode::kInvert);
    painter->SetFillColor(LookColor::kBlack);
    painter->SetFillPattern(Pattern::kGray);
    painter->SetPenSize(2);
    // Inverting the old mark again restores what was under it, so one loop removes the old mark
    // and shows the new one.
    for (const VRect& mark : {old_mark, target.mark}) {
        if (!mark.IsEmpty()) painter->FrameAndPaintRect(mark);
    }
}

void tsCellDragging::ReceiveCellDrop(VDragDropDragger& drag, const HostDropRecord& record) {
    // Copied first, because `DrawDropFeedback` replaces `target_` with an empty one.
    const tsDropTarget target = target_;
    DrawDropFeedback({});
    source_.reset();
    destination_.reset();
    if (record.source_marker != 0) {
        source_ = tsDragRecord{.host_data = record.source,
                               .host_number = record.source_number,
                               .host_object = record.source_object,
                               .kind = static_cast<int32_t>(record.actions),
                               .drag_reference = record.drag};
        // The cell and the offset come from the pasteboard alone. For a drag that put none there,
        // they keep their defaults.
        GetDraggedCell(drag.GetScrap(), *source_);
    }
    if (record.destination_marker == 0) return;
    // A refused drop leaves neither end behind, so `ReportCellDrop` then has nothing to report.
    if (!target.TakesDrop()) {
        source_.reset();
        sheet_.Invalidate(RedrawMode::kNow);
        return;
    }
    // With the target's corner at 120, 40 and the drop at 125, 47, the offset is 5, 7.
    const VPoint point = FromScreen(sheet_, {record.where.h, record.where.v});
    destination_ = tsDragRecord{.host_data = record.destination,
                                .host_number = record.destination_number,
                                .host_object = record.destination_object,
                                .cell = target.cell,
                                .kind = static_cast<int32_t>(target.place),
                                .offset = point - target.corner,
                                .drag_reference = record.drag};
    // In case the sheet was drawn again under the mark.
    sheet_.RequestRedraw();
}

void tsCellDragging::ReportCellDrop() {
    if (destination_) sheet_.CallHostAreaEvent(tsHostEvent::kDropped, destination_->cell);
}
