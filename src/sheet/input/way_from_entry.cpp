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
      leads_to_record_((is_bound_ || (sheet.IsLinkedCell(entered) && next.row != entered.row)) &&
                       next.IsCell() && sheet.IsLinkedCell(next)) {
    // By the entry's own column: not every other one is of these records.
    if (leads_to_record_)
        record_ = ReadRecordBehind(sheet, {is_bound_ ? next.column : entered.column, next.row});
}

bool tsWayFromEntry::FollowRecords() {
    tsSheetLinks& links = sheet_.Links();
    const tsKnownRecord stored = std::exchange(links.TakerOfEntry(), {});
    if (sheet_.IsClosing() || !links.GetRange()) return false;

    const auto row_of = [&](const tsKnownRecord& record, int32_t former) {
        // A bound cell's entry has been saved too, which may have sorted the list.
        const bool is_in_place = !is_bound_ && record.revision == links.GetRecordsRevision() &&
                                 record.number == links.GetRange()->RecordOfRow(former);
        return is_in_place ? former : tsRecordFinder(sheet_).FindRow(record);
    };
    const std::optional<int32_t> entry = stored.number == 0 ? entered_.row : row_of(stored, entered_.row);
    const std::optional<int32_t> next = leads_to_record_            ? row_of(record_, next_.row)
                                        : next_.row == entered_.row ? entry
                                                                    : next_.row;
    // Others may have moved around the entry's record, or a method may only have worked them out anew.
    if (entry == entered_.row && next.value_or(next_.row) == next_.row) return false;
    if (next_.IsCell() && next) {
        GoToCell(sheet_, {next_.column, *next});
        sheet_.ScrollToCurrentCell();
        return true;
    }
    if (entry && sheet_.GetCurrentCell() == entered_) GoToCell(sheet_, {entered_.column, *entry});
    if (!next_.IsCell() || !sheet_.IsLinkedCell(next_)) return false;
    AlertUser(sheet_, tsMessage::kRecordsHaveMoved);
    return true;
}
