/*
 * Draws the contents of a block of cells on top of its grid lines. The visible part is settled
 * first, since it goes along with each cell's drawing. Then the block is walked row by row: an
 * occupied cell is drawn in its own place, while an empty one has the nearest occupied cells in
 * its column and row drawn, which may lie outside the block. The drawn cells and the gaps are
 * remembered as long as the painter lives, so one painter serves one drawing.
 */
#include "sheet/view/cell_painter.h"

#include "graphics/painter/painter.h"
#include "model/formula/calc_request.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/tessera.h"
#include "views/grid/cell_scrolled_view.h"

namespace {

/// The nearest lines of the map before and after `line` that `accepts`; 0 and `kEndOfSheet` for none.
template <typename Item, typename Accepts>
std::pair<int32_t, int32_t> FindNearest(const VLineMap<Item>& map, int32_t line, Accepts accepts) {
    // A null item means that the map has no further line that way, which ends the search.
    auto before = map.FindPrevious(line);
    while (before.item && !accepts(before.line)) before = map.FindPrevious(before.line);
    auto after = map.FindNext(line);
    while (after.item && !accepts(after.line)) after = map.FindNext(after.line);
    return {before.item ? before.line : 0, after.item ? after.line : kEndOfSheet};
}

}  // namespace

void tsCellPainter::DrawCells(const tsCellSpans& block, const std::optional<VRect>& paper) {
    const StCalcRequest request;
    if (pane_) {
        if (const VCellScrolledView* view = sheet_.GetPartView(pane_.Get()))
            part_ = view->GetVisibleContent();
    } else if (!block.horizontal.empty() && !block.vertical.empty()) {
        // The part reaches from the first cell to the far edges of the last: columns at 0 and 60
        // that are 60 and 40 wide give a width of 100.
        const VRect last = RectOf(block.horizontal.back(), block.vertical.back());
        part_ = RectOf(block.horizontal.front(), block.vertical.front());
        part_->width = last.Right() - part_->left;
        part_->height = last.Bottom() - part_->top;
        if (paper) part_->Intersect(*paper);
    }
    DrawGridLines(sheet_, painter_, block);
    for (const VLineSpan& row : block.vertical) {
        for (const VLineSpan& column : block.horizontal) {
            const tsCellPosition cell{column.line, row.line};
            const VRect rect = RectOf(column, row);
            if (IsOccupied(cell)) {
                DrawContent(cell, rect);
            } else {
                for (const Axis axis : {Axis::kVertical, Axis::kHorizontal}) DrawNeighbours(cell, rect, axis);
            }
        }
    }
}

bool tsCellPainter::IsOccupied(tsCellPosition cell) const {
    // The cell being edited counts as occupied even when nothing is stored in it, so neighbours
    // look no further than that.
    if (sheet_.Editor().IsEditingCell(cell)) return true;
    const tsCellData* content = sheet_.GetContent(cell);
    return content && content->IsFilled(sheet_);
}

void tsCellPainter::DrawContent(tsCellPosition cell, const VRect& rect) {
    // An empty rectangle returns before the cell is marked, so a later call with a real one can
    // still draw it.
    if (rect.IsEmpty() || !drawn_.insert(cell).second) return;
    const tsCellStyle style = sheet_.GetCellStyle(cell);
    if (style.hidden == tsFlag::kOn) return;

    const tsCellDrawing drawing{.sheet = sheet_,
                                .painter = painter_,
                                .position = cell,
                                .style = style,
                                .rect = rect,
                                .pane = pane_.Get(),
                                .even_row = IsEvenRow(cell.row),
                                .show_names = sheet_.Settings().references_shown,
                                .zoomed = zoom_ == Zoom::kZoomed,
                                .part = part_};
    // While a cell is edited in a pane its stored content is not drawn, even if the editor has no
    // text to give. Paper and pictures show the stored content.
    if (pane_ && sheet_.Editor().IsEditingCell(cell)) {
        if (const auto typed = sheet_.Editor().GetTextToDraw(pane_.Get())) {
            tsCellDrawing as_typed = drawing;
            as_typed.show_names = false;
            sheet_.DrawCellText(as_typed, VText(*typed));
        }
    } else if (tsCellData* content = sheet_.GetContent(cell)) {
        // Content outside the part is still drawn, as it may spill into it, unless the cell has a
        // control.
        if (drawing.Shows(rect) || !content->HasCellControl(sheet_)) content->Draw(drawing);
    }
}

tsCellPainter::Gap tsCellPainter::FindGap(tsCellPosition cell, Axis axis) const {
    const auto is_occupied = [&](int32_t line) {
        return IsOccupied(tsCellPosition::Along(axis, line, cell[Across(axis)]));
    };
    std::pair<int32_t, int32_t> ends{0, kEndOfSheet};
    if (axis == Axis::kHorizontal) {
        ends = FindNearest(sheet_.Columns().GetStoredLines(), cell.column, is_occupied);
    } else if (const VCellColumn* column = sheet_.GetColumnRecord(cell.column)) {
        // Without a column record the whole column is empty, and the gap stays the full sheet.
        ends = FindNearest(column->GetCellList(), cell.row, is_occupied);
    }
    return {ends.first, ends.second};
}

void tsCellPainter::DrawNeighbours(tsCellPosition cell, const VRect& rect, Axis axis) {
    Gap& gap = axis == Axis::kHorizontal ? row_gaps_[cell.row] : column_gaps_[cell.column];
    // A new entry is 0 to 0 and holds no line, so the first cell always searches. With columns 2
    // and 7 occupied, column 3 finds the gap from 2 to 7, and columns 4 to 6 return here.
    if (gap.before < cell[axis] && cell[axis] < gap.after) return;
    gap = FindGap(cell, axis);

    // The block may be laid out elsewhere than the sheet has it. If a cell at 300 is drawn at 0,
    // its neighbour at 240 has to go to -60.
    const VPoint offset = rect.Position() - sheet_.GetCellRect(cell, zoom_).Position();
    for (const int32_t line : {gap.before, gap.after}) {
        if (line == 0 || line == kEndOfSheet) continue;
        const auto neighbour = tsCellPosition::Along(axis, line, cell[Across(axis)]);
        DrawContent(neighbour, sheet_.GetCellRect(neighbour, zoom_).MovedBy(offset));
    }
}
