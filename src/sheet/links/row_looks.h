#pragma once

#include <optional>
#include <vector>

#include "model/borders/edge_list.h"
#include "model/styles/cell_style.h"
#include "sheet/content/sheet_types.h"

class tsTessera;

struct tsStyledPart {
    tsRange range;
    std::optional<tsCellStyle> style;  ///< The range style, if it had one.
};

/// How some columns looked in the rows that a list has lost. They count from 1 here.
struct tsColumnLooks {
    std::vector<tsStyleCell> cells;
    std::vector<tsStyledPart> parts;
    PerAxis<std::vector<tsRangeEdge>> borders;
};

/// How the rows looked that a list has lost at its end: their sizes, styles and borders, until the list has
/// them again. All else that is in a row keeps it from going.
class tsRowLooks {
public:
    /// Before the list loses all rows but the first `count`.
    void Keep(const tsTessera& sheet, const tsLineSpan& list, int32_t count);
    /// Before the list gets rows again. If somebody has drawn another line below it since, that stays.
    void CompareLineBelow(const tsTessera& sheet, const tsLineSpan& list);
    /// Once the list has got more rows than the first `count`.
    void GiveBack(tsTessera& sheet, const tsLineSpan& list, int32_t count);

    /// Cells get these locks, or are opened. If they are all that the list has now, or go on below it, the
    /// rows that it has lost are meant too.
    void NoteLocks(const tsLineSpan& list, const tsRange& cells, const tsCellStyle& locks);

    void ColumnsInserted(const tsLineSpan& inserted);
    void ColumnsDeleted(const tsLineSpan& deleted);
    [[nodiscard]] tsColumnLooks GetColumns(const tsLineSpan& columns) const;
    /// After `ColumnsInserted`.
    void PutBackColumns(const tsColumnLooks& looks, const tsLineSpan& columns);

private:
    struct Size {
        int32_t row;
        int32_t size;
        bool shown;
    };

    // The parts of `GiveBack`. `rows` have come back to the list that begins at `list_start`.
    void GiveBackSizes(tsTessera& sheet, const tsRange& rows, int32_t list_start);
    void GiveBackCellStyles(tsTessera& sheet, const tsRange& rows, int32_t list_start);
    void GiveBackBorders(tsTessera& sheet, const tsLineSpan& list, int32_t count);
    void GiveBackRangeStyles(tsTessera& sheet, const tsRange& rows, int32_t list_start);
    void GiveBackLocks(tsTessera& sheet, const tsRange& rows, int32_t list_start);

    // Rows count from the first one of the list, which is 0.
    int32_t end_ = 0;  ///< The first row that the list has not had.
    std::vector<Size> sizes_;
    std::vector<tsStyleCell> cells_;
    std::vector<tsStyledPart> parts_;
    std::vector<tsStyledPart> locks_;  ///< Newer than the others.
    tsEdgeList borders_;               ///< Here the first row is 1.
};
