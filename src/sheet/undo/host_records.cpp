/*
 * Passes a cell's value on to the host and builds the step that can exchange it for the former
 * one. StoreInHost settles which cell takes the value, converts it, lets a tsUndoHostValue read
 * the old state, writes, and has the step note what came of it. Undo and Redo both end in MoveTo,
 * which looks the record up, compares it with known_, writes other_value_ and swaps the two. The
 * old state and the list order must be read before a write, as they cannot be had afterwards.
 */
#include "sheet/undo/host_records.h"

#include <algorithm>
#include <cwctype>

#include "core/is_one_of.h"
#include "graphics/pictures/host_picture_data.h"
#include "host/engine/engine.h"
#include "model/sheet_value.h"
#include "model/styles/display_format.h"
#include "sheet/editing/edit_gate.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/links/entry_check.h"
#include "sheet/links/linked_content.h"
#include "sheet/links/listed_records.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/linked_range.h"
#include "sheet/shared_state.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"
#include "values/date.h"
#include "values/hour.h"
#include "values/value.h"

namespace {

bool HasValue(tsTessera& sheet, tsCellPosition cell) {
    const std::unique_ptr<VValue> value = sheet.GetCellValueCopy(cell);
    const auto* text = dynamic_cast<const VString*>(value.get());
    return value && value->GetKind() != ValueKind::kEmpty && !(text && text->IsEmpty());
}

/// Whether the host would only empty a date or a time for a text, though that says something else.
bool IsNoDateOrTime(tsTessera& sheet, tsCellPosition cell, const VValue& value) {
    const auto* text = dynamic_cast<const VString*>(&value);
    const ValueKind kind = text ? sheet.GetValueKindAt(cell) : ValueKind::kEmpty;
    if (!IsOneOf(kind, {ValueKind::kDate, ValueKind::kHour}) || SpellsValueOfKind(*text, kind)) return false;
    const bool is_empty = kind == ValueKind::kDate ? GetDateOf(value) == DateRecord() : GetTimeOf(value) == 0;
    // Zeros say nothing else: if "0:00" gets this far, it has no letter or digit but 0 and may
    // pass, while "abc" is turned down.
    const auto says_something = [](wchar_t unit) { return std::iswalnum(unit) && unit != L'0'; };
    return is_empty && std::ranges::any_of(text->ToWide(), says_something);
}

/// The host has no date with a time: a text field would get its seconds, and another no date. Of a text, a
/// field may make a wrong time, and a variable becomes whatever it is given, which only a program may mean.
/// One that is not defined yet becomes what any other cell makes of the same entry.
std::unique_ptr<VValue> AsHostTakesIt(tsTessera& sheet, tsCellPosition cell, std::unique_ptr<VValue> value) {
    using enum ValueKind;
    // Null, which clears the cell, counts as kEmpty. Neither list below has that, so null goes
    // straight back and is not dereferenced further down.
    const ValueKind given = value ? value->GetKind() : kEmpty;
    const bool is_number = IsOneOf(given, {kBoolean, kWord, kLong, kReal, kHour, kDate});
    // Texts and kLong8 are fitted to the cell for anyone, the other numbers only when a person
    // asks: a program's kReal goes to a date cell as it is.
    if (!IsOneOf(given, {kString, kLong8}) && !(is_number && GetAsker(sheet) == tsAsker::kPerson))
        return value;
    switch (sheet.GetValueKindAt(cell)) {
        case kDate: return std::make_unique<VDate>(GetDateOf(*value));
        case kHour: return std::make_unique<VHour>(GetTimeOf(*value));
        case kString: return std::make_unique<VText>(GetTextOf(*value));
        case kEmpty: break;
        default: return value;
    }
    const bool is_typed = given == kString && sheet.Editor().IsStoring();
    std::unique_ptr<VValue> spelled = is_typed ? static_cast<const VString&>(*value).GuessValue() : nullptr;
    return spelled ? ConvertToSheetValue(std::move(spelled)) : std::move(value);
}

/// Also where a program's command stores what somebody is typing. A program of its own may store thousands of
/// values one by one.
bool IsForPerson(const tsTessera& sheet) {
    return GetAsker(sheet) == tsAsker::kPerson || sheet.Editor().IsStoringItself();
}

/// Null for what no record holds, and for a picture that the host refuses to make.
std::unique_ptr<VValue> CopyOfEntry(const VValue* value) {
    // Clearing is an entry too and becomes a VEmpty. That leaves null to mean that no copy can
    // stand for the entry.
    if (!value) return std::make_unique<VEmpty>();
    if (const auto* image = dynamic_cast<const VImageData*>(value)) {
        const VAnswer<HostPicture> picture = gEngine->PictureToHostPicture(image);
        if (picture.IsRefused()) return nullptr;
        if (!*picture) return std::make_unique<VEmpty>();
        return std::make_unique<CKIT_VPictureData>(*picture, /*owns=*/true);
    }
    const bool is_plain = NewValueOfKind(value->GetKind())->GetKind() == value->GetKind();
    return is_plain ? value->Clone() : nullptr;
}

/// The value stays where it is.
bool Refuse() {
    StHostRefusals::Note();
    return false;
}

}  // namespace

