/*
 * Keeps a cell control and a variable of the host in step. Reading goes from the host's record
 * into the command that the control shows. Writing starts in Commit, which asks the edit gate and
 * the allowed names first, and ends in WriteVariable. Lists and combo boxes work on an array and
 * its current element, buttons on a whole variable or on one element. StoreValue reads the host's
 * state before and after it writes; that pair makes the undo step, and PutBack writes such a state
 * again.
 */
#include "sheet/controls/control_binding.h"

#include <optional>

#include "host/engine/engine.h"
#include "model/allowed_names.h"
#include "model/host_refusals.h"
#include "sheet/controls/undo_control.h"
#include "sheet/gate/edit_gate.h"
#include "sheet/links/entry_check.h"
#include "sheet/links/sources/host_element.h"
#include "sheet/links/sources/host_state.h"
#include "sheet/shared_state.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"
#include "values/arrays/array_value.h"
#include "values/numbers.h"
#include "values/pointer.h"

namespace {

/// The element of an array that a combo box edits.
constexpr int32_t kEntryElement = 0;

/// A button's state is a long, which must not turn a boolean or a real variable into one.
std::unique_ptr<VValue> InKindOf(const HostValue& variable, const VValue& state) {
    // A state of 1 becomes true here, and 1.0 in a real variable.
    if (variable.kind == HostKind::kBoolean) return std::make_unique<VBoolean>(state.GetBoolean());
    if (variable.kind == HostKind::kReal) return std::make_unique<VReal>(state.GetReal());
    // A variable that had no value gets this one back.
    if (state.GetKind() == ValueKind::kEmpty) return std::make_unique<VLong>(0);
    return state.Clone();
}

/// The text of an element of the list; empty for none.
std::wstring TextOfChoice(const HostValue& list, int32_t choice) {
    VText text;
    // Element 0 is no choice: in a combo box it holds the entry. So 0, like a number past the end,
    // gives the empty text.
    if (choice > 0 && VEngine::IsArrayKind(list) && choice <= VEngine::GetArraySize(list))
        VEngine::GetArrayElementText(list, choice, text);
    return text.ToWide();
}

/// The states in an array of numbers; none of a long one.
std::vector<double> StatesOf(const HostValue& array) {
    constexpr int32_t kMostStates = 10'000;
    // Both sides of a comparison are then empty, and IsSortedSince answers false for an array this
    // long.
    if (VEngine::GetArraySize(array) > kMostStates) return {};
    std::vector<double> states;
    for (int32_t index = 1; index <= VEngine::GetArraySize(array); ++index) {
        const std::unique_ptr<VValue> state = VEngine::NewValueFromArrayElement(array, index);
        // An element that cannot be read counts as 0, so that the later states keep their places.
        states.push_back(state ? state->GetReal() : 0);
    }
    return states;
}

/// Whether the array keeps the entry as it is. Of a text that is none, an array of numbers would make a 0,
/// and one of times midnight.
bool TakesEntry(const HostValue& array, const VValue& entry) {
    const auto* text = dynamic_cast<const VString*>(&entry);
    const ValueKind kind = GetArrayElementKind(VEngine::GetValueKindOfHostKind(array.kind));
    // Values other than texts pass unchecked, and so does an empty text, which clears the entry.
    return !text || text->IsEmpty() || SpellsValueOfKind(*text, kind);
}

}  // namespace

bool tsControlBinding::HostState::Equals(const HostState& other) const {
    // The states are left out, so a change to another element of the array is no change of this
    // control.
    return choice == other.choice && chosen == other.chosen &&
           BytesOf(value.get()) == BytesOf(other.value.get());
}

bool tsControlBinding::HostState::IsSortedSince(const HostState& former) const {
    std::vector<double> before = former.states;
    std::vector<double> now = states;
    // An unchanged order is ruled out first, as it would pass the test below. After that any
    // reordering counts: 3, 1, 2 and 1, 2, 3 answer true, while 3, 1, 2 and 3, 1, 4 answer false.
    if (before == now) return false;
    std::ranges::sort(before);
    std::ranges::sort(now);
    return before == now;
}

