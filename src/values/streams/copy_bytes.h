#pragma once

#include <cstdint>
#include <cstring>

namespace oldpack {

/// `memcpy` for streams, which mostly move a single number: that takes no call into the library.
inline void CopyStreamBytes(void* target, const void* source, uint32_t count) {
    switch (count) {
        case 0: break;
        case 1: std::memcpy(target, source, 1); break;
        case 2: std::memcpy(target, source, 2); break;
        case 4: std::memcpy(target, source, 4); break;
        case 8: std::memcpy(target, source, 8); break;
        default: std::memcpy(target, source, count);
    }
}

}  // namespace oldpack
