#include "sheet/links/store_in_host.h"

#include <algorithm>
#include <cwctype>

#include "core/is_one_of.h"
#include "core/may_run_host.h"
#include "model/host_refusals.h"
#include "model/sheet_value.h"
#include "model/styles/display_format.h"
#include "sheet/content/follow_change.h"
#include "sheet/content/open_document.h"
#include "sheet/gate/edit_gate.h"
#include "sheet/links/entry_check.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/linked_range.h"
#include "sheet/shared_state.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"
#include "values/date.h"
#include "values/hour.h"
#include "values/value.h"
#include "views/grid/a1_notation.h"

namespace {

/// Whether a value, or none, may go to the host's data behind a cell. Unlike a person, a program may mean to
/// have a number converted, and to empty a date or a time by a text such as 00/00/00. A date makes no number
/// but 0.
MAY_RUN_HOST bool IsFit(tsTessera& sheet, tsCellPosition cell, const VValue* value, tsHostEntry entry) {
    if (!value) return true;
    if (entry == tsHostEntry::kPersons) return IsFitForHost(sheet, cell, *value);
    const auto* text = dynamic_cast<const VString*>(value);
    if (!text && value->GetKind() != ValueKind::kDate) return true;
    const ValueKind kind = sheet.GetValueKindAt(cell);
    if (kind == ValueKind::kEmpty && HasUnseenData(sheet, cell)) return true;
    if (!text || !IsOneOf(kind, {ValueKind::kDate, ValueKind::kHour}))
        return IsFitForHost(sheet, cell, *value);
    const bool is_empty =
        kind == ValueKind::kDate ? GetDateOf(*value) == DateRecord() : GetTimeOf(*value) == 0;
    const auto says_something = [](wchar_t unit) { return std::iswalnum(unit) && unit != L'0'; };
    return !is_empty || SpellsValueOfKind(*text, kind) ||
           std::ranges::none_of(text->ToWide(), says_something);
}

/// A value, or none, as the host holds one of this kind. Null for a picture, and for a kind that is not
/// known.
std::unique_ptr<VValue> ConvertTo(ValueKind kind, const VValue* given) {
    const VEmpty none;
    const VValue& value = given ? *given : none;
    switch (kind) {
        case ValueKind::kDate: return std::make_unique<VDate>(GetDateOf(value));
        case ValueKind::kHour: return std::make_unique<VHour>(GetTimeOf(value));
        case ValueKind::kString: return std::make_unique<VText>(GetTextOf(value));
        default: break;
    }
    std::unique_ptr<VValue> converted = NewValueOfKind(kind);
    if (converted->GetKind() == ValueKind::kEmpty) return nullptr;
    converted->FromValue(value);
    return converted;
}

/// The host has no date with a time: a text field would get its seconds, and another no date. Of a text, a
/// field may make a wrong time, and a variable becomes whatever it is given, which only a program may mean.
/// One that is not defined yet becomes what any other cell makes of the same entry.
MAY_RUN_HOST std::unique_ptr<VValue> AsHostTakesIt(tsTessera& sheet, tsCellPosition cell,
                                                   std::unique_ptr<VValue> value, tsHostEntry entry) {
    using enum ValueKind;
    const ValueKind given = value ? value->GetKind() : kEmpty;
    const bool is_number = IsOneOf(given, {kBoolean, kWord, kLong, kReal, kHour, kDate});
    if (!IsOneOf(given, {kString, kLong8}) && !(is_number && entry != tsHostEntry::kPrograms)) return value;
    const ValueKind kind = sheet.GetValueKindAt(cell);
    if (IsOneOf(kind, {kDate, kHour, kString})) return ConvertTo(kind, value.get());
    if (kind != kEmpty || given != kString || !sheet.Turn().IsStoringEntry()) return value;
    std::unique_ptr<VValue> spelled = static_cast<const VString&>(*value).GuessValue();
    return spelled ? ConvertToSheetValue(std::move(spelled)) : std::move(value);
}

/// A value that has been replaced in the host. It comes back only while the same variable, record or element
/// still holds what the edit has left there.
class tsUndoHostValue final : public tsUndo {
public:
    /// `record` is as the edit has left it, and `former` what it held before.
    tsUndoHostValue(tsCellPosition cell, bool was_locked, tsMakeCurrent make_current, tsKnownRecord record,
                    std::shared_ptr<const VValue> former)
        : tsUndo(tsUndoAction::kCellValue),
          cell_(cell),
          was_locked_(was_locked),
          make_current_(make_current),
          record_(std::move(record)),
          former_(std::move(former)) {}

