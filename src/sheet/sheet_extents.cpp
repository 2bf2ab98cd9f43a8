/*
 * Works out which part of a sheet is filled. The searches walk stored columns and their stored
 * cells, so untouched parts of the grid take no time. Linked areas count in full from the start,
 * whatever their cells hold, and the content extent is then widened by pictures and borders.
 */
#include "model/borders/edge_list.h"
#include "model/formula/calc_request.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/tessera.h"

namespace {

bool HasContent(const VCell* cell) {
    return !static_cast<const tsCellData*>(cell)->IsEmpty();
}

/// The last column and row in which a cell of the range counts, and the linked extent.
template <typename Condition>
tsCellPosition FindExtent(const tsTessera& sheet, const tsRange& range, Condition counts) {
    // The linked extent is not clipped to `range`, so the result can lie beyond it.
    tsCellPosition last = sheet.GetLinkedExtent().BottomRight();
    for (const auto [column, stored] : sheet.Columns().GetStoredLines().Between(range.left, range.right)) {
        const VLineMap<VCell>& cells = static_cast<VCellColumn*>(stored)->GetCellList();
        // Goes upwards, so the first cell that counts is the lowest of its column. For rows 2 to 8
        // and cells in 3, 7 and 9, the search starts before 9 and finds 7, then 3 if 7 does not
        // count.
        auto lowest = range.bottom == kEndOfSheet ? cells.GetLast() : cells.FindPrevious(range.bottom + 1);
        while (lowest.item && lowest.line >= range.top && !counts(lowest.item))
            lowest = cells.FindPrevious(lowest.line);
        if (lowest.item && lowest.line >= range.top)
            last = {std::max(last.column, column), std::max(last.row, lowest.line)};
    }
    return last;
}

}  // namespace

tsCellPosition tsTessera::GetUsedExtent(const tsRange& range) const {
    return FindExtent(*this, range, HasContent);
}

tsCellPosition tsTessera::GetFirstUsedCell() const {
    const tsRange linked = GetLinkedExtent();
    // Column and row are minimised separately, so the result may itself be an empty cell: content
    // in B5 and D2 gives B2. A sheet without content or links returns kEndOfSheet for both.
    tsCellPosition first = linked.IsEmpty() ? tsCellPosition{kEndOfSheet, kEndOfSheet} : linked.TopLeft();
    for (const auto [column, stored] : Columns().GetStoredLines()) {
        for (const auto [row, cell] : static_cast<VCellColumn*>(stored)->GetCellList()) {
            if (!HasContent(cell)) continue;
            first = {std::min(first.column, column), std::min(first.row, row)};
            break;
        }
    }
    return first;
}

std::optional<tsCellPosition> tsTessera::GetContentExtent(const tsRange* range) const {
    const tsRange within = range ? *range : ClipToGrid(tsRange::WholeSheet());
    // A control shows, though its cell is empty: it has to be printed, and no smaller grid may cut it off.
    tsCellPosition last = FindExtent(*this, within, [this](const VCell* cell) {
        return HasContent(cell) || static_cast<const tsCellData*>(cell)->HasCellControl(*this);
    });
    pictures_->ExtendExtent(last, range);
    edges_->WidenExtent(last, within, GetGridEnd());
    // Only a call without a range turns row 0 into nullopt. With a range, the caller gets the
    // position as it is.
    if (!range && last.row == 0) return std::nullopt;
    return last;
}

tsRange tsTessera::GetValueBounds(const tsRange& range) {
    std::optional<tsRange> bounds;
    const auto include = [&](const tsRange& cells) { bounds = bounds.value_or(cells).Union(cells); };
    // Every record has a value in a linked column, so none is fetched.
    const tsRange list = GetLinkedExtent();
    const tsRange linked = list.WithSpan(Axis::kRows, list.top, GetRecordRows().Last()).Intersection(range);
    if (!linked.IsEmpty()) {
        for (int32_t column = linked.left; column <= linked.right; ++column) {
            if (IsLinkedColumn(column)) include({column, linked.top, column, linked.bottom});
        }
    }
    const StCalcRequest request;
    for (const auto [position, cell] : CellsIn(range)) {
        // The test for a linked cell comes first, so that its value is not asked for.
        if (!IsLinkedCell(position) && GetCellValueCopy(position)) include(tsRange::OfCell(position));
    }
    return bounds.value_or(tsRange());
}

// Walks on from the current cell and gives kNoCell once it is back there. Without a current cell,
// the first cell is tried before the walk.
tsCellPosition tsTessera::FindNextEmptyCell(Axis axis, int32_t step) const {
    if (!GetGridEnd().IsCell()) return kNoCell;
    const auto is_used = [this](tsCellPosition cell) {
        const tsCellData* content = GetContent(cell);
        return content && content->IsUsed(*this);
    };
    const tsCellPosition start = HasCurrentCell() ? GetCurrentCell() : tsCellPosition{1, 1};
    if (!HasCurrentCell() && !is_used(start)) return start;

    tsCellPosition cell = start;
    const auto step_wraps = [&](Axis along) {
        const int32_t count = Lines(along).GetCount();
        cell[along] += step;
        if (cell[along] >= 1 && cell[along] <= count) return false;
        cell[along] = step > 0 ? 1 : count;
        return true;
    };
    do {
        // In a grid of 3 columns and 2 rows, a step of 1 along the columns leads from column 3 of
        // row 1 to column 1 of row 2, and from the last cell to the first.
        if (step_wraps(axis)) step_wraps(Across(axis));
    } while (cell != start && is_used(cell));
    return cell == start ? kNoCell : cell;
}
