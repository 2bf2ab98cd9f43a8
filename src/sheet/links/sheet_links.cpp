/*
 * Ties the sheet to its data sources: at most one linked range, whose columns stand in the column
 * headers too, and the bound cells by link id. Each change of the range has to keep both places in
 * step, which is why links go in and out through SetHeaderLink. revision_ counts changes to the
 * columns, and records_revision_ replacements of the records. The other methods choose the current
 * record as a person moves about, find the row that shows it, and notice when a method has moved
 * it.
 */
#include "sheet/links/sheet_links.h"

#include <algorithm>

#include "core/scope_exit.h"
#include "forms/area/plug_in_doc_mgr.h"
#include "host/engine/engine.h"
#include "model/host_refusals.h"
#include "sheet/content/header.h"
#include "sheet/content/open_document.h"
#include "sheet/links/sources/bound_cell.h"
#include "sheet/links/sources/host_fields.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"

tsSheetLinks::tsSheetLinks(tsTessera& sheet) : sheet_(sheet) {}

tsSheetLinks::~tsSheetLinks() = default;

std::vector<tsBoundCell*> tsSheetLinks::GetBoundCells() const {
    std::vector<tsBoundCell*> cells;
    for (auto entry = cells_.rbegin(); entry != cells_.rend(); ++entry) cells.push_back(entry->second);
    return cells;
}

void tsSheetLinks::AddBoundCell(tsBoundCell& cell) {
    // Stores the bare address, so the cell has to be removed, still under the same link id, before
    // it is destroyed.
    cells_[cell.GetLinkId()] = &cell;
}

void tsSheetLinks::RemoveBoundCell(const tsBoundCell& cell) {
    cells_.erase(cell.GetLinkId());
}

std::shared_ptr<tsLinkedColumn> tsSheetLinks::GetColumn(int32_t column) const {
    if (!range_) return nullptr;
    const auto* header = static_cast<const tsColHeader*>(sheet_.GetHeader(Axis::kColumns, column));
    return header ? header->linked_column : nullptr;
}

tsLinkedSource tsSheetLinks::GetSource() const {
    const auto first = range_ ? GetColumn(range_->GetFirstColumn()) : nullptr;
    if (!first) return tsLinkedSource::kNothing;
    return first->GetSource() == tsColumnSource::kArray ? tsLinkedSource::kArrays : tsLinkedSource::kRecords;
}

void tsSheetLinks::SetHeaderLink(int32_t column, std::shared_ptr<tsLinkedColumn> link) {
    static_cast<tsColHeader&>(sheet_.MakeLineData(Axis::kColumns, column)).linked_column = std::move(link);
    sheet_.PurgeCell({column, kHeaderMark});
}

void tsSheetLinks::AttachColumns(int32_t first_row, int16_t table, const tsLinkedColumns& columns) {
    ++revision_;
    if (!range_) ExchangeRange(std::make_shared<tsLinkedRange>(first_row));
    if (range_->GetTable() == 0) range_->SetTable(table);
    for (const auto& column : columns) {
        // The former link leaves before the new one comes, so that range and header hold one link
        // for each column.
        if (const auto former = GetColumn(column->GetColumn())) Unlink(*former);
        range_->AddColumn(column);
        SetHeaderLink(column->GetColumn(), column);
        column->Link(sheet_);
    }
    Refresh();
    sheet_.SetModified();
}

// The header and the range both let go of the column here, so the caller has to hold a shared
// pointer to it.
void tsSheetLinks::Unlink(tsLinkedColumn& column) {
    column.Unlink();
    SetHeaderLink(column.GetColumn(), nullptr);
    range_->RemoveColumn(column);
}

tsLinkedColumns tsSheetLinks::GetColumnsIn(int32_t first, int32_t last) const {
    tsLinkedColumns found;
    if (!range_) return found;
    for (const auto& column : range_->GetColumns()) {
        if (column->GetColumn() >= first && column->GetColumn() <= last) found.push_back(column);
    }
    return found;
}

