#include <charconv>

#include "abi/host_pointer.h"
#include "abi/mac_layer/memory.h"
#include "devhost/encoding.h"
#include "devhost/service_table.h"
#include "devhost/services/stateless.h"

namespace devhost {
namespace {

/// Reads a name with an optional interprocess mark and "{index}". A variable need not exist to be pointed at.
bool Parse(std::string_view text, HostVariablePointer& pointer) {
    pointer = {};
    pointer.is_variable = 1;
    pointer.scope = kProcessPointerScope;
    if (text.starts_with(static_cast<char>(kInterprocessMark))) {
        pointer.scope = kInterprocessPointerScope;
        text.remove_prefix(1);
    }

    int32_t element = -1;
    if (const size_t brace = text.find('{'); brace != text.npos) {
        const auto [rest, error] = std::from_chars(text.begin() + brace + 1, text.end(), element);
        if (error != std::errc() || std::string_view(rest, text.end()) != "}") return false;
        text = text.substr(0, brace);
    }
    pointer.element = element;
    pointer.name.Assign(text);
    return !text.empty() && pointer.name.View() == text;
}

void GetPointerByName(ServiceRecord& record) {
    HostVariablePointer pointer;
    record.handle =
        Parse(record.name.View(), pointer) ? mac::NewHandleFromData(&pointer, sizeof pointer) : nullptr;
    if (!record.handle) record.error = kServiceFailed;
}

void IsSamePointer(ServiceRecord& record) {
    const auto& first = *ParamAddress<const HostVariablePointer>(record.param1);
    const auto& second = *ParamAddress<const HostVariablePointer>(record.param2);
    const std::wstring first_name = Decode(first.name);
    const std::wstring second_name = Decode(second.name);
    const NameOrder less;
    record.param3 =
        first.scope == second.scope && !less(first_name, second_name) && !less(second_name, first_name);
}

}  // namespace

void AddPointerServices(ServiceTable& services) {
    services.Add(Service::kGetPointerByName, GetPointerByName);
    services.Add(Service::kIsSamePointer, IsSamePointer);
}

}  // namespace devhost
