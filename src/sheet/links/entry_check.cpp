/*
 * Decides whether an entry, a paste or a clearing may reach the host's data behind a cell, and
 * which message tells a person that it may not. `IsFitForHost` looks at the cell first, then at
 * the entry: a text is judged by what it spells, another value by whether the target kind keeps it
 * unchanged, and a text for an array also by whether the elements can hold it. Locks are a
 * separate question, which `CanBeEmptied` and `WhyNotReplace` ask through one helper. Its answer
 * may be a refusal, and the two treat that differently.
 */
#include "sheet/links/entry_check.h"

#include "abi/host_array.h"
#include "core/is_one_of.h"
#include "host/engine/engine.h"
#include "model/sheet_value.h"
#include "model/styles/display_format.h"
#include "sheet/content/entered_text.h"
#include "sheet/gate/user_messages.h"
#include "sheet/links/linked_content.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/array_column.h"
#include "sheet/links/sources/cell_field.h"
#include "sheet/links/sources/cell_variable.h"
#include "sheet/links/sources/host_fields.h"
#include "sheet/tessera.h"
#include "values/hour.h"
#include "views/grid/range_joining.h"

namespace {

/// A whole number may be the seconds of a time, which the times of linked records are outside their cells.
bool IsKeptAs(ValueKind kind, const VValue& value) {
    using enum ValueKind;
    // The conversions below are compared with the real number to find a loss. A whole number made
    // of 2.5 differs from 2.5, so a long does not keep it, while 3.0 comes back as 3 and passes.
    const ValueKind given = value.GetKind();
    const bool is_number = IsOneOf(given, {kBoolean, kWord, kLong, kReal});
    switch (kind) {
        case kReal: return is_number;
        case kLong: return is_number && value.GetLong() == value.GetReal();
        case kWord: return is_number && value.GetWord() == value.GetReal();
        // The boolean is compared as a number, so true counts as 1: the numbers 0 and 1 are kept,
        // but 5 would come back as 1 and is turned down.
        case kBoolean: return is_number && value.GetBoolean() == value.GetReal();
        case kHour:
            return IsOneOf(given, {kHour, kLong8}) || (is_number && value.GetLong() == value.GetReal());
        case kDate: return IsOneOf(given, {kDate, kLong8});
        case kEmpty: return true;
        // Other kinds, strings among them, take what is no picture, numbers included. A picture
        // goes to a picture kind alone.
        default: return IsPicture(kind) == IsPicture(given);
    }
}

MAY_RUN_HOST bool CanHoldText(tsTessera& sheet, tsCellPosition cell, const VString& text) {
    // The cast gives null for a column that does not come from an array. Such a column sets no
    // limit here, and neither does a bound cell or an array that cannot be resolved.
    const auto column =
        sheet.IsLinkedCell(cell)
            ? std::dynamic_pointer_cast<tsLinkedArrayColumn>(sheet.Links().GetColumn(cell.column))
            : nullptr;
    const std::optional<HostValue> array = column ? column->Resolve(sheet) : std::nullopt;
    return !array || VEngine::CanArrayHoldText(*array, text);
}

// A linked cell asks for the lock of its record, a bound field for its own. Other cells, those
// bound to a variable included, count as unlocked.
MAY_RUN_HOST VAnswer<bool> LoadAndCheckLock(tsTessera& sheet, tsCellPosition cell) {
    if (sheet.IsLinkedCell(cell)) return tsLinkedContent::LoadAndCheckLock(sheet, cell);
    const auto* bound = dynamic_cast<const tsCellField*>(sheet.GetCellData(cell));
    return bound ? IsFieldLocked(bound->GetField()) : false;
}

}  // namespace

bool IsPicture(ValueKind kind) {
    return kind == ValueKind::kPicture || kind == kHostPictureKind;
}

bool SpellsValueOfKind(const VString& text, ValueKind kind) {
    using enum ValueKind;
    // Without a guess the text counts as a string, but `SpellsNumber` may still find a number in
    // it. If the guess is a date or a boolean, that second test is left out.
    const std::unique_ptr<VValue> spelled = text.GuessValue();
    const ValueKind spelled_kind = spelled ? spelled->GetKind() : kString;
    const bool is_number =
        spelled_kind == kLong || spelled_kind == kReal || (!spelled && SpellsNumber(VStringView(text)));
    switch (kind) {
        case kReal: return is_number;
        case kLong: return is_number && text.GetLong() == text.GetReal();
        case kWord: return is_number && text.GetWord() == text.GetReal();
        case kDate: return spelled_kind == kDate;
        // Some countries write 10.11.12 for a date too, and 9.5 elsewhere is a text.
        case kHour: return !is_number && text.GetHour() != kNoTime;
        // `GetBoolean` also answers false for words that mean no boolean, so the two spellings of
        // false are looked for by themselves.
        case kBoolean:
            return spelled_kind == kBoolean || text.GetBoolean() || text.CompareText(L"0") == 0 ||
                   text.CompareText(L"false") == 0;
        default: return !IsPicture(kind);
    }
}

