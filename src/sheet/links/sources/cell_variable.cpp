/*
 * Binds a cell to a host variable, identified by its bare name and scope. Each way to the value
 * first asks whether the sheet allows that name; if not, readers get nothing or a substitute text,
 * and StoreValue fails. A permitted entry is converted to the variable's present kind, set through
 * the engine, and then announced to the host and to the other users of the variable.
 */
#include "sheet/links/sources/cell_variable.h"

#include "core/is_one_of.h"
#include "graphics/pictures/host_picture_data.h"
#include "host/engine/engine.h"
#include "model/allowed_names.h"
#include "model/formula/formula_error.h"
#include "model/sheet_access.h"
#include "model/stored_data.h"
#include "model/styles/display_format.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"
#include "values/hour.h"
#include "values/numbers.h"
#include "values/streams/stream.h"

namespace {

constexpr int16_t kVersion = 1;

VText RefusalText() {
    VText text;
    FormatFormulaErrorText(text, tsFormulaError::kNotAllowed);
    return text;
}

/// An undefined variable would take on the kind of the next entry, so that a text became a number.
std::unique_ptr<VValue> EmptyValueOf(ValueKind kind) {
    switch (kind) {
        case ValueKind::kHour: return std::make_unique<VHour>(0);
        // An empty picture value has no host picture behind it, so there is nothing to own.
        case ValueKind::kPicture: return std::make_unique<CKIT_VPictureData>(nullptr, /*owns=*/false);
        default: return NewValueOfKind(kind);
    }
}

// Keeps a boolean or numeric variable in its kind: the text "12" entered for a long variable
// becomes the long 12. For other kinds the value passes through unchanged, and null becomes the
// empty value of the kind.
std::unique_ptr<VValue> ConvertedTo(ValueKind kind, std::unique_ptr<VValue> value) {
    if (!value) return EmptyValueOf(kind);
    switch (kind) {
        case ValueKind::kBoolean: return std::make_unique<VBoolean>(value->GetBoolean());
        case ValueKind::kWord: return std::make_unique<VWord>(value->GetWord());
        case ValueKind::kLong: return std::make_unique<VLong>(value->GetLong());
        case ValueKind::kReal: return std::make_unique<VReal>(value->GetReal());
        case ValueKind::kLong8: return std::make_unique<VLong8>(value->GetLong8());
        default: return value;
    }
}

}  // namespace

tsCellVariable::tsCellVariable(VStream& stream) {
    ReadVersion(stream, kVersion);
    name_ = tsVariableName::Read(stream);
}

void tsCellVariable::WriteToStream(VStream& stream) const {
    stream.PutLong(kVariableCellCode);
    stream.PutWord(kVersion);
    stream.PutWord(static_cast<int16_t>(name_.scope));
    name_.bare.SaveToStream(stream);
}

bool tsCellVariable::IsAllowed(const tsTessera& sheet) const {
    return sheet.AllowedNames().AllowsVariable(tsAsker::kDocument, name_.GetDisplayName());
}

tsHostState tsCellVariable::GetHostState(tsTessera& sheet, const tsSharedFields&) const {
    if (!IsAllowed(sheet)) return {};
    std::unique_ptr<VValue> value = gEngine->GetVariableValue(name_.bare, name_.scope);
    if (!value) return {};
    // A variable is a single source, so its place is fixed at 1 and its key serves both as the
    // state's own key and as that of its one sign.
    tsHostState state{.place = 1, .own = name_.GetKey()};
    // The hash has to be taken here, before the next line moves the value away.
    state.signs = {{state.own, HashOf(value.get())}};
    state.value = std::move(value);
    return state;
}

std::unique_ptr<VValue> tsCellVariable::GetValueCopy(tsTessera& sheet, tsCellPosition) {
    return IsAllowed(sheet) ? sheet_access::GetVariableValue(sheet, name_.bare, name_.scope) : nullptr;
}

ValueKind tsCellVariable::GetValueKind(tsTessera& sheet, tsCellPosition position) {
    const std::unique_ptr<VValue> value = GetValueCopy(sheet, position);
    return value ? value->GetKind() : ValueKind::kEmpty;
}

std::unique_ptr<VValue> tsCellVariable::GetContentValue(tsTessera& sheet, tsCellPosition position) {
    return IsAllowed(sheet) ? GetValueCopy(sheet, position) : std::make_unique<VText>(GetLinkName());
}

std::optional<VText> tsCellVariable::GetEditText(tsTessera& sheet, tsCellPosition position) {
    const std::unique_ptr<VValue> value = GetValueCopy(sheet, position);
    using enum ValueKind;
    // Kinds outside this list, such as booleans and pictures, have no text to edit, and neither
    // has a missing value.
    if (!value || !IsOneOf(value->GetKind(), {kReal, kWord, kLong, kString, kDate, kHour}))
        return std::nullopt;
    VText text = TextToEdit(*value);
    return text.IsEmpty() ? std::nullopt : std::optional(std::move(text));
}

VText tsCellVariable::GetDisplayText(tsTessera& sheet, tsCellPosition position, const tsCellStyle& style) {
    return IsAllowed(sheet) ? tsBoundCell::GetDisplayText(sheet, position, style) : RefusalText();
}

std::unique_ptr<VValue> tsCellVariable::GetShownValue(tsTessera& sheet) {
    return IsAllowed(sheet) ? GetValueCopy(sheet, GetPosition()) : std::make_unique<VText>(RefusalText());
}

bool tsCellVariable::StoreValue(tsTessera& sheet, tsCellPosition position, std::unique_ptr<VValue> value) {
    if (!IsAllowed(sheet)) return false;
    // Undo brings a variable back that was undefined, which takes a value of any kind.
    const bool was_undefined = value && value->GetKind() == ValueKind::kEmpty && sheet.UndoMgr().IsRunning();
    // The kind is read from the variable before it is overwritten. If it has no value yet, the
    // kind is empty and the entry decides the new one.
    if (!was_undefined) value = ConvertedTo(GetValueKind(sheet, position), std::move(value));
    if (!gEngine->SetVariable(*value, name_.bare, name_.scope)) return false;
    // Both reports follow a successful set, so that those who read the variable in response find
    // the new value.
    gEngine->VariableChanged(name_.bare, name_.scope);
    ReportChangeToOthers(name_);
    return true;
}

bool tsCellVariable::RegisterLink(const HostLink& link) {
    gEngine->LinkVariable(link, name_.bare, name_.scope);
    return true;
}