void tsSheetLinks::CloseUpLinkedColumns(int32_t first, int32_t count) {
    if (!range_) return;
    const int32_t last = MovedBound(first - 1, count);
    // Runs while the links still stand, and as far as the last linked column, since those to the
    // right move too.
    sheet_.RecalcLinkedDependents(first, std::max(last, range_->GetLastColumn()));
    ++revision_;
    for (const auto& column : GetColumnsIn(first, last)) Unlink(*column);

    const tsLinkedColumns moving = GetColumnsIn(first, kEndOfSheet);
    // The shift changes what GetColumn returns, so the old headers are cleared before it and the
    // new ones set after it: with two columns gone, 5, 6 and 7 become 3, 4 and 5.
    for (const auto& column : moving) SetHeaderLink(column->GetColumn(), nullptr);
    range_->ShiftColumns(first, -count);
    for (const auto& column : moving) SetHeaderLink(column->GetColumn(), column);
    Refresh();
    sheet_.SetModified();
}

void tsSheetLinks::SucceedRange(int16_t table) {
    ++revision_;
    auto successor = std::make_shared<tsLinkedRange>(range_->GetFirstRow(), table);
    successor->SetCounts(range_->GetRowCount(), range_->GetRowCount());
    ExchangeRange(std::move(successor));
}

std::shared_ptr<tsLinkedRange> tsSheetLinks::ExchangeRange(std::shared_ptr<tsLinkedRange> range) {
    ++records_revision_;
    if (range_) {
        range_->Detach();
        for (const auto& column : range_->GetColumns()) SetHeaderLink(column->GetColumn(), nullptr);
    }
    // From here `range` holds the former one, possibly null, which goes back to the caller.
    range_.swap(range);
    if (!range_ || range_->GetRowCount() > 0) ForgetLastRow();
    if (range_) {
        for (const auto& column : range_->GetColumns()) {
            SetHeaderLink(column->GetColumn(), column);
            column->Link(sheet_);
        }
    }
    return range;
}

void tsSheetLinks::AdoptStoredRange(std::shared_ptr<tsLinkedRange> range) {
    // A sheet of 10 rows has 7 for a range from row 4. One from row 11 has 0 and keeps its columns
    // with no rows; from row 12 on it loses them.
    const int32_t rows_left = sheet_.GetRowCount() - range->GetFirstRow() + 1;
    for (const auto& column : tsLinkedColumns(range->GetColumns())) {
        if (rows_left < 0 || column->GetColumn() > sheet_.GetColumnCount()) range->RemoveColumn(*column);
    }
    range->SetRowCount(std::min(range->GetRowCount(), std::max(rows_left, 0)));
    // The count holds for the exchange and the refresh alone, and is reset however they end.
    const ScopeExit opened([this] { opened_row_count_ = 0; });
    opened_row_count_ = range->GetRowCount();
    ExchangeRange(std::move(range));
    Refresh();
}

void tsSheetLinks::SetLinkedWindow(int32_t first, int32_t count) {
    if (!range_) return;
    range_->SetRecordSpan(first, count);
    RecordsReplaced();
    Refresh();
}

void tsSheetLinks::LoadRecordOf(tsCellPosition cell) {
    // A program has chosen its record itself.
    if (!sheet_.Turn().IsPersons()) return;
    const auto has_record = [&] {
        return range_ && range_->GetTable() != 0 && range_->HasRecordAt(cell.row);
    };
    if (!has_record()) return;
    const tsCellData* beside =
        cell.IsCell() && !sheet_.IsLinkedCell(cell) ? sheet_.GetCellData(cell) : nullptr;
    if (beside && (beside->ShowsHostData() || beside->HasCellControl(sheet_))) return;
    // The method of a control that somebody has just left is for the record that still shows.
    if (tsSheetOwner* area = sheet_.GetArea()) area->RunQueuedCallbacks();
    // Asked again, because the callbacks may have changed the range or its rows.
    if (!has_record() || !MayChooseRecord(range_->GetTable())) return;
    SaveEntries();
    // The copy keeps the range alive while the move to the record runs.
    if (const auto range = range_) range->GoToPosition(range->PositionOf(range->RecordOfRow(cell.row)));
}