    MAY_RUN_HOST std::optional<tsMessage> Run(tsTessera& sheet) override;

private:
    struct Found {
        tsCellPosition cell = kNoCell;  ///< Which shows the record now, if any does.
        bool is_as_left = false;        ///< Whether it shows the value that the edit has left there.
    };
    /// `place` is where its cell is by now.
    [[nodiscard]] MAY_RUN_HOST Found Find(tsTessera& sheet, tsCellPosition place) const;

    tsCellPosition cell_;
    bool was_locked_;
    tsMakeCurrent make_current_;
    tsKnownRecord record_;  ///< As the edit has left it.
    std::shared_ptr<const VValue> former_;
};

tsUndoHostValue::Found tsUndoHostValue::Find(tsTessera& sheet, tsCellPosition place) const {
    const std::optional<tsKnownRecord> found = tsRecordFinder::OfStep(sheet).Find(record_, place);
    if (!found) return {};
    const bool is_as_left = HasSameValue(record_.state, found->state);
    if (found->number == 0) return {place, is_as_left};
    const std::shared_ptr<tsLinkedRange> range = sheet.Links().GetRange();
    const tsCellPosition cell{found->column, range ? range->RowOfRecord(found->number) : 0};
    return sheet.IsLinkedCell(cell) ? Found{cell, is_as_left} : Found();
}

std::optional<tsMessage> tsUndoHostValue::Run(tsTessera& sheet) {
    // Before it looks for the record, as to save them may sort the list.
    if (record_.number > 0) sheet.Links().SaveOtherEntries();
    const tsCellPosition place = PositionAfter(cell_, sheet.UndoMgr().ChangesSince(*this)).value_or(kNoCell);
    Found found = Find(sheet, place);
    const bool is_locked =
        found.is_as_left && !was_locked_ &&
        tsEditGate(sheet).WhyNotChange({tsRange::OfCell(found.cell)}) == tsObstacle::kLockedCells;
    if (is_locked) return tsMessage::kCellsAreLocked;
    if (found.is_as_left && make_current_ == tsMakeCurrent::kYes) {
        // The host hears of that, and may sort the list.
        const tsOpenDocument document(sheet);
        sheet.SetCurrentCell(found.cell, ScrollIntoView::kYes, RedrawMode::kInvalidate);
        found = document.IsStillOpen() ? Find(sheet, place) : Found();
    }
    StWrittenCells written(sheet);
    if (found.is_as_left && StoreInHost(written, found.cell, former_->Clone(), make_current_)) return {};
    tsHostState former = record_.state;
    former.SetValue(former_);
    tsRecordFinder::OfStep(sheet).GiveUp(former);
    // Another record may stand by now where this one did.
    tsSharedState::Get().LostEntries().Note(DescribeValue(found.cell, former_.get()), cell_);
    return tsMessage::kNotPutBack;
}

}  // namespace

