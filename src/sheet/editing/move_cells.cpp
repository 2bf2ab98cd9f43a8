/*
 * Moves a block of cells, or shifts cells to close or open a gap, together with their borders,
 * styles, names and the formulas that refer to them. MoveCells checks the whole edit and grows the
 * grid before it changes anything else, then moves borders and range styles and leaves the rest to
 * MoveCellsData. A tsBlockMove describes the move to all steps: where the cells come from, where
 * they go and what they run over. MoveCellsData also adds the record whose Run works out the
 * opposite move and passes it to MoveCellsData again, which in turn records the redo. Records are
 * taken back last to first, so the order in which they are added matters.
 */
#include "sheet/editing/move_cells.h"

#include <algorithm>
#include <array>

#include "model/borders/edge_list.h"
#include "model/cells/cell_move.h"
#include "model/cells/cell_names.h"
#include "model/cells/sheet_change.h"
#include "sheet/content/follow_change.h"
#include "sheet/content/given_style.h"
#include "sheet/editing/edit_scope.h"
#include "sheet/editing/grid_size.h"
#include "sheet/editing/store_in_sheet.h"
#include "sheet/editing/undo_cell_name.h"
#include "sheet/editing/undo_looks.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_move.h"
#include "sheet/undo/undo_selection.h"
#include "views/grid/range_joining.h"

