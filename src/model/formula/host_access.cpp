#include "model/formula/host_access.h"

#include "host/engine/engine.h"
#include "host/engine/engine_callback.h"

namespace host_access {

int32_t FindMethod(const VString& name) {
    return gEngine->FindMethodByName(name);
}

std::wstring GetMethodName(int32_t method) {
    return gEngine->GetMethodName(static_cast<int16_t>(method));
}

int32_t FindCommand(const VString& name) {
    return gEngine->FindCommandByName(name);
}

std::wstring GetCommandName(int32_t command) {
    return gEngine->GetCommandName(static_cast<int16_t>(command));
}

std::unique_ptr<VValue> ExecuteStatement(const VString& statement) {
    return gEngine->EvaluateHostExpression(statement);
}

std::unique_ptr<VValue> CallMethod(const VString& name, std::span<const VValue* const> arguments) {
    return VEngineCallback(name).CallFunctionWithList(arguments);
}

bool IsProcessVariable(const VString& name) {
    HostValue variable{};
    return gEngine->GetVariable(variable, VariableName(name), VariableScope::kProcess) &&
           variable.kind != HostKind::kUndefined;
}

std::unique_ptr<VValue> GetVariableValue(const VString& name, VariableScope scope) {
    return gEngine->GetVariableValue(name, scope);
}

std::optional<tsTokenField> FindField(const VString& reference) {
    HostField field = gEngine->FindFieldByName(reference, HostVariant::kAlternate);
    gEngine->MapFieldFromDisplayed(field);
    if (!field.IsSet()) return std::nullopt;
    return tsTokenField{field.table, field.field};
}

std::wstring GetFieldReference(tsTokenField field) {
    HostField displayed = {field.table, field.field};
    gEngine->MapFieldToDisplayed(displayed);
    return gEngine->GetFieldReference(displayed, HostVariant::kAlternate);
}

bool IsReadableField(tsTokenField field) {
    return gEngine->GetFieldType({field.table, field.field}).value_or(HostKind::kUndefined) !=
           HostKind::kUndefined;
}

std::unique_ptr<VValue> GetFieldValue(tsTokenField field) {
    return gEngine->GetFieldValue({field.table, field.field});
}

}  // namespace host_access
