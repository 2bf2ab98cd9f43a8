#include "sheet/input/cell_entry.h"

#include "model/cells/cell_empty.h"
#include "model/host_refusals.h"
#include "sheet/content/open_document.h"
#include "sheet/gate/locks.h"
#include "sheet/gate/user_actions.h"
#include "sheet/gate/user_messages.h"
#include "sheet/input/edit_text.h"
#include "sheet/input/placed_entry.h"
#include "sheet/links/entry_check.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/cell_field.h"
#include "sheet/links/sources/host_fields.h"
#include "sheet/links/store_in_host.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

namespace {

/// For the person whose entry it is, also while a program's command ends that.
bool IsLocked(const tsTessera& sheet, tsCellPosition cell) {
    return tsLocks(sheet, tsActor::kPerson).Hold({tsRange::OfCell(cell)});
}

/// How an editor shows a number, a date or the like. Nothing for a text or without content.
std::optional<std::wstring> GetOffer(tsTessera& sheet, tsCellPosition cell, const VValue* content) {
    if (!content || content->GetKind() == ValueKind::kString) return std::nullopt;
    return GetEditingText(sheet, cell, *content).ToWide();
}

/// Whether the cell shows a field of the listed records, of the current one.
bool IsBoundToListedRecord(tsTessera& sheet, tsCellPosition cell) {
    const std::shared_ptr<tsLinkedRange>& range = sheet.Links().GetRange();
    const auto* bound = dynamic_cast<const tsCellField*>(cell.IsCell() ? sheet.GetCellData(cell) : nullptr);
    return range && bound && !sheet.IsLinkedCell(cell) && bound->GetField().table == range->GetTable();
}

}  // namespace

std::optional<tsMessage> WhyNotType(tsTessera& sheet, tsCellPosition cell) {
    return IsLocked(sheet, cell) ? tsMessage::kCellsAreLocked : WhyNotReplace(sheet, cell);
}

void tsCellEntry::Begin(tsCellPosition cell, tsSeenRecord record, const VValue* content) {
    cell_ = cell;
    record_ = std::move(record);
    offered_text_ = GetOffer(sheet_, cell, content);
    is_recorded_ = !sheet_.UndoMgr().IsSuspended();
    was_locked_ = false;
    is_written_ = false;
}

void tsCellEntry::EventBegins() {
    was_locked_ = IsLocked(sheet_, cell_);
}

bool tsCellEntry::IsUnchanged(std::wstring_view text) const {
    // The host may hold another value by now.
    return text == offered_text_ &&
           GetOffer(sheet_, cell_, sheet_.GetCellContentValue(cell_).get()) == offered_text_;
}

std::optional<tsMessage> tsCellEntry::WhyNotStore() const {
    // What has been entered elsewhere is saved first, which may sort the list.
    if (record_ && sheet_.IsLinkedCell(cell_)) sheet_.Links().SaveOtherEntries();
    // This is a person's entry even when a language command ends the edit.
    const VAnswer<bool> is_same =
        record_ ? IsStillBehind(sheet_, cell_, *record_) : !sheet_.ShowsHostData(cell_);
    if (!is_same.IsRefused() && !*is_same) return tsMessage::kRecordHasChanged;
    // Behind a lock, nobody could bring back what the entry replaces.
    const bool was_open = !was_locked_ && sheet_.Turn().IsUnderWay(tsActor::kPerson);
    const std::optional<tsMessage> obstacle = WhyNotReplace(sheet_, cell_);
    const bool is_closed = obstacle && obstacle != tsMessage::kEntryNotTaken;
    if (is_closed || (!was_open && IsLocked(sheet_, cell_))) return tsMessage::kCellLockedMeanwhile;
    return is_same.IsRefused() ? tsMessage::kEntryNotTaken : obstacle;
}

bool tsCellEntry::Store(std::unique_ptr<VValue> value) const {
    const auto* text = dynamic_cast<const VString*>(value.get());
    const VText entry = text ? TextOf(*text) : VText();
    std::optional<tsMessage> reason = WhyNotStore();
    if (!reason && !Write(std::move(value))) reason = tsMessage::kEntryNotTaken;
    if (!reason) return true;
    GiveBackEntry(*reason, entry);
    return false;
}

