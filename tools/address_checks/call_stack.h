#pragma once

#include <array>
#include <cstdint>

namespace address_checks {

/// Where a thread was, as the return addresses of its innermost calls.
struct CallStack {
    /// The calls that lead here, without the functions of this module.
    [[nodiscard]] static CallStack Capture();

    /// Prints the addresses in the form that addr2line finds in the modules' files.
    void Print(const char* title) const;

    std::array<uintptr_t, 16> frames{};
};

}  // namespace address_checks
