/*
 * Passes the questions of formulas on to the host's engine and turns its answers into values,
 * names and field numbers. Running a method or a statement is marked as a host run first. Reading
 * a variable or a field can fail in two ways: there is nothing to give, which is just null, or
 * there should have been something, which is also noted in StUnreadData.
 */
#include "model/formula/host_access.h"

#include "host/engine/engine.h"
#include "host/engine/engine_callback.h"
#include "host/engine/host_moment.h"
#include "model/formula/own_changes.h"
#include "model/host_refusals.h"

namespace host_access {

uint64_t GetMoment() {
    return HostMoment();
}

int16_t FindMethod(const VString& name) {
    return gEngine->FindMethodByName(name);
}

std::wstring GetMethodName(int16_t method) {
    return gEngine->GetMethodName(method);
}

std::unique_ptr<VValue> CallMethod(const VString& name, std::span<const VValue* const> arguments) {
    // Has to live until the return, so that it spans the whole run of the method.
    const StOwnChanges own;
    StOwnChanges::NoteHostRun();
    return VEngineCallback(name).CallFunctionWithList(arguments);
}

int16_t FindCommand(const VString& name) {
    return gEngine->FindCommandByName(name);
}

std::wstring GetCommandName(int16_t command) {
    return gEngine->GetCommandName(command);
}

std::unique_ptr<VValue> ExecuteStatement(const VString& statement) {
    const StOwnChanges own;
    StOwnChanges::NoteHostRun();
    return gEngine->EvaluateHostExpression(statement);
}

bool IsProcessVariable(const VString& name) {
    // The name is cut to 40 characters for the host. A variable that the host gives but that is
    // undefined does not count as one.
    HostValue variable;
    return gEngine->GetVariable(variable, VariableName(name), VariableScope::kProcess) &&
           variable.kind != HostKind::kUndefined;
}

std::unique_ptr<VValue> GetVariableValue(const VString& name, VariableScope scope) {
    HostValue held;
    const bool is_given = gEngine->GetVariable(held, name, scope);
    std::unique_ptr<VValue> value = is_given ? gEngine->NewValueFromHostValue(held) : nullptr;
    // The host never gives a method's local variables, and an empty BLOB or a pointer is no value.
    const bool may_have_value = is_given ? held.kind == HostKind::kPicture : scope != VariableScope::kLocal;
    // A picture that was given but could not be turned into a value is noted, and so is a process
    // or other non-local variable that was not given at all.
    if (!value && may_have_value) StUnreadData::Note();
    return value;
}

std::optional<HostField> FindField(const VString& reference) {
    HostField field = gEngine->FindFieldByName(reference, HostVariant::kAlternate);
    // The name leads to the field as displayed, and the mapping from there to the real one.
    // GetFieldReference goes the opposite way, so the two have to stay inverse.
    gEngine->MapFieldFromDisplayed(field);
    return field.IsSet() ? std::optional(field) : std::nullopt;
}

std::wstring GetFieldReference(HostField field) {
    // The field is a copy, so the caller's own stays unmapped.
    gEngine->MapFieldToDisplayed(field);
    return gEngine->GetFieldReference(field, HostVariant::kAlternate);
}

bool IsReadableField(HostField field) {
    const std::optional<HostKind> type = gEngine->GetFieldType(field);
    // There is none to give of a field that has gone.
    if (!type && field.field <= gEngine->GetMaxFieldNumber(field.table)) StUnreadData::Note();
    return type && *type != HostKind::kUndefined;
}

bool HasCurrentRecord(int16_t table) {
    // A missing answer counts as 0, and thus as no current record.
    return gEngine->GetSelectedRecordNumber(table).Or(0) > 0;
}

std::unique_ptr<VValue> GetFieldValue(HostField field) {
    std::unique_ptr<VValue> value = gEngine->GetFieldValue(field);
    // There is none to give without a current record, or of an empty BLOB.
    const bool may_have_value =
        !value && gEngine->GetFieldType(field) != HostKind::kBlob && HasCurrentRecord(field.table);
    // The type and the record are asked for only when the value is null, so a successful read
    // costs one call.
    if (may_have_value) StUnreadData::Note();
    return value;
}

}  // namespace host_access
