// Placing lines of text in a box. Everything here is in device pixels, in the device's current font.
#pragma once

#include <string_view>
#include <vector>

#include "abi/win32.h"
#include "graphics/font.h"
#include "graphics/geometry/rect.h"

namespace oldpack {

int32_t MeasureText(HDC dc, std::wstring_view text);

/// Draws a line at the device's current position, which moves on.
void DrawTextOnward(HDC dc, std::wstring_view text);

/// Whether the system's `DrawTextW` may show the text wrongly: by itself, GDI draws each half of a character
/// beyond the basic plane on some systems.
bool NeedsShaping(HDC dc, std::wstring_view text);

/// As `DrawTextW`, for such a text and these formats: `DT_WORDBREAK`, `DT_CENTER`, `DT_RIGHT` and
/// `DT_CALCRECT`.
RECT DrawShapedText(HDC dc, std::wstring_view text, const RECT& rect, UINT format);

/// Breaks after the spaces that keep each line within `width`. From a word that is too wide on, the rest of
/// the text is one line.
std::vector<std::wstring_view> BreakAtSpaces(HDC dc, std::wstring_view text, int32_t width);

/// What ends a line; the two together end one.
inline constexpr std::wstring_view kLineEnds = L"\r\n";

/// A line end at the very end starts no further line.
std::vector<std::wstring_view> SplitIntoLines(std::wstring_view text);

/// GDI draws a tab as a box.
std::wstring WithSpacesForTabs(std::wstring_view text);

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
