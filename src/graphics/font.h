#pragma once

#include <cstdint>

namespace oldpack {

/// A set of the style bits below. Only bold, italic and underline change how text is drawn.
using FontStyle = uint8_t;

inline constexpr FontStyle kFontPlain = 0;
inline constexpr FontStyle kFontBold = 1;
inline constexpr FontStyle kFontItalic = 2;
inline constexpr FontStyle kFontUnderline = 4;
inline constexpr FontStyle kFontOutline = 8;
inline constexpr FontStyle kFontShadow = 16;
inline constexpr FontStyle kFontCondense = 32;
inline constexpr FontStyle kFontExtend = 64;

enum class FontUnit : uint8_t { kPoints, kPixels };

/// `kDefault` is the centre for `DrawTextBox` and the left or top for `DrawTextInRect`.
enum class HorizontalAlign : int32_t { kLeft, kCenter, kRight, kDefault };
enum class VerticalAlign : int32_t { kTop, kCenter, kBottom, kDefault };

/// What `DrawTextBox` does with a text wider than its box.
enum class TextFit : uint8_t {
    kWrap,      ///< breaks it at spaces and clips it to the box
    kEllipsis,  ///< keeps one line, cut and ended with an ellipsis
};

}  // namespace oldpack
