/*
 * Takes down what the host has behind a cell and finds out later whether the same thing is still
 * there. Reading joins the host's state with the place in the linked list, and `GetSeenRecord`
 * adds the elements that help to find the record again. `HasSameOwner` then reads the state anew,
 * compares owners and, for a list, checks the place. Data that could not be read becomes a
 * refusal, so it is not mistaken for a cell with nothing behind it.
 */
#include "sheet/links/known_record.h"

#include <algorithm>
#include <utility>

#include "model/host_refusals.h"
#include "sheet/links/linked_content.h"
#include "sheet/links/record_finder.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/cell_linked.h"
#include "sheet/links/sources/linked_range.h"
#include "sheet/shared_state.h"
#include "sheet/tessera.h"

bool tsKnownRecord::Describes(const tsHostState& record) const {
    return HasNameOf(record) && HasRestOf(record);
}

bool tsKnownRecord::HasNameOf(const tsHostState& record) const {
    // An empty owner means that nothing was found, and two empty names must not pass for a match.
    return !record.owner.empty() && record.name == state.name;
}

bool tsKnownRecord::HasValueOf(const tsHostState& record) const {
    // A state without a value sets no condition, so it matches whatever value the record has.
    return !state.value || BytesOf(state.value.get()) == BytesOf(record.value.get());
}

bool tsKnownRecord::HasRestOf(const tsHostState& record) const {
    // `std::ranges::equal` also wants as many signs in the same order, so one more or one fewer is
    // a mismatch.
    return !record.owner.empty() &&
           std::ranges::equal(state.signs.entries, record.signs.entries, MayBeSameSign) &&
           std::ranges::equal(state.signs.worked_out, record.signs.worked_out, MayBeSameSign);
}

bool tsKnownRecord::IsUnchanged(const tsRecordSigns& signs) const {
    return std::ranges::equal(state.signs.entries, signs.entries, IsSameSign) &&
           std::ranges::equal(state.signs.worked_out, signs.worked_out, IsSameSign);
}

void tsKnownRecord::NotePlace(tsTessera& sheet, tsCellPosition cell) {
    // A bound cell leaves `number` at 0, by which `GetSeenRecord` and `HasSameOwner` tell it from
    // a place in a list.
    if (!sheet.IsLinkedCell(cell)) return;
    const tsLinkedRange& range = *sheet.Links().GetRange();
    number = range.RecordOfRow(cell.row);
    list_size = range.GetLastRecord();
    revision = sheet.Links().GetRecordsRevision();
    change_count = tsSharedState::Get().RecordChanges().Count();
}

tsHostState tsKnownRecord::NoteStored(tsHostState stored) {
    // After the swap `state` is the new one and `stored` the former one, so changes are marked
    // against the former signs, and the caller gets that state back.
    std::swap(state, stored);
    state.signs.MarkChanges(stored.signs);
    return stored;
}

tsHostState ReadStateBehind(tsTessera& sheet, tsCellPosition cell, const tsSharedFields& known) {
    if (sheet.IsLinkedCell(cell)) return tsLinkedContent::GetHostState(sheet, cell, known);
    const auto* bound = dynamic_cast<const tsCellLinked*>(sheet.GetCellData(cell));
    return bound ? bound->GetHostState(sheet, known) : tsHostState();
}

tsKnownRecord ReadRecordBehind(tsTessera& sheet, tsCellPosition cell) {
    tsKnownRecord record;
    record.state = ReadStateBehind(sheet, cell);
    record.NotePlace(sheet, cell);
    return record;
}

VAnswer<tsKnownRecord> GetSeenRecord(tsTessera& sheet, tsCellPosition cell) {
    // Must exist before the reading, as it is asked afterwards whether anything stayed unread. An
    // empty owner with nothing unread is an ordinary answer.
    const StUnreadData unread;
    tsKnownRecord record = ReadRecordBehind(sheet, cell);
    if (record.state.owner.empty() && unread.Any()) return std::nullopt;
    if (record.number > 0)
        record.elements = tsRecordFinder(sheet).ReadElements(cell.column, record.state.fields);
    return record;
}

VAnswer<bool> HasSameOwner(tsTessera& sheet, tsCellPosition cell, const VAnswer<tsKnownRecord>& seen) {
    if (seen.IsRefused()) return std::nullopt;
    const tsKnownRecord& known = *seen;
    const StUnreadData unread;
    const tsHostState state = ReadStateBehind(sheet, cell, known.state.fields);
    if (state.owner.empty() && unread.Any()) return std::nullopt;
    if (!state.HasOwnerOf(known.state)) return false;
    // The place counts only if the record was seen in a list and the cell is still linked;
    // otherwise the same owner is enough.
    return known.number == 0 || !sheet.IsLinkedCell(cell) ||
           tsRecordFinder(sheet).IsInPlace(cell.column, known);
}
