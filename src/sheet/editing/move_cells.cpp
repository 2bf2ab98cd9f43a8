#include "sheet/editing/move_cells.h"

#include <algorithm>

#include "model/borders/edge_list.h"
#include "model/cells/cell_move.h"
#include "model/cells/cell_names.h"
#include "model/formula/reference_adjustment.h"
#include "sheet/content/given_style.h"
#include "sheet/editing/edit_scope.h"
#include "sheet/editing/grid_size.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"
#include "sheet/undo/content_records.h"
#include "sheet/undo/follow_change.h"

namespace {

tsMoveKind InverseOf(tsMoveKind kind) {
    switch (kind) {
        case tsMoveKind::kDeleteShiftLeft: return tsMoveKind::kInsertShiftRight;
        case tsMoveKind::kDeleteShiftUp: return tsMoveKind::kInsertShiftDown;
        case tsMoveKind::kInsertShiftDown: return tsMoveKind::kDeleteShiftUp;
        case tsMoveKind::kInsertShiftRight: return tsMoveKind::kDeleteShiftLeft;
        default: return kind;
    }
}

/// With real bounds in place of the end marker. Behind cells that are deleted at the grid's edge, the block
/// is the line just outside it.
tsRange Bounded(const tsTessera& sheet, tsRange block) {
    for (const Axis axis : kBothAxes) {
        if (block.Last(axis) == kEndOfSheet) block.Last(axis) = sheet.Lines(axis).GetCount();
        block.Last(axis) = std::max(block.Last(axis), block.First(axis));
    }
    return block;
}

tsRange Moved(tsRange range, const tsRange& block, tsCellPosition target) {
    range.Offset(target.column - block.left, target.row - block.top);
    return range;
}

tsBlockMove MoveOf(const tsTessera& sheet, const tsRange& source, tsCellPosition target, tsMoveKind kind) {
    tsBlockMove move{source, Moved(source, source, target), DeletedStrip(source, target, kind)};
    if (kind != tsMoveKind::kBlock) move.shift = ShiftAxisOf(kind);
    if (!sheet.Links().GetRange()) return move;
    for (const auto& link : sheet.Links().GetRange()->GetColumns()) {
        const int32_t column = link->GetColumn();
        const tsRange cells = sheet.GetLinkedExtent().WithSpan(Axis::kColumns, column, column);
        for (const tsRange& range : {move.source, move.destination, move.overwritten}) {
            if (cells.Intersects(range)) move.linked.push_back(cells.Intersection(range));
        }
    }
    return move;
}

/// Takes out the cells that do not survive the move: those that it runs over or carries off the grid. False
/// if none held anything.
bool RemoveLostCells(tsTessera& sheet, const tsBlockMove& move) {
    const tsRange staying_on_grid =
        Moved(sheet.ClipToGrid(move.destination), move.destination, move.source.TopLeft());
    const bool any_stays = !sheet.ClipToGrid(move.destination).IsEmpty();
    bool has_any = false;
    for (const tsRange& range : {move.overwritten, move.destination, move.source}) {
        for (const auto [position, cell] : sheet.CellsIn(range)) {
            if (any_stays && staying_on_grid.Contains(position)) continue;
            if (IsWorthRecording(sheet, *cell)) {
                sheet.UndoMgr().Add<tsUndoCellValue>(position, tsMakeCurrent::kNo);
                has_any = true;
            }
            sheet.ClearCell(position);
        }
    }
    return has_any;
}

/// False if the move has run over nothing that a cell held.
bool MoveContents(tsTessera& sheet, const tsBlockMove& move) {
    const bool has_replaced_cells = RemoveLostCells(sheet, move);
    std::vector<std::pair<tsCellPosition, std::unique_ptr<tsCellData>>> cells;
    for (const auto [position, cell] : sheet.CellsIn(move.source)) {
        cells.emplace_back(
            Moved(tsRange::OfCell(position), move.source, move.destination.TopLeft()).TopLeft(),
            sheet.TakeCell(position));
    }
    for (auto& [position, cell] : cells) sheet.SetCell(position, std::move(cell));
    return has_replaced_cells;
}

/// Puts these where they were, beside those that a program has given since.
void PutBackNames(tsTessera& sheet, const VCellRangeList& cells, std::vector<tsCellName> names) {
    tsCellNameList& list = sheet.CellNames();
    const std::vector<tsCellName> present = sheet.CellNames().GetNamesIn(cells);
    for (const tsCellName& name : present) list.RemoveNamesOfCell(name.cell);
    std::ranges::copy(present, std::back_inserter(names));
    for (tsCellName& name : names) {
        if (!list.FindCellByName(name.name)) list.Add(std::move(name));
    }
    sheet.RecalcVolatileCells();
}

/// The styles that the cells opened by an insertion take from the block's first line, weakest first.
std::vector<tsRangeStyle> StylesOfOpenedCells(const tsTessera& sheet, const tsRange& block,
                                              tsCellPosition target, Axis axis) {
    std::vector<tsRangeStyle> styles;
    const auto spread = [&](const tsRange& part, const tsCellStyle& style) {
        const tsRange opened = part.WithSpan(axis, block.First(axis), target[axis] - 1);
        tsRangeStyle* run = styles.empty() ? nullptr : &styles.back();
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

/// Appends the lines without which cells of the block would fall off the grid. False if these are locked.
[[nodiscard]] bool MakeRoom(tsTessera& sheet, const tsRange& block, tsCellPosition target) {
    tsCellPosition last = kNoCell;
    for (const auto [position, cell] : sheet.CellsIn(block)) {
        if (!IsWorthRecording(sheet, *cell)) continue;
        const tsCellPosition place = Moved(tsRange::OfCell(position), block, target).TopLeft();
        for (const Axis axis : kBothAxes) last[axis] = std::max(last[axis], place[axis]);
    }
    RequirePossibleCell(last);
    if (!MayEdit(sheet, tsEditGate(sheet).WhyNotGrowTo(last))) return false;
    GrowGridToHold(sheet, last);
    return true;
}

void RecordSurroundings(tsTessera& sheet, const VCellRangeList& touched) {
    tsUndoMgr& undo = sheet.UndoMgr();
    undo.Add<tsUndoStyle>(touched);
    undo.Add<tsUndoBorder>(touched);
    undo.Add<tsUndoSelection>(tsUndoAction::kSelection);
}

}  // namespace

void MoveCells(tsTessera& sheet, const tsRange& block, tsCellPosition target, tsMoveKind kind,
               tsUndoAction action) {
    StEdit edit(sheet);
    const tsRange source = Bounded(sheet, edit.Follow(block));
    target = edit.Follow(tsRange::OfCell(target)).TopLeft();
    if (!edit.Begin(tsEditGate(sheet).WhyNotMove(MoveOf(sheet, source, target, kind)), action)) return;
    if (!MakeRoom(sheet, source, target)) return;

    const tsBlockMove move = MoveOf(sheet, source, target, kind);
    const VCellRangeList left =
        OpensCells(kind) ? VCellRangeList() : Difference({source}, {move.destination});
    const std::vector<tsRangeStyle> kept = tsEditGate(sheet).KeepOpen(left);
    sheet.UndoMgr().FollowMove(move, [&] {
        RecordSurroundings(sheet, {move.source, move.destination, move.overwritten});
        sheet.Edges().MoveCells(source, target, kind, sheet.GetGridEnd());
        MoveRangeStyles(sheet, source, target, kind);
        MoveCellsData(sheet, source, target, kind);
        if (!kept.empty()) sheet.UndoMgr().Add<tsUndoStyle>(left);
        for (const auto& [range, style] : kept) sheet.ApplyStyle(range, style);
    });
}

void MoveCellsData(tsTessera& sheet, const tsRange& block, tsCellPosition target, tsMoveKind kind) {
    MoveCellsData(sheet, MoveOf(sheet, Bounded(sheet, block), target, kind));
}

void MoveCellsData(tsTessera& sheet, const tsBlockMove& move) {
    std::vector<tsCellName> names = sheet.CellNames().GetNamesIn(CellsMovedBy(move));
    move.ForEachPart([&](const tsBlockMove& part) { sheet.CellNames().MoveNames(part, sheet.GetGridEnd()); });
    sheet.Recalculate(tsRecalculation::kPending);
    for (const tsRange& range : CellsMovedBy(move)) {
        if (!range.IsEmpty()) sheet.RecalcRangeDependents(range);
    }

    const StUndoGroup step(sheet.UndoMgr());
    bool has_replaced_cells = false;
    move.ForEachPart([&](const tsBlockMove& part) { has_replaced_cells |= MoveContents(sheet, part); });
    sheet.UndoMgr().Add<tsUndoMoveCellsData>(move, std::move(names), has_replaced_cells);

    sheet.AdjustFormulasForMove(move);
    sheet.MarkChanged();
}

std::unique_ptr<tsUndo> RecordOfMove(const tsTessera& sheet, const tsBlockMove& move) {
    return std::make_unique<tsUndoMoveCellsData>(sheet, move, std::vector<tsCellName>(), false);
}

tsUndoMoveCellsData::tsUndoMoveCellsData(const tsTessera& sheet, const tsBlockMove& move,
                                         std::vector<tsCellName> names, bool has_replaced_cells)
    : tsUndoMove(tsUndoAction::kMovedCells),
      parts_{{move.source, move.destination, {}}},
      kind_(KindOf(move)),
      is_of_lines_(move.is_of_lines),
      has_replaced_cells_(has_replaced_cells),
      came_from_outside_(sheet.ClipToGrid(move.source).IsEmpty()) {
    KeepNames(sheet, std::move(names));
}

tsRange tsUndoMoveCellsData::GetCells() const {
    tsRange cells = parts_.front().source;
    for (const tsBlockMove& part : parts_) cells = cells.Union(part.source).Union(part.destination);
    return cells;
}

tsReach tsUndoMoveCellsData::GetStakes(tsWay way) const {
    tsReach stakes(tsAspect::kNewLocks, GetCells());
    if (kind_ == tsMoveKind::kBlock) {
        stakes.Add(tsAspect::kContents, GetCells());
        return stakes;
    }
    const tsBlockMove& move = parts_.front();
    const auto& [from, to] = way == tsWay::kUndo ? std::tie(move.destination, move.source)
                                                 : std::tie(move.source, move.destination);
    const tsMoveKind kind = way == tsWay::kUndo ? InverseOf(kind_) : kind_;
    const tsRange deleted = DeletedStrip(from, to.TopLeft(), kind);
    if (!deleted.IsEmpty()) {
        for (const tsAspect aspect : {tsAspect::kContents, tsAspect::kNames}) stakes.Add(aspect, deleted);
        return stakes;
    }
    if (way == tsWay::kUndo && came_from_outside_) {
        stakes.Add(tsAspect::kContents, from);
        return stakes;
    }
    // What a shift pushes on, it brings along.
    for (const tsRange& overrun : PartsOutside(to, from)) stakes.Add(tsAspect::kContents, overrun);
    return stakes;
}

bool tsUndoMoveCellsData::TakesAway(tsCellPosition& cell, tsWay way) const {
    if (kind_ != tsMoveKind::kBlock) return tsUndoMove::TakesAway(cell, way);
    return std::ranges::any_of(parts_, [&](const tsBlockMove& part) {
        return part.source.Contains(cell) || part.destination.Contains(cell);
    });
}

// A block that has run over nothing stays whole.
std::optional<tsSheetChanges> tsUndoMoveCellsData::LeavePart(const tsTessera& sheet,
                                                             const tsChangedPlaces& places) {
    if (kind_ != tsMoveKind::kBlock || !has_replaced_cells_) return std::nullopt;
    VCellRangeList cells;
    places.ForEach([&](tsAspect, const tsRange& range) { cells.push_back(range); });
    const std::optional<std::vector<tsBlockMove>> left = TakePart(parts_, cells);
    if (!left) return std::nullopt;
    tsSheetChanges changes;
    for (const tsBlockMove& part : *left)
        changes.emplace_back(MoveOf(sheet, part.source, part.destination.TopLeft(), kind_));
    return changes;
}

tsChangedPlaces tsUndoMoveCellsData::Carry(const tsChangedPlaces& changes, tsWay way) const {
    tsChangedPlaces carried = changes;
    ForEachMove(way, [&](const tsRange& from, const tsRange& to) {
        carried = carried.After(tsBlockMove{from, to, {}});
    });
    return carried;
}

tsSheetChanges tsUndoMoveCellsData::GetMoves(const tsTessera& sheet, tsWay way) const {
    const tsMoveKind kind = way == tsWay::kUndo ? InverseOf(kind_) : kind_;
    tsSheetChanges moves;
    ForEachMove(way, [&](const tsRange& from, const tsRange& to) {
        tsBlockMove move = MoveOf(sheet, from, to.TopLeft(), kind);
        move.is_of_lines = is_of_lines_;
        moves.emplace_back(std::move(move));
    });
    return moves;
}

void tsUndoMoveCellsData::KeepNames(const tsTessera& sheet, std::vector<tsCellName> names) {
    names_.clear();
    for (tsCellName& name : names) {
        const std::optional<tsCellPosition> after = sheet.CellNames().FindCellByName(name.name);
        names_.push_back({std::move(name), after});
    }
}

void tsUndoMoveCellsData::Run(tsTessera& sheet, tsWay way) {
    const auto move = std::get<tsBlockMove>(InOne(GetMoves(sheet, way)).front());
    const VCellRangeList cells = CellsMovedBy(move);
    std::vector<tsCellName> former;
    for (const auto& [before, after] : names_) {
        if (sheet.CellNames().FindCellByName(before.name) == after) former.push_back(before);
    }
    std::vector<tsCellName> present = sheet.CellNames().GetNamesIn(cells);
    references_.Run(sheet, move, [&] { MoveCellsData(sheet, move); });
    PutBackNames(sheet, cells, std::move(former));
    KeepNames(sheet, std::move(present));
}

std::optional<tsSheetChanges> tsUndoMoveCellsData::FollowThrough(tsTessera& sheet,
                                                                 const tsSheetChange& change, tsWay way) {
    tsSheetChanges beyond{change};
    if (parts_.empty()) return beyond;
    std::optional<tsFollowingMove> after;
    if (parts_.size() == 1)
        after = MoveAfter(std::get<tsBlockMove>(GetMoves(sheet, tsWay::kRedo).front()), change, way);
    if (after) {
        parts_ = {after->move};
        beyond = std::move(after->beyond);
    } else {
        std::optional<std::vector<tsBlockMove>> parts;
        if (kind_ == tsMoveKind::kBlock) parts = PartsAfter(parts_, change, way);
        if (!parts) return std::nullopt;
        parts_ = std::move(*parts);
    }
    references_.Follow(sheet, change, beyond);
    // A sort leaves names where they are.
    if (!std::holds_alternative<tsReordering>(change)) {
        for (auto& [before, present] : names_) {
            for (const tsSheetChange& former : beyond)
                before.cell = PositionAfter(before.cell, former).value_or(kNoCell);
            if (present) present = PositionAfter(*present, change);
        }
        std::erase_if(names_, [](const Name& name) { return !name.before.cell.IsCell(); });
    }
    return beyond;
}
