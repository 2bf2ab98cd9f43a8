#include "sheet/links/store_in_host.h"

#include <algorithm>
#include <cwctype>

#include "core/is_one_of.h"
#include "model/host_refusals.h"
#include "model/sheet_value.h"
#include "model/styles/display_format.h"
#include "sheet/content/follow_change.h"
#include "sheet/content/open_document.h"
#include "sheet/gate/edit_gate.h"
#include "sheet/links/entry_check.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/linked_range.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"
#include "values/date.h"
#include "values/hour.h"
#include "values/value.h"
#include "views/grid/a1_notation.h"

namespace {

/// Whether the host would only empty a date or a time for a text, though that says something else.
bool IsNoDateOrTime(tsTessera& sheet, tsCellPosition cell, const VValue& value) {
    const auto* text = dynamic_cast<const VString*>(&value);
    const ValueKind kind = text ? sheet.GetValueKindAt(cell) : ValueKind::kEmpty;
    if (!IsOneOf(kind, {ValueKind::kDate, ValueKind::kHour}) || SpellsValueOfKind(*text, kind)) return false;
    const bool is_empty = kind == ValueKind::kDate ? GetDateOf(value) == DateRecord() : GetTimeOf(value) == 0;
    const auto says_something = [](wchar_t unit) { return std::iswalnum(unit) && unit != L'0'; };
    return is_empty && std::ranges::any_of(text->ToWide(), says_something);
}

/// In the kind that is kept there. The host would make something else of it, such as a text of a date's
/// seconds. A variable that is not defined yet becomes what any other cell makes of the same entry.
std::unique_ptr<VValue> AsHeld(tsTessera& sheet, tsCellPosition cell, std::unique_ptr<VValue> value) {
    using enum ValueKind;
    const VEmpty none;
    const VValue& given = value ? *value : static_cast<const VValue&>(none);
    // Undo brings a variable back that was undefined.
    if (value && given.GetKind() == kEmpty && sheet.UndoMgr().IsRunning()) return value;
    const ValueKind kind = sheet.GetValueKindAt(cell);
    // A program gives a variable that is no number whatever kind it likes.
    const tsCellData* content = sheet.GetContent(cell);
    const bool is_variable = content && content->IsVariable();
    if (value && sheet.IsCommandRunning() && is_variable && IsOneOf(kind, {kDate, kHour, kString}) &&
        !IsOneOf(given.GetKind(), {kString, kLong8}))
        return value;
    // The host refuses these for a field, where a conversion would leave a zero. Only in a list does a blank
    // empty the numbers, too, as no record is to be a mixture of two.
    const bool is_bound_field = content && content->IsField();
    if (IsPicture(given.GetKind()) ? !is_variable : !value && is_bound_field && kind != kString) return value;
    if (kind == kDate) return std::make_unique<VDate>(GetDateOf(given));
    if (kind == kHour) return std::make_unique<VHour>(GetTimeOf(given));
    if (kind == kString) return std::make_unique<VText>(GetTextOf(given));
    if (IsOneOf(kind, {kBoolean, kWord, kLong, kReal})) {
        std::unique_ptr<VValue> held = NewValueOfKind(kind);
        held->FromValue(given);
        return held;
    }
    const bool is_typed = kind == kEmpty && given.GetKind() == kString && sheet.IsStoringEntry();
    std::unique_ptr<VValue> spelled = is_typed ? static_cast<const VString&>(given).GuessValue() : nullptr;
    return spelled ? ConvertToSheetValue(std::move(spelled)) : std::move(value);
}

/// The value stays where it is.
bool Refuse() {
    StHostRefusals::Note();
    return false;
}

/// A value that has been replaced in the host. It comes back only while the same variable, record or element
/// still holds what the edit has left there.
class tsUndoHostValue final : public tsUndo {
public:
    /// `record` is as the edit has left it, and `former` what it held before.
    tsUndoHostValue(tsCellPosition cell, tsMakeCurrent make_current, tsKnownRecord record,
                    std::shared_ptr<const VValue> former)
        : tsUndo(tsUndoAction::kCellValue),
          cell_(cell),
          make_current_(make_current),
          record_(std::move(record)),
          former_(std::move(former)) {}

    std::optional<tsMessage> Run(tsTessera& sheet) override;

private:
    /// Which shows the value that the edit has left there. `place` is where its cell is by now.
    [[nodiscard]] std::optional<tsCellPosition> FindCell(tsTessera& sheet, tsCellPosition place) const;

