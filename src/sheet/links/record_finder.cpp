#include "sheet/links/record_finder.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <utility>

#include "host/engine/engine.h"
#include "model/host_refusals.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/cell_linked.h"
#include "sheet/links/sources/field_column.h"
#include "sheet/links/sources/linked_range.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"
#include "sheet/undo/put_back_cells.h"
#include "sheet/undo/undo_manager.h"

namespace {

constexpr int32_t kNeighbours = 3;  ///< On each side.

/// 0 when the host cannot tell.
int32_t CountListedRecords(tsTessera& sheet) {
    const std::shared_ptr<tsLinkedRange> range = sheet.Links().GetRange();
    return range ? range->CountRecords(sheet).value_or(0) : 0;
}

/// What the host has now, beyond the rows of the list too. None when it does not tell of all.
std::vector<tsHostState> ReadListedRecords(tsTessera& sheet, int32_t column, tsRecordSpan records,
                                           tsSharedFields known) {
    constexpr int32_t kMostAtOnce = 10'000;
    const std::shared_ptr<tsLinkedRange> range = sheet.Links().GetRange();
    const std::shared_ptr<tsLinkedColumn> link = sheet.Links().GetColumn(column);
    // A picture takes long, and tells little.
    if (records.Count() > 1 && link && known && link->GetHostType(sheet) == HostKind::kPictureField)
        known = FieldsOfRecords({known->own.table, 0});
    std::vector<tsHostState> all;
    for (int32_t first = records.first; range && link && first <= records.last; first += kMostAtOnce) {
        const tsRecordSpan part{first, std::min(first + kMostAtOnce - 1, records.last)};
        std::vector<tsHostState> states = link->GetHostStates({sheet, *range}, part, known);
        if (std::ssize(states) != part.Count()) return {};
        std::ranges::move(states, std::back_inserter(all));
    }
    return all;
}

tsHostState ReadListedRecord(tsTessera& sheet, const tsKnownRecord& known) {
    std::vector<tsHostState> states =
        ReadListedRecords(sheet, known.column, {known.number, known.number}, known.state.fields);
    return states.empty() ? tsHostState() : std::move(states.front());
}

/// Whether it shows a field of the listed records themselves. What else stands beside them does not move with
/// them.
bool IsOfRecords(const tsLinkedRange& range, const tsLinkedColumn* column) {
    const auto* field = dynamic_cast<const tsLinkedFieldColumn*>(column);
    return field && field->GetField().table == range.GetTable();
}

/// Those of the records on either side of it. `states` may be of others too.
size_t HashOfNeighbours(const std::vector<tsHostState>& states, int32_t number) {
    size_t hash = 0;
    for (const tsHostState& state : states) {
        if (state.place == number || std::abs(state.place - number) > kNeighbours) continue;
        for (const tsSign& sign : state.signs) hash = hash * 31 + sign.value;
    }
    return hash;
}

std::vector<tsHostState> ReadNeighbours(tsTessera& sheet, const tsKnownRecord& record) {
    const tsRecordSpan records{std::max(record.number - kNeighbours, 1),
                               std::min(record.number + kNeighbours, CountListedRecords(sheet))};
    return ReadListedRecords(sheet, record.column, records, record.state.fields);
}

}  // namespace

tsRecordFinder& tsRecordFinder::OfStep(tsTessera& sheet) {
    std::shared_ptr<tsRecordFinder>& finder = StPutBackCells::Find(sheet)->RecordFinder();
    if (!finder) finder = std::make_shared<tsRecordFinder>(sheet);
    return *finder;
}

tsRecordFinder::tsRecordFinder(tsTessera& sheet, const VCellRangeList& cells) : sheet_(sheet) {
    tsRange block;
    for (const tsRange& range : cells) {
        const tsRange part = sheet.GetLinkedExtent().Intersection(range);
        if (!part.IsEmpty()) block = block.IsEmpty() ? part : block.Union(part);
    }
    const std::shared_ptr<tsLinkedRange> range = sheet.Links().GetRange();
    if (block.IsEmpty() || block.IsSingleCell()) return;
    const auto found = std::ranges::find_if(range->GetColumns(), [&](const auto& column) {
        return IsOfRecords(*range, column.get()) && column->GetHostType(sheet) != HostKind::kPictureField;
    });
    if (found == range->GetColumns().end()) return;

    const StUnreadData unread;  // The cells are asked again, one by one.
    tsKnownRecord record{.column = (*found)->GetColumn(),
                         .list_size = CountListedRecords(sheet),
                         .revision = sheet.Links().GetRecordsRevision()};
    const tsRecordSpan records = range->RecordsOfRows(block);
    record.number = records.first;
    for (tsHostState& state : ReadListedRecords(sheet, record.column, records, nullptr)) {
        record.state = std::move(state);
        rows_[range->RowOfRecord(record.number)] = record;
        ++record.number;
    }
    are_rows_untold_ = rows_.empty() && unread.Any();
}

