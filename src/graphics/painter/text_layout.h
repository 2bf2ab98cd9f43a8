// Placing lines of text in a box. Everything here is in device pixels, in the device's current font.
#pragma once

#include <string_view>
#include <vector>

#include "abi/win32.h"
#include "graphics/font.h"
#include "graphics/geometry/rect.h"

namespace oldpack {

inline constexpr int32_t kAnyWidth = INT32_MAX;

/// The beginning and the end of a text that is longer than `most`, for what is too long to be seen whole: the
/// system may take the square of a text's length to lay it out.
std::wstring EndsOf(std::wstring_view text, size_t most);

/// Half of these letters fill the widest screen. A longer line is measured and drawn by its ends.
inline constexpr size_t kMostInLine = 2048;

int32_t MeasureText(HDC dc, std::wstring_view text);

/// Draws a line at the device's current position, which moves on. One that is wider than `most` is set
/// closer.
void DrawTextOnward(HDC dc, std::wstring_view text, int32_t most = kAnyWidth);
/// Draws a line at `place`. One that is wider than `most` is set closer.
void DrawLineOfText(HDC dc, std::wstring_view text, POINT place, int32_t most);

struct TextLine {
    std::wstring_view text;
    int32_t width;
};

/// The lines of a text that is broken at line ends and, so that each line keeps to `width`, between words. A
/// word that is too wide is broken.
std::vector<TextLine> BreakIntoLines(HDC dc, std::wstring_view text, int32_t width);

/// The lines of a text that is broken after the spaces that keep each line within `width`. From a word that
/// is too wide on, the rest of the text is one line.
std::vector<std::wstring_view> BreakAtSpaces(HDC dc, std::wstring_view text, int32_t width);

/// What ends a line; the two together end one.
inline constexpr std::wstring_view kLineEnds = L"\r\n";

/// The lines between line ends. A line end at the very end of the text starts no further line.
std::vector<std::wstring_view> SplitIntoLines(std::wstring_view text);

/// The text with spaces in place of its tabs, which GDI would draw as boxes.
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