// True means that the host took the value, not that there is a step: if NoteStored cannot tie the
// step to its place, the value stays and nothing is added to undo.
bool StoreInHost(tsTessera& sheet, tsCellPosition cell, std::unique_ptr<VValue> value,
                 tsMakeCurrent make_current, tsRowRecords* records) {
    const tsCellPosition former_cell = cell;
    if (records) {
        const std::optional<tsCellPosition> found = records->Find(cell);
        if (!found) return Refuse();
        cell = *found;
    }
    tsUndoMgr& undo = sheet.UndoMgr();
    undo.RequireMemory();
    // Stands before the step reads the old value, as Any() is asked further down whether those
    // reads succeeded.
    const StUnreadData unread;
    // Has to see the text as given: AsHostTakesIt would already have made an empty date or time of
    // it.
    if (value && IsNoDateOrTime(sheet, cell, *value)) return Refuse();
    value = AsHostTakesIt(sheet, cell, std::move(value));
    const bool is_undoable = undo.IsRecording();
    const bool is_typed = sheet.Editor().IsStoringItself();
    // The other rows and the current cell go by what it knows, also when nothing can be undone.
    auto undo_record = is_undoable || is_typed || (records && records->AreKnown())
                           ? std::make_unique<tsUndoHostValue>(sheet, cell, make_current)
                           : nullptr;
    // Taken now, since `value` is null once it has moved into StoreValue, and the failure branch
    // still has to know.
    const bool is_entry = value != nullptr;
    const bool is_for_record = undo_record && undo_record->GetRecord().number > 0;
    // Copied after the conversion, but before StoreValue takes the value. With number 0, the step
    // reads back what stands behind the cell instead.
    std::unique_ptr<VValue> entered = is_for_record ? CopyOfEntry(value.get()) : nullptr;
    // Undo could not bring back what the host does not give now. A person's entry is told, and can be made
    // again; a program keeps its own data.
    const bool must_be_undoable = !is_entry || GetAsker(sheet) == tsAsker::kPerson;
    if (must_be_undoable && is_undoable && unread.Any()) return Refuse();
    tsRecordFinder own_finder(sheet);
    tsRecordFinder& finder = records ? records->GetFinder() : own_finder;
    std::optional<tsListOrder> order =
        undo_record ? std::optional(undo_record->GetListOrder(sheet, finder)) : std::nullopt;
    // Reading what the host has may have run a method, which can replace the content.
    tsCellData* content = sheet.GetContent(cell);
    // A failed entry is a refusal. To clear a cell that has no value anyway gives a plain false,
    // and none is noted.
    if (!content || !content->StoreValue(sheet, cell, std::move(value)))
        return is_entry || HasValue(sheet, cell) ? Refuse() : false;
    const bool is_noted = undo_record && undo_record->NoteStored(sheet, std::move(entered), *order, finder);
    // These two read the record through `undo_record`, so they come before Add takes it. Without
    // recording, the step has served only them and is dropped.
    if (is_noted && records) records->NoteStored(former_cell, cell, undo_record->GetRecord());
    if (is_noted && is_typed) sheet.Editor().NoteStored(undo_record->GetRecord());
    if (is_noted && is_undoable) undo.Add(std::move(undo_record));
    undo.NoteChange(tsAspect::kContents, tsRange::OfCell(cell));
    return true;
}

