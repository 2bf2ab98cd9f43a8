#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>

#include "abi/win32.h"

namespace metafile {

/// The bytes of a record, or of a part of one.
struct Record {
    /// What lies beyond the end: too much for any count, offset or index.
    static constexpr uint32_t kMissing = INT32_MAX;

    std::span<const uint8_t> bytes;

    /// The 32-bit number at an offset, wide enough to compute sizes with.
    [[nodiscard]] uint64_t At(uint64_t offset) const {
        uint32_t number = kMissing;
        if (Holds(offset, sizeof number)) std::memcpy(&number, &bytes[offset], sizeof number);
        return number;
    }
    [[nodiscard]] uint64_t Type() const { return At(offsetof(EMR, iType)); }
    [[nodiscard]] bool Holds(uint64_t offset, uint64_t size) const {
        return size == 0 || (offset <= bytes.size() && size <= bytes.size() - offset);
    }
    [[nodiscard]] Record From(uint64_t offset) const {
        return {bytes.subspan(std::min(offset, bytes.size()))};
    }
};

}  // namespace metafile
