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
        !IsOfRecords(*range, sheet_.Links().GetColumn(cell.column).get()))
        return cell;
    const auto known = records_.find(cell.row);
    const auto found =
        known == records_.end() ? std::nullopt : finder_.Find(known->second.column, known->second.record);
    // In a list that keeps its order, a method may have worked out the other records anew.
    if (!found) return have_moved_ ? std::nullopt : std::optional(cell);
    const tsCellPosition now{cell.column, range->GetFirstRow() + found->number - 1};
    return sheet_.IsLinkedCell(now) ? std::optional(now) : std::nullopt;
}

void tsRowRecords::NoteStored(tsCellPosition cell, int32_t column, const tsKnownRecord& record) {
    if (!AreKnown() || record.number == 0 || !record.state.IsOfTable()) return;
    have_moved_ |= record.revision != sheet_.Links().GetRecordsRevision();
    records_[cell.row] = {column, record};
}
