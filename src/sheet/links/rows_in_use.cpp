#include "sheet/links/rows_in_use.h"

#include <algorithm>
#include <ranges>

#include "model/cells/cell_names.h"
#include "model/formula/formula_cell.h"
#include "model/formula/reference_adjustment.h"
#include "model/sheet_access.h"
#include "sheet/content/header.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/tessera.h"

namespace {

/// How many rows have to stay so that the formula reads what it reads now, or will again when the list has
/// grown.
int32_t CountRowsRead(const tsCellFormula& formula, tsCellPosition position, const tsLineSpan& list,
                      int32_t least, const tsSheetExtent& extent) {
    const tsReferenceList references = GetReferences(formula.GetCode());
    if (references.empty()) return least;
    const auto loses_sight = [&](int32_t kept) {
        const tsDeletion rest{{Axis::kRows, list.first + kept, list.count - kept}, list.first};
        tsCellPosition after = position;
        if (after.row >= rest.lines.first) after.row -= rest.lines.count;
        return AdjustReferences(references, position, after, rest, extent).damaged;
    };
    const auto counts = std::views::iota(least, list.count);
    return least + static_cast<int32_t>(std::ranges::partition_point(counts, loses_sight) - counts.begin());
}

/// Down to the last one in which anything is stored, also beneath a linked column, or is being typed, or that
/// has a name or a title. How a row looks does not count.
int32_t CountRowsFilled(const tsTessera& sheet, const tsLineSpan& rows) {
    int32_t last = 0;
    const auto note = [&](int32_t row) {
        if (row <= rows.Last()) last = std::max(last, row);
    };
    for (const auto [position, cell] :
         sheet.CellsIn(tsRange::OfLines(Axis::kRows, rows.first, rows.Last()))) {
        if (cell->IsFilled(sheet)) note(position.row);
    }
    for (const auto [row, stored] :
         sheet.Lines(Axis::kRows).GetStoredLines().Between(rows.first, rows.Last())) {
        if (!sheet.GetHeaderSettings(Axis::kRows, row).IsDefault()) note(row);
    }
    for (const tsCellName& name : sheet.CellNames().GetNames()) note(name.cell.row);
    note(sheet.GetEditedCell().row);
    return std::max(last - rows.first + 1, 0);
}

}  // namespace

int32_t CountRowsInUse(tsTessera& sheet, const tsLineSpan& list, int32_t least) {
    if (list.count <= least) return list.count;
    int32_t count = std::max(least, CountRowsFilled(sheet, list));
    for (int32_t number = 1; number <= sheet.Pictures().GetCount(); ++number) {
        const int32_t row = sheet.Pictures().GetPicture(number)->Settings().anchor.row;
        if (row <= list.Last()) count = std::max(count, row - list.first + 1);
    }

    const tsSheetExtent extent = sheet_access::GetExtent(sheet);
    for (const auto [position, cell] : sheet.AllCells()) {
        if (count == list.count) break;
        if (const tsCellFormula* formula = AsFormula(cell))
            count = CountRowsRead(*formula, position, list, count, extent);
    }
    return count;
}