bool StoreInHost(StWrittenCells& written, tsCellPosition place, std::unique_ptr<VValue> value,
                 tsMakeCurrent make_current, tsRecordFinder* finder, tsHostEntry entry) {
    tsTessera& sheet = written.GetSheet();
    tsUndoMgr& undo = sheet.UndoMgr();
    const auto refuse = [&](const VValue* refused) {
        // A program's command fails.
        if (finder && sheet.Turn().IsPersonTold())
            tsSharedState::Get().LostEntries().Note(DescribeValue(place, refused), place);
        StHostRefusals::Note();
        return false;
    };
    // The host is about to leave their records. To save them may sort the list.
    if (sheet.IsLinkedCell(place)) sheet.Links().SaveOtherEntries();
    const std::optional<tsCellPosition> found = finder ? finder->FindCell(place) : place;
    if (!found || !IsFit(sheet, *found, value.get(), entry)) return refuse(value.get());
    const tsCellPosition cell = *found;

    undo.RequireMemory();
    const StUnreadData unread;
    value = AsHostTakesIt(sheet, cell, std::move(value), entry);
    const bool is_entry = value != nullptr;
    const bool is_undoable = undo.IsRecording();
    const bool is_typed = sheet.Turn().IsStoringEntry();
    // The other rows and the current cell go by the record, also when nothing can be undone.
    tsKnownRecord record =
        is_undoable || is_typed || finder ? ReadRecordBehind(sheet, cell) : tsKnownRecord();
    // Undo could not bring back what the host does not give now. A person's entry is told, and can be made
    // again; a program keeps its own data.
    const bool must_be_undoable = is_undoable && !(is_entry && sheet.Turn().IsProgramAtWork());
    if (must_be_undoable && unread.Any()) return refuse(value.get());

    const bool is_known = !record.state.IsNothing();
    std::shared_ptr<const VValue> former = record.state.value;
    tsRecordFinder own_finder(sheet);
    // The finder of a step that runs has read the list already.
    const bool is_in_step = is_undoable && undo.IsRunning();
    tsRecordFinder& records = finder ? *finder : is_in_step ? tsRecordFinder::OfStep(sheet) : own_finder;
    if (is_known) {
        records.BeginSaving(record);
        const ValueKind kind = sheet.GetValueKindAt(cell);
        record.state.SetValue(ConvertTo(kind, value.get()));
        // Lists have only the seconds of a time, and a person may have to hear of it.
        if (former && kind == ValueKind::kHour) former = ConvertTo(kind, former.get());
    }
    // Reading what the host has may have run a method, which can replace the content.
    tsCellData* content = sheet.GetContent(cell);
    const bool may_store = content && (entry == tsHostEntry::kPrograms || !HasUnseenData(sheet, cell));
    if (!may_store || !content->StoreValue(sheet, cell, std::move(value)))
        return is_entry || !IsBlank(sheet.GetCellValueCopy(cell).get()) ? refuse(record.state.value.get())
                                                                        : false;
    written.Add(tsRange::OfCell(cell));
    if (!is_known) return true;
    records.FollowSaved(record, place);
    if (is_typed) sheet.Links().TakerOfEntry() = record;
    if (is_undoable)
        undo.Add(std::make_unique<tsUndoHostValue>(cell, undo.GoesPastLock(cell), make_current,
                                                   std::move(record), std::move(former)));
    return true;
}

std::unique_ptr<VValue> AsHeldByHost(tsTessera& sheet, tsCellPosition cell, std::unique_ptr<VValue> entry) {
    if (!IsFit(sheet, cell, entry.get(), tsHostEntry::kPersons)) return nullptr;
    const StStoringEntry storing(sheet.Turn());
    entry = AsHostTakesIt(sheet, cell, std::move(entry), tsHostEntry::kPersons);
    std::unique_ptr<VValue> held = ConvertTo(sheet.GetValueKindAt(cell), entry.get());
    return held ? std::move(held) : std::move(entry);
}

std::wstring DescribeValue(tsCellPosition cell, const VValue* value) {
    const std::wstring text = value ? TextToEdit(*value).ToWide() : std::wstring();
    if (!cell.IsCell()) return text;
    return text.empty() ? MakeCellName(cell) : MakeCellName(cell) + L": " + text;
}