namespace {

// A plain block move is its own inverse in kind, as only its source and target change places.
tsMoveKind InverseOf(tsMoveKind kind) {
    switch (kind) {
        case tsMoveKind::kDeleteShiftLeft: return tsMoveKind::kInsertShiftRight;
        case tsMoveKind::kDeleteShiftUp: return tsMoveKind::kInsertShiftDown;
        case tsMoveKind::kInsertShiftDown: return tsMoveKind::kDeleteShiftUp;
        case tsMoveKind::kInsertShiftRight: return tsMoveKind::kDeleteShiftLeft;
        default: return kind;
    }
}

/// The block with real bounds in place of the end marker. Behind cells that are deleted at the grid's edge,
/// the block is the line just outside it.
tsRange Bounded(const tsTessera& sheet, tsRange block) {
    for (const Axis axis : kBothAxes) {
        if (block.Last(axis) == kEndOfSheet) block.Last(axis) = sheet.Lines(axis).GetCount();
        // When column 10 of 10 is deleted, the block behind it starts at 11 and would end at 10.
        // This makes it 11 to 11 instead of a range that ends before it starts.
        block.Last(axis) = std::max(block.Last(axis), block.First(axis));
    }
    return block;
}

// Keeps the range's place within the block: with a block from row 5 and a target in row 3, row 7
// becomes row 5. The result may lie outside the grid, so callers clip it where that matters.
tsRange Moved(tsRange range, const tsRange& block, tsCellPosition target) {
    range.Offset(target.column - block.left, target.row - block.top);
    return range;
}

tsBlockMove MoveOf(const tsTessera& sheet, const tsRange& source, tsCellPosition target, tsMoveKind kind) {
    tsBlockMove move{source, Moved(source, source, target), DeletedStrip(source, target, kind)};
    // `shift` stays empty for a plain block move, and later steps tell the two sorts of move apart
    // by that.
    if (kind != tsMoveKind::kBlock) move.shift = ShiftAxisOf(kind);
    if (!sheet.Links().GetRange()) return move;
    for (const auto& link : sheet.Links().GetRange()->GetColumns()) {
        const int32_t column = link->GetColumn();
        const tsRange cells = sheet.GetLinkedExtent().WithSpan(Axis::kColumns, column, column);
        // The three ranges may overlap, so the same linked cells can be listed more than once.
        for (const tsRange& range : {move.source, move.destination, move.overwritten}) {
            if (cells.Intersects(range)) move.linked.push_back(cells.Intersection(range));
        }
    }
    return move;
}

/// Where the last content of the block goes.
tsCellPosition FindLastPlace(const tsTessera& sheet, const tsRange& block, tsCellPosition target) {
    tsCellPosition last = kNoCell;
    for (const auto [position, cell] : sheet.CellsIn(block)) {
        if (!cell->IsFilled(sheet)) continue;
        const tsCellPosition place = Moved(tsRange::OfCell(position), block, target).TopLeft();
        // Each axis takes its own maximum, so the answer need not be a filled cell: contents that
        // go to column 2, row 9 and column 5, row 3 give column 5, row 9. Without any content it
        // stays kNoCell.
        for (const Axis axis : kBothAxes) last[axis] = std::max(last[axis], place[axis]);
    }
    return last;
}

/// Takes out the cells that do not survive the move: those that it runs over or carries off the grid.
void RemoveLostCells(tsTessera& sheet, const tsBlockMove& move) {
    // The part of the source that still lands in the grid, found by clipping the destination and
    // moving it back. If rows 1 to 3 go down by 2 in a grid of 4 rows, rows 3 to 5 are clipped to
    // 3 and 4, so rows 1 and 2 stay and row 3 is lost.
    const tsRange staying =
        Moved(sheet.ClipToGrid(move.destination), move.destination, move.source.TopLeft());
    const VCellRangeList lost =
        Difference(JoinRanges(std::array{move.overwritten, move.destination, move.source}), {staying});
    StWrittenCells written(sheet, tsReport::kNo, tsFitRows::kNo);
    const StRecorded<tsUndoStyle> styles(sheet.UndoMgr(), lost);
    for (const tsRange& range : lost) {
        written.Add(range);
        for (const auto [position, cell] : sheet.CellsIn(range)) {
            // Filled cells are emptied through StoreInSheet, within the scope of `written`. The
            // SetCell after it also takes away cells that exist without being filled.
            if (cell->IsFilled(sheet)) StoreInSheet(written, position, nullptr);
            sheet.SetCell(position, nullptr);
        }
    }
}

void MoveContents(tsTessera& sheet, const tsBlockMove& move) {
    RemoveLostCells(sheet, move);
    std::vector<std::pair<tsCellPosition, std::unique_ptr<tsCellData>>> cells;
    // All cells are lifted before the first is put down, since source and destination may overlap
    // and a cell could otherwise land on one that has yet to move. SetCell hands over the former
    // data, which the list owns in between.
    for (const auto [position, cell] : sheet.CellsIn(move.source)) {
        cells.emplace_back(
            Moved(tsRange::OfCell(position), move.source, move.destination.TopLeft()).TopLeft(),
            sheet.SetCell(position, nullptr));
    }
    for (auto& [position, cell] : cells) sheet.SetCell(position, std::move(cell));
}

/// Takes the names from some cells, and answers them.
std::vector<tsCellName> TakeNames(tsTessera& sheet, const VCellRangeList& cells) {
    std::vector<tsCellName> names = sheet.CellNames().GetNamesIn(cells);
    // Without names there is nothing to take back, so no record is added.
    if (names.empty()) return names;
    const StRecorded<tsUndoCellName> recorded(sheet.UndoMgr(), cells);
    for (const tsCellName& name : names) sheet.CellNames().RemoveNamesOfCell(name.cell);
    return names;
}

/// The named cells that a shift leaves where they are, beside linked ones.
VCellRangeList FindSparedNames(const tsTessera& sheet, const tsBlockMove& move) {
    VCellRangeList cells;
    for (const tsCellName& name : sheet.CellNames().GetNamesIn({move.source})) {
        if (move.Spares(name.cell)) cells.push_back(tsRange::OfCell(name.cell));
    }
    return cells;
}

bool HoldsContent(const tsTessera& sheet, const tsRange& cells) {
    for (const auto [position, cell] : sheet.CellsIn(cells)) {
        if (cell->IsFilled(sheet)) return true;
    }
    return false;
}

/// Moves only the cells, with their names and own styles, and the references.
MAY_RUN_HOST void MoveCellsData(tsTessera& sheet, const tsBlockMove& move, tsMoveKind kind);

/// What a move may change, also on its way back in a grid that has grown.
VCellRangeList CellsOf(const tsBlockMove& move) {
    // A shift reaches to the end of the sheet from whichever of source and destination starts
    // first, across the lines of both.
    if (!move.shift) return {move.source, move.destination};
    const tsRange both = move.source.Union(move.destination);
    return {both.WithSpan(*move.shift, both.First(*move.shift), kEndOfSheet)};
}

/// Cells that have been moved.
class tsUndoMoveCellsData final : public tsUndoMove {
public:
    tsUndoMoveCellsData(tsTessera& sheet, const tsBlockMove& move, tsMoveKind kind)
        : tsUndoMove(sheet, tsUndoAction::kMovedCells, CellsOf(move)),
          source_(move.source),
          destination_(move.destination),
          kind_(kind) {}
    MAY_RUN_HOST std::optional<tsMessage> Run(tsTessera& sheet) override;

private:
    /// Nothing if lines have come or gone among the cells.
    [[nodiscard]] std::optional<tsBlockMove> FindWayBack(tsTessera& sheet) const;

