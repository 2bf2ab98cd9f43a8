#pragma once

#include <compare>
#include <cstddef>
#include <cstdint>

#include "views/grid/axis.h"

namespace oldpack {

/// As the last column or row of a range: up to the end of the sheet, whatever its size.
inline constexpr int32_t kEndOfSheet = 0x7FFFFFFF;

/// A cell's place: column and row, both counted from 1. (0, 0) is no cell.
/// Positions order by column, then by row.
struct VCellPosition {
    int32_t column = 0;
    int32_t row = 0;

    /// The position with the index `along` on `axis` and `across` on the other axis.
    [[nodiscard]] static constexpr VCellPosition Along(Axis axis, int32_t along, int32_t across) {
        return axis == Axis::kColumns ? VCellPosition{along, across} : VCellPosition{across, along};
    }

    constexpr int32_t& operator[](Axis axis) { return axis == Axis::kColumns ? column : row; }
    constexpr int32_t operator[](Axis axis) const { return axis == Axis::kColumns ? column : row; }

    /// True when both the column and the row are given.
    [[nodiscard]] constexpr bool IsCell() const { return column > 0 && row > 0; }

    friend constexpr auto operator<=>(const VCellPosition&, const VCellPosition&) = default;
};

inline constexpr VCellPosition kNoCell{};

/// For unordered containers keyed by position.
struct VCellPositionHash {
    size_t operator()(VCellPosition cell) const noexcept {
        constexpr uint64_t kLargeOddFactor = 0x9E3779B1;
        return static_cast<uint32_t>(cell.column) * kLargeOddFactor + static_cast<uint32_t>(cell.row);
    }
};

}  // namespace oldpack