// Reads the old state at once, so a step has to be made before its value is written. held_ starts
// as kBefore to match.
tsUndoHostValue::tsUndoHostValue(tsTessera& sheet, tsCellPosition cell, tsMakeCurrent make_current)
    : tsUndo(tsUndoAction::kCellValue),
      cell_(cell),
      make_current_(make_current),
      known_(ReadRecordBehind(sheet, cell)) {}

tsListOrder tsUndoHostValue::GetListOrder(tsTessera& sheet, tsRecordFinder& finder) const {
    const bool is_persons = known_.number > 0 && known_.state.IsOfTable() && IsForPerson(sheet);
    tsShortList* list = is_persons ? &finder.GetShortList(cell_.column, known_.state.fields) : nullptr;
    return {sheet, cell_.column, known_.number, known_.state.fields, list};
}

// Works out what the host holds without reading it back. A clone of the old value lends its type,
// so known_ must still have that value here. Unless the field is text, the entry goes through the
// field's own kind first: 2.5 for a kLong field becomes a whole number before it is put into the
// clone.
std::unique_ptr<VValue> tsUndoHostValue::AsHeld(tsTessera& sheet, const VValue& entered) const {
    const ValueKind kind = sheet.GetContent(cell_)->GetValueKind(sheet, cell_);
    if (kind == kHostPictureKind) return entered.Clone();
    std::unique_ptr<VValue> held = known_.state.value->Clone();
    if (kind == ValueKind::kString) {
        held->FromValue(entered);
    } else {
        // The host may keep less of it, such as a whole number.
        const std::unique_ptr<VValue> typed = NewValueOfKind(kind);
        typed->FromValue(entered);
        held->FromValue(*typed);
    }
    return held;
}

bool tsUndoHostValue::NoteStored(tsTessera& sheet, std::unique_ptr<VValue> entered, tsListOrder& order,
                                 tsRecordFinder& finder) {
    if (known_.state.owner.empty()) return false;
    const StUnreadData unread;
    tsHostState state = ReadStateBehind(sheet, cell_, known_.state.fields);
    held_ = kAfter;
    if (state.owner.empty() && unread.Any()) {
        // The move leaves known_ without a value, since the new one is not known. The old one
        // stays for Undo.
        other_value_ = std::move(known_.state.value);
        return true;
    }
    if (entered && known_.number > 0 && known_.state.IsOfTable() && sheet.IsLinkedCell(cell_)) {
        // AsHeld is evaluated before the exchange and still sees the old value, which then goes to
        // other_value_. FollowRecord needs both in place.
        other_value_ = std::exchange(known_.state.value, AsHeld(sheet, *entered));
        FollowRecord(sheet, std::move(state), order, finder);
        return true;
    }
    known_.state.GoBy(state.fields);
    if (!state.HasOwnerOf(known_.state)) return false;
    known_.NotePlace(sheet, cell_);
    tsHostState former = known_.NoteStored(std::move(state));
    NoteChangeInCell(former);
    other_value_ = std::move(former.value);
    if (known_.number > 0 && IsForPerson(sheet))
        known_.elements = finder.ReadElements(cell_.column, known_.state.fields);
    return true;
}

// Leaves out listed records, whose changes FollowRecord notes itself. The count is taken after the
// note, and Find later hands it to Follow together with the state.
void tsUndoHostValue::NoteChangeInCell(const tsHostState& former) {
    if (known_.number > 0 || !known_.state.IsOfTable()) return;
    tsRecordChanges& changes = tsSharedState::Get().RecordChanges();
    changes.Note(last_change_, former, known_.state, tsRecordChanges::In::kForm);
    known_.change_count = changes.Count();
}