    // Both ranges are as they were when the cells moved. FindWayBack takes them through later
    // changes without altering them.
    tsRange source_;
    tsRange destination_;
    tsMoveKind kind_;
};

std::optional<tsBlockMove> tsUndoMoveCellsData::FindWayBack(tsTessera& sheet) const {
    const tsSheetChanges& changes = sheet.UndoMgr().ChangesSince(*this);
    tsRange from = destination_;
    tsRange to = source_;
    if (kind_ == tsMoveKind::kBlock) {
        for (const tsSheetChange& change : changes) {
            from = BlockAfter(from, change);
            to = BlockAfter(to, change);
        }
        const tsBlockMove back = MoveOf(sheet, from, to.TopLeft(), kind_);
        // The first test fails if only one of the two ranges has changed its size. The second also
        // catches lines added to or taken from both alike, which would leave them equal to each
        // other.
        const bool is_whole = back.destination == to && CellCount(from) == CellCount(destination_);
        return is_whole ? std::optional(back) : std::nullopt;
    }
    // Only the deleted or inserted cells count, and not how many there are behind them.
    const Axis axis = ShiftAxisOf(kind_);
    // If rows 3 and 4 were deleted, the source starts at 5 and the destination at 3, so `first` is
    // 3 and `count` is 2. An insertion of two rows at 3 gives the same numbers with source and
    // destination exchanged.
    const auto [first, end] = std::minmax({source_.First(axis), destination_.First(axis)});
    const int32_t count = end - first;
    const bool has_deleted = destination_.First(axis) == first;
    // For a deletion this is the one line where the gap closed, and for an insertion all the
    // opened lines. In the example these are row 3, or rows 3 and 4.
    tsRange gap = source_.WithSpan(axis, first, has_deleted ? first : end - 1);
    const uint64_t size = CellCount(gap);
    for (const tsSheetChange& change : changes) gap = BlockAfter(gap, change);
    if (CellCount(gap) != size) return std::nullopt;
    const int32_t start = gap.First(axis);
    // Undoing the deletion moves everything from row 3 on to row 5. Undoing the insertion moves
    // everything from row 5 on back to row 3.
    const tsRange behind = gap.WithSpan(axis, has_deleted ? start : start + count, kEndOfSheet);
    const auto target =
        tsCellPosition::Along(axis, has_deleted ? start + count : start, gap.First(Across(axis)));
    return MoveOf(sheet, Bounded(sheet, behind), target, InverseOf(kind_));
}

std::optional<tsMessage> tsUndoMoveCellsData::Run(tsTessera& sheet) {
    const std::optional<tsBlockMove> back = FindWayBack(sheet);
    if (!back || !AreContentsThere(sheet)) return tsMessage::kHostDataHasChanged;
    const auto& [from, to] = std::tie(back->source, back->destination);
    // What a shift pushes on, it brings along.
    const std::vector<tsRange> overrun =
        kind_ == tsMoveKind::kBlock ? PartsOutside(to, from) : std::vector{back->overwritten};
    // Content that has come into these cells since would be lost on the way back, so the step is
    // refused.
    if (std::ranges::any_of(overrun, [&](const tsRange& cells) { return HoldsContent(sheet, cells); }))
        return tsMessage::kHostDataHasChanged;
    if (IsLockedSince(sheet)) return tsMessage::kCellsAreLocked;
    // The grid may have become smaller since. Without room, RemoveLostCells would count the
    // content beyond the edge as lost.
    GrowGridToHold(sheet, FindLastPlace(sheet, from, to.TopLeft()));
    MoveCellsData(sheet, *back, InverseOf(kind_));
    return {};
}

void MoveCellsData(tsTessera& sheet, const tsBlockMove& move, tsMoveKind kind) {
    const StUndoGroup step(sheet.UndoMgr());
    // These names are not put back after the move. Their removal is recorded, so an undo restores
    // them.
    TakeNames(sheet, {move.overwritten});
    // The names of the cells that a block replaces, or that a shift spares, stay where they are, also when it
    // goes back.
    const VCellRangeList replaced =
        move.shift ? FindSparedNames(sheet, move) : PartsOutside(move.destination, move.source);
    std::vector<tsCellName> staying = TakeNames(sheet, replaced);
    sheet.CellNames().MoveNames(move, sheet.GetGridEnd());
    sheet.Recalculate(tsRecalculation::kPending);
    // Dependents are looked up while cells and references still have their old places, before
    // AdjustFormulasForMove rewrites the references.
    for (const tsRange& range : {move.source, move.destination, move.overwritten}) {
        if (!range.IsEmpty()) sheet.RecalcRangeDependents(range);
    }
    MoveContents(sheet, move);
    sheet.AdjustFormulasForMove(move);
    // At the edge of the grid, deleted cells have nothing behind them that would move.
    if (!sheet.ClipToGrid(move.source).IsEmpty()) sheet.UndoMgr().Add<tsUndoMoveCellsData>(move, kind);
    if (!staying.empty()) {
        // Added after the record of the move, so an undo takes these names off again before the
        // cells go back.
        const StRecorded<tsUndoCellName> recorded(sheet.UndoMgr(), replaced);
        for (tsCellName& name : staying) sheet.CellNames().Add(std::move(name));
    }
    sheet.CellsHaveMoved(move);
    sheet.MarkChanged();
}

/// The styles that the cells opened by an insertion take from the block's first line, weakest first.
std::vector<tsRangeStyle> StylesOfOpenedCells(const tsTessera& sheet, const tsRange& block,
                                              tsCellPosition target, Axis axis) {
    std::vector<tsRangeStyle> styles;
    const auto spread = [&](const tsRange& part, const tsCellStyle& style) {
        // For two rows inserted at row 3, the block starts at 3 and the target is row 5, so the
        // style of row 3 spreads over rows 3 and 4.
        const tsRange opened = part.WithSpan(axis, block.First(axis), target[axis] - 1);
        tsRangeStyle* run = styles.empty() ? nullptr : &styles.back();
        // Neighbouring parts with equal style become one range, so that a long row of equal cells
        // does not leave a range style for each.
        if (run && run->style == style && run->range.Last(Across(axis)) + 1 == opened.First(Across(axis))) {
            run->range = run->range.Union(opened);
        } else {
            styles.push_back({opened, style});
        }
    };

    const tsRange first_line = block.WithSpan(axis, block.First(axis), block.First(axis));
    sheet.Styles().range_styles.ForEachPart(first_line, [&](const tsRange& part, const tsCellStyle* style) {
        if (style) spread(part, *style);
        return false;
    });
    // Own styles come after the range styles, because what is applied later prevails.
    for (const auto [position, cell] : sheet.CellsIn(first_line)) {
        if (OwnStyleOf(cell)) spread(tsRange::OfCell(position), GetGivenStyle(sheet, position));
    }
    return styles;
}

bool OpensCells(tsMoveKind kind) {
    return kind == tsMoveKind::kInsertShiftDown || kind == tsMoveKind::kInsertShiftRight;
}

void MoveRangeStyles(tsTessera& sheet, const tsRange& block, tsCellPosition target, tsMoveKind kind) {
    std::vector<tsRangeStyle> moved;
    if (OpensCells(kind)) moved = StylesOfOpenedCells(sheet, block, target, ShiftAxisOf(kind));
    tsDocumentStyles& styles = sheet.Styles();
    // Styles are cut to the block and copied before the removals below, which would take them from
    // the list.
    for (const auto id : styles.range_styles.GetEntries().FindIntersecting(block)) {
        const tsRangeStyle& entry = *styles.range_styles.GetEntries().Find(id);
        moved.push_back({Moved(entry.range.Intersection(block), block, target), entry.style});
    }

    sheet.RemoveRangeStyles(DeletedStrip(block, target, kind));
    sheet.RemoveRangeStyles(block);
    // Not through the sheet, where a new range style would take its attributes from the moved cells' own.
    for (const auto& [range, style] : moved) {
        styles.range_styles.ApplyStyle(styles.default_cell, sheet.ClipToGrid(range), style,
                                       styles.style_sheets);
    }
}

}  // namespace

