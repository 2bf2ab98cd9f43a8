/*
 * Reads and writes the host's variables by name. Names are split into a scope and a bare name, and
 * a local variable is refused before the host is called, as a plug-in cannot reach it. Values pass
 * through a HostValue, whose address goes into the service record. The status variables are set
 * the same way, after their names have been looked up in the resource file.
 */
#include "files/resources/mac_res_file.h"
#include "host/engine/engine.h"
#include "host/engine/host_call.h"
#include "values/numbers.h"
#include "values/strings/text.h"

namespace oldpack {
namespace {

constexpr int16_t kStatusVariableList = 3;

struct Prefix {
    std::wstring_view text;
    VariableScope scope;
};

constexpr Prefix kPrefixes[] = {
    {L"\u25CA", VariableScope::kInterprocess},
    {L"<>", VariableScope::kInterprocess},
    {L"$", VariableScope::kLocal},
};

// ParseVariableScope has already resolved kFromName, so of the known scopes only kLocal is turned
// away here.
bool IsReachable(VariableScope scope) {
    return scope == VariableScope::kProcess || scope == VariableScope::kInterprocess;
}

// The record holds just the address of `value`, which must therefore outlive the call to the host.
WideServiceRecord VariableRecord(std::wstring_view bare_name, HostValue& value) {
    WideServiceRecord record;
    ToTextField(bare_name, record.first_text);
    record.main.handle = &value;
    return record;
}

}  // namespace

ScopedName ParseVariableScope(std::wstring_view name, VariableScope scope) {
    if (scope != VariableScope::kFromName) return {scope, name};
    // "<>total" gives the interprocess variable "total", "$i" the local "i", and "total" matches
    // no prefix and belongs to the process. No prefix begins with another, so their order does not
    // matter.
    for (const Prefix& prefix : kPrefixes) {
        if (name.starts_with(prefix.text)) return {prefix.scope, name.substr(prefix.text.size())};
    }
    return {VariableScope::kProcess, name};
}

// Asks the service for the variable's scope first and falls back on the direct one. The fallback
// gets the original name and scope, as it parses them itself; a name without its prefix could end
// up in the wrong scope.
bool VEngine::GetVariable(HostValue& value, const VStringView& name, VariableScope scope) {
    const ScopedName variable = ParseVariableScope(name, scope);
    if (!IsReachable(variable.scope)) return false;
    WideServiceRecord record = VariableRecord(variable.name, value);
    const bool is_process = variable.scope == VariableScope::kProcess;
    if (CallHost(is_process ? Service::kGetProcessVariable : Service::kGetInterprocessVariable, record))
        return true;
    // One refusal does not make the variable unknown: whoever stores a value goes by the kind of the old one.
    return GetVariableDirect(value, name, scope);
}

bool VEngine::GetVariableDirect(HostValue& value, const VStringView& name, VariableScope scope) {
    const ScopedName variable = ParseVariableScope(name, scope);
    if (!IsReachable(variable.scope)) return false;
    WideServiceRecord record = VariableRecord(variable.name, value);
    // One service covers both scopes here, so the flag has to tell them apart.
    record.main.flag = variable.scope == VariableScope::kInterprocess;
    return CallHost(Service::kGetVariableDirect, record);
}

// Null means that the variable could not be read or that its kind has no value. A variable that is
// there but undefined gives a VEmpty instead.
std::unique_ptr<VValue> VEngine::GetVariableValue(const VStringView& name, VariableScope scope) {
    HostValue value;
    return GetVariable(value, name, scope) ? NewValueFromHostValue(value) : nullptr;
}

bool VEngine::SetVariable(const VValue& value, const VStringView& name, VariableScope scope,
                          bool release_old_value) {
    HostValue record;
    // The order matters: FillCallBackArgument may create a text or picture for the host, which
    // nobody would own if the scope were refused only afterwards.
    return IsReachable(ParseVariableScope(name, scope).scope) && FillCallBackArgument(value, record) &&
           SetVariableFromHostValue(record, name, scope, release_old_value);
}

bool VEngine::SetVariableFromHostValue(HostValue& value, const VStringView& name, VariableScope scope,
                                       bool release_old_value) {
    const ScopedName variable = ParseVariableScope(name, scope);
    if (!IsReachable(variable.scope)) return false;
    WideServiceRecord record = VariableRecord(variable.name, value);
    record.main.data_flag = release_old_value;
    const bool is_process = variable.scope == VariableScope::kProcess;
    return CallHost(is_process ? Service::kSetProcessVariable : Service::kSetInterprocessVariable, record);
}

bool VEngine::SetStringListVariable(StatusVariable variable, const VValue& value) {
    // The name ends at the first colon, so an item "Name:note" stands for the variable "Name".
    // Without a colon the whole item is the name.
    const std::wstring item = res_file_->GetString(kStatusVariableList, static_cast<int16_t>(variable));
    return SetVariable(value, item.substr(0, item.find(L':')));
}

bool VEngine::SetStatusVariable(bool success) {
    // The variable gets a long, 1 for success and 0 for failure.
    return SetStringListVariable(StatusVariable::kSuccess, VLong(success));
}

bool VEngine::SetStatusTextVariable(const VStringView& text) {
    return SetStringListVariable(StatusVariable::kDocument, VText(text.View()));
}

void VEngine::GiveFocus(const VStringView& name, VariableScope scope) {
    const ScopedName variable = ParseVariableScope(name, scope);
    if (!IsReachable(variable.scope)) return;
    ServiceRecord record = {.name = ToCountedName(variable.name),
                            .param1 = variable.scope == VariableScope::kInterprocess};
    CallHost(Service::kGiveFocus, record);
}

// The name goes to the host as it stands: no prefix is removed and no scope is checked.
void VEngine::TouchVariableWithText(int32_t value, const VStringView& name, const VStringView& text) {
    ServiceRecord record = {.name = ToCountedName(name), .param1 = value};
    VText(text.View()).ToPString(record.short_text.bytes);
    CallHost(Service::kTouchVariableWithText, record);
}

}  // namespace oldpack
