#pragma once

#include <cstdint>

#include "model/borders/edge_list.h"
#include "model/cells/sheet_change.h"
#include "model/styles/range_style_list.h"

class tsTessera;

/// What the last row had of a linked list that has none now: its borders, and its styles with their locks.
/// The next rows get all of this. A list loses its rows from the end, so the last one was its first.
class tsLastRow {
public:
    /// For all rows of the list, which are about to go.
    tsLastRow(const tsTessera& sheet, const tsLineSpan& rows);

    /// Follows columns that have come or gone.
    void Follow(const tsSheetChange& change);
    /// Gives it a style in the columns of these cells.
    void ApplyStyle(const tsTessera& sheet, const tsRange& cells, const tsCellStyle& style);
    /// Whether it is locked, or its contents are hidden, in a column of these cells.
    [[nodiscard]] bool IsLockedIn(const tsTessera& sheet, const tsRange& cells) const;

    /// Gives all to rows that have just been inserted for the list.
    void PassTo(tsTessera& sheet, const tsLineSpan& rows);

private:
    int32_t row_;  ///< Its place here, wherever the list is by now.
    tsRangeStyleList styles_;
    tsEdgeList borders_;
};
