#include "sheet/editing/copied_cells.h"

#include <algorithm>

#include "model/formula/calc_request.h"
#include "model/styles/display_format.h"
#include "sheet/content/work_limit.h"
#include "sheet/tessera.h"
#include "views/grid/range_joining.h"

namespace {

/// More than any list has that another program would take: nothing there tells a text that has been cut off
/// from a whole one.
constexpr size_t kLongestText = kMostAtOnce;
/// Behind as many separators nothing is expected any more. A whole row can have millions.
constexpr size_t kLongestGap = 1000000;

/// The last column, up to `right`, of the run from `cell` on that has no cells and one and the same style.
int32_t EndOfBlankRun(const tsTessera& sheet, tsCellPosition cell, int32_t right) {
    if (const auto [column, record] = sheet.Columns().GetRecords().FindNext(cell.column - 1); record)
        right = std::min(right, column - 1);
    if (right <= cell.column) return cell.column;
    const auto& styles = sheet.Styles().range_styles.GetEntries();
    for (const auto id : styles.FindIntersecting({cell.column, cell.row, right, cell.row})) {
        const tsRange& styled = styles.Find(id)->range;
        right = std::min(right, styled.left > cell.column ? styled.left - 1 : styled.right);
    }
    return right;
}

/// The range without its hidden columns, or rows.
VCellRangeList ShownLinesOf(const tsTessera& sheet, tsRange range, Axis axis) {
    VCellRangeList shown;
    for (const auto [line, record] :
         sheet.Lines(axis).GetRecords().Between(range.First(axis), range.Last(axis))) {
        if (record->IsShown()) continue;
        if (line > range.First(axis)) shown.push_back(range.WithSpan(axis, range.First(axis), line - 1));
        range.First(axis) = line + 1;
    }
    if (range.First(axis) <= range.Last(axis)) shown.push_back(range);
    return shown;
}

/// The cells of a range whose contents are hidden. One whose own style shows it in a range style that does
/// not counts among them.
VCellRangeList HiddenContentsIn(const tsTessera& sheet, const tsRange& range) {
    const tsDocumentStyles& styles = sheet.Styles();
    std::vector<tsRange> hidden;
    styles.range_styles.ForEachPart(range, [&](const tsRange& part, const tsCellStyle* style) {
        const tsCellStyle shown =
            styles.ResolveCellStyle(style ? *style : tsCellStyle(), styles.default_cell);
        if (shown.hidden == tsFlag::kOn) hidden.push_back(part);
        return false;
    });
    for (const auto [position, cell] : sheet.CellsIn(range)) {
        if (OwnStyleOf(cell) && sheet.GetCellStyle(position).hidden == tsFlag::kOn)
            hidden.push_back(tsRange::OfCell(position));
    }
    VCellRangeList joined;
    AddAllToRangeList(hidden, joined);
    return joined;
}

}  // namespace

bool IsCellCopied(const tsTessera& sheet, tsCellPosition cell) {
    if (sheet.Settings().cell_text.with_hidden_lines) return true;
    return sheet.IsColumnShown(cell.column) && sheet.IsRowShown(cell.row) &&
           sheet.GetCellStyle(cell).hidden != tsFlag::kOn;
}

VCellRangeList CopiedParts(const tsTessera& sheet, const VCellRangeList& ranges) {
    if (sheet.Settings().cell_text.with_hidden_lines) return ranges;
    VCellRangeList copied;
    for (const tsRange& range : ranges) {
        for (const tsRange& columns : ShownLinesOf(sheet, range, Axis::kColumns)) {
            for (const tsRange& part : ShownLinesOf(sheet, columns, Axis::kRows)) {
                const VCellRangeList shown = Difference({part}, HiddenContentsIn(sheet, part));
                copied.insert(copied.end(), shown.begin(), shown.end());
            }
        }
    }
    return copied;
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
    size_t gap_start = 0;
    const auto has_room = [&] {
        return text.size() <= kLongestText && text.size() - gap_start <= kLongestGap &&
               passed_over <= kMostAtOnce;
    };
    for (int32_t row = range.top; row <= range.bottom && has_room(); ++row) {
        if (!form.with_hidden_lines && !sheet.IsRowShown(row)) continue;
        for (int32_t column = range.left; column <= range.right && has_room(); ++column) {
            if (!IsCellCopied(sheet, {column, row})) {
                ++passed_over;
                const int32_t last = EndOfBlankRun(sheet, {column, row}, range.right);
                // Else another program would show what follows one column too far to the left.
                if (sheet.IsColumnShown(column)) {
                    const size_t separators = last - column + (last == range.right ? 0 : 1);
                    text.append(std::min(separators, kLongestGap + 1 - (text.size() - gap_start)),
                                form.column_separator);
                }
                column = last;
                continue;
            }
            text += quote;
            if (const std::unique_ptr<VValue> value = sheet.GetCellValueCopy({column, row})) {
                text += TextToEdit(*value).View();
                gap_start = text.size();
            }
            text += quote;
            if (column != range.right) text += form.column_separator;
        }
        text += form.row_separator;
    }
    return text;
}