bool tsCellEntry::PutInto(tsPlacedEntry& place, std::unique_ptr<VValue> value) {
    value = ReadEditedText(sheet_, cell_, std::move(value));
    if (record_) {
        // Without `WhyNotStore`, which may go to another record of the host.
        if (IsLocked(sheet_, cell_) || !IsStillBehind(sheet_, cell_, *record_).Or(false)) return false;
        tsHostState entry = ReadRecordBehind(sheet_, cell_).state;
        entry.value = AsHeldByHost(sheet_, cell_, std::move(value));
        if (!entry.value) return false;
        place.Show(std::move(entry));
        return is_written_ = true;
    }
    if (WhyNotStore()) return false;
    std::unique_ptr<tsCellData> content = sheet_.MakeCellFromValue(cell_, std::move(value));
    // An empty one keeps the style.
    place.Put(content ? std::move(content) : std::make_unique<tsCellEmpty>());
    return is_written_ = true;
}

bool tsCellEntry::Write(std::unique_ptr<VValue> value) const {
    const StHostRefusals refusals;
    const StStoringEntry storing(sheet_.Turn());
    // A program that has suspended recording since means its own changes.
    tsUndoMgr& undo = sheet_.UndoMgr();
    std::optional<StUndoRecording> recorded;
    if (is_recorded_) recorded.emplace(undo);
    try {
        undo.RecordEntry([&]() MAY_RUN_HOST {
            sheet_.SetCellValue(cell_, ReadEditedText(sheet_, cell_, std::move(value)));
        });
    } catch (const std::exception&) {
        // There is no memory for it.
        return false;
    }
    return !refusals.Any();
}

tsWayFromEntry::tsWayFromEntry(tsTessera& sheet, tsCellPosition entered, StPlace& next)
    : sheet_(sheet), entered_(sheet, entered), next_(next), is_bound_(IsBoundToListedRecord(sheet, entered)) {
    const tsCellPosition ahead = next.Now();
    leads_to_record_ = (is_bound_ || (sheet.IsLinkedCell(entered) && ahead.row != entered.row)) &&
                       ahead.IsCell() && sheet.IsLinkedCell(ahead);
    // By the entry's own column: not every other one is of these records.
    if (leads_to_record_)
        record_ = ReadRecordBehind(sheet, {is_bound_ ? ahead.column : entered.column, ahead.row});
}

bool tsWayFromEntry::FollowRecords() {
    tsSheetLinks& links = sheet_.Links();
    const tsKnownRecord stored = std::exchange(links.TakerOfEntry(), {});
    const tsCellPosition entered = entered_.Now();
    const tsCellPosition ahead = next_.Now();
    if (!entered.IsCell() || !links.GetRange()) return true;

    const auto row_of = [&](const tsKnownRecord& record, int32_t former) MAY_RUN_HOST {
        // A bound cell's entry has been saved too, which may have sorted the list.
        const bool is_in_place = !is_bound_ && record.revision == links.GetRecordsRevision() &&
                                 record.number == links.GetRange()->RecordOfRow(former);
        return is_in_place ? former : tsRecordFinder(sheet_).FindRow(record);
    };
    const std::optional<int32_t> entry = stored.number == 0 ? entered.row : row_of(stored, entered.row);
    const std::optional<int32_t> next = leads_to_record_           ? row_of(record_, ahead.row)
                                        : ahead.row == entered.row ? entry
                                                                   : ahead.row;
    // Others may have moved around the entry's record, or a method may only have worked them out anew.
    if (entry == entered.row && next.value_or(ahead.row) == ahead.row) return true;
    if (ahead.IsCell() && next) {
        next_.Set({ahead.column, *next});
        return true;
    }
    if (entry && sheet_.GetCurrentCell() == entered) GoToCell(sheet_, {entered.column, *entry});
    if (!ahead.IsCell() || !sheet_.IsLinkedCell(ahead)) return true;
    AlertUser(sheet_, tsMessage::kRecordsHaveMoved);
    return false;
}
