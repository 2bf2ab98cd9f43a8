/*
 * Maps a stretch of sheet rows to host records or array elements, counts them and serves their
 * values. Update links the table's selection and tells whether Recount is due; SetCounts then
 * takes the numbers in. FetchElement looks in the window cache first, fills it for a pane, and
 * otherwise reads ahead for formulas through FetchInTurn; both ways end in FetchBlock. Since the
 * host may run methods during a call, flags are cleared before asking, and the cache's generation
 * and the host's moment are compared afterwards.
 */
#include "sheet/links/sources/linked_range.h"

#include <algorithm>
#include <set>
#include <utility>

#include "core/scope_exit.h"
#include "host/engine/engine.h"
#include "host/engine/host_moment.h"
#include "model/cells/range.h"
#include "model/host_refusals.h"
#include "model/language_error.h"
#include "model/stored_data.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/call_back_column.h"
#include "sheet/links/sources/field_column.h"
#include "sheet/tessera.h"
#include "values/streams/stream.h"
#include "views/grid/cell_scrolled_view.h"

namespace {

constexpr int16_t kVersion = 1;
/// A code, a version and a column.
constexpr int32_t kLeastStoredColumnSize = 10;

// Array columns need no table. Update drops the range's table once no column passes this test.
bool ShowsRecords(const std::shared_ptr<tsLinkedColumn>& column) {
    return column->GetSource() != tsColumnSource::kArray;
}

/// `pane` is a pane of the sheet, or the part of one that shows the cells.
tsRange VisibleRangeOf(const VView& pane) {
    // A splitted pane is asked for its part with the cells; another view must itself be a scrolled
    // cell view, or the default range results.
    const auto* whole = dynamic_cast<const VSplittedPane*>(&pane);
    const auto* cells = whole ? VCellView::GetPartView(whole) : dynamic_cast<const VCellScrolledView*>(&pane);
    return cells ? cells->GetVisibleRange() : tsRange();
}

std::optional<tsHostElement> ElementIn(const std::shared_ptr<tsRowBlock>& block, const tsLinkedColumn& column,
                                       int32_t record) {
    if (!block || !block->records.Contains(record)) return std::nullopt;
    const auto found = block->arrays.find(&column);
    if (found == block->arrays.end()) return std::nullopt;
    // Elements count from 1 within the block: in one that holds records 11 to 20, record 13 is
    // element 3. The block goes along because its array sets hold the data that the description
    // refers to.
    return tsHostElement::Of(found->second, record - block->records.first + 1, block);
}

}  // namespace

tsLinkedRange::tsLinkedRange(int32_t first_row, int16_t table) : first_row_(first_row), table_(table) {}

tsLinkedRange::tsLinkedRange(VStream& stream) {
    if (ReadVersion(stream, kVersion) < 0) throw tsLanguageError(kErrorNewerVersion);
    first_row_ = stream.GetLong();
    row_count_ = stream.GetLong();
    table_ = static_cast<int16_t>(stream.GetLong());
    // No rows at all is valid, as a range may wait for its first records. The filled count is not
    // stored: it starts at 0, with a recount due.
    if (first_row_ < 1 || first_row_ > kLastLinkableLine || row_count_ < 0 ||
        row_count_ > kLastLinkableLine) {
        throw tsLanguageError(kErrorDamagedData);
    }

    std::set<int32_t> taken;
    for (int32_t left = ReadCount(stream, kLeastStoredColumnSize); left > 0; --left) {
        columns_.push_back(tsLinkedColumn::Read(stream));
        // Two linked columns in the same sheet column count as damage.
        if (!taken.insert(columns_.back()->GetColumn()).second) throw tsLanguageError(kErrorDamagedData);
    }
    // Only now, as the numbers follow from the order of the complete list.
    NumberFieldColumns();
}

// The order must match what the reading constructor expects.
void tsLinkedRange::Write(VStream& stream) const {
    stream.PutWord(kVersion);
    stream.PutLong(first_row_);
    stream.PutLong(row_count_);
    // Widened without its sign: -1 is stored as 65535, and the cast on reading turns that into -1
    // again.
    stream.PutLong(static_cast<uint16_t>(GetTable()));
    stream.PutLong(static_cast<int32_t>(columns_.size()));
    for (const auto& column : columns_) column->Write(stream);
}

