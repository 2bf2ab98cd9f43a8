#include "sheet/links/record_finder.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "host/engine/engine.h"
#include "model/host_refusals.h"
#include "sheet/links/list_changes.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/bound_cell.h"
#include "sheet/links/sources/field_column.h"
#include "sheet/links/sources/linked_range.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"
#include "sheet/undo/running_step.h"
#include "sheet/undo/undo_manager.h"

namespace {

constexpr int32_t kMostListed = 200'000;

/// How many records the list has; 0 when the host cannot tell.
MAY_RUN_HOST int32_t CountListedRecords(tsTessera& sheet) {
    const std::shared_ptr<tsLinkedRange> range = sheet.Links().GetRange();
    return range ? range->CountRecords(sheet).value_or(0) : 0;
}

/// What the host has for these records now, beyond the rows of the list too. None when it does not tell of
/// all.
MAY_RUN_HOST std::vector<tsHostState> ReadListedRecords(tsTessera& sheet, int32_t column,
                                                        tsRecordSpan records, const tsSharedFields& known) {
    constexpr int32_t kMostAtOnce = 10'000;
    const std::shared_ptr<tsLinkedRange> range = sheet.Links().GetRange();
    const std::shared_ptr<tsLinkedColumn> link = sheet.Links().GetColumn(column);
    std::vector<tsHostState> all;
    for (int32_t first = records.first; range && link && first <= records.last; first += kMostAtOnce) {
        const tsRecordSpan part{first, std::min(first + kMostAtOnce - 1, records.last)};
        std::vector<tsHostState> states = link->GetHostStates({sheet, *range}, part, known);
        if (std::ssize(states) != part.Count()) return {};
        std::ranges::move(states, std::back_inserter(all));
    }
    return all;
}

/// What stands in the record's place now.
MAY_RUN_HOST tsHostState ReadListed(tsTessera& sheet, const tsKnownRecord& record) {
    std::vector<tsHostState> states =
        ReadListedRecords(sheet, record.column, {record.number, record.number}, record.state.fields);
    return states.empty() ? tsHostState() : std::move(states.front());
}

/// What the host has behind a bound cell. `known` are the fields of the state that this is to be compared
/// with.
tsHostState ReadBound(tsTessera& sheet, tsCellPosition cell, const tsSharedFields& known = nullptr) {
    const auto* bound = dynamic_cast<const tsBoundCell*>(sheet.GetContent(cell));
    return bound ? bound->GetHostState(sheet, known) : tsHostState();
}

/// Whether the current record is the only one of its table's selection that holds what was known. Somebody
/// may be changing it, so what is saved of it counts as well.
MAY_RUN_HOST bool IsOnlyOne(tsTessera& sheet, const tsHostState& known, const tsHostState& present) {
    const HostField table{known.fields->own.table, 0};
    tsLinkedRange selection(1, table.table);
    const int32_t count = selection.CountRecords(sheet).value_or(0);
    if (count > kMostListed) return false;
    const std::vector<tsHostState> all =
        tsLinkedFieldColumn(table.table, 1, table)
            .GetHostStates({sheet, selection}, {1, count}, FieldsOfRecords(table));
    const auto is_it = [&](const tsHostState& record) { return IsUnchanged(known, record); };
    const auto is_another = [&](const tsHostState& record) {
        return record.place != present.place && is_it(record);
    };
    return std::ssize(all) >= present.place && (is_it(present) || is_it(all[present.place - 1])) &&
           std::ranges::none_of(all, is_another);
}

/// Whether the current record of a table, which is `present`, is still the one that was known.
MAY_RUN_HOST bool IsStillCurrent(tsTessera& sheet, const tsKnownRecord& known, const tsHostState& present) {
    if (!present.fields) return false;
    // Nobody has found or sorted others. Who has just added one has not been reported yet.
    const bool has_stayed = known.revision == sheet.Links().GetSelectionRevision(present.fields->own.table) &&
                            known.state.place == present.place && known.state.list_size <= present.list_size;
    return has_stayed || IsOnlyOne(sheet, known.state, present);
}

/// Whether a column shows a field of the listed records themselves. What else stands beside them does not
/// move with them.
bool IsOfRecords(const tsLinkedRange& range, const tsLinkedColumn* column) {
    const auto* field = dynamic_cast<const tsLinkedFieldColumn*>(column);
    return field && field->GetField().table == range.GetTable();
}

/// Whether the list has all records of the table's selection. Else others may come in as a record leaves it.
bool IsWholeSelection(const tsTessera& sheet, int32_t count) {
    const std::shared_ptr<tsLinkedRange> range = sheet.Links().GetRange();
    return range &&
           (range->GetTable() == 0 || gEngine->CountRecordsInSelection(range->GetTable()).Or(0) == count);
}

/// The host stays on a record that it has saved, unless a method has sorted the list or gone elsewhere.
bool IsCurrent(const tsTessera& sheet, int32_t number) {
    const std::shared_ptr<tsLinkedRange> range = sheet.Links().GetRange();
    return range && gEngine->GetSelectedRecordNumber(range->GetTable()).Or(0) == range->PositionOf(number);
}

}  // namespace

