#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>

namespace oldpack {

/// 8 x 8 pixels, row 0 first, bit 7 the leftmost. Set bits take the pen or fill colour, the others the
/// back colour.
using PatternBits = std::array<uint8_t, 8>;

inline constexpr PatternBits kEmptyPatternBits = {};
inline constexpr PatternBits kSolidPatternBits = {0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF};

/// The numbered patterns. Number 1 is another `kNone` and number 5 another `kSolid`.
enum class Pattern : int32_t {
    kNone = 0,
    kLightGray = 2,
    kGray = 3,
    kDarkGray = 4,
    kSolid = 6,
    kHorizontal = 7,
    kVertical = 8,
    kGrid = 9,
    kDiagonalUp = 10,
    kDiagonalDown = 11,
    kCrossHatch = 12,
};

/// Nothing for a number outside 0 to 12.
std::optional<PatternBits> GetPatternBits(Pattern pattern);

/// The lengths in pixels of a dashed line's dashes and gaps, in turn.
using DashStyle = std::span<const int16_t>;

/// The dash styles that choosers and menus offer, in their order.
std::span<const DashStyle> GetDashTable();

}  // namespace oldpack
