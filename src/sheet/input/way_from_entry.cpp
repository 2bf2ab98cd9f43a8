#include "sheet/input/way_from_entry.h"

#include "sheet/gate/user_actions.h"
#include "sheet/gate/user_messages.h"
#include "sheet/links/record_finder.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/cell_field.h"
#include "sheet/tessera.h"

namespace {

/// Whether the cell shows a field of the listed records, of the current one.
bool IsBoundToListedRecord(tsTessera& sheet, tsCellPosition cell) {
    const std::shared_ptr<tsLinkedRange>& range = sheet.Links().GetRange();
    const auto* bound = dynamic_cast<const tsCellField*>(cell.IsCell() ? sheet.GetCellData(cell) : nullptr);
    return range && bound && !sheet.IsLinkedCell(cell) && bound->GetField().table == range->GetTable();
}

}  // namespace

tsWayFromEntry::tsWayFromEntry(tsTessera& sheet, tsCellPosition entered, tsCellPosition next)
    : sheet_(sheet),
      entered_(entered),
      next_(next),
      is_bound_(IsBoundToListedRecord(sheet, entered)),
      concerns_records_((is_bound_ || sheet.IsLinkedCell(entered)) && next.IsCell()),
      leads_to_record_(concerns_records_ && (is_bound_ || next.row != entered.row) &&
                       sheet.IsLinkedCell(next)) {
    // By the entry's own column: not every other one is of these records.
    const int32_t column = is_bound_ ? next.column : entered.column;
    if (leads_to_record_) record_ = ReadRecordBehind(sheet, {column, next.row});
}

bool tsWayFromEntry::FollowRecords(std::optional<int32_t> row_of_entry) {
    if (!concerns_records_ || sheet_.IsClosing()) return false;
    // The way to another record saves the entry. Where that sorts the list, it is to do so now.
    if (is_bound_ && leads_to_record_) sheet_.Links().SaveEntries();
    const bool is_in_place = row_of_entry == entered_.row;
    if (is_in_place && (!leads_to_record_ || record_.revision == sheet_.Links().GetRecordsRevision()))
        return false;
    std::optional<int32_t> row = next_.row == entered_.row ? row_of_entry : next_.row;
    if (leads_to_record_) row = tsRecordFinder(sheet_).FindRow(record_);
    // Others may have moved around the entry's record, or a method may only have worked them out anew.
    if (is_in_place && row.value_or(next_.row) == next_.row) return false;
    if (row) {
        GoToCell(sheet_, {next_.column, *row});
        return true;
    }
    if (!sheet_.IsLinkedCell(next_)) return false;
    AlertUser(sheet_, tsMessage::kRecordsHaveMoved);
    return true;
}
