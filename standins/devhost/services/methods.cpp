/*
 * Keeps a table of callables that stand for the host's methods and runs them for plug-ins. A
 * plug-in first asks for the number of a name, then runs that number with a block of values. A
 * number is the position in the table plus one, so a removed method leaves an empty entry and
 * those after it keep their numbers.
 */
#include "devhost/services/methods.h"

#include "abi/mac_layer/memory.h"
#include "devhost/encoding.h"
#include "devhost/host.h"
#include "devhost/services/alerts.h"

namespace devhost {

Methods::Methods(Host& host) : alerts_(host.Get<Alerts>()) {}

void Methods::AddServices(ServiceTable& services) {
    // The plug-in asks for the number when it is about to run the method.
    services.AddWide(Service::kGetMethodNumber, [this](WideServiceRecord& record) {
        const std::wstring name = record.first_text;
        record.main.param1 = NumberOf(name);
        // The insertion succeeds only for a name not yet in the set, which limits the alert to the
        // first request. The answer is 0 every time.
        if (record.main.param1 == 0 && reported_missing_.insert(name).second)
            alerts_.Alert(L"There is no method \"" + name + L"\".");
    });
    services.AddWide(Service::kRunMethod, [this](WideServiceRecord& record) { RunWithBlock(record.main); });
}

int32_t Methods::Define(std::wstring_view name, Body body) {
    // A removed method is not found here. If the second of three is removed and then defined
    // again, it becomes number 4.
    if (const int32_t number = NumberOf(name)) {
        methods_[number - 1].body = std::move(body);
        return number;
    }
    methods_.push_back({std::wstring(name), std::move(body)});
    return static_cast<int32_t>(methods_.size());
}

void Methods::Remove(std::wstring_view name) {
    if (const int32_t number = NumberOf(name)) methods_[number - 1] = {};
}

int32_t Methods::NumberOf(std::wstring_view name) const {
    int32_t number = 0;
    for (const Method& method : methods_) {
        ++number;
        if (method.body && IsSameName(method.name, name)) return number;
    }
    return 0;
}

std::wstring Methods::NameOf(int32_t number) const {
    const Method* method = Find(number);
    return method ? method->name : L"";
}

Methods::Body Methods::BodyOf(int32_t number) const {
    const Method* method = Find(number);
    return method ? method->body : Body();
}

Value Methods::Run(int32_t number, const std::vector<Value>& arguments) const {
    // A copy: the method may define or remove methods.
    const Body body = BodyOf(number);
    return body ? body(arguments) : Value();
}

const Methods::Method* Methods::Find(int32_t number) const {
    // The range is tested before the entry is read, and an entry without a body counts as unknown.
    const bool exists = number >= 1 && number <= std::ssize(methods_) && methods_[number - 1].body;
    return exists ? &methods_[number - 1] : nullptr;
}

void Methods::RunWithBlock(ServiceRecord& record) const {
    const auto number = static_cast<int32_t>(record.param1);
    // The block stays locked while the method runs, because `slots` points into it until the
    // result is stored.
    const mac::HandleLock block(static_cast<mac::Handle>(record.handle));
    const std::span slots(reinterpret_cast<HostValue*>(block.Data()), block.Size() / sizeof(HostValue));
    if (slots.empty() || !Find(number)) {
        record.error = kServiceFailed;
        return;
    }
    std::vector<Value> arguments;
    // The first slot is kept for the result: a block of three slots passes two arguments, and a
    // block of one passes none.
    for (const HostValue& slot : slots.subspan(1)) arguments.push_back(Value::CopyOf(slot));
    slots.front() = Run(number, arguments).Release();
}

}  // namespace devhost
