// Which Mac keyboard layout goes with which Windows keyboard language.
#pragma once

#include <cstdint>
#include <span>

namespace oldpack {

#pragma pack(push, 4)

struct MacKeyboardLayout {
    const char* name;
    int32_t number;
    /// 1, or else 0 with an empty name.
    int32_t exists;
    /// May be empty.
    const char* input_source;
};

struct KeyboardName {
    const char* name;
    int32_t language;
    MacKeyboardLayout layout;
};
static_assert(sizeof(KeyboardName) == 36);

#pragma pack(pop)

[[nodiscard]] std::span<const KeyboardName> GetKeyboardNameTable();

}  // namespace oldpack
