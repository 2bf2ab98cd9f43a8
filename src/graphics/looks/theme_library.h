#pragma once

#include <cstdint>

#include "abi/win32.h"
// After <windows.h>, which it needs.
#include <uxtheme.h>

namespace oldpack {

/// A function of the visual-styles library. It is looked up once for each time that the library is loaded.
class ThemeEntry {
public:
    /// Tries only once, until the library is unloaded.
    static bool LoadModule();
    static void UnloadModule();

    explicit constexpr ThemeEntry(const char* name) : name_(name) {}

    /// Null when the library or the entry is missing.
    void* Bind();

    template <class Function>
    auto Call(auto fallback, auto... arguments) {
        auto* const function = reinterpret_cast<Function*>(Bind());
        using Result = decltype(function(arguments...));
        return function ? function(arguments...) : static_cast<Result>(fallback);
    }

private:
    const char* name_;
    void* address_ = nullptr;
    uint32_t bound_in_load_ = 0;
};

}  // namespace oldpack