// Link, cached values and flags are not taken over, so the copy starts with a recount due. It does
// keep the filled count, on which CountRecords falls back when an array cannot tell its size.
std::unique_ptr<tsLinkedRange> tsLinkedRange::Clone() const {
    auto copy = std::make_unique<tsLinkedRange>(first_row_, GetTable());
    copy->row_count_ = row_count_;
    copy->filled_count_ = filled_count_;
    copy->span_start_ = span_start_;
    copy->span_count_ = span_count_;
    for (const auto& column : columns_) copy->columns_.push_back(column->Clone());
    return copy;
}

void tsLinkedRange::SetRowCount(int32_t count) {
    row_count_ = count;
    // With 8 of 10 rows filled, 9 rows change nothing more, while 5 rows cut the filled count to 5
    // and make a recount due.
    if (filled_count_ <= count) return;
    filled_count_ = count;
    SetNeedsRecount();
}

// Leaves the flags alone: while a recount is due, GetRecordCount still answers nothing.
void tsLinkedRange::SetCounts(int32_t row_count, int32_t record_count) {
    row_count_ = row_count;
    filled_count_ = record_count;
}

void tsLinkedRange::SetTable(int16_t table) {
    if (table == GetTable()) return;
    // The link watches the old table. Update makes a new one when it finds none.
    Unlink();
    table_ = table;
    filled_count_ = 0;
    SetNeedsRecount();
}

void tsLinkedRange::SetRecordSpan(int32_t first, int32_t count) {
    span_start_ = first;
    span_count_ = count;
    SetNeedsRecount();
}

int32_t tsLinkedRange::GetFirstColumn() const {
    int32_t first = kEndOfSheet;
    for (const auto& column : columns_) first = std::min(first, column->GetColumn());
    return first;
}

int32_t tsLinkedRange::GetLastColumn() const {
    int32_t last = 0;
    for (const auto& column : columns_) last = std::max(last, column->GetColumn());
    return last;
}

void tsLinkedRange::AddColumn(std::shared_ptr<tsLinkedColumn> column) {
    columns_.push_back(std::move(column));
    ColumnsChanged();
}

void tsLinkedRange::RemoveColumn(const tsLinkedColumn& column) {
    std::erase_if(columns_, [&](const auto& listed) { return listed.get() == &column; });
    ColumnsChanged();
}

// Values stay cached, since they are found by column object and not by its place in the sheet.
void tsLinkedRange::ShiftColumns(int32_t from, int32_t delta) {
    for (const auto& column : columns_) {
        if (column->GetColumn() >= from) column->SetColumn(MovedBound(column->GetColumn(), delta));
    }
}

// Cached arrays have the column's address as their key. They must go with the column, or a later
// one at the same address would find them.
void tsLinkedRange::ColumnsChanged() {
    ForgetValues();
    SetNeedsRecount();
}

// Counts field columns only: a field, an array and another field give the numbers 1 and 2. Recount
// repeats this, as columns and table may have changed.
void tsLinkedRange::NumberFieldColumns() {
    int16_t number = 0;
    for (const auto& column : columns_) {
        if (auto* field = dynamic_cast<tsLinkedFieldColumn*>(column.get()))
            field->JoinRange(GetTable(), ++number);
    }
}

void tsLinkedRange::ForgetValues() {
    cache_.Clear();
    in_turn_.clear();
}

// True also for a range without columns.
bool tsLinkedRange::CanRefreshAtOnce() const {
    return std::all_of(columns_.begin(), columns_.end(),
                       [](const auto& column) { return column->CanRefreshAtOnce(); });
}

// Without a table there is no selection to watch; arrays are left to the links of their own
// columns.
bool tsLinkedRange::RegisterLink(const HostLink& link) {
    if (table_ != 0) gEngine->LinkTable(link, table_);
    return table_ != 0;
}

void tsLinkedRange::HostDataChanged(tsTessera& sheet) {
    IsShown() ? sheet.Links().RecordsReplaced() : sheet.Links().SelectionReplaced(table_);
}

bool tsLinkedRange::Update(tsTessera& sheet) {
    // Holds for an empty range too, which thereby loses its table and its link.
    if (std::none_of(columns_.begin(), columns_.end(), ShowsRecords)) SetTable(0);
    if (GetTable() != 0 && GetLinkId() == 0) {
        Link(sheet);
        // Without a link, nobody tells of other records.
        SetNeedsRecount();
    }
    return needs_recount_;
}