tsRecordFinder& tsRecordFinder::OfStep(tsTessera& sheet) {
    std::shared_ptr<tsRecordFinder>& finder = sheet.UndoMgr().GetRunningStep()->RecordFinder();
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
    const auto found = std::ranges::find_if(range->GetColumns(), [&](const auto& column) MAY_RUN_HOST {
        return IsOfRecords(*range, column.get()) && column->GetHostType(sheet) != HostKind::kPictureField;
    });
    if (found == range->GetColumns().end()) return;

    const StUnreadData unread;  // The cells are asked again, one by one.
    tsKnownRecord record{.column = (*found)->GetColumn(), .revision = sheet.Links().GetRecordsRevision()};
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
        found.state = ReadBound(sheet_, cell, known.state.fields);
        const bool is_it = known.state.fields ? IsStillCurrent(sheet_, known, found.state)
                                              : known.state.own == found.state.own;
        return is_it ? std::optional(std::move(found)) : std::nullopt;
    }
    const auto is_former = [&](const tsHostState& former) { return IsUnchanged(known.state, former); };
    found.column = FindColumn(known);
    if (found.column == 0 || std::ranges::any_of(given_up_, is_former)) return std::nullopt;
    found.revision = sheet_.Links().GetRecordsRevision();
    found.state = ReadListed(sheet_, found);
    // The host also reports an array when only its values have changed.
    const auto has_list_stayed = [&] {
        return known.state.fields ? sheet_.Links().GetRecordsRevision() == known.revision
                                  : found.state.list_size == known.state.list_size;
    };
    if (IsUnchanged(known.state, found.state) && (!known.is_in_doubt || has_list_stayed())) return found;
    if (!known.is_in_doubt) {
        if (std::optional<tsKnownRecord> moved = Search(known, found.column)) return moved;
    }
    const bool is_in_place =
        !found.state.IsNothing() && has_list_stayed() && found.state.names == known.state.names;
    return is_in_place ? std::optional(std::move(found)) : std::nullopt;
}

std::optional<int32_t> tsRecordFinder::FindRow(const tsKnownRecord& known) {
    const std::optional<tsKnownRecord> found = known.number > 0 ? Find(known) : std::nullopt;
    const std::shared_ptr<tsLinkedRange> range = sheet_.Links().GetRange();
    if (!found || !range) return std::nullopt;
    const int32_t row = range->RowOfRecord(found->number);
    return sheet_.IsLinkedCell({found->column, row}) ? std::optional(row) : std::nullopt;
}

