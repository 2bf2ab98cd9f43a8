// How the rows of a sheet follow the records that its linked range shows.

#include <algorithm>
#include <utility>

#include "core/may_run_host.h"
#include "core/scope_exit.h"
#include "forms/area/plug_in_doc_mgr.h"
#include "sheet/content/follow_change.h"
#include "sheet/gate/user_actions.h"
#include "sheet/links/rows_in_use.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/bound_cell.h"
#include "sheet/links/undo_linked_range.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

namespace {

/// Notes that rows have come or gone with records. That modifies the document, but is no reason to store it
/// over one that could not be read.
void NoteHostChange(tsTessera& sheet) {
    tsSheetOwner* area = sheet.GetArea();
    if (!area || !area->GetDocMgr().HasUnreadableDocument()) sheet.SetModified();
}

}  // namespace

void tsSheetLinks::LinesInserted(const tsLineSpan& inserted) {
    if (!range_) return;
    if (inserted.axis == Axis::kColumns) {
        if (last_row_) last_row_->Follow(tsInsertion{inserted});
        return range_->ShiftColumns(inserted.first, inserted.count);
    }
    // A list without rows may lie below the grid, and stays where it is when that grows.
    if (inserted.Last() >= sheet_.GetRowCount() || resized_list_start_ != 0) return;
    if (inserted.first <= range_->GetFirstRow())
        range_->SetFirstRow(MovedBound(range_->GetFirstRow(), inserted.count));
}

void tsSheetLinks::DeleteColumns(const tsLineSpan& deleted) {
    const tsLinkedColumns leaving = GetColumnsIn(deleted.first, deleted.Last());
    if (leaving.empty()) return;
    const bool is_recorded = sheet_.UndoMgr().IsRecording();
    if (is_recorded) sheet_.UndoMgr().Add<tsUndoLinkedRange>();
    for (const auto& column : leaving) Unlink(*column);
    if (range_->IsEmpty()) is_recorded ? EndRange() : LeaveRange();
}

void tsSheetLinks::LinesDeleted(const tsLineSpan& deleted) {
    if (!range_) return;
    if (deleted.axis == Axis::kColumns) {
        if (last_row_) last_row_->Follow(tsDeletion{deleted});
        // A method of the host may have linked more of these since `DeleteColumns`.
        for (const auto& column : GetColumnsIn(deleted.first, deleted.Last())) {
            column->Unlink();
            range_->RemoveColumn(*column);
        }
        return range_->ShiftColumns(deleted.first, -deleted.count);
    }
    if (deleted.first > range_->GetLastRow()) return;
    const tsLineSpan rows = SpanAfter(range_->GetRows(), tsDeletion{deleted});
    if (resized_list_start_ == 0) range_->SetRowCount(std::max(rows.count, range_->GetFilledCount()));
    range_->SetFirstRow(rows.first);
}

void tsSheetLinks::PutBackRows(const tsLineSpan& rows) {
    if (!range_ || (range_->GetFirstRow() == rows.first && range_->GetRowCount() == rows.count)) return;
    range_->SetFirstRow(rows.first);
    range_->SetRowCount(rows.count);
    if (rows.count > 0) ForgetLastRow();
    // The host may have more records by now than there were rows.
    RefreshLater();
    sheet_.RecalcLineDependents({Axis::kRows, rows.first, kEndOfSheet - rows.first});
}

void tsSheetLinks::GiveRowsBack(const tsLineSpan& lost) {
    ChangeRowsForHost([&]() MAY_RUN_HOST {
        tsLineSpan list{Axis::kRows, lost.first, 0};
        if (range_ && lost.first == range_->GetLastRow() + 1) {
            list = range_->GetRows();
            range_->SetCounts(list.count + lost.count, range_->GetFilledCount());
        }
        ResizeRows(list, list.count + lost.count);
    });
}

void tsSheetLinks::Refresh() {
    sheet_.RequestRedraw();
    // Rows must not come or go in the midst of an undo step, or while a method hears of others that do.
    refresh_due_ = resized_list_start_ != 0 || sheet_.UndoMgr().IsRunning();
    const std::shared_ptr<tsLinkedRange> range = range_;
    if (!range || refresh_due_) return;

    const bool ends = range->IsEmpty();
    if (!ends && !range->Update(sheet_)) return;
    const std::optional<int32_t> record_count = ends ? 0 : range->Recount(sheet_);
    if (range_ != range) return;
    if (record_count && sheet_.IsEditing() && CountRowsFor(*range, *record_count) != range->GetRowCount()) {
        sheet_.FinishFormula();
        if (!sheet_.IsEditing() || range_ != range) {
            // Storing it may have changed the records, or linked other columns.
            if (range_) range_->SetNeedsRecount();
            return Refresh();
        }
    }
    if (ends) return LeaveRange();
    // Before, for the formulas that read rows which go; after, for those that read rows which come.
    sheet_.RecalcRangeDependents({range->GetFirstColumn(), range->GetFirstRow(), range->GetLastColumn(),
                                  std::max(range->GetFirstRow(), range->GetLastRow())});
    if (record_count) FitRows(*range, *record_count);
    sheet_.RecalcLinkedDependents(1, kEndOfSheet);
}

int32_t tsSheetLinks::CountRowsFor(const tsLinkedRange& range, int32_t record_count) const {
    const int32_t least = std::max(record_count, opened_row_count_);
    return std::max(least, CountRowsInUse(sheet_, range.GetRows(), least));
}

