/*
 * Notes which record each row of a block shows before a command writes into it, so that a cell can
 * be found again after the host has reordered the list. The constructor reads one column of these
 * records as their mark, Find looks the record up by it, and NoteStored updates the mark after a
 * write.
 */
#include "sheet/links/row_records.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "model/host_refusals.h"
#include "sheet/links/listed_records.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/field_column.h"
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

tsRowRecords::tsRowRecords(tsTessera& sheet, const VCellRangeList& cells) : sheet_(sheet), finder_(sheet) {
    tsRange block;
    for (const tsRange& range : cells) {
        const tsRange part = sheet.GetLinkedExtent().Intersection(range);
        if (!part.IsEmpty()) block = block.IsEmpty() ? part : block.Union(part);
    }
    const std::shared_ptr<tsLinkedRange> range = sheet.Links().GetRange();
    // With no linked cell, or just one, no records are noted, and Find then returns each cell as
    // it stands.
    if (block.IsEmpty() || block.IsSingleCell()) return;
    // The first column that shows a field of the listed table serves as the mark, unless it is a
    // picture.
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
        records_[range->RowOfRecord(record.number)] = record;
        ++record.number;
    }
    // An empty result counts as a refusal if a read has failed, not for a list that has no
    // records.
    are_untold_ = records_.empty() && unread.Any();
}

std::optional<tsCellPosition> tsRowRecords::Find(tsCellPosition cell) {
    if (are_untold_ && sheet_.IsLinkedCell(cell)) return std::nullopt;
    const std::shared_ptr<tsLinkedRange> range = sheet_.Links().GetRange();
    const auto record = records_.find(cell.row);
    // Below the list, or beside it.
    if (record == records_.end() || !range ||
        !IsOfRecords(*range, sheet_.Links().GetColumn(cell.column).get()))
        return cell;
    const std::optional<int32_t> row = finder_.FindRow(record->second);
    return row ? std::optional(tsCellPosition{cell.column, *row}) : std::nullopt;
}

void tsRowRecords::NoteStored(tsCellPosition cell, const tsKnownRecord& record) {
    const auto known = records_.find(cell.row);
    // The next Find then searches for the record as saved, not as it was. A row that was not noted
    // at first is not added.
    if (known != records_.end() && record.state.fields && record.number > 0) known->second = record;
}