std::optional<tsKnownRecord> tsRecordFinder::Search(const tsKnownRecord& known, int32_t column) {
    const auto is_it = [&](const tsHostState& state) { return IsUnchanged(known.state, state); };
    const auto find_only_one = [&]() MAY_RUN_HOST -> std::optional<tsKnownRecord> {
        const auto place = std::ranges::find_if(list_, is_it);
        if (place == list_.end() || std::any_of(place + 1, list_.end(), is_it)) return std::nullopt;
        tsKnownRecord found = known;
        found.column = column;
        found.number = static_cast<int32_t>(place - list_.begin()) + 1;
        found.revision = sheet_.Links().GetRecordsRevision();
        found.state = ReadListed(sheet_, found);
        return found;
    };
    std::vector<tsHostState> before;
    if (HasWholeListOf(known)) {
        std::optional<tsKnownRecord> found = find_only_one();
        if (found && is_it(found->state)) return found;
        before = std::exchange(list_, {});
    }
    ReadAll(column, known.state.fields);
    // To save one may have moved others, and nobody has noticed.
    if (before.empty() ? has_saved_ : !HaveStayed(before, list_, known.number - 1))
        sheet_.Links().RecordsReplaced();
    return find_only_one();
}

bool tsRecordFinder::HasWholeListOf(const tsKnownRecord& known) const {
    // Arrays that stand beside records are in an order of their own.
    return is_whole_ && !list_.empty() && !list_.front().fields == !known.state.fields;
}

void tsRecordFinder::ReadAll(int32_t column, const tsSharedFields& fields) {
    Read(column, {1, CountListedRecords(sheet_)}, fields);
    is_whole_ = true;
}

void tsRecordFinder::Read(int32_t column, tsRecordSpan records, tsSharedFields fields) {
    constexpr int64_t kMostRead = 1'000'000;
    list_.clear();
    first_ = records.first;
    // A method may sort the list again and again.
    if (read_count_ > kMostRead || records.Count() > kMostListed) return;
    read_count_ += records.Count();
    const std::shared_ptr<tsLinkedColumn> link = sheet_.Links().GetColumn(column);
    // A picture takes long, and tells little.
    if (link && fields && link->GetHostType(sheet_) == HostKind::kPictureField)
        fields = FieldsOfRecords({fields->own.table, 0});
    list_ = ReadListedRecords(sheet_, column, records, fields);
    if (std::ranges::any_of(list_, &tsHostState::IsNothing)) list_.clear();
    for (tsHostState& state : list_) state.value = nullptr;
}

void tsRecordFinder::BeginSaving(const tsKnownRecord& record) {
    if (record.number == 0 || HasWholeListOf(record)) return;
    // The host may have to fetch the values from afar, and a program may store thousands one by one.
    constexpr int64_t kMostValues = 20'000;
    constexpr int32_t kMostNeighbours = 6;
    const int32_t count = CountListedRecords(sheet_);
    const auto value_count = static_cast<int64_t>(record.state.signs.size()) * count;
    if (!sheet_.Turn().IsProgramAtWork() && value_count <= kMostValues && IsWholeSelection(sheet_, count)) {
        ReadAll(record.column, record.state.fields);
    } else if (record.state.fields) {
        is_whole_ = false;
        const int32_t first =
            std::max(std::min(record.number - kMostNeighbours / 2, count - kMostNeighbours), 1);
        Read(record.column, {first, std::min(first + kMostNeighbours, count)}, record.state.fields);
    }
}

void tsRecordFinder::FollowSaved(tsKnownRecord& record, tsCellPosition cell) {
    ReadSaved(record, cell);
    const auto known = rows_.find(cell.row);
    if (known != rows_.end() && record.state.fields && record.number > 0) known->second = record;
}

void tsRecordFinder::ReadSaved(tsKnownRecord& record, tsCellPosition cell) {
    const StUnreadData unread;
    tsHostState present =
        record.number > 0 ? ReadListed(sheet_, record) : ReadBound(sheet_, cell, record.state.fields);
    // What it was to be is known all the same.
    if (present.IsNothing() && unread.Any()) return;
    if (record.number == 0) {
        // The field may have made another value of it. A method may have led the cell to another record.
        if (record.state.own == present.own && HasSameRest(record.state, present))
            record.state = std::move(present);
        return;
    }
    has_saved_ = true;
    const int32_t former_number = record.number;
    if (record.state.fields && !(IsUnchanged(record.state, present) && IsCurrent(sheet_, record.number))) {
        record.number = FindSaved(record);
        if (record.number == 0) {
            record.number = former_number;
            record.is_in_doubt = true;
            return;
        }
        if (record.number != former_number) present = ReadListed(sheet_, record);
    }
    record.state = std::move(present);
    record.revision = sheet_.Links().GetRecordsRevision();
    const size_t place = record.number - first_;
    if (place < list_.size() && !list_[place].fields == !record.state.fields) {
        std::vector<tsSign>& listed = list_[place].signs;
        std::copy_n(record.state.signs.begin(), std::min(listed.size(), record.state.signs.size()),
                    listed.begin());
    }
    record.is_in_doubt = MayHaveDouble(record);
}

