#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <string_view>

/// A length byte followed by at most `kCapacity` Mac Roman characters.
template <size_t kCapacity>
struct CountedText {
    static_assert(kCapacity <= UINT8_MAX);

    uint8_t bytes[kCapacity + 1];

    /// The characters, within the capacity whatever the length byte says.
    [[nodiscard]] std::string_view View() const {
        return {reinterpret_cast<const char*>(bytes + 1), std::min<size_t>(bytes[0], kCapacity)};
    }

    /// Stores the text, cut to fit.
    void Assign(std::string_view text) {
        bytes[0] = static_cast<uint8_t>(text.copy(reinterpret_cast<char*>(bytes + 1), kCapacity));
    }
};

using CountedText255 = CountedText<255>;
