#include "sheet/links/undo_host_value.h"

#include "model/host_refusals.h"
#include "model/styles/display_format.h"
#include "sheet/links/linked_content.h"
#include "sheet/links/record_finder.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/linked_range.h"
#include "sheet/links/store_in_host.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

tsCellPosition tsUndoHostValue::CellOf(const tsTessera& sheet, const tsKnownRecord& record) const {
    if (record.number == 0) return cell_;
    const std::shared_ptr<tsLinkedRange> range = sheet.Links().GetRange();
    return range ? tsCellPosition{record.column, range->RowOfRecord(record.number)} : kNoCell;
}

bool tsUndoHostValue::Store(tsTessera& sheet, const tsKnownRecord& record) const {
    const tsCellPosition cell = CellOf(sheet, record);
    if (!cell.IsCell()) return false;
    std::unique_ptr<VValue> value = other_value_->Clone();
    if (record.number > 0 && !sheet.IsLinkedCell(cell))
        return tsLinkedContent::StoreInRecord(sheet, record.column, record.number, std::move(value));
    return sheet.SetCellValue(cell, std::move(value), tsEntry::kRaw);
}

tsUndoHostValue::Outcome tsUndoHostValue::Run(tsTessera& sheet) {
    tsRecordFinder& finder = sheet.Links().GetRecordFinder();
    std::optional<tsKnownRecord> found = finder.Find(record_, cell_);
    if (found && make_current_ == tsMakeCurrent::kYes && HasSameValue(record_.state, found->state)) {
        const tsCellPosition cell = CellOf(sheet, *found);
        if (found->number > 0 && !sheet.IsLinkedCell(cell)) {
            sheet.UndoMgr().CallAfterStep([&sheet, cell] { (void)MakeCurrent(sheet, cell); });
        } else {
            // The host hears of that, and may sort the list.
            if (!MakeCurrent(sheet, cell)) return Outcome::kWaits;
            found = finder.Find(record_, cell_);
        }
    }
    if (!found) return Outcome::kWaits;
    std::shared_ptr<const VValue> former = found->state.value;
    tsKnownRecord changed = *found;
    changed.state.SetValue(other_value_);
    if (!HasSameValue(record_.state, found->state)) {
        // The host drops what nobody has saved when another record becomes current.
        if (!HasSameValue(changed.state, found->state)) return Outcome::kOvertaken;
        former = record_.state.value;
    } else {
        finder.BeginSaving(*found);
        if (!Store(sheet, *found)) return Outcome::kWaits;
        finder.FollowSaved(changed, cell_);
        sheet.RequestRedraw();
    }
    record_ = std::move(changed);
    other_value_ = std::move(former);
    return Outcome::kDone;
}

void tsUndoHostValue::MoveTo(tsTessera& sheet, bool undone) {
    // A step that was refused one way has nothing to do on the way back.
    awaits_host_ = is_undone_ != undone && Run(sheet) != Outcome::kDone;
    if (!awaits_host_) {
        is_undone_ = undone;
        return;
    }
    StHostRefusals::Note();
    sheet.UndoMgr().NoteNotPutBack(DescribeValue(cell_, other_value_.get()));
}
