#pragma once

#include <array>
#include <cstdint>

#include "core/framework.h"
#include "views/grid/axis.h"

namespace oldpack {
class VStream;
}

/// The styles from `kBorderThinnest` to `kBorderThickest` are solid lines that many pixels wide, and those
/// from `kBorderFirstDouble` to `kBorderLastDouble` double lines. Codes without a meaning are kept, and draw
/// nothing.
enum tsBorderStyle : uint8_t {
    kBorderNone = 0,  ///< Erases the line where it is applied.
    kBorderThinnest = 1,
    kBorderThickest = 6,
    kBorderFirstDouble = 7,
    kBorderThickThin = 8,
    kBorderThinThick = 9,
    kBorderLastDouble = 12,
    kBorderQuarterPoint = 13,
    kBorderHalfPoint = 14,
    kBorderLastStyle = kBorderHalfPoint,
    kBorderNotSet = 255,  ///< Leaves the line alone where it is applied.
};

[[nodiscard]] constexpr bool IsDoubleBorderStyle(uint8_t style) {
    return style >= kBorderFirstDouble && style <= kBorderLastDouble;
}

/// One line of a border. A new one is not set, and has the triple that means "no explicit colour".
struct tsBorderLine {
    uint8_t style = kBorderNotSet;
    uint8_t red = 1;
    uint8_t green = 2;
    uint8_t blue = 3;

    [[nodiscard]] bool IsSet() const { return style != kBorderNotSet; }

    friend bool operator==(const tsBorderLine&, const tsBorderLine&) = default;
};

/// The default line: none, in the look's text colour.
[[nodiscard]] tsBorderLine DefaultBorderLine();

/// Colour codes are 0x00BBGGRR, or 0xFFFFFFFF for no explicit colour.
void SetBorderLineColor(tsBorderLine& line, uint32_t color);
[[nodiscard]] uint32_t GetBorderColorCode(const tsBorderLine& line);

/// Swaps the strokes of a double line that has a thick and a thin one.
void MirrorBorderStyle(tsBorderLine& line);

[[nodiscard]] tsBorderLine ReadBorderLine(VStream& stream);
void WriteBorderLine(const tsBorderLine& line, VStream& stream);

/// The lines of a range that are met along one axis: left, inner and right ones, or top, inner and bottom
/// ones.
struct tsBorderGroup {
    tsBorderLine first;
    tsBorderLine inner;
    tsBorderLine last;

    friend bool operator==(const tsBorderGroup&, const tsBorderGroup&) = default;
};

/// How the language commands name the lines of a range. The bits may be combined.
enum tsBorderSide : uint8_t {
    kBorderLeft = 1,
    kBorderTop = 2,
    kBorderRight = 4,
    kBorderBottom = 8,
    kBorderInnerHorizontal = 16,
    kBorderInnerVertical = 32,
    kBorderAllSides = 63,
};

inline constexpr std::array kBorderSides{
    kBorderLeft, kBorderTop, kBorderRight, kBorderBottom, kBorderInnerHorizontal, kBorderInnerVertical};

/// The six lines that can be set on a range at once. New ones set none.
struct tsBorders {
    /// `Axis::kColumns` has the lines between columns, `Axis::kRows` those between rows.
    PerAxis<tsBorderGroup> between;

    /// `side` is a single bit.
    tsBorderLine& operator[](tsBorderSide side);
    const tsBorderLine& operator[](tsBorderSide side) const { return const_cast<tsBorders&>(*this)[side]; }

    friend bool operator==(const tsBorders&, const tsBorders&) = default;
};

void SetBordersToNone(tsBorders& borders);
void SetBordersColor(tsBorders& borders, uint32_t color);