// The variable is taken from the member settings_, because the parameter has been moved from by
// then. This relies on settings_ being declared before variable_.
tsControlBinding::tsControlBinding(tsTessera& sheet, tsControlSettings settings)
    : sheet_(sheet), settings_(std::move(settings)), variable_(settings_.GetVariable()) {
    LinkAgain();
}

void tsControlBinding::LinkAgain() {
    Link(sheet_);
    ReadVariable();
}

bool tsControlBinding::RegisterLink(const HostLink& link) {
    gEngine->LinkVariable(link, variable_.bare, variable_.scope);
    return true;
}

void tsControlBinding::HostDataChanged(tsTessera& sheet) {
    ReadVariable();
    // Formulas name the variable too.
    sheet.RecalcVolatileCells();
}

bool tsControlBinding::IsVariableAllowed() const {
    return sheet_.AllowedNames().AllowsVariable(tsAsker::kDocument, variable_.GetDisplayName());
}

HostValue tsControlBinding::FetchVariable() const {
    HostValue record;
    // Permission is asked first, so a variable that is not allowed is not even fetched. Callers
    // see it as undefined, just like one that is missing.
    const bool fetched = IsVariableAllowed() && gEngine->GetVariable(record, variable_.bare, variable_.scope);
    return fetched ? record : HostValue();
}

bool tsControlBinding::HasElement(const HostValue& array) const {
    const bool holds_states = array.kind == HostKind::kBooleanArray || VEngine::IsNumericArrayKind(array);
    // Element 0 counts as well: an array of size 5 has the elements 0 to 5.
    return holds_states && settings_.element >= 0 && settings_.element <= VEngine::GetArraySize(array);
}

// Reading

void tsControlBinding::ReadVariable() {
    HostValue variable = FetchVariable();
    if (settings_.HasList()) return ReadList(variable);
    std::unique_ptr<VValue> value = ReadButtonValue(variable);
    // An empty value is shown as none.
    if (value && value->GetKind() == ValueKind::kEmpty) value.reset();
    command_.SetValue(std::move(value));
}

std::unique_ptr<VValue> tsControlBinding::ReadButtonValue(HostValue& variable) const {
    if (settings_.element == tsControlSettings::kWholeVariable)
        return gEngine->NewValueFromHostValue(variable);
    return HasElement(variable) ? VEngine::NewValueFromArrayElement(variable, settings_.element) : nullptr;
}

void tsControlBinding::ReadChoices(HostValue& variable) {
    std::unique_ptr<VValue> list =
        VEngine::IsArrayKind(variable) ? gEngine->NewValueFromHostValue(variable) : nullptr;
    auto* const choices = dynamic_cast<VArrayValue*>(list.get());
    // The command takes over the list only if it is an array value. Otherwise the unique_ptr still
    // owns it and deletes it, and the command is left without a list.
    if (choices) list.release();
    command_.SetChoiceList(std::unique_ptr<VArrayValue>(choices));
}

void tsControlBinding::ReadList(HostValue& variable) {
    ReadChoices(variable);
    if (!command_.GetChoiceList()) return command_.SetValue(nullptr);
    if (settings_.kind == tsControlKind::kComboBox) {
        command_.SetValue(VEngine::NewValueFromArrayElement(variable, kEntryElement));
    } else {
        // The current element is kept by the host's array and has to be set in the new list
        // separately.
        const int32_t current = VEngine::GetArrayCurrentElement(variable);
        command_.GetChoiceList()->SetCurrentElement(current);
        command_.SetValueString(nullptr, command_.GetChoiceText(current));
    }
}

// Writing

void tsControlBinding::Commit(tsCellPosition cell) {
    // The choice is a person's, also where a program's command is what ends their typing.
    std::optional<StTurn> persons_turn;
    // The turn lasts until Commit returns, so it covers the writing and the queueing. A sheet
    // without an area has none.
    if (tsSheetOwner* area = sheet_.GetArea()) persons_turn.emplace(*area, tsActor::kPerson);
    // A push button changes no value of the cell, so the gate is not asked.
    const tsObstacle obstacle =
        HasValue() ? tsEditGate(sheet_).WhyNotChange({tsRange::OfCell(cell)}) : tsObstacle::kNone;
    // A refused change ends here: nothing is stored, and the method is not queued.
    if (obstacle != tsObstacle::kNone) {
        ShowVariableAgain();
        std::ignore = MayEdit(sheet_, obstacle);
        return;
    }
    std::shared_ptr<tsChoice> choice;
    // Only the variable is left alone in this case; the method is still queued below, subject to
    // its own permission.
    if (!IsVariableAllowed()) {
        ShowVariableAgain();
    } else if (const VValue* value = command_.GetValue()) {
        choice = StoreValue(cell, *value);
    }
    gEngine->SignalChanges();
    // The method and the undo step share one record of the choice. It is null when nothing
    // changed, and the method is queued all the same.
    QueueMethod(cell, std::move(choice));
}