void tsSheetLinks::SaveOtherEntries() {
    if (range_ && range_->GetTable() != 0) SaveEntries();
}

bool tsSheetLinks::MayChooseRecord(int16_t table) const {
    if (table == 0) return true;
    tsSheetOwner* area = sheet_.GetArea();
    const bool is_on_record = area && area->GetTable() == table && area->GetDocMgr().IsBound();
    // A table whose record the area itself has open is left alone, and a failed query counts as
    // busy.
    return !is_on_record && gEngine->IsTableIdle(table).Or(false);
}

void tsSheetLinks::ShowEntry(tsHostState entry) {
    shown_entry_ = std::move(entry);
    for (const tsBoundCell* cell : GetBoundCells())
        sheet_.ContentChanged(tsRange::OfCell(cell->GetPosition()));
    if (range_) range_->RecalcReaders(sheet_);
}

int32_t tsSheetLinks::FindShownRow(int32_t column) const {
    if (shown_entry_.IsNothing()) return 0;
    const std::shared_ptr<tsLinkedRange> range = range_;
    const std::shared_ptr<tsLinkedColumn> link = GetColumn(column);
    if (!link || link->FindOwnField(sheet_) != shown_entry_.own) return 0;
    // Without fields, the place is the number in the list itself.
    if (!shown_entry_.fields) return range->RowOfRecord(shown_entry_.place);
    // The current record of another table is not that of a row.
    const bool is_listed = shown_entry_.fields->own.table == range->GetTable();
    // Turns a place in the selection into a number in the list: if PositionOf(0) is 20, place 23
    // is record 3.
    return is_listed ? range->RowOfRecord(shown_entry_.place - range->PositionOf(0)) : 0;
}

void tsSheetLinks::MethodsHaveAnswered() {
    // A record that is open in a form stays current.
    if (range_ && range_->CanRefreshAtOnce()) range_->RecordsMayHaveChanged(sheet_);
}

void tsSheetLinks::RecordsReplaced() {
    ++records_revision_;
    if (range_) range_->SetNeedsRecount();
}

uint32_t tsSheetLinks::GetSelectionRevision(int16_t table) {
    Selection& selection = watched_.try_emplace(table, table).first->second;
    // Nobody has heard of changes so far.
    if (selection.link.GetLinkId() == 0) {
        selection.link.Link(sheet_);
        SelectionReplaced(table);
    }
    return selection.revision;
}

void tsSheetLinks::NoteMovesDuring(const std::function<void()>& method) {
    const tsOpenDocument document(sheet_);
    const StUnreadData unread;
    std::vector<tsHostState> current;
    // Makes sure that the table of the list is among those watched, and so compared below.
    if (range_ && range_->GetTable() != 0) std::ignore = GetSelectionRevision(range_->GetTable());
    for (const auto& [table, selection] : watched_) current.push_back(StateOfCurrentRecord({table, 0}));
    method();
    // The method may have closed the document, and then no member may be touched.
    if (!document.IsStillOpen()) return;
    // Goes through the copies, since the method may have changed watched_.
    for (const tsHostState& former : current) {
        if (former.IsNothing()) continue;
        const int16_t table = former.fields->own.table;
        // Read with the fields of the former state, so that the two can be compared.
        const tsHostState now = StateOfCurrentRecord({table, 0}, former.fields);
        const bool has_stayed =
            now.place == former.place && now.list_size == former.list_size && IsUnchanged(former, now);
        if (has_stayed) continue;
        SelectionReplaced(table);
        if (range_ && range_->GetTable() == table) RecordsReplaced();
    }
}

StPrefetchedRows::StPrefetchedRows(tsTessera& sheet, const tsRange& block)
    : range_(sheet.Links().GetRange()) {
    // `this` names the window, so the destructor gives up the same one. The shared pointer keeps
    // the range alive even if the sheet exchanges it meanwhile.
    if (range_ && !sheet.GetLinkedExtent().Intersection(block).IsEmpty())
        range_->FetchWindow(sheet, this, range_->RecordsOfRows(block));
}

StPrefetchedRows::~StPrefetchedRows() {
    if (range_) range_->DropWindow(this);
}
