#include "sheet/editing/copied_cells.h"

#include <algorithm>

#include "model/formula/calc_request.h"
#include "sheet/content/work_limit.h"
#include "sheet/tessera.h"

namespace {
constexpr size_t kLongestText = 100000;
}

bool IsCellCopied(const tsTessera& sheet, tsCellPosition cell) {
    if (sheet.Settings().cell_text.with_hidden_lines) return true;
    return sheet.IsColumnShown(cell.column) && sheet.IsRowShown(cell.row) &&
           sheet.GetCellStyle(cell).hidden != tsFlag::kOn;
}

tsRange TrimToUsedCells(const tsTessera& sheet, const tsRange& range) {
    tsRange trimmed = sheet.ClipToGrid(range);
    const tsCellPosition used = sheet.GetUsedExtent(trimmed);
    for (const Axis axis : kBothAxes) {
        if (used[axis] > 0)
            trimmed.Last(axis) = std::clamp(used[axis], trimmed.First(axis), trimmed.Last(axis));
    }
    return trimmed;
}

std::wstring TextOfCells(tsTessera& sheet, const tsRange& range) {
    const tsCellTextForm form = sheet.Settings().cell_text;
    const std::wstring quote(form.quote == 0 ? 0 : 1, form.quote);
    const StCalcRequest request;
    std::wstring text;
    uint64_t passed_over = 0;
    const auto has_room = [&] { return text.size() <= kLongestText && passed_over <= kMostAtOnce; };
    for (int32_t row = range.top; row <= range.bottom && has_room(); ++row) {
        if (!form.with_hidden_lines && !sheet.IsRowShown(row)) continue;
        for (int32_t column = range.left; column <= range.right && has_room(); ++column) {
            if (!IsCellCopied(sheet, {column, row})) {
                ++passed_over;
                continue;
            }
            text += quote;
            if (const std::unique_ptr<VValue> value = sheet.GetCellValueCopy({column, row}))
                text += TextOf(*value).View();
            text += quote;
            if (column != range.right) text += form.column_separator;
        }
        text += form.row_separator;
    }
    return text;
}
