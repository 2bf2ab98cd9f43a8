/*
 * Keeps host methods by number; setting an empty name removes the entry.
 */
#include "sheet/events/host_hooks.h"

void tsCallbackTable::Set(int32_t number, const VStringView& method) {
    if (method.IsEmpty()) {
        callbacks_.erase(number);
    } else {
        callbacks_[number] = std::make_unique<VEngineCallback>(method);
    }
}

// The table keeps ownership: the pointer is good only until `Set` replaces or removes that number.
VEngineCallback* tsCallbackTable::Find(int32_t number) const {
    const auto found = callbacks_.find(number);
    return found == callbacks_.end() ? nullptr : found->second.get();
}

std::wstring tsCallbackTable::GetName(int32_t number) const {
    const VEngineCallback* callback = Find(number);
    return callback ? callback->GetMethodName() : L"";
}
