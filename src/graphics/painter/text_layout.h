// Placing lines of text in a box. Everything here is in device pixels, in the device's current font.
#pragma once

#include <string_view>
#include <vector>

#include "abi/win32.h"
#include "graphics/font.h"
#include "graphics/geometry/rect.h"

namespace oldpack {

int32_t MeasureText(HDC dc, std::wstring_view text);

/// Breaks after the spaces that keep each line within `width`. From a word that is too wide on, the rest of
/// the text is one line.
std::vector<std::wstring_view> BreakAtSpaces(HDC dc, std::wstring_view text, int32_t width);

/// A carriage return at the very end starts no further line.
std::vector<std::wstring_view> SplitAtReturns(std::wstring_view text);

/// A block of rotated lines in a box.
struct RotatedBlock {
    VRect box;
    float angle;
    HorizontalAlign horizontal;
    VerticalAlign vertical;
    int32_t line_count;
    int32_t line_height;
    int32_t descent;

    /// The rectangle whose top-left corner is where line `index` starts.
    VRect PlaceLine(int32_t index, int32_t line_width) const;
};

}  // namespace oldpack