bool tsRecordFinder::MayHaveDouble(const tsKnownRecord& record) const {
    // Equal elements of an array are common, and equal records are not.
    if (!HasWholeListOf(record)) return !record.state.fields;
    const auto is_double = [&](const tsHostState& other) { return IsUnchanged(record.state, other); };
    return std::ranges::count_if(list_, is_double) > 1;
}

int32_t tsRecordFinder::FindSaved(const tsKnownRecord& saved) {
    std::vector<tsHostState> before = std::exchange(list_, {});
    const int32_t count = CountListedRecords(sheet_);
    const size_t place = saved.number - first_;
    const auto last = static_cast<int32_t>(first_ + std::ssize(before) - 1);
    if (place < before.size()) {
        before[place] = saved.state;
        Read(saved.column, {first_, is_whole_ ? count : std::min(last, count)}, saved.state.fields);
    }
    if (HaveStayed(before, list_, place) && MayBeSaved(saved.state, list_[place])) return saved.number;
    // What the sheet has read since may be of others.
    sheet_.Links().RecordsReplaced();
    if (place < list_.size() && IsUnchanged(saved.state, list_[place])) return saved.number;
    return is_whole_ && place < before.size() ? FindNewRecord(before, list_, saved.number) : 0;
}

tsKnownRecord ReadCurrentRecord(tsTessera& sheet, int16_t table) {
    return {.revision = sheet.Links().GetSelectionRevision(table), .state = StateOfCurrentRecord({table, 0})};
}

bool IsStillCurrent(tsTessera& sheet, const tsKnownRecord& record) {
    return record.state.fields &&
           IsStillCurrent(sheet, record,
                          StateOfCurrentRecord({record.state.fields->own.table, 0}, record.state.fields));
}

tsKnownRecord ReadRecordBehind(tsTessera& sheet, tsCellPosition cell) {
    tsKnownRecord record{.column = cell.column};
    if (!sheet.IsLinkedCell(cell)) {
        record.state = ReadBound(sheet, cell);
        if (record.state.fields)
            record.revision = sheet.Links().GetSelectionRevision(record.state.fields->own.table);
        return record;
    }
    const std::shared_ptr<tsLinkedRange> range = sheet.Links().GetRange();
    record.number = range->RecordOfRow(cell.row);
    if (range->HasRecordAt(cell.row)) record.state = ReadListed(sheet, record);
    record.revision = sheet.Links().GetRecordsRevision();
    return record;
}

VAnswer<tsKnownRecord> GetSeenRecord(tsTessera& sheet, tsCellPosition cell) {
    const StUnreadData unread;
    tsKnownRecord record = ReadRecordBehind(sheet, cell);
    if (record.state.IsNothing() && unread.Any()) return std::nullopt;
    if (record.number > 0 && !record.state.fields) {
        tsRecordFinder finder(sheet);
        finder.BeginSaving(record);
        record.is_in_doubt = finder.MayHaveDouble(record);
    }
    return record;
}

VAnswer<bool> IsStillBehind(tsTessera& sheet, tsCellPosition cell, const VAnswer<tsKnownRecord>& seen) {
    if (seen.IsRefused()) return std::nullopt;
    const StUnreadData unread;
    const std::optional<tsKnownRecord> found = tsRecordFinder(sheet).Find(*seen, cell);
    if (!found && unread.Any()) return std::nullopt;
    const int32_t number = sheet.IsLinkedCell(cell) ? sheet.Links().GetRange()->RecordOfRow(cell.row) : 0;
    if (!found || found->number != number) return false;
    const bool is_variable = number == 0 && !found->state.fields;
    return is_variable || HasSameValue((*seen).state, found->state);
}