void tsSheetLinks::FitRows(tsLinkedRange& range, int32_t record_count) {
    const ScopeExit resized([this, outer = std::exchange(resized_list_start_, range.GetFirstRow())] {
        resized_list_start_ = outer;
    });
    int32_t row_count = CountRowsFor(range, record_count);
    // What is typed in the row below the list would look like a record's, and be in none.
    if (LeaveRowsFrom(range.GetFirstRow() + row_count, range.RowOfRecord(std::max(record_count, 1)))) {
        // The host has heard of this, and may have done anything.
        if (range_.get() != &range) return;
        row_count = CountRowsFor(range, record_count);
    }
    const tsLineSpan list = range_->GetRows();
    range.SetCounts(row_count, record_count);
    if (row_count == list.count) return;
    ChangeRowsForHost([&]() MAY_RUN_HOST { ResizeRows(list, row_count); });
}

bool tsSheetLinks::LeaveRowsFrom(int32_t first, int32_t next) {
    const int32_t row = sheet_.GetCurrentCell().row;
    if (row < first || row > range_->GetLastRow()) return false;
    LoseCurrentCell(sheet_, Axis::kRows, next);
    return true;
}

void tsSheetLinks::EndRange() {
    if (!range_) return;
    const tsLineSpan list = range_->GetRows();
    ExchangeRange(nullptr);
    ResizeRows(list, CountRowsInUse(sheet_, list, 0));
}

void tsSheetLinks::LeaveRange() {
    if (!range_) return;
    ++revision_;
    const std::shared_ptr<tsLinkedRange> range = range_;
    // As the host hears of this, it may link other columns.
    const int32_t first = range->GetFirstRow() + CountRowsInUse(sheet_, range_->GetRows(), 0);
    if (LeaveRowsFrom(first, first) && range_ != range) return;
    ChangeRowsForHost([this]() MAY_RUN_HOST { EndRange(); });
}

void tsSheetLinks::ResizeRows(const tsLineSpan& rows, int32_t count) {
    if (count == rows.count) return;
    const ScopeExit resized(
        [this, outer = std::exchange(resized_list_start_, rows.first)] { resized_list_start_ = outer; });
    const int32_t end = rows.first + rows.count;
    if (count < rows.count)
        return sheet_.DeleteLines(Axis::kRows, rows.first + count, rows.count - count, AdjustSelection::kYes);
    if (rows.count > 0 && end <= sheet_.GetRowCount() + 1) {
        sheet_.InsertRowsLikeAbove(end, count - rows.count);
    } else {
        sheet_.InsertLines(Axis::kRows, end, count - rows.count, AdjustSelection::kYes);
        const bool are_first = range_ && rows.count == 0 && rows.first == range_->GetFirstRow();
        if (const auto last_row = are_first ? std::move(last_row_) : nullptr)
            last_row->PassTo(sheet_, {Axis::kRows, end, count});
    }
}

void tsSheetLinks::RowsLeave(const tsLineSpan& deleted, std::vector<tsRangeList*> areas) {
    if (!range_ || deleted.axis == Axis::kColumns) return;
    // Rows that go with records are no longer counted.
    const tsLineSpan rows = resized_list_start_ == deleted.first ? deleted : range_->GetRows();
    const bool are_all = range_->GetFilledCount() == 0 && rows.count > 0 && deleted.first <= rows.first &&
                         rows.Last() <= deleted.Last();
    if (are_all) last_row_ = std::make_unique<tsLastRow>(sheet_, rows, std::move(areas));
}

tsLastRow* tsSheetLinks::FindLastRowIn(const tsRange& cells) const {
    if (!last_row_) return nullptr;
    const int32_t place = range_->GetFirstRow();
    const bool reaches_over = cells.top < place && place <= cells.bottom;
    const bool has_columns = cells.top <= place && cells.bottom == kEndOfSheet;
    return reaches_over || has_columns ? last_row_.get() : nullptr;
}

void tsSheetLinks::ForgetLastRow() {
    if (const auto last_row = std::move(last_row_)) last_row->Forget();
}

void tsSheetLinks::ChangeRowsForHost(const std::function<void()>& change) {
    const StUndoSuspension no_undo(sheet_.UndoMgr());
    const ScopeExit changed([this, was_modified = sheet_.IsModified()] {
        sheet_.SetModified(was_modified);
        NoteHostChange(sheet_);
    });
    change();
}

void tsSheetLinks::Refetch() {
    if (range_) range_->SetNeedsRecount();
    Refresh();
    for (const tsBoundCell* cell : GetBoundCells())
        sheet_.RecalcRangeDependents(tsRange::OfCell(cell->GetPosition()));
    if (range_) range_->ForgetValues();
    sheet_.RecalcLinkedDependents(1, kEndOfSheet);
    sheet_.Pictures().RefreshFromSources(tsFetchedSize::kAsGiven);
}

void tsSheetLinks::HostChangesReported() {
    RefreshLater();
    NoteHostChange(sheet_);
    // To count the records may run a method, which may unlink them.
    if (const auto range = range_; range && sheet_.IsEditing()) range->RefreshWithinRows(sheet_);
    RefreshIfDue();
}

void tsSheetLinks::RefreshIfDue() {
    if (const auto range = range_; range && range->CanCountAgain(sheet_)) RefreshLater();
    if (!refresh_due_ || IsCallingHost() || sheet_.UndoMgr().IsInStep()) return;
    // Rows that come or go would end a formula in the middle of a word.
    if (range_ && (sheet_.IsEditing() || !range_->CanRefreshAtOnce())) return;
    if (range_) NoteHostChange(sheet_);
    Refresh();
}