std::optional<int32_t> tsLinkedRange::Recount(tsTessera& sheet) {
    NumberFieldColumns();
    ForgetValues();
    // Before the host is asked, since it may change the records meanwhile.
    needs_recount_ = are_values_old_ = lacks_rows_ = false;
    std::optional<int32_t> count;
    // Runs on an exception as well, when the count is still empty, so the recount stays due. After
    // a success it leaves the flags alone, and a change noted while the host was counting is not
    // lost.
    const ScopeExit keep_due([&] {
        is_count_missing_ = !count;
        if (!count) SetNeedsRecount();
    });
    count = CountRecords(sheet);
    // Only returned: the filled count keeps its former value until somebody sets it.
    return count ? std::optional(std::clamp(*count, 0, kLastLinkableLine)) : std::nullopt;
}

std::optional<int32_t> tsLinkedRange::CountRecords(tsTessera& sheet) const {
    // The host has no table of this number, so there is nothing to count.
    if (table_ > gEngine->CountTables()) return std::nullopt;
    if (table_ != 0) {
        const std::optional<int32_t> count = gEngine->CountRecordsInSelection(table_).ToOptional();
        if (!count) StUnreadData::Note();
        if (!count || span_start_ <= 0) return count;
        // With 100 records selected and a span from 96 on, 5 remain. A span count of 10 gives 5,
        // one of 3 gives 3, and a negative one gives 5. A start past the end gives 0.
        const int32_t rest = std::max(*count - span_start_ + 1, 0);
        return span_count_ < 0 ? rest : std::min(span_count_, rest);
    }
    // The longest array decides, so that every element shows. One that cannot tell may have as many as it
    // had.
    std::optional<int32_t> most;
    bool is_certain = true;
    // Walks a copy, since asking for a count may run a method that changes the columns. The copy
    // also keeps them alive.
    for (const auto& column : tsLinkedColumns(columns_)) {
        const std::optional<int32_t> count = column->GetSourceCount(sheet);
        is_certain &= count.has_value();
        if (count) most = std::max(most.value_or(0), *count);
    }
    if (is_certain) return most.value_or(0);
    // Counts of 3 and unknown, with 5 filled before, give 5. If the known ones are 0, or none is
    // known, there is no answer.
    return most.value_or(0) > 0 ? std::optional(std::max(*most, filled_count_)) : std::nullopt;
}

void tsLinkedRange::Detach() {
    Unlink();
    for (const auto& column : columns_) column->Unlink();
    filled_count_ = 0;
    // Also sets the recount due, so a range that is used again starts from a fresh count.
    ColumnsChanged();
}

// ---- The values of field and call-back columns

std::shared_ptr<tsRowBlock> tsRowCache::Find(int32_t record) const {
    // The key is a block's last record, so the first key not below the record is the only
    // candidate. With blocks 1 to 20 and 41 to 60, record 30 finds the second, which does not
    // contain it.
    const auto found = blocks_.lower_bound(record);
    return found != blocks_.end() && found->second->records.Contains(record) ? found->second : nullptr;
}

std::vector<tsRecordSpan> tsRowCache::MoveWindow(const void* viewer, tsRecordSpan window) {
    // Noted before blocks are dropped, so that those in the new window survive, as do those that
    // another viewer still shows.
    windows_[viewer] = window;
    std::erase_if(blocks_, [&](const auto& entry) {
        return std::none_of(windows_.begin(), windows_.end(),
                            [&](const auto& shown) { return shown.second.Meets(entry.second->records); });
    });

    // For a window of 10 to 50 and blocks 1 to 20 and 31 to 40, the gaps are 21 to 30 and 41 to
    // 50. This relies on the map's ascending order and on blocks that do not overlap.
    std::vector<tsRecordSpan> gaps;
    int32_t next = window.first;
    for (const auto& [last, block] : blocks_) {
        if (!block->records.Meets(window)) continue;
        if (block->records.first > next) gaps.push_back({next, block->records.first - 1});
        next = last + 1;
    }
    if (next <= window.last) gaps.push_back({next, window.last});
    return gaps;
}