    tsCellPosition cell_;
    tsMakeCurrent make_current_;
    tsKnownRecord record_;  ///< As the edit has left it.
    std::shared_ptr<const VValue> former_;
};

std::optional<tsCellPosition> tsUndoHostValue::FindCell(tsTessera& sheet, tsCellPosition place) const {
    const std::optional<tsKnownRecord> found = tsRecordFinder::OfStep(sheet).Find(record_, place);
    if (!found || !HasSameValue(record_.state, found->state)) return std::nullopt;
    if (found->number == 0) return place;
    const std::shared_ptr<tsLinkedRange> range = sheet.Links().GetRange();
    const tsCellPosition cell{found->column, range ? range->RowOfRecord(found->number) : 0};
    return sheet.IsLinkedCell(cell) ? std::optional(cell) : std::nullopt;
}

std::optional<tsMessage> tsUndoHostValue::Run(tsTessera& sheet) {
    const tsCellPosition place = PositionAfter(cell_, sheet.UndoMgr().ChangesSince(*this)).value_or(kNoCell);
    std::optional<tsCellPosition> cell = FindCell(sheet, place);
    const bool is_locked =
        cell && tsEditGate(sheet).WhyNotChange({tsRange::OfCell(*cell)}) == tsObstacle::kLockedCells;
    if (cell && !is_locked && make_current_ == tsMakeCurrent::kYes) {
        // The host hears of that, and may sort the list.
        const tsOpenDocument document(sheet);
        sheet.SetCurrentCell(*cell, ScrollIntoView::kYes, RedrawMode::kInvalidate);
        cell = document.IsStillOpen() ? FindCell(sheet, place) : std::nullopt;
    }
    if (cell && !is_locked && sheet.SetCellValue(*cell, former_->Clone(), tsEntry::kRaw)) return {};
    if (is_locked) return tsMessage::kCellsAreLocked;
    tsHostState former = record_.state;
    former.SetValue(former_);
    tsRecordFinder::OfStep(sheet).GiveUp(former);
    sheet.UndoMgr().NoteNotPutBack(DescribeValue(place, former_.get()));
    return tsMessage::kNotPutBack;
}

}  // namespace

bool StoreInHost(tsTessera& sheet, tsCellPosition cell, std::unique_ptr<VValue> value,
                 tsMakeCurrent make_current, tsRecordFinder* finder) {
    const tsCellPosition former_cell = cell;
    tsUndoMgr& undo = sheet.UndoMgr();
    if (finder) {
        const std::optional<tsCellPosition> found = finder->FindCell(cell);
        if (!found) {
            undo.NoteNotPutBack(DescribeValue(cell, value.get()));
            return Refuse();
        }
        cell = *found;
    }
    const bool is_fit = !value || (undo.IsProgramAtWork() ? !IsNoDateOrTime(sheet, cell, *value)
                                                          : IsFitForHost(sheet, cell, *value));
    if (!is_fit) return Refuse();
    undo.RequireMemory();
    const StUnreadData unread;
    const bool is_entry = value != nullptr;
    value = AsHeld(sheet, cell, std::move(value));
    const bool is_undoable = undo.IsRecording();
    const bool is_typed = sheet.IsStoringEntry();
    // The other rows and the current cell go by it, also when nothing can be undone.
    tsKnownRecord record =
        is_undoable || is_typed || finder ? ReadRecordBehind(sheet, cell) : tsKnownRecord();
    const bool is_known = !record.state.IsNothing();
    // Undo could not bring back what the host does not give now. A person's entry is told, and can be made
    // again; a program keeps its own data.
    const bool must_be_undoable = !is_entry || !sheet.IsCommandRunning();
    if (must_be_undoable && is_undoable && unread.Any()) return Refuse();
    tsRecordFinder own_finder(sheet);
    // That of a step which runs has read the list already.
    if (!finder) {
        const bool is_step = undo.IsRecording() && undo.IsRunning();
        finder = is_step ? &tsRecordFinder::OfStep(sheet) : &own_finder;
    }
    if (is_known) finder->BeginSaving(record);
    std::shared_ptr<const VValue> former = record.state.value;
    // The host tells a picture by itself.
    if (is_known) record.state.SetValue(value && !IsPicture(value->GetKind()) ? value->Clone() : nullptr);
    // Reading what the host has may have run a method, which can replace the content.
    tsCellData* content = sheet.GetContent(cell);
    if (!content || !content->StoreValue(sheet, cell, std::move(value)))
        return is_entry || !IsBlank(sheet.GetCellValueCopy(cell).get()) ? Refuse() : false;
    if (is_known) {
        finder->FollowSaved(record, former_cell);
        if (is_typed) sheet.Links().TakerOfEntry() = record;
        if (is_undoable)
            undo.Add(
                std::make_unique<tsUndoHostValue>(cell, make_current, std::move(record), std::move(former)));
    }
    return true;
}

std::wstring DescribeValue(tsCellPosition cell, const VValue* value) {
    const std::wstring text = value ? TextToEdit(*value).ToWide() : std::wstring();
    return cell.IsCell() ? MakeCellName(cell) + L": " + text : text;
}