bool tsControlBinding::LacksValue() const {
    HostValue variable;
    return gEngine->GetVariable(variable, variable_.bare, variable_.scope) &&
           variable.kind == HostKind::kUndefined;
}

std::shared_ptr<tsChoice> tsControlBinding::StoreValue(tsCellPosition cell, const VValue& value) {
    // A push button goes on only if its variable has no value yet. A counter that its method keeps
    // there is not overwritten.
    if (!HasValue() && !LacksValue()) return nullptr;

    // Has to be read before the write, which replaces what undo is to bring back.
    HostState before = GetHostState();
    if (!WriteVariable({value.Clone(), FindChosenElement()})) {
        // The variable of a push button may be an array that its method is given.
        if (HasValue()) StHostRefusals::Note();
        ShowVariableAgain();
        return nullptr;
    }
    if (!HasValue()) return nullptr;
    // Read back from the host rather than taken from the command, as the host may hold the value
    // in another kind, such as a boolean for 1.
    HostState after = GetHostState();
    if (before.Equals(after)) return nullptr;
    // The host tells of the change later, when File > New may have asked already whether to save.
    sheet_.SetModified();
    // The sheet counts as modified even when no undo step is recorded.
    if (!sheet_.UndoMgr().IsRecording()) return nullptr;
    auto choice = std::make_shared<tsChoice>();
    // shared_from_this needs the binding to be owned by a shared_ptr.
    choice->push_back({shared_from_this(), std::move(before), std::move(after)});
    sheet_.UndoMgr().Add<tsUndoControl>(cell, choice);
    return choice;
}

void tsControlBinding::ShowVariableAgain() {
    // A 0 means that the text was typed and is not in the list. It has to be noted before
    // ReadVariable puts the host's value in its place.
    if (settings_.kind == tsControlKind::kComboBox && FindChosenElement() == 0)
        tsSharedState::Get().LostEntries().Note(command_.GetValueText());
    ReadVariable();
}

tsControlBinding::HostState tsControlBinding::GetShownState() const {
    HostValue variable = FetchVariable();
    const bool is_array = VEngine::IsArrayKind(variable);
    if (!settings_.HasList()) {
        const bool is_element = settings_.element != tsControlSettings::kWholeVariable;
        // A button for an element needs an array, and one for a whole variable must not have one.
        // If they do not match, the state is empty.
        return is_element == is_array ? HostState{.value = ReadButtonValue(variable)} : HostState();
    }
    if (!is_array) return {};
    const bool has_text = settings_.kind == tsControlKind::kComboBox;
    const int32_t choice = VEngine::GetArrayCurrentElement(variable);
    return {has_text ? VEngine::NewValueFromArrayElement(variable, kEntryElement) : nullptr, choice,
            TextOfChoice(variable, choice)};
}

tsControlBinding::HostState tsControlBinding::GetHostState() const {
    HostState state = GetShownState();
    if (!settings_.HasList() && HasValue()) {
        // The other states are gathered just for a button that shows an element; IsSortedSince
        // compares them.
        if (const HostValue variable = FetchVariable(); HasElement(variable))
            state.states = StatesOf(variable);
    }
    return state;
}

bool tsControlBinding::PutBack(const HostState& state) {
    // A list may have been sorted since. If the state says element 3 with "Rome" and element 3 is
    // "Oslo" now, nothing is written. A button's state has choice 0 and no text, which match.
    const bool is_there = TextOfChoice(FetchVariable(), state.choice) == state.chosen;
    const bool is_stored = is_there && WriteVariable(state);
    // Runs after a failure too, so the control ends up showing what the host really holds.
    ReadVariable();
    return is_stored;
}

