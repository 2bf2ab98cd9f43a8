// An expression's compiled form is a handle with its text in UTF-8.
#pragma once

#include <string>
#include <string_view>

#include "abi/mac_layer/memory.h"
#include "devhost/encoding.h"

namespace devhost {

[[nodiscard]] inline mac::Handle NewCompiledExpression(std::wstring_view text) {
    const std::string bytes = Encode(text, Encoding::kUtf8);
    return mac::NewHandleFromData(bytes.data(), static_cast<uint32_t>(bytes.size()));
}

[[nodiscard]] inline std::wstring TextOfCompiled(void* expression) {
    const mac::HandleLock bytes(static_cast<mac::Handle>(expression));
    return Decode({reinterpret_cast<const char*>(bytes.Data()), bytes.Size()}, Encoding::kUtf8);
}

}  // namespace devhost
