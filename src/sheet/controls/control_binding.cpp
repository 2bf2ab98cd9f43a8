#include "sheet/controls/control_binding.h"

#include "host/engine/engine.h"
#include "model/allowed_names.h"
#include "sheet/editing/edit_gate.h"
#include "sheet/events/queued_callback.h"
#include "sheet/links/sources/host_element.h"
#include "sheet/links/sources/host_refusals.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"
#include "values/arrays/array_value.h"
#include "values/numbers.h"
#include "values/pointer.h"

namespace {

/// The element of an array that a combo box edits.
constexpr int32_t kEntryElement = 0;

/// A button's state is a long, which must not turn a boolean or a real variable into one.
std::unique_ptr<VValue> InKindOf(const HostValue& variable, const VValue& state) {
    if (variable.kind == HostKind::kBoolean) return std::make_unique<VBoolean>(state.GetBoolean());
    if (variable.kind == HostKind::kReal) return std::make_unique<VReal>(state.GetReal());
    return state.Clone();
}

}  // namespace

tsControlBinding::tsControlBinding(tsTessera& sheet, tsControlSettings settings)
    : sheet_(sheet), settings_(std::move(settings)), variable_(settings_.GetVariable()) {
    Link(sheet);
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
    const bool fetched = IsVariableAllowed() && gEngine->GetVariable(record, variable_.bare, variable_.scope);
    return fetched ? record : HostValue();
}

bool tsControlBinding::HasElement(const HostValue& array) const {
    const bool holds_states = array.kind == HostKind::kBooleanArray || VEngine::IsNumericArrayKind(array);
    return holds_states && settings_.element >= 0 && settings_.element <= VEngine::GetArraySize(array);
}

// Reading

void tsControlBinding::ReadVariable() {
    HostValue variable = FetchVariable();
    if (settings_.HasList()) return ReadList(variable);
    std::unique_ptr<VValue> value = ReadButtonValue(variable);
    if (value && value->GetKind() == ValueKind::kEmpty) value.reset();
    command_.SetValue(std::move(value));
}

std::unique_ptr<VValue> tsControlBinding::ReadButtonValue(HostValue& variable) const {
    if (settings_.element == tsControlSettings::kWholeVariable)
        return gEngine->NewValueFromHostValue(variable);
    return HasElement(variable) ? VEngine::NewValueFromArrayElement(variable, settings_.element) : nullptr;
}

void tsControlBinding::ReadList(HostValue& variable) {
    std::unique_ptr<VValue> list =
        VEngine::IsArrayKind(variable) ? gEngine->NewValueFromHostValue(variable) : nullptr;
    if (!dynamic_cast<VArrayValue*>(list.get())) {
        command_.SetChoiceList(nullptr);
        return command_.SetValue(nullptr);
    }
    command_.SetChoiceList(std::unique_ptr<VArrayValue>(static_cast<VArrayValue*>(list.release())));
    if (settings_.kind == tsControlKind::kComboBox) {
        command_.SetValue(VEngine::NewValueFromArrayElement(variable, kEntryElement));
    } else {
        const int32_t current = VEngine::GetArrayCurrentElement(variable);
        command_.GetChoiceList()->SetCurrentElement(current);
        command_.SetValueString(nullptr, command_.GetChoiceText(current));
    }
}

// Writing

void tsControlBinding::Commit(tsCellPosition cell) {
    // A button has no value to guard.
    if (settings_.kind != tsControlKind::kPushButton &&
        tsEditGate(sheet_).WhyNotChange({tsRange::OfCell(cell)}) != tsObstacle::kNone)
        return ReadVariable();
    if (!IsVariableAllowed()) {
        ReadVariable();
    } else if (const VValue* value = command_.GetValue()) {
        if (!WriteVariable(*value)) {
            StHostRefusals::Note();
            ReadVariable();
        }
    }
    gEngine->SignalHost65();
    QueueMethod(cell);
}

bool tsControlBinding::WriteVariable(const VValue& value) {
    HostValue variable = FetchVariable();
    if (!settings_.HasList() && settings_.element == tsControlSettings::kWholeVariable) {
        if (VEngine::IsArrayKind(variable)) return true;
        if (!gEngine->SetVariable(*InKindOf(variable, value), variable_.bare, variable_.scope)) return false;
    } else {
        if (!(settings_.HasList() ? StoreChoice(variable, value) : StoreElement(variable, value)))
            return true;
        if (!gEngine->SetVariableFromHostValue(variable, variable_.bare, variable_.scope,
                                               /*release_old_value=*/false))
            return false;
    }
    gEngine->VariableChanged(variable_.bare, variable_.scope);
    return true;
}

bool tsControlBinding::StoreElement(HostValue& array, const VValue& value) const {
    if (!HasElement(array)) return false;
    StoreArrayElement(array, settings_.element, value);
    return true;
}

bool tsControlBinding::StoreChoice(HostValue& array, const VValue& value) const {
    if (!VEngine::IsArrayKind(array) || !command_.GetChoiceList()) return false;
    if (settings_.kind == tsControlKind::kComboBox) StoreArrayElement(array, kEntryElement, value);
    // Of equal texts, it is the row that the user has picked.
    const int32_t picked = command_.GetChoiceList()->GetCurrentElement();
    const bool is_picked = picked > 0 && command_.GetChoiceText(picked) == command_.GetValueText();
    VEngine::SetArrayCurrentElement(array, is_picked ? picked : command_.FindChoice());
    return true;
}

void tsControlBinding::QueueMethod(tsCellPosition cell) const {
    tsSheetOwner* area = sheet_.GetArea();
    if (!area || settings_.method.empty()) return;
    if (!sheet_.AllowedNames().AllowsMethod(tsAsker::kDocument, settings_.method)) return;

    auto pointer = std::make_unique<VPointer>();
    if (IsVariableAllowed())
        pointer->SetFromName(variable_.bare, VPointer::kWholeVariable, static_cast<int16_t>(variable_.scope));
    auto callback = std::make_unique<tsCallback>(settings_.method);
    for (const int32_t number : {static_cast<int32_t>(sheet_.GetAreaReference()), cell.column, cell.row})
        callback->AddArgument(std::make_unique<VLong>(number));
    callback->AddArgument(std::move(pointer));
    area->QueueCallback(std::move(callback));
}