void tsRowCache::Add(std::shared_ptr<tsRowBlock> block) {
    const int32_t last = block->records.last;
    blocks_[last] = std::move(block);
}

void tsRowCache::Clear() {
    blocks_.clear();
    windows_.clear();
    // Tells a FetchWindow under way that the gaps it works through are no longer valid.
    ++generation_;
}

std::optional<tsHostElement> tsLinkedRange::FetchElement(tsTessera& sheet, const tsLinkedColumn& column,
                                                         int32_t record, const VView* pane) {
    if (record > GetLastRecord()) return std::nullopt;
    if (pane && !cache_.Find(record)) FetchWindow(sheet, pane, RecordsOfRows(VisibleRangeOf(*pane)));
    std::shared_ptr<tsRowBlock> block = cache_.Find(record);
    // Reached without a pane, for a record outside the pane's view, or when the window could not
    // be fetched or kept.
    if (!block) block = FetchInTurn(sheet, column, record);
    return ElementIn(block, column, record);
}

std::shared_ptr<tsRowBlock> tsLinkedRange::FetchInTurn(tsTessera& sheet, const tsLinkedColumn& column,
                                                       int32_t record) {
    constexpr int32_t kMostAtOnce = 1'000;
    // Any step of the host's moment since the last call makes the blocks read in turn worthless.
    if (std::exchange(moment_, HostMoment()) != HostMoment()) in_turn_.clear();
    const std::shared_ptr<tsRowBlock> last = in_turn_[&column];
    if (last && last->records.Contains(record)) return last;
    const bool goes_on = last && last->records.last + 1 == record;
    // Reading on from the end of the last block doubles the size: 1, then 2 to 3, 4 to 7, 8 to 15,
    // up to 1,000 at once. A jump elsewhere starts again with a single record.
    const int32_t count = goes_on ? std::min(2 * last->records.Count(), kMostAtOnce) : 1;
    std::shared_ptr<tsRowBlock> block =
        FetchBlock(sheet, {record, std::min(record + count - 1, GetLastRecord())}, &column);
    // If the fetch itself let the moment pass, the block serves this one read and is not kept.
    if (moment_ == HostMoment()) in_turn_[&column] = block;
    return block;
}

// Does nothing when no kept block has the record. Blocks read in turn are left alone, as
// FetchInTurn drops them by the host's moment.
void tsLinkedRange::UpdateCachedValue(const tsLinkedColumn& column, int32_t record, const VValue& value) {
    if (auto element = ElementIn(cache_.Find(record), column, record)) element->Store(value);
}

void tsLinkedRange::RecordsMayHaveChanged(tsTessera& sheet) {
    are_values_old_ = false;
    // Forgets the viewers' windows too; the next FetchWindow notes its own again. A recount that
    // is due stays due.
    cache_.Clear();
    sheet.RequestRedraw();
    RecalcReaders(sheet);
}

void tsLinkedRange::RecalcReaders(tsTessera& sheet) const {
    if (!lacks_rows_ || !sheet.IsEditing()) sheet.ContentChanged(sheet.GetLinkedExtent());
}

void tsLinkedRange::RefreshWithinRows(tsTessera& sheet) {
    if (!are_values_old_ || !CanRefreshAtOnce()) return;
    const std::optional<int32_t> count = CountRecords(sheet);
    // The values still count as old, so a later call tries again.
    if (!count) return;
    // A method that ran meanwhile may have fitted the rows.
    lacks_rows_ = needs_recount_ && *count > row_count_;
    RecordsMayHaveChanged(sheet);
}

// For a range from row 5 with 8 records, rows 1 to 9 give records 1 to 5. Rows 1 to 3 give 1 to
// -1, a span without records.
tsRecordSpan tsLinkedRange::RecordsOfRows(const tsRange& rows) const {
    return {RecordOfRow(std::max(rows.top, first_row_)),
            std::min(RecordOfRow(std::max(rows.bottom, 0)), GetLastRecord())};
}