std::optional<tsCellPosition> tsRecordFinder::FindCell(tsCellPosition cell) {
    if (are_rows_untold_ && sheet_.IsLinkedCell(cell)) return std::nullopt;
    const std::shared_ptr<tsLinkedRange> range = sheet_.Links().GetRange();
    const auto record = rows_.find(cell.row);
    // Below the list, or beside it.
    if (record == rows_.end() || !range || !IsOfRecords(*range, sheet_.Links().GetColumn(cell.column).get()))
        return cell;
    const std::optional<int32_t> row = FindRow(record->second);
    return row ? std::optional(tsCellPosition{cell.column, *row}) : std::nullopt;
}

int32_t tsRecordFinder::FindColumn(const tsKnownRecord& known) const {
    const std::shared_ptr<tsLinkedRange> range = sheet_.Links().GetRange();
    tsLinkedColumns links = range ? range->GetColumns() : tsLinkedColumns();
    std::ranges::stable_partition(links, [&](const auto& link) { return link->GetColumn() == known.column; });
    for (const auto& link : links) {
        if (link->FindOwnField(sheet_) == known.state.own) return link->GetColumn();
    }
    return 0;
}

std::optional<tsKnownRecord> tsRecordFinder::Find(const tsKnownRecord& known, tsCellPosition cell) {
    tsKnownRecord found = known;
    if (known.number == 0) {
        found.state = ReadStateBehind(sheet_, cell, known.state.fields);
        return IsSameRecord(known.state, found.state) ? std::optional(std::move(found)) : std::nullopt;
    }
    found.column = FindColumn(known);
    const auto is_former = [&](const tsHostState& former) { return IsSame(known.state, former); };
    if (known.is_in_doubt || found.column == 0 || std::ranges::any_of(given_up_, is_former))
        return std::nullopt;
    found.list_size = CountListedRecords(sheet_);
    found.revision = sheet_.Links().GetRecordsRevision();
    found.state = ReadListedRecord(sheet_, found);
    // The host also reports an array when only its values have changed.
    const bool has_stayed =
        found.list_size == known.list_size && (!known.state.fields || found.revision == known.revision);
    tsKnownRecord searched = known;
    searched.column = found.column;
    found.number = FindNumber(searched, found.state, has_stayed);
    if (found.number == 0) return std::nullopt;
    if (found.number != known.number) found.state = ReadListedRecord(sheet_, found);
    return found;
}

int32_t tsRecordFinder::FindNumber(const tsKnownRecord& known, const tsHostState& present, bool has_stayed) {
    if (IsSame(known.state, present) && (has_stayed || (known.state.fields && !known.has_double)))
        return known.number;
    const std::optional<int32_t> number = known.has_double ? 0 : Search(known);
    return number == 0 && has_stayed && IsLike(known.state, present) ? known.number : number.value_or(0);
}

std::optional<int32_t> tsRecordFinder::FindRow(const tsKnownRecord& known) {
    const std::optional<tsKnownRecord> found = known.number > 0 ? Find(known) : std::nullopt;
    const std::shared_ptr<tsLinkedRange> range = sheet_.Links().GetRange();
    if (!found || !range) return std::nullopt;
    const int32_t row = range->RowOfRecord(found->number);
    return sheet_.IsLinkedCell({found->column, row}) ? std::optional(row) : std::nullopt;
}

std::optional<int32_t> tsRecordFinder::Search(const tsKnownRecord& known) {
    const auto is_it = [&](const tsHostState& state) { return IsSame(known.state, state); };
    for (bool is_read_now = false;; is_read_now = true) {
        is_read_now |= !HasListOf(known);
        if (is_read_now) ReadAll(known);
        const auto found = std::ranges::find_if(list_, is_it);
        const bool is_only_one = found != list_.end() && std::none_of(found + 1, list_.end(), is_it);
        tsKnownRecord record = known;
        record.number = static_cast<int32_t>(found - list_.begin()) + 1;
        if (is_only_one && (is_read_now || is_it(ReadListedRecord(sheet_, record)))) return record.number;
        if (is_read_now) return found == list_.end() ? std::optional(0) : std::nullopt;
    }
}

bool tsRecordFinder::HasListOf(const tsKnownRecord& known) const {
    // Arrays that stand beside records are in an order of their own.
    return !list_.empty() && !list_.front().fields == !known.state.fields;
}

void tsRecordFinder::ReadAll(const tsKnownRecord& known) {
    // A method may sort the list again and again.
    constexpr int64_t kMostRead = 1'000'000;
    list_.clear();
    const int32_t count = CountListedRecords(sheet_);
    read_count_ += count;
    if (read_count_ > kMostRead) return;
    list_ = ReadListedRecords(sheet_, known.column, {1, count}, known.state.fields);
    if (std::ranges::any_of(list_, &tsHostState::IsNothing)) list_.clear();
    for (tsHostState& state : list_) state.value = nullptr;
}

