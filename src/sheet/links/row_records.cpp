#include "sheet/links/row_records.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/field_column.h"
#include "sheet/links/sources/host_refusals.h"
#include "sheet/links/sources/linked_range.h"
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
    : sheet_(sheet), finder_(sheet), revision_(sheet.Links().GetRecordsRevision()) {
    constexpr int32_t kMostRecords = 200'000;
    constexpr int32_t kRecordsAtOnce = 10'000;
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
    const tsRecordSpan records = range->RecordsOfRows(block);
    if (found == range->GetColumns().end() || records.Count() > kMostRecords) return;

    const StUnreadData unread;  // The cells are asked again, one by one.
    const std::shared_ptr<tsLinkedColumn> column = *found;
    for (int32_t first = records.first; first <= records.last; first += kRecordsAtOnce) {
        const tsRecordSpan span{first, std::min(first + kRecordsAtOnce - 1, records.last)};
        int32_t number = first;
        for (tsHostState& state : column->GetHostStates({sheet, *range}, span, nullptr)) {
            const int32_t row = range->GetFirstRow() + number - 1;
            records_[row] = {column->GetColumn(),
                             {number, range->GetLastRecord(), revision_, std::move(state)}};
            ++number;
        }
    }
}

std::optional<tsCellPosition> tsRowRecords::Find(tsCellPosition cell) {
    const std::shared_ptr<tsLinkedRange> range = sheet_.Links().GetRange();
    if (!AreKnown() || sheet_.Links().GetRecordsRevision() == revision_ || !range ||
        (are_worked_out_ && !have_moved_) ||
        !IsOfRecords(*range, sheet_.Links().GetColumn(cell.column).get()))
        return cell;
    const auto entry = records_.find(cell.row);
    // Below the list, unless that has grown since.
    if (entry == records_.end())
        return have_moved_ && sheet_.IsLinkedCell(cell) ? std::nullopt : std::optional(cell);
    auto& [column, known] = entry->second;
    const int32_t former_count = known.list_size;
    const auto found = finder_.Find(column, known);
    const tsCellPosition now{cell.column, found ? range->GetFirstRow() + found->number - 1 : cell.row};
    have_moved_ |= now != cell || finder_.CountRecords() < former_count;
    if (have_moved_) return found && sheet_.IsLinkedCell(now) ? std::optional(now) : std::nullopt;
    are_worked_out_ = !found || !known.IsUnchanged(found->state.entries, found->state.reals);
    return cell;
}

void tsRowRecords::NoteStored(tsCellPosition cell, int32_t column, const tsKnownRecord& record) {
    if (!AreKnown() || record.number == 0 || !record.state.IsOfTable()) return;
    have_moved_ |= record.revision != sheet_.Links().GetRecordsRevision() &&
                   !record.HasNameOf(finder_.Read(column, record.number, record.state.fields));
    records_[cell.row] = {column, record};
}
