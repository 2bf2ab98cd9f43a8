#pragma once

#include <algorithm>
#include <array>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <type_traits>

namespace oldpack {

enum class ByteOrder : int16_t {
    kBigEndianExtended = 0,  ///< Big-endian; a VStream then stores its reals as 10-byte extended numbers.
    kBigEndian = 1,          ///< The order of stored resources and documents.
    kLittleEndian = 2,
    kNative = kLittleEndian,
};
static_assert(std::endian::native == std::endian::little);

/// A number, character or enumerator.
template <class T>
concept Scalar = std::is_arithmetic_v<T> || std::is_enum_v<T>;

template <Scalar T>
[[nodiscard]] constexpr T ByteSwapped(T value) {
    auto bytes = std::bit_cast<std::array<uint8_t, sizeof(T)>>(value);
    std::reverse(bytes.begin(), bytes.end());
    return std::bit_cast<T>(bytes);
}

/// Reads a value stored in `order`. The address need not be aligned; its bounds are the caller's concern.
template <Scalar T>
[[nodiscard]] T LoadScalar(const void* bytes, ByteOrder order = ByteOrder::kNative) {
    T value;
    std::memcpy(&value, bytes, sizeof value);
    return order == ByteOrder::kNative ? value : ByteSwapped(value);
}

template <Scalar T>
void StoreScalar(void* bytes, T value, ByteOrder order = ByteOrder::kNative) {
    if (order != ByteOrder::kNative) value = ByteSwapped(value);
    std::memcpy(bytes, &value, sizeof value);
}

/// Reverses, in place, each of `count` values of `width` bytes. A count below 1 does nothing.
inline void SwapArray(void* values, int64_t count, size_t width) {
    auto* value = static_cast<uint8_t*>(values);
    for (; count > 0; --count, value += width) std::reverse(value, value + width);
}

// clang-format off
inline void SwapArray16(void* values, int32_t count) { SwapArray(values, count, sizeof(uint16_t)); }
inline void SwapArray32(void* values, int32_t count) { SwapArray(values, count, sizeof(uint32_t)); }
inline void SwapArray64(void* values, int32_t count) { SwapArray(values, count, sizeof(uint64_t)); }
inline void SwapDoubleArray(double* values, int32_t count) { SwapArray64(values, count); }

inline void SwapBytes16(void* value) { SwapArray16(value, 1); }
inline void SwapBytes32(void* value) { SwapArray32(value, 1); }
inline void SwapBytes64(void* value) { SwapArray64(value, 1); }
inline void SwapDouble(double* value) { SwapDoubleArray(value, 1); }
// clang-format on

}  // namespace oldpack
