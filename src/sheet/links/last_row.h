#pragma once

#include <cstdint>
#include <vector>

#include "model/borders/edge_list.h"
#include "model/cells/range_list.h"
#include "model/cells/sheet_change.h"
#include "model/styles/range_style_list.h"

class tsTessera;

/// What the last row had of a linked list that has none now: its borders, its styles with their locks, and
/// its place in the areas that somebody has chosen. The next rows get all of this, and beneath it what their
/// columns have as a whole by then. A list loses its rows from the end, so the last one was its first.
class tsLastRow {
public:
    /// For all rows of the list, which are about to go.
    tsLastRow(const tsTessera& sheet, const tsLineSpan& rows, std::vector<tsRangeList*> areas);

    /// Follows columns that have come or gone. The areas do so by themselves.
    void Follow(const tsSheetChange& change);
    /// Gives it a style in the columns of these cells.
    void ApplyStyle(const tsTessera& sheet, const tsRange& cells, const tsCellStyle& style);
    /// Leaves it only the styles of its columns there.
    void ClearStyles(const tsRange& cells);
    /// Whether it is locked, or its contents are hidden, in a column of these cells that is not.
    [[nodiscard]] bool IsLockedIn(const tsTessera& sheet, const tsRange& cells) const;

    /// Gives all to rows that have just been inserted for the list.
    void PassTo(tsTessera& sheet, const tsLineSpan& rows);
    /// Has the areas wait for no more rows.
    void Forget();

private:
    int32_t row_;              ///< Its place here, wherever the list is by now.
    tsRangeStyleList styles_;  ///< What it had beyond those of its columns.
    tsEdgeList borders_;
    std::vector<tsRangeList*> areas_;
};