void MoveCells(tsTessera& sheet, const tsRange& block, tsCellPosition target, tsMoveKind kind,
               tsUndoAction action) {
    StEdit edit(sheet);
    sheet.FinishFormula();
    // Follow is applied after FinishFormula, so that changes to the grid up to then are counted in
    // both block and target.
    const tsRange source = Bounded(sheet, edit.Follow(block));
    target = edit.Follow(tsRange::OfCell(target)).TopLeft();
    const tsCellPosition last = FindLastPlace(sheet, source, target);
    if (!edit.Begin(tsEditGate(sheet).WhyNotMove(MoveOf(sheet, source, target, kind)), action)) return;
    // Only the last content has to fit. Blank cells of the block may run off the grid without
    // making it grow.
    RequirePossibleCell(last);
    if (!MayEdit(sheet, tsEditGate(sheet).WhyNotGrowTo(last))) return;
    GrowGridToHold(sheet, last);

    // Worked out again for the grid as it is after growing, since MoveOf also reads the extent of
    // the linked cells.
    const tsBlockMove move = MoveOf(sheet, source, target, kind);
    // The cells that the block vacates: rows 1 to 3 moved to 3 to 5 leave rows 1 and 2. An
    // insertion leaves none, as its opened cells take the style of the block's first line.
    const VCellRangeList left =
        OpensCells(kind) ? VCellRangeList() : Difference({source}, {move.destination});
    const std::vector<tsRangeStyle> kept = tsLocks(sheet).KeepOpen(left);
    const VCellRangeList touched{move.source, move.destination, move.overwritten};
    // Added before the other records of the move, so the selection is restored after the cells and
    // their looks are back.
    sheet.UndoMgr().Add<tsUndoSelection>(tsUndoAction::kSelection);
    {
        // Looks go back after the cells, and stay with those that cannot.
        const StRecorded<tsUndoStyle> styles(sheet.UndoMgr(), touched, tsStyling::kOfMovedCells);
        const StRecorded<tsUndoBorder> borders(sheet.UndoMgr(), touched);
        sheet.Edges().MoveCells(source, target, kind, sheet.GetGridEnd());
        MoveRangeStyles(sheet, source, target, kind);
    }
    MoveCellsData(sheet, move, kind);
    tsDocumentStyles& all = sheet.Styles();
    // Applied last, because MoveRangeStyles clears the range styles of the whole source, including
    // the vacated cells.
    for (const auto& [range, style] : kept)
        all.range_styles.ApplyStyle(all.default_cell, range, style, all.style_sheets);
}