void tsRecordFinder::BeginSaving(tsKnownRecord& record) {
    // The host may have to fetch the values from afar, and a program may store thousands one by one.
    constexpr int64_t kMostValues = 20'000;
    if (record.number == 0 || !record.state.fields) return;
    const bool is_persons = !sheet_.UndoMgr().IsProgramAtWork();
    const auto value_count = static_cast<int64_t>(record.state.signs.size()) * CountListedRecords(sheet_);
    if (!HasListOf(record) && is_persons && value_count <= kMostValues) ReadAll(record);
    neighbours_ = HashOfNeighbours(HasListOf(record) ? list_ : ReadNeighbours(sheet_, record), record.number);
    const auto is_double = [&](const tsHostState& other) {
        return other.place != record.number && IsSame(record.state, other);
    };
    record.has_double = std::ranges::any_of(list_, is_double);
    can_search_ = HasListOf(record) && !record.has_double;
}

bool tsRecordFinder::HaveNeighboursStayed(const tsKnownRecord& saved) const {
    return HashOfNeighbours(ReadNeighbours(sheet_, saved), saved.number) == neighbours_;
}

int32_t tsRecordFinder::FindSaved(const tsKnownRecord& saved, const tsHostState& present) {
    if (!saved.state.fields || IsSame(saved.state, present)) return saved.number;
    const std::optional<int32_t> number = can_search_ ? Search(saved) : 0;
    if (number != 0) return number.value_or(0);
    // It may have been deleted, or have left the list.
    if (CountListedRecords(sheet_) < saved.list_size) return 0;
    // Many methods note in a record when and by whom it was changed, or round what was entered. Some work out
    // something in all records, like a balance.
    const bool has_value = HasSameValue(saved.state, present);
    const bool is_in_place =
        HaveNeighboursStayed(saved)
            ? has_value || HasSameRest(saved.state, present)
            : can_search_ && has_value && saved.state.HasName() && IsLike(saved.state, present);
    return is_in_place ? saved.number : 0;
}

void tsRecordFinder::FollowSaved(tsKnownRecord& record, tsCellPosition cell) {
    const StUnreadData unread;
    tsHostState present = record.number > 0 ? ReadListedRecord(sheet_, record)
                                            : ReadStateBehind(sheet_, cell, record.state.fields);
    // What it was to be is known all the same.
    if (present.IsNothing() && unread.Any()) return;
    if (record.number == 0) {
        // A method may have led the cell to another one.
        if (IsSameRecord(record.state, present)) record.state = std::move(present);
        return;
    }
    const int32_t number = FindSaved(record, present);
    // Nobody else has noticed that records have moved. Whoever types goes on to those around this one.
    const bool have_moved =
        number != record.number || (record.state.fields && sheet_.IsStoringEntry() &&
                                    IsSame(record.state, present) && !HaveNeighboursStayed(record));
    if (have_moved) sheet_.Links().RecordsReplaced();
    const auto known = rows_.find(cell.row);
    record.is_in_doubt = number == 0;
    if (number != 0) {
        if (std::exchange(record.number, number) != number) present = ReadListedRecord(sheet_, record);
        present.ForgetNames(record.state);
        record.state = std::move(present);
        record.list_size = CountListedRecords(sheet_);
        record.revision = sheet_.Links().GetRecordsRevision();
        if (HasListOf(record) && number <= std::ssize(list_)) list_[number - 1] = record.state;
        if (!record.state.fields) return;
    }
    if (known != rows_.end()) known->second = record;
}

tsHostState ReadStateBehind(tsTessera& sheet, tsCellPosition cell, const tsSharedFields& known) {
    if (sheet.IsLinkedCell(cell)) {
        const tsLinkedRange& range = *sheet.Links().GetRange();
        if (!range.HasRecordAt(cell.row)) return {};
        return ReadListedRecord(
            sheet,
            {.column = cell.column, .number = range.RecordOfRow(cell.row), .state = {.fields = known}});
    }
    const auto* bound = dynamic_cast<const tsCellLinked*>(sheet.GetCellData(cell));
    return bound ? bound->GetHostState(sheet, known) : tsHostState();
}

tsKnownRecord ReadRecordBehind(tsTessera& sheet, tsCellPosition cell) {
    tsKnownRecord record{.column = cell.column, .state = ReadStateBehind(sheet, cell)};
    if (!sheet.IsLinkedCell(cell)) return record;
    record.number = sheet.Links().GetRange()->RecordOfRow(cell.row);
    record.list_size = CountListedRecords(sheet);
    record.revision = sheet.Links().GetRecordsRevision();
    return record;
}

VAnswer<tsKnownRecord> GetSeenRecord(tsTessera& sheet, tsCellPosition cell) {
    const StUnreadData unread;
    tsKnownRecord record = ReadRecordBehind(sheet, cell);
    return record.state.IsNothing() && unread.Any() ? std::nullopt
                                                    : VAnswer<tsKnownRecord>(std::move(record));
}

VAnswer<bool> IsStillBehind(tsTessera& sheet, tsCellPosition cell, const VAnswer<tsKnownRecord>& seen) {
    if (seen.IsRefused()) return std::nullopt;
    const StUnreadData unread;
    const std::optional<tsKnownRecord> found = tsRecordFinder(sheet).Find(*seen, cell);
    if (!found && unread.Any()) return std::nullopt;
    const int32_t number = sheet.IsLinkedCell(cell) ? sheet.Links().GetRange()->RecordOfRow(cell.row) : 0;
    return found && found->number == number;
}
