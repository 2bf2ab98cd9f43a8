#include "devhost/services/variables.h"

#include "abi/host_array.h"
#include "devhost/host_texts.h"
#include "devhost/service_table.h"

namespace devhost {
namespace {

HostValue& GivenValue(const WideServiceRecord& record) {
    return *static_cast<HostValue*>(record.main.handle);
}

/// Whether `given` is the variable's own value, borrowed and changed in place.
bool SharesStorage(const HostValue& given, const HostValue& stored) {
    if (given.kind != stored.kind) return false;
    if (IsHostArray(given.kind)) return given.array.elements == stored.array.elements;
    switch (given.kind) {
        case HostKind::kUnicodeText: return IsSameText(given.text, stored.text);
        case HostKind::kText: return given.text_handle.handle == stored.text_handle.handle;
        case HostKind::kBlob: return given.blob.handle == stored.blob.handle;
        case HostKind::kPicture: return given.picture == stored.picture;
        case HostKind::kPointer: return given.pointer == stored.pointer;
        default: return false;
    }
}

}  // namespace

void Variables::AddServices(ServiceTable& services) {
    const auto add_scope = [&](Scope scope, Service get, Service set) {
        services.AddWide(get, [this, scope](WideServiceRecord& record) {
            Lend(record.first_text, scope, GivenValue(record));
        });
        services.AddWide(set, [this, scope](WideServiceRecord& record) {
            TakeOver(record.first_text, scope, GivenValue(record), record.main.data_flag != 0);
        });
    };
    add_scope(Scope::kProcess, Service::kGetProcessVariable, Service::kSetProcessVariable);
    add_scope(Scope::kInterprocess, Service::kGetInterprocessVariable, Service::kSetInterprocessVariable);
    services.AddWide(Service::kGetVariableDirect, [this](WideServiceRecord& record) {
        Lend(record.first_text, record.main.flag ? Scope::kInterprocess : Scope::kProcess,
             GivenValue(record));
    });
    // An area has the focus whenever its window is the active one.
    services.Add(Service::kGiveFocus, [](ServiceRecord&) {});
    services.Add(Service::kTouchVariableWithText, [](ServiceRecord&) {});
}

Value& Variables::At(std::wstring_view name, Scope scope) {
    return TableOf(scope)[std::wstring(name)];
}

Value* Variables::Find(std::wstring_view name, Scope scope) {
    const auto found = TableOf(scope).find(name);
    return found == TableOf(scope).end() ? nullptr : &found->second;
}

void Variables::Set(std::wstring_view name, Value value, Scope scope) {
    At(name, scope) = std::move(value);
}

void Variables::Clear() {
    process_.clear();
    interprocess_.clear();
}

void Variables::Lend(std::wstring_view name, Scope scope, HostValue& answer) {
    const Value* variable = Find(name, scope);
    answer = variable ? variable->Record() : HostValue();
    if (answer.kind == HostKind::kUnicodeText) answer.text = Refreshed(answer.text);
}

void Variables::TakeOver(std::wstring_view name, Scope scope, const HostValue& given, bool release_old) {
    HostValue& stored = At(name, scope).Record();
    if (&stored == &given) return;
    if (release_old && !SharesStorage(given, stored)) DisposeContents(stored);
    stored = given;
}

}  // namespace devhost
