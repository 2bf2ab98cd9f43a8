/*
 * Shrinks one 32-bit bitmap into another by averaging, straight in the memory of the two DIB
 * sections. ShrinkBits works out, for columns and rows apart, which source lines lie under each
 * target line, and MeanOf weighs the pixels by both. GDI may still hold back batched drawing, so
 * it is flushed before the first pixel is read.
 */
#include "graphics/gdi/shrinking.h"

#include <algorithm>
#include <cstdint>
#include <optional>
#include <vector>

namespace oldpack {
namespace {

std::optional<BITMAP> BitsOf(HDC dc) {
    BITMAP bitmap = {};
    ::GetObjectW(::GetCurrentObject(dc, OBJ_BITMAP), sizeof bitmap, &bitmap);
    // `bmBits` is null for a bitmap that is no DIB section, and stays null when GetObjectW fails.
    return bitmap.bmBits && bitmap.bmBitsPixel == kShrinkableDepth ? std::optional(bitmap) : std::nullopt;
}

/// How much of a line of the source lies under a line of the target.
struct Share {
    int64_t line;
    int64_t weight;
};

/// For each line of the target; the weights of each add up to `source_count`.
std::vector<std::vector<Share>> SharesOf(int64_t target_count, int64_t source_count) {
    std::vector<std::vector<Share>> shares(target_count);
    for (int64_t index = 0; index < target_count; ++index) {
        const int64_t start = index * source_count;
        const int64_t end = start + source_count;
        for (int64_t line = start / target_count; line * target_count < end; ++line) {
            shares[index].push_back(
                {line, std::min(end, (line + 1) * target_count) - std::max(start, line * target_count)});
        }
    }
    return shares;
}

RGBQUAD MeanOf(const BITMAP& source, const std::vector<Share>& columns, const std::vector<Share>& rows) {
    const auto* pixels = static_cast<const RGBQUAD*>(source.bmBits);
    int64_t blue = 0, green = 0, red = 0;
    for (const Share row : rows) {
        for (const Share column : columns) {
            // Rows of 32-bit pixels have no padding, so the width is also the step between rows.
            const RGBQUAD pixel = pixels[row.line * source.bmWidth + column.line];
            const int64_t weight = row.weight * column.weight;
            blue += pixel.rgbBlue * weight;
            green += pixel.rgbGreen * weight;
            red += pixel.rgbRed * weight;
        }
    }
    // The column weights add up to the source's width and the row weights to its height, so their
    // products add up to this.
    const int64_t whole = int64_t{source.bmWidth} * source.bmHeight;
    return {static_cast<BYTE>(blue / whole), static_cast<BYTE>(green / whole), static_cast<BYTE>(red / whole),
            0};
}

}  // namespace

bool ShrinkBits(HDC target, HDC source) {
    const std::optional<BITMAP> to = BitsOf(target);
    const std::optional<BITMAP> from = BitsOf(source);
    if (!to || !from) return false;
    ::GdiFlush();
    const auto all_columns = SharesOf(to->bmWidth, from->bmWidth);
    auto* pixel = static_cast<RGBQUAD*>(to->bmBits);
    for (const auto& rows : SharesOf(to->bmHeight, from->bmHeight)) {
        for (const auto& columns : all_columns) *pixel++ = MeanOf(*from, columns, rows);
    }
    return true;
}

}  // namespace oldpack
