#include "model/formula/host_access.h"

#include "host/engine/engine.h"
#include "host/engine/engine_callback.h"

namespace host_access {

// TODO: look methods and commands up, and run statements, once the engine has those services.
int32_t FindMethod(const VString&) {
    return 0;
}

std::wstring GetMethodName(int32_t) {
    return {};
}

int32_t FindCommand(const VString&) {
    return 0;
}

std::wstring GetCommandName(int32_t) {
    return {};
}

std::unique_ptr<VValue> ExecuteStatement(const VString&) {
    return nullptr;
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

// TODO: find, name and read fields, once the engine has those services.
std::optional<tsTokenField> FindField(const VString&) {
    return std::nullopt;
}

std::wstring GetFieldReference(tsTokenField) {
    return {};
}

bool IsReadableField(tsTokenField) {
    return false;
}

std::unique_ptr<VValue> GetFieldValue(tsTokenField) {
    return nullptr;
}

}  // namespace host_access