void tsLinkedRange::FetchWindow(tsTessera& sheet, const void* viewer, tsRecordSpan records) {
    // What is fetched while a method runs may lack that method's column, and so is not kept.
    if (sheet.Links().IsCallingHost()) return;
    // Taken before the gaps are worked out. If it differs after a fetch, the block belongs to a
    // former state and must not be added.
    const uint32_t generation = cache_.GetGeneration();
    for (const tsRecordSpan gap : cache_.MoveWindow(viewer, records)) {
        std::shared_ptr<tsRowBlock> block = FetchBlock(sheet, gap, nullptr);
        // A method may have changed the range.
        if (!block || cache_.GetGeneration() != generation) return;
        cache_.Add(std::move(block));
    }
}

std::shared_ptr<tsRowBlock> tsLinkedRange::FetchBlock(tsTessera& sheet, tsRecordSpan records,
                                                      const tsLinkedColumn* only) {
    // Fields are read together in one request, call-back columns one by one. Field columns serve
    // only as keys after the request, but call-back columns are held by shared pointers, since a
    // method may remove them from the range meanwhile. Array columns match neither kind and get no
    // entry.
    std::vector<const tsLinkedColumn*> field_columns;
    std::vector<HostField> fields;
    std::vector<std::shared_ptr<tsLinkedCallBackColumn>> call_backs;
    for (const auto& column : columns_) {
        if (only && column.get() != only) continue;
        if (const auto* field = dynamic_cast<const tsLinkedFieldColumn*>(column.get())) {
            field_columns.push_back(field);
            fields.push_back(field->GetField());
        } else if (auto call_back = std::dynamic_pointer_cast<tsLinkedCallBackColumn>(column)) {
            call_backs.push_back(std::move(call_back));
        }
    }

    auto block = std::make_shared<tsRowBlock>();
    block->records = records;
    if (!fields.empty()) {
        std::optional<VHostArraySet> fetched = FetchFields(fields, records);
        // Failed fields fail the whole block, whereas a call-back column without a result merely
        // lacks its array.
        if (!fetched) return nullptr;
        block->field_arrays = std::move(*fetched);
    }
    int32_t number = 0;
    for (const tsLinkedColumn* column : field_columns) {
        // Arrays are numbered from 1 in the order in which the fields were added. The number
        // advances even where an array is missing, so later columns keep theirs.
        if (const HostValue* array = block->field_arrays.GetArray(++number)) block->arrays[column] = *array;
    }
    for (const auto& column : call_backs) {
        if (std::shared_ptr<const VHostArraySet> computed = column->FetchRows(sheet, records)) {
            block->arrays[column.get()] = *computed->GetArray(1);
            // The map holds only a description, so the set itself has to stay with the block.
            block->call_back_arrays.push_back(std::move(computed));
        }
    }
    return block;
}

std::optional<VHostArraySet> tsLinkedRange::FetchFields(const std::vector<HostField>& fields,
                                                        tsRecordSpan records) {
    VSelectionToArrayRequest request(GetTable());
    for (const HostField field : fields) request.AddField(field);
    // The host may move the record as it reads. Without the way back, a form would save its data in another
    // one.
    const VAnswer<int32_t> current = gEngine->GetSelectedRecordNumber(GetTable());
    std::optional<VHostArraySet> arrays;
    // If the host does not tell the current record, there is no way back, and the fetch goes ahead
    // only when the table is idle. A refusal to answer that counts as not idle.
    if (!current.IsRefused() || gEngine->IsTableIdle(GetTable()).Or(false))
        arrays = request.Execute(PositionOf(records.first), records.Count());
    if (!arrays) {
        StUnreadData::Note();
    } else if (!current.IsRefused() && *current > 0) {
        GoToPosition(*current);
    }
    return arrays;
}

void tsLinkedRange::GoToPosition(int32_t position) const {
    const int16_t table = GetTable();
    // Already there, so no record is loaded anew and no report needs clearing.
    if (gEngine->GetSelectedRecordNumber(table).Or(0) == position) return;
    // A second refusal leaves another record current, of which the fields' links then tell. A form knows the
    // record of its sheet.
    if (gEngine->GotoSelectedRecord(table, position) != 0 &&
        gEngine->GotoSelectedRecord(table, position) != 0)
        return;
    for (const auto& column : columns_) {
        const auto* field = dynamic_cast<const tsLinkedFieldColumn*>(column.get());
        // Only fields of the range's own table: a change in another table's field is still to be
        // reported.
        if (field && field->GetField().table == table) field->ClearLinkChange();
    }
}