void tsUndoHostValue::FollowRecord(tsTessera& sheet, tsHostState in_place, tsListOrder& order,
                                   tsRecordFinder& finder) {
    std::optional<tsListOrder::Saved> saved = order.FindSaved(std::move(in_place), known_.state);
    if (saved) finder.NoteSaved(known_, saved->state);
    tsRecordChanges& changes = tsSharedState::Get().RecordChanges();
    tsHostState former = known_.state;
    former.value = other_value_;
    // A refused answer counts as a possible double. If the step has no last_change_ yet, the
    // change is then not noted at all.
    const VAnswer<bool> may_have_double = order.MayHave(former);
    using enum tsRecordChanges::In;
    // A program may undo what a person has entered.
    if (last_change_ || !may_have_double.IsRefused())
        changes.Note(last_change_, former, saved ? saved->state : known_.state,
                     may_have_double.IsRefused() || *may_have_double ? kAnyOfSeveral : kRecord);
    known_.change_count = changes.Count();
    if (!saved) {
        known_.is_lost = order.HasChangedMuch();
        return finder.NoteMoved(cell_.column, known_);
    }
    known_.number = saved->number;
    known_.revision = sheet.Links().GetRecordsRevision();
    known_.NoteStored(std::move(saved->state));
}

// With number 0, what stands behind the cell is compared with everything the step's state may have
// become through later changes, and one match is enough. A dropped entry also counts as found, so
// that MoveTo can deal with it.
std::optional<tsRecordFinder::Found> tsUndoHostValue::Find(tsTessera& sheet) {
    if (known_.number > 0) return sheet.Links().GetRecordFinder().Find(cell_.column, known_);
    tsHostState state = ReadStateBehind(sheet, cell_, known_.state.fields);
    const auto is_own = [&state](const tsRecordChanges::Possible& possible) {
        tsKnownRecord known;
        known.state = possible.state;
        // After another was deleted, a namesake may stand in the record's place.
        const bool is_in_place =
            state.HasOwnerOf(known.state) && state.selection_size >= known.state.selection_size;
        // With a known selection size of 5 and a present one of 4, the owner alone does not count:
        // the name and Describes must agree.
        return is_in_place || (!known.state.name.empty() && known.Describes(state));
    };
    // Where a newer step waits, its record still has what that has entered.
    const std::vector<tsRecordChanges::Possible> all =
        tsSharedState::Get().RecordChanges().Follow(known_.state, known_.change_count);
    if (std::ranges::none_of(all, is_own) && !HasDropped(state)) return std::nullopt;
    return tsRecordFinder::Found{cell_.column, 0, std::move(state)};
}

std::optional<tsRecordFinder::Found> tsUndoHostValue::GoTo(tsTessera& sheet, tsRecordFinder::Found found) {
    const std::optional<tsCellPosition> cell = FindCell(sheet, found.column, found.number);
    if (!cell) return std::nullopt;
    // The cell cannot be made current while it is not linked, so that waits until the step is
    // over. By then this call has returned, hence the copy of the cell.
    if (found.number > 0 && !sheet.IsLinkedCell(*cell)) {
        sheet.UndoMgr().CallAfterStep([&sheet, cell = *cell] { (void)MakeCurrent(sheet, cell); });
        return found;
    }
    if (!MakeCurrent(sheet, *cell)) return std::nullopt;
    if (found.number > 0) {
        // Making the cell current may have changed the list, so the same number is read again.
        // Unless owner, signs and the value's bytes all agree, the links are told and the search
        // starts afresh.
        const tsHostState state = ReadListedRecord(sheet, found.column, found.number, found.state.fields);
        if (state.HasOwnerOf(found.state) && state.signs == found.state.signs &&
            BytesOf(state.value.get()) == BytesOf(found.state.value.get()))
            return found;
        sheet.Links().RecordsReplaced();
    }
    return Find(sheet);
}

void tsUndoHostValue::AwaitHost(tsTessera& sheet, Side side) {
    awaits_host_ = true;
    StHostRefusals::Note();
    if (held_ != side && other_value_) sheet.UndoMgr().NoteNotPutBack(TextToEdit(*other_value_).ToWide());
}

