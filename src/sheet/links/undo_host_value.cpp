/*
 * Puts a former value back into the host through the linked or bound cell that now shows it. Run
 * first moves the remembered cell past later changes of the sheet. FindCell then looks the record
 * up and accepts it only while it still holds what the edit has left. If that or the storing
 * fails, the person gets a message.
 */
#include "sheet/links/undo_host_value.h"

#include <utility>

#include "model/styles/display_format.h"
#include "sheet/content/follow_change.h"
#include "sheet/content/open_document.h"
#include "sheet/gate/edit_gate.h"
#include "sheet/links/record_finder.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/linked_range.h"
#include "sheet/links/store_in_host.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

std::optional<tsCellPosition> tsUndoHostValue::FindCell(tsTessera& sheet) const {
    const std::optional<tsKnownRecord> found = tsRecordFinder::OfStep(sheet).Find(record_, cell_);
    if (!found || !HasSameValue(record_.state, found->state)) return std::nullopt;
    // Record number 0 has no row to look up in the linked range, so the step's own cell serves.
    if (found->number == 0) return cell_;
    const std::shared_ptr<tsLinkedRange> range = sheet.Links().GetRange();
    const tsCellPosition cell{found->column, range ? range->RowOfRecord(found->number) : 0};
    return sheet.IsLinkedCell(cell) ? std::optional(cell) : std::nullopt;
}

std::optional<tsMessage> tsUndoHostValue::Run(tsTessera& sheet) {
    const tsCellPosition former_cell = cell_;
    // FindCell searches with the moved cell. A failed run puts the former one back, or the same
    // changes would count twice: row 5 with two rows inserted above becomes 7, then 9.
    cell_ = PositionAfter(cell_, sheet.UndoMgr().ChangesSince(*this)).value_or(kNoCell);
    std::optional<tsCellPosition> cell = FindCell(sheet);
    const bool is_locked =
        cell && tsEditGate(sheet).WhyNotChange({tsRange::OfCell(*cell)}) == tsObstacle::kLockedCells;
    if (cell && !is_locked && make_current_ == tsMakeCurrent::kYes) {
        // The host hears of that, and may sort the list.
        const tsOpenDocument document(sheet);
        sheet.SetCurrentCell(*cell, ScrollIntoView::kYes, RedrawMode::kInvalidate);
        // Once the host has run, the sheet may be closed or the record in another row, so the
        // first answer no longer holds.
        cell = document.IsStillOpen() ? FindCell(sheet) : std::nullopt;
    }
    if (cell && !is_locked && sheet.SetCellValue(*cell, former_->Clone(), tsEntry::kRaw)) return {};
    // The next attempt finds it from there.
    const tsCellPosition present_cell = std::exchange(cell_, former_cell);
    if (is_locked) return tsMessage::kCellsAreLocked;
    tsHostState former = record_.state;
    former.SetValue(former_);
    tsRecordFinder::OfStep(sheet).GiveUp(former);
    sheet.UndoMgr().NoteNotPutBack(DescribeValue(present_cell, former_.get()));
    return tsMessage::kNotPutBack;
}
