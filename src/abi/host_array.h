#pragma once

// How the elements of a host array lie in its handle.

#include <cstddef>
#include <cstdint>
#include <cstring>

#include "abi/host_value.h"

/// A string array's handle starts with the size of its elements, a uint16_t.
constexpr size_t kStringArrayHeadSize = sizeof(uint16_t);

[[nodiscard]] constexpr bool IsHostArray(HostKind kind) {
    return (kind >= HostKind::kRealArray && kind <= HostKind::kBooleanArray) ||
           kind == HostKind::kBigLongArray || kind == HostKind::kFloatArray || kind == HostKind::kTimeArray ||
           kind == HostKind::kUnicodeTextArray;
}

/// Bytes per element; 0 for the kinds without a fixed size (booleans are bits, strings have a head).
[[nodiscard]] constexpr size_t HostElementSize(HostKind kind) {
    switch (kind) {
        case HostKind::kRealArray: return sizeof(double);
        case HostKind::kIntegerArray: return sizeof(int16_t);
        case HostKind::kLongArray:
        case HostKind::kTimeArray: return sizeof(int32_t);
        case HostKind::kDateArray: return sizeof(DateRecord);
        case HostKind::kTextArray: return sizeof(HostTextHandle);
        case HostKind::kPictureArray: return sizeof(HostPicture);
        case HostKind::kUnicodeTextArray: return sizeof(HostText);
        default: return 0;
    }
}

/// Bytes that hold the bits 0 to `count` of a boolean array.
[[nodiscard]] constexpr size_t HostBitArraySize(int32_t count) {
    return static_cast<size_t>(count) / 8 + 1;
}

// The accessors below check neither the kind nor the index.

template <typename Element>
[[nodiscard]] Element LoadHostElement(const HostArray& array, int32_t index) {
    Element element;
    std::memcpy(&element, *array.elements + static_cast<size_t>(index) * sizeof element, sizeof element);
    return element;
}

template <typename Element>
void StoreHostElement(const HostArray& array, int32_t index, Element element) {
    std::memcpy(*array.elements + static_cast<size_t>(index) * sizeof element, &element, sizeof element);
}

[[nodiscard]] inline bool LoadHostBit(const HostArray& array, int32_t index) {
    return (LoadHostElement<uint8_t>(array, index / 8) >> (index % 8) & 1) != 0;
}

inline void StoreHostBit(const HostArray& array, int32_t index, bool value) {
    const int mask = 1 << (index % 8);
    const int others = LoadHostElement<uint8_t>(array, index / 8) & ~mask;
    StoreHostElement(array, index / 8, static_cast<uint8_t>(value ? others | mask : others));
}
