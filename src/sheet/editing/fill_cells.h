#pragma once

#include "sheet/content/written_cells.h"
#include "sheet/sheet_types.h"

namespace oldpack {
class VArrayValue;
}

struct tsArrayFill {
    tsCellPosition start;
    Axis along = Axis::kRows;  ///< `Axis::kRows` fills down, `Axis::kColumns` across.
    /// With `tsEntry::kRaw` the cells are constants that hold the elements just as they are.
    tsEntry entry = tsEntry::kAsTyped;
    /// Whether an empty text is a constant with `tsEntry::kRaw`, too, and no empty cell.
    bool keeps_empty_texts = true;
    bool long_as_time = false;
    bool is_recorded = false;  ///< Whether this is an edit that can be undone.
};

/// The cells that `count` elements take.
[[nodiscard]] tsRange CellsToFill(const tsArrayFill& fill, int32_t count);

/// Puts the elements of an array into consecutive cells, which keep their styles. An array of a kind that no
/// cell can hold empties them.
void FillCellsFromArray(StWrittenCells& written, const VArrayValue& array, const tsArrayFill& fill);