bool tsControlBinding::WriteVariable(const HostState& state) {
    HostValue variable = FetchVariable();
    if (!settings_.HasList() && settings_.element == tsControlSettings::kWholeVariable) {
        if (IsShownByNoCell(variable) || !state.value) return false;
        if (!gEngine->SetVariable(*InKindOf(variable, *state.value), variable_.bare, variable_.scope))
            return false;
    } else {
        // The record is changed first and handed to the host as a whole afterwards. If the state
        // does not suit it, the host's variable is not set.
        if (!(settings_.HasList() ? StoreChoice(variable, state) : StoreElement(variable, state)))
            return false;
        // The fetched record shares its storage with the variable, so releasing the old value
        // would free what is being stored.
        if (!gEngine->SetVariableFromHostValue(variable, variable_.bare, variable_.scope,
                                               /*release_old_value=*/false))
            return false;
    }
    gEngine->VariableChanged(variable_.bare, variable_.scope);
    // The host compares with what it has reported last, and a method may put just that back.
    ClearLinkChange();
    ReportChange();
    ReportChangeToOthers(variable_);
    return true;
}

bool tsControlBinding::StoreElement(HostValue& array, const HostState& state) const {
    return HasElement(array) && state.value && StoreArrayElement(array, settings_.element, *state.value);
}

bool tsControlBinding::StoreChoice(HostValue& array, const HostState& state) const {
    if (!VEngine::IsArrayKind(array) || !command_.GetChoiceList()) return false;
    const bool is_combo_box = settings_.kind == tsControlKind::kComboBox;
    // What is not in the list can only be typed.
    const bool is_typed = state.value && state.choice == 0;
    // A choice of 0 with a value is text from outside the list: a plain list refuses it, and a
    // combo box needs an array that can keep it. A plain list's earlier state has no value, so
    // PutBack can still restore "nothing chosen".
    if (is_typed && !(is_combo_box && TakesEntry(array, *state.value))) return false;
    // The entry goes first; if the array does not take it, the current element stays as it was.
    if (is_combo_box && state.value && !StoreArrayElement(array, kEntryElement, *state.value)) return false;
    VEngine::SetArrayCurrentElement(array, state.choice);
    return true;
}

int32_t tsControlBinding::FindChosenElement() {
    if (!settings_.HasList() || !command_.GetChoiceList()) return 0;
    // Has to be read before ReadChoices, which replaces the list and with it the picked row.
    const int32_t picked = command_.GetChoiceList()->GetCurrentElement();
    // A program may have sorted the list since the host last told of a change.
    HostValue variable = FetchVariable();
    ReadChoices(variable);
    // Of equal texts, it is the row that the user has picked.
    const bool is_picked = picked > 0 && command_.GetChoiceText(picked) == command_.GetValueText();
    // If row 3 was picked as "Rome" and the fresh list has another text there, the row no longer
    // counts and the text is looked up instead.
    return is_picked ? picked : command_.FindChoice();
}

void tsControlBinding::QueueMethod(tsCellPosition cell, std::shared_ptr<tsChoice> choice) const {
    tsSheetOwner* area = sheet_.GetArea();
    if (!area || settings_.method.empty()) return;
    if (!sheet_.AllowedNames().AllowsMethod(tsAsker::kDocument, settings_.method)) return;

    auto pointer = std::make_unique<VPointer>();
    // Without permission the pointer stays unset, but it is still passed, so the method gets the
    // same number of arguments.
    if (IsVariableAllowed())
        pointer->SetFromName(variable_.bare, VPointer::kWholeVariable, static_cast<int16_t>(variable_.scope));
    auto callback = std::make_unique<tsControlMethod>(sheet_, settings_.method, std::move(choice));
    // The order is fixed for the method: area, column, row, then the pointer to the variable.
    for (const int32_t number : {static_cast<int32_t>(sheet_.GetAreaReference()), cell.column, cell.row})
        callback->AddArgument(std::make_unique<VLong>(number));
    callback->AddArgument(std::move(pointer));
    area->QueueCallback(std::move(callback));
}
