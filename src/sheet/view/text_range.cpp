/*
 * Finds the cells over which texts run and, from these, the last column and row in which something
 * is drawn. `GetDrawnExtent` starts from the content extent and widens it by the outermost cells,
 * whose texts `GetDrawnRange` lays out to measure them. `GetTextRange` then turns an overflow into
 * cells, line by line, as long as `IsVacant` finds them free. Asking for a cell's value may run
 * host code, so a cell pointer must be fetched again afterwards.
 */
#include "sheet/view/text_range.h"

#include <algorithm>
#include <functional>
#include <set>
#include <unordered_set>
#include <vector>

#include "core/is_between.h"
#include "core/may_run_host.h"
#include "graphics/painter/computing_painter.h"
#include "model/formula/calc_request.h"
#include "model/styles/styled_text.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"

namespace {

/// Whether a text may spill over these cells.
bool IsVacant(const tsTessera& sheet, const tsRange& range) {
    // Within the linked extent, a linked column counts as taken whatever its records hold.
    const tsRange linked = sheet.GetLinkedExtent().Intersection(range);
    for (int32_t column = linked.left; !linked.IsEmpty() && column <= linked.right; ++column) {
        if (sheet.IsLinkedColumn(column)) return false;
    }
    for (const auto [position, cell] : sheet.CellsIn(range)) {
        if (cell->IsFilled(sheet)) return false;
    }
    return true;
}

/// The cells that are the last of their row or of their column: the text of any other stops at these.
std::vector<tsCellPosition> FindOutermostCells(const tsTessera& sheet, const tsRange& range) {
    std::set<int32_t, std::greater<>> columns;
    for (const auto [column, stored] : sheet.Columns().GetStoredLines().Between(range.left, range.right))
        columns.insert(column);
    const tsRange linked = sheet.GetLinkedExtent().Intersection(range);
    for (int32_t column = linked.left; !linked.IsEmpty() && column <= linked.right; ++column)
        columns.insert(column);

    std::vector<tsCellPosition> cells;
    std::unordered_set<int32_t> ended_rows;
    // Columns come in descending order, so the first cell met in a row is the row's last. With
    // cells at (1, 1), (2, 1) and (1, 2), as column and row, the last two are found and (1, 1) is
    // left out. A cell that ends both its row and its column is listed twice, which does not
    // change a maximum.
    for (const int32_t column : columns) {
        int32_t lowest = 0;
        const auto take = [&](int32_t row) {
            lowest = std::max(lowest, row);
            if (ended_rows.insert(row).second) cells.push_back({column, row});
        };
        for (const auto [position, cell] : sheet.CellsIn({column, range.top, column, range.bottom})) {
            if (!cell->IsEmpty()) take(position.row);
        }
        if (!linked.IsEmpty() && sheet.IsLinkedColumn(column)) {
            for (int32_t row = linked.top; row <= linked.bottom; ++row) take(row);
        }
        if (lowest > 0) cells.push_back({column, lowest});
    }
    return cells;
}

MAY_RUN_HOST tsRange GetDrawnRange(tsTessera& sheet, tsCellPosition position) {
    const tsRange alone = tsRange::OfCell(position);
    const VExtent size = sheet.GetCellRect(position, Zoom::kUnzoomed).Size();
    tsCellData* cell = sheet.GetContent(position);
    if (size.width == 0 || size.height == 0 || !cell || cell->HasCellControl(sheet)) return alone;
    const tsCellStyle style = sheet.GetCellStyle(position);
    const bool wraps = style.wrap == tsFlag::kOn && !style.placement.IsQuarterTurn();
    if (wraps || style.hidden == tsFlag::kOn) return alone;
    ValueKind kind = cell->GetValueKind(sheet, position);
    // The message of a failed formula.
    if (kind == ValueKind::kEmpty) kind = ValueKind::kString;
    const Axis writing = style.placement.IsQuarterTurn() ? Axis::kVertical : Axis::kHorizontal;
    // Such a text runs back towards lower lines, which cannot move the last column or row that the
    // caller wants.
    if (AnchorsOf(style.placement, kind)[writing] == tsTextAnchor::kEnd) return alone;

    // A formula may have had the host replace this very cell.
    cell = sheet.GetContent(position);
    if (!cell) return alone;
    // For a text of nothing but spaces, the search below gives npos, and adding 1 wraps it to a
    // length of 0.
    VText text = cell->GetDisplayText(sheet, position, style);
    // Spaces at its end need no paper.
    text.SetLength(static_cast<int32_t>(text.View().find_last_not_of(L' ') + 1));
    VPainter& painter = VComputingPainter::Shared();
    SetPainterFromStyle(style.font, sheet.Styles().fonts, painter);
    const VRect interior(0, 0, size.width - 1, size.height - 1);
    const tsTextLayout layout(style.placement, false, std::move(text), kind, interior, painter);
    return GetTextRange(sheet, position, layout.GetOverflow());
}

}  // namespace

tsRange GetTextRange(const tsTessera& sheet, tsCellPosition cell, const tsTextOverflow& overflow) {
    const Axis axis = overflow.axis;
    const VGridLines& lines = sheet.Lines(axis);
    const int32_t excess = ToScreenPixels(overflow.excess);
    const auto last_line = [&](int32_t step) {
        int32_t line = cell[axis];
        // With an excess of 120 and free columns of 50, the walk takes three columns, for 150
        // pixels. Without an excess it stays at the cell.
        for (int32_t room = 0; room < excess;) {
            const int32_t next = lines.SkipHidden(line + step, step);
            if (!IsBetween(next, 1, lines.GetShownCount())) break;
            // Hidden lines that were skipped are tested too, so content in one of them stops the
            // text. The braces make `minmax` return values; with two plain arguments it would
            // return references, one of them to a temporary that is gone.
            const auto [first, last] = std::minmax({line + step, next});
            if (!IsVacant(sheet, tsRange::OfCell(cell).WithSpan(axis, first, last))) break;
            room += lines.GetSize(next, Zoom::kUnzoomed);
            line = next;
        }
        return line;
    };
    return tsRange::OfCell(cell).WithSpan(axis, overflow.before ? last_line(-1) : cell[axis],
                                          overflow.after ? last_line(1) : cell[axis]);
}

std::optional<tsCellPosition> GetDrawnExtent(tsTessera& sheet, const tsRange* range) {
    std::optional<tsCellPosition> last = sheet.GetContentExtent(range);
    if (!last || !last->IsCell()) return last;
    const tsRange within = sheet.ClipToGrid(range ? *range : tsRange::WholeSheet());
    const StCalcRequest request;
    const StPrefetchedRows rows(sheet, within);
    // The positions are collected before any text is asked for, so host code that changes the
    // sheet does not disturb a walk over its cells.
    for (const tsCellPosition cell : FindOutermostCells(sheet, within)) {
        const tsRange drawn = GetDrawnRange(sheet, cell).Intersection(within);
        last = {std::max(last->column, drawn.right), std::max(last->row, drawn.bottom)};
    }
    return last;
}
