#include "sheet/links/undo_host_value.h"

#include <utility>

#include "model/styles/display_format.h"
#include "sheet/content/follow_change.h"
#include "sheet/content/open_document.h"
#include "sheet/gate/edit_gate.h"
#include "sheet/links/linked_content.h"
#include "sheet/links/record_finder.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/linked_range.h"
#include "sheet/links/store_in_host.h"
#include "sheet/tessera.h"
#include "sheet/undo/put_back_cells.h"
#include "sheet/undo/undo_manager.h"

tsCellPosition tsUndoHostValue::CellOf(const tsTessera& sheet, const tsKnownRecord& record) const {
    if (record.number == 0) return cell_;
    const std::shared_ptr<tsLinkedRange> range = sheet.Links().GetRange();
    return range ? tsCellPosition{record.column, range->RowOfRecord(record.number)} : kNoCell;
}

bool tsUndoHostValue::Store(tsTessera& sheet, tsKnownRecord record) {
    const tsCellPosition cell = CellOf(sheet, record);
    if (!cell.IsCell()) return false;
    if (record.number == 0 || sheet.IsLinkedCell(cell))
        return sheet.SetCellValue(cell, former_->Clone(), tsEntry::kRaw);
    // The list has yet to get this row back.
    tsRecordFinder& finder = tsRecordFinder::OfStep(sheet);
    std::shared_ptr<const VValue> left = std::exchange(record.state.value, nullptr);
    record.state.SetValue(former_);
    finder.BeginSaving(record);
    if (!tsLinkedContent::StoreInRecord(sheet, record.column, record.number, former_->Clone())) return false;
    finder.FollowSaved(record, cell_);
    sheet.UndoMgr().Add(
        std::make_unique<tsUndoHostValue>(cell_, make_current_, std::move(record), std::move(left)));
    return true;
}

bool tsUndoHostValue::PutBack(tsTessera& sheet, std::optional<tsKnownRecord> found) {
    tsRecordFinder& finder = tsRecordFinder::OfStep(sheet);
    if (found && make_current_ == tsMakeCurrent::kYes && HasSameValue(record_.state, found->state)) {
        const tsCellPosition cell = CellOf(sheet, *found);
        if (found->number > 0 && !sheet.IsLinkedCell(cell)) {
            StPutBackCells::Find(sheet)->Show(cell);
        } else {
            // The host hears of that, and may sort the list.
            const tsOpenDocument document(sheet);
            sheet.SetCurrentCell(cell, ScrollIntoView::kYes, RedrawMode::kInvalidate);
            if (!document.IsStillOpen()) return false;
            found = finder.Find(record_, cell_);
        }
    }
    return found && HasSameValue(record_.state, found->state) && Store(sheet, std::move(*found));
}

std::optional<tsMessage> tsUndoHostValue::Run(tsTessera& sheet) {
    const tsCellPosition former_cell = cell_;
    cell_ = PositionAfter(cell_, sheet.UndoMgr().ChangesSince(*this)).value_or(kNoCell);
    std::optional<tsKnownRecord> found = tsRecordFinder::OfStep(sheet).Find(record_, cell_);
    const tsRange cell = tsRange::OfCell(found ? CellOf(sheet, *found) : kNoCell);
    const bool is_locked = found && tsEditGate(sheet).WhyNotStore(cell) == tsObstacle::kLockedCells;
    if (!is_locked && PutBack(sheet, std::move(found))) return {};
    // The next attempt finds it from there.
    const tsCellPosition present_cell = std::exchange(cell_, former_cell);
    if (is_locked) return tsMessage::kCellsAreLocked;
    tsHostState former = record_.state;
    former.SetValue(former_);
    tsRecordFinder::OfStep(sheet).GiveUp(former);
    sheet.UndoMgr().NoteNotPutBack(DescribeValue(present_cell, former_.get()));
    return tsMessage::kNotPutBack;
}
