#include "abi/mac_layer/pack_bits.h"

#include <algorithm>

namespace mac {
namespace {

// A flag byte n from 0 to 127 announces n + 1 literal bytes, one from -1 to -127 a byte to repeat 1 - n
// times.
constexpr size_t kLongestRun = 128;
constexpr size_t kShortestRepeat = 3;
constexpr int8_t kNoOperation = -128;

size_t RepeatLength(const uint8_t* bytes, const uint8_t* end) {
    const uint8_t* limit = bytes + std::min<size_t>(kLongestRun, end - bytes);
    return std::find_if(bytes, limit, [&](uint8_t byte) { return byte != *bytes; }) - bytes;
}

size_t LiteralLength(const uint8_t* bytes, const uint8_t* end) {
    size_t length = 0;
    while (bytes + length < end && length < kLongestRun &&
           RepeatLength(bytes + length, end) < kShortestRepeat) {
        ++length;
    }
    return length;
}

}  // namespace

size_t PackBits(const uint8_t* bytes, size_t size, uint8_t* packed) {
    const uint8_t* const end = bytes + size;
    uint8_t* out = packed;
    while (bytes < end) {
        size_t length = LiteralLength(bytes, end);
        if (length > 0) {
            *out++ = static_cast<uint8_t>(length - 1);
            out = std::copy_n(bytes, length, out);
        } else {
            length = RepeatLength(bytes, end);
            *out++ = static_cast<uint8_t>(1 - length);
            *out++ = *bytes;
        }
        bytes += length;
    }
    return out - packed;
}

bool UnpackBits(const uint8_t* packed, size_t packed_size, uint8_t* bytes, size_t size) {
    const uint8_t* const end = packed + packed_size;
    while (size > 0 && packed < end) {
        const auto flag = static_cast<int8_t>(*packed++);
        if (flag == kNoOperation) continue;
        const size_t length = flag < 0 ? 1 - flag : flag + 1;
        const size_t stored = flag < 0 ? 1 : length;
        if (length > size || stored > static_cast<size_t>(end - packed)) return false;
        bytes = flag < 0 ? std::fill_n(bytes, length, *packed) : std::copy_n(packed, length, bytes);
        packed += stored;
        size -= length;
    }
    return size == 0;
}

}  // namespace mac
