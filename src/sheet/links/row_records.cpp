#include "sheet/links/row_records.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "model/host_refusals.h"
#include "sheet/links/listed_records.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/field_column.h"
#include "sheet/links/sources/linked_range.h"
#include "sheet/shared_state.h"
#include "sheet/tessera.h"

namespace {

/// Whether it shows a field of the listed records themselves. What else stands beside them does not move with
/// them.
bool IsOfRecords(const tsLinkedRange& range, const tsLinkedColumn* column) {
    const auto* field = dynamic_cast<const tsLinkedFieldColumn*>(column);
    return field && field->GetField().table == range.GetTable();
}

}  // namespace

tsRowRecords::tsRowRecords(tsTessera& sheet, const VCellRangeList& cells)
    : sheet_(sheet),
      finder_(sheet, tsShortList::kMostValuesForBlock),
      revision_(sheet.Links().GetRecordsRevision()) {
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
    const int32_t column = (*found)->GetColumn();
    ReadEachListedRecord(sheet, column, range->RecordsOfRows(block), nullptr,
                         [&](int32_t number, tsHostState state) {
                             records_[range->RowOfRecord(number)] = {
                                 column, {number, range->GetLastRecord(), revision_, std::move(state)}};
                         });
    are_untold_ = records_.empty() && unread.Any();
}

std::optional<tsCellPosition> tsRowRecords::Find(tsCellPosition cell) {
    if (are_untold_ && sheet_.IsLinkedCell(cell)) return std::nullopt;
    const std::shared_ptr<tsLinkedRange> range = sheet_.Links().GetRange();
    if (!AreKnown() || !range || change_ == Change::kValues ||
        !IsOfRecords(*range, sheet_.Links().GetColumn(cell.column).get()))
        return cell;
    const auto entry = records_.find(cell.row);
    if (sheet_.Links().GetRecordsRevision() == revision_) {
        if (entry == records_.end() || IsInPlace(entry->second)) return cell;
        // The method has moved records far from the one that it has saved, and nobody has noticed.
        sheet_.Links().RecordsReplaced();
    }
    // Below the list, unless that has grown since.
    if (entry == records_.end())
        return change_ == Change::kPlaces && sheet_.IsLinkedCell(cell) ? std::nullopt : std::optional(cell);
    auto& [column, known] = entry->second;
    const int32_t former_count = known.list_size;
    // Nothing has been entered since but in other rows.
    known.change_count = tsSharedState::Get().RecordChanges().Count();
    const auto found = finder_.Find(column, known);
    const tsCellPosition now{cell.column, found ? range->RowOfRecord(found->number) : cell.row};
    if (now != cell || CountListedRecords(sheet_) < former_count ||
        (!found && HasOtherInPlace(entry->second)))
        change_ = Change::kPlaces;
    if (change_ == Change::kPlaces)
        return found && sheet_.IsLinkedCell(now) ? std::optional(now) : std::nullopt;
    if (!found || !known.IsUnchanged(found->state.signs)) change_ = Change::kValues;
    return cell;
}

bool tsRowRecords::IsInPlace(const Known& known) const {
    const tsKnownRecord& record = known.record;
    const tsHostState state = ReadListedRecord(sheet_, known.column, record.number, record.state.fields);
    return record.HasNameOf(state) && record.HasValueOf(state);
}

bool tsRowRecords::HasOtherInPlace(const Known& known) const {
    const tsKnownRecord& record = known.record;
    const tsHostState state = ReadListedRecord(sheet_, known.column, record.number, record.state.fields);
    return !record.HasNameOf(state) && !record.HasValueOf(state);
}

void tsRowRecords::NoteStored(tsCellPosition cell, tsCellPosition found, const tsKnownRecord& record) {
    const std::shared_ptr<tsLinkedRange> range = sheet_.Links().GetRange();
    if (!AreKnown() || !range || record.number == 0 || !record.state.IsOfTable()) return;
    const bool is_known = record.revision == sheet_.Links().GetRecordsRevision();
    const bool has_moved =
        is_known
            ? record.number != range->RecordOfRow(found.row)
            : !record.HasNameOf(ReadListedRecord(sheet_, found.column, record.number, record.state.fields));
    if (has_moved || record.is_lost) change_ = Change::kPlaces;
    records_[cell.row] = {found.column, record};
}