bool IsShownByNoCell(HostValue& variable) {
    // These kinds are settled before the engine is asked. For the others, a variable of which it
    // makes no value has nothing to show, pictures excepted.
    if (variable.kind == HostKind::kBlob || IsHostArray(variable.kind)) return true;
    return variable.kind != HostKind::kPicture && !gEngine->NewValueFromHostValue(variable);
}

bool HasUnseenData(const tsTessera& sheet, tsCellPosition cell) {
    const auto* bound = dynamic_cast<const tsCellVariable*>(sheet.GetContent(cell));
    HostValue held;
    // The order matters: `held` is filled by `GetVariable` before its kind is looked at. A
    // variable that cannot be read is not reported as unseen data.
    return bound && gEngine->GetVariable(held, bound->GetName().bare, bound->GetName().scope) &&
           IsShownByNoCell(held);
}

// Outside the linked range the cell must have cell data, as it is asked for `IsField` without a
// test for null. A lock that the host does not tell counts as one, through `Or(true)`, so such a
// cell is not emptied.
bool CanBeEmptied(tsTessera& sheet, tsCellPosition cell) {
    const bool is_field = sheet.IsLinkedCell(cell)
                              ? sheet.Links().GetColumn(cell.column)->GetSource() == tsColumnSource::kField
                              : sheet.GetCellData(cell)->IsField();
    const ValueKind kind = sheet.GetValueKindAt(cell);
    // Asking for the lock may go to the cell's record.
    return (!is_field || kind == ValueKind::kString || IsPicture(kind)) &&
           !LoadAndCheckLock(sheet, cell).Or(true);
}

std::optional<tsMessage> WhyNotReplace(tsTessera& sheet, tsCellPosition cell) {
    const bool is_listed = sheet.IsLinkedCell(cell);
    const tsCellData* content = is_listed ? nullptr : sheet.GetCellData(cell);
    // Comes before the lock, so a control is reported as such without the host being asked.
    if (content && content->HasCellControl(sheet)) return tsMessage::kControlsTakeNoText;
    const VAnswer<bool> is_locked = LoadAndCheckLock(sheet, cell);
    // A refused answer holds no value, so it has to be sorted out before `*is_locked` is read.
    if (is_locked.IsRefused()) return tsMessage::kEntryNotTaken;
    if (!*is_locked) return std::nullopt;
    const std::shared_ptr<tsLinkedColumn> column = is_listed ? sheet.Links().GetColumn(cell.column) : nullptr;
    return column && !column->CanRefreshAtOnce() ? tsMessage::kFormHasItsRecord
                                                 : tsMessage::kDataNotForEntries;
}

bool IsFitForHost(tsTessera& sheet, tsCellPosition cell, const VValue& entry) {
    const tsCellData* content = sheet.GetContent(cell);
    // Blank entries pass before the kind is looked at, so a number field can be cleared although
    // an empty text spells no number.
    if (!content || !content->ShowsHostData() || IsBlank(&entry)) return true;
    const ValueKind kind = sheet.GetValueKindAt(cell);
    if (kind == ValueKind::kEmpty && HasUnseenData(sheet, cell)) return false;
    // Only a variable may have no kind yet. That of a field is one that the host does not tell.
    const bool is_untold = kind == ValueKind::kEmpty && content->IsField();
    const auto* text = dynamic_cast<const VString*>(&entry);
    // For a field of untold kind a text is turned down, whereas another value passes, as
    // `IsKeptAs` takes anything for `kEmpty`. A variable without a kind takes a text as well.
    const bool is_kept = text ? !is_untold && SpellsValueOfKind(*text, kind) : IsKeptAs(kind, entry);
    // A number bound for a string is measured by the text that it would be edited as, since that
    // is what has to fit into the element.
    return is_kept && (kind != ValueKind::kString || CanHoldText(sheet, cell, TextToEdit(entry)));
}

bool MayPasteOver(tsTessera& sheet, std::span<const tsRange> unfit_cells) {
    if (unfit_cells.empty()) return true;
    // Ranges are joined first, so that the message names fewer and larger ones.
    TellWhyNot(sheet, MessageText(tsMessage::kPastedNotTaken) + NamesOf(JoinRanges(unfit_cells)));
    return false;
}
