#pragma once

#include <optional>
#include <vector>

#include "model/borders/edge_list.h"
#include "model/styles/cell_style.h"
#include "sheet/content/sheet_types.h"

class tsTessera;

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

    void ColumnsInserted(const tsLineSpan& inserted);
    void ColumnsDeleted(const tsLineSpan& deleted);

private:
    struct Size {
        int32_t row;
        int32_t size;
        bool shown;
    };
    struct Part {
        tsRange range;
        std::optional<tsCellStyle> style;  ///< The range style, if it had one.
    };

    // Rows count from the first one of the list, which is 0.
    int32_t end_ = 0;  ///< The first row that the list has not had.
    std::vector<Size> sizes_;
    std::vector<tsStyleCell> cells_;
    std::vector<Part> parts_;
    tsEdgeList borders_;                   ///< Here the first row is 1.
    std::vector<tsRangeEdge> line_below_;  ///< As the list was left.
    bool is_line_below_changed_ = false;
};
