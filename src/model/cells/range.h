#pragma once

#include <cstdint>
#include <vector>

#include "core/framework.h"
#include "views/grid/cell_range.h"

namespace oldpack {
class VStream;
}

/// The sheet names cells and blocks as the grid does. Only the rules for following a structure change
/// differ: the sheet's are the functions below.
using tsCellPosition = VCellPosition;
using tsRange = VCellRange;

/// The size of a new sheet.
inline constexpr int32_t kDefaultColumnCount = 2048;
inline constexpr int32_t kDefaultRowCount = 65535;

/// A run of columns or rows that is inserted or deleted. Both `first` and `count` are at least 1.
struct tsLineSpan {
    Axis axis = Axis::kRows;
    int32_t first = 1;
    int32_t count = 1;

    [[nodiscard]] int32_t Last() const;
};

/// How a block of cells moves.
enum class tsMoveKind : int16_t {
    kBlock = 0,
    kDeleteShiftLeft = 1,
    kDeleteShiftUp = 2,
    kInsertShiftDown = 3,
    kInsertShiftRight = 4,
};

/// `bound + delta` without overflow. `kEndOfSheet` stays what it is.
[[nodiscard]] int32_t MovedBound(int32_t bound, int32_t delta);

/// Follows an insertion. A range that contains the first inserted line, or starts at it, grows.
void InsertInRange(tsRange& range, const tsLineSpan& inserted);

/// Follows a deletion. A range that is deleted whole gets both bounds on that axis 0, and so is empty.
void DeleteFromRange(tsRange& range, const tsLineSpan& deleted);

/// The parts of `range` outside `hole`: all of it when they do not meet. Else there are at most four, those
/// before and after the hole along `first_axis`, then those before and after it along the other axis.
[[nodiscard]] std::vector<tsRange> PartsOutside(tsRange range, const tsRange& hole,
                                                Axis first_axis = Axis::kColumns);

inline constexpr int32_t kStoredRangeSize = 16;

/// A negative right or bottom reads as the last column or row of a new sheet.
[[nodiscard]] tsRange ReadRange(VStream& stream);
void WriteRange(const tsRange& range, VStream& stream);
