// The header of a 'cicn' colour icon. The mask bits, the one-bit image, the colour table and the pixels
// follow it.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>
#include <vector>

#include "abi/event_record.h"
#include "abi/four_cc.h"
#include "abi/pict_format.h"

inline constexpr OSType kColorIconType = FourCC("cicn");

#pragma pack(push, 1)

template <class Pointer>
struct BitMapRecord {
    Pointer base_address;
    uint16_t row_bytes;
    HostRect bounds;
};

/// What a pixel map says about its pixels; the same in icons and in PICT pictures.
struct PixelFormatRecord {
    int16_t version;
    int16_t pack_type;
    int32_t pack_size;
    int32_t horizontal_resolution;
    int32_t vertical_resolution;
    int16_t pixel_type;
    int16_t pixel_size;
    int16_t component_count;
    int16_t component_size;
    int32_t plane_bytes;
};

template <class Pointer>
struct ColorIconHeader {
    BitMapRecord<Pointer> pixels;
    PixelFormatRecord format;
    Pointer color_table;
    int32_t reserved;
    BitMapRecord<Pointer> mask;
    BitMapRecord<Pointer> image;
    Pointer icon_data;
};

#pragma pack(pop)

/// The header as resource files store it.
using StoredColorIconHeader = ColorIconHeader<uint32_t>;
/// The header as a detached resource has it.
using WideColorIconHeader = ColorIconHeader<uint64_t>;

static_assert(sizeof(StoredColorIconHeader) == 82);
static_assert(sizeof(WideColorIconHeader) == 102);
static_assert(offsetof(WideColorIconHeader, mask) == 58);
static_assert(offsetof(WideColorIconHeader, image) == 76);

/// A stored icon, already in the machine's byte order, with the wide header. Data shorter than a header
/// stay as they are.
inline std::vector<uint8_t> WidenColorIcon(std::span<const uint8_t> icon) {
    std::vector<uint8_t> bytes(icon.begin(), icon.end());
    StoredColorIconHeader stored;
    if (icon.size() < sizeof stored) return bytes;
    std::memcpy(&stored, icon.data(), sizeof stored);

    const auto widen = [](BitMapRecord<uint32_t> map) {
        return BitMapRecord<uint64_t>{0, map.row_bytes, map.bounds};
    };
    const WideColorIconHeader wide = {widen(stored.pixels), stored.format,       0, stored.reserved,
                                      widen(stored.mask),   widen(stored.image), 0};
    bytes.insert(bytes.begin(), sizeof wide - sizeof stored, 0);
    std::memcpy(bytes.data(), &wide, sizeof wide);
    return bytes;
}
