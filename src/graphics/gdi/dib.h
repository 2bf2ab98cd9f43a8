#pragma once

#include <array>
#include <cstdint>

#include "abi/win32.h"
#include "graphics/color.h"
#include "graphics/geometry/point.h"

namespace oldpack {

/// The description of a device-independent bitmap whose rows run from the top down.
struct DibInfo {
    static constexpr int32_t kPixelsPerMetre = 2800;
    static constexpr int16_t kDeepestIndexed = 8;

    /// An indexed bitmap starts with all its colours black.
    DibInfo(VExtent size, int16_t bits_per_pixel) {
        header.biSize = sizeof header;
        header.biWidth = size.width;
        header.biHeight = -size.height;
        header.biPlanes = 1;
        header.biBitCount = bits_per_pixel;
        header.biCompression = BI_RGB;
        header.biXPelsPerMeter = header.biYPelsPerMeter = kPixelsPerMetre;
        header.biClrUsed = bits_per_pixel > 0 && bits_per_pixel <= kDeepestIndexed ? 1 << bits_per_pixel : 0;
    }

    const BITMAPINFO* Get() const { return reinterpret_cast<const BITMAPINFO*>(this); }
    void SetColor(uint8_t index, ColorRef color) {
        colors[index] = {BlueOf(color), GreenOf(color), RedOf(color), 0};
    }

    BITMAPINFOHEADER header = {};
    std::array<RGBQUAD, 256> colors = {};
};

/// The distance between rows, which start on multiples of four bytes.
constexpr size_t DibRowBytes(int32_t width, int32_t bits_per_pixel) {
    return (static_cast<size_t>(width) * bits_per_pixel + 31) / 32 * 4;
}

}  // namespace oldpack