bool tsUndoHostValue::HasDropped(const tsHostState& present) const {
    return known_.number == 0 && last_change_ && present.IsOfTable() &&
           tsSharedState::Get().RecordChanges().HaveGone(*last_change_, present);
}

void tsUndoHostValue::MoveTo(tsTessera& sheet, Side side) {
    std::optional<tsRecordFinder::Found> found = Find(sheet);
    // The cell is made current only if a write is to follow. GoTo may come back with nothing,
    // which then ends in AwaitHost.
    if (found && known_.HasValueOf(found->state) && held_ != side && make_current_ == tsMakeCurrent::kYes)
        found = GoTo(sheet, std::move(*found));
    if (found && !known_.HasValueOf(found->state) && HasDropped(found->state)) {
        // The entry has gone without Undo, so the step turns to kBefore without a write, and its
        // values change places. For Undo that is all; Redo goes on from the state found.
        if (std::exchange(held_, kBefore) == kAfter) {
            const tsHostState former = known_.state;
            known_.state.value.swap(other_value_);
            NoteChangeInCell(former);
        }
        awaits_host_ = false;
        if (side == kBefore) return;
        known_.state = found->state;
    }
    if (!found || !known_.HasValueOf(found->state)) return AwaitHost(sheet, side);
    awaits_host_ = false;
    cell_.column = found->column;
    // A step that was refused one way has nothing to do on the way back.
    if (held_ == side) return;

    known_.number = found->number;
    known_.list_size = found->number > 0 ? CountListedRecords(sheet) : 0;
    known_.revision = sheet.Links().GetRecordsRevision();
    // Has to be asked before Store changes the record.
    tsListOrder order = GetListOrder(sheet, sheet.Links().GetRecordFinder());
    if (!Store(sheet, found->number, other_value_ ? other_value_->Clone() : nullptr))
        return AwaitHost(sheet, side);
    held_ = side;
    // If the host had 7 and 5 was put back, found->state still says 7. After the swap known_ has 5
    // and other_value_ 7, ready for the way back.
    known_.state = std::move(found->state);
    known_.state.value.swap(other_value_);
    const tsSharedFields fields = known_.state.fields;
    // The host makes 0 of an empty number, and has to hold that when the step runs the other way.
    tsHostState stored = found->number > 0 ? ReadListedRecord(sheet, cell_.column, found->number, fields)
                                           : ReadStateBehind(sheet, cell_, fields);
    if (found->number > 0 && known_.state.IsOfTable()) {
        FollowRecord(sheet, std::move(stored), order, sheet.Links().GetRecordFinder());
    } else if (known_.HasNameOf(stored)) {
        // Since the swap, the state that comes back here has the new value. The one that was
        // overwritten is put in its place before the change is noted.
        tsHostState former = known_.NoteStored(std::move(stored));
        former.value = other_value_;
        NoteChangeInCell(former);
    }
    if (known_.elements) known_.elements = sheet.Links().GetRecordFinder().ReadElements(cell_.column, fields);
    sheet.RequestRedraw();
}

// Writes through the cell if that is linked, else straight into the record. With number 0 there is
// no record to turn to, and IsCell stops a cell that Follow has lost to a deletion.
bool tsUndoHostValue::Store(tsTessera& sheet, int32_t record, std::unique_ptr<VValue> value) const {
    const std::optional<tsCellPosition> cell = FindCell(sheet, cell_.column, record);
    if (!cell) return false;
    if (record == 0 || sheet.IsLinkedCell(*cell))
        return cell->IsCell() && sheet.SetCellValue(*cell, std::move(value), tsEntry::kRaw);
    return tsLinkedContent::StoreInRecord(sheet, cell->column, record, std::move(value));
}

std::optional<tsCellPosition> tsUndoHostValue::FindCell(const tsTessera& sheet, int32_t column,
                                                        int32_t record) const {
    if (record == 0) return tsCellPosition{column, cell_.row};
    const std::shared_ptr<tsLinkedRange> range = sheet.Links().GetRange();
    return range ? std::optional(tsCellPosition{column, range->RowOfRecord(record)}) : std::nullopt;
}
