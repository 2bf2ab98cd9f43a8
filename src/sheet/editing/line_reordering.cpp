#include "sheet/editing/line_reordering.h"

#include <algorithm>
#include <memory>
#include <set>
#include <utility>

#include "model/formula/formula_cell.h"
#include "sheet/content/follow_change.h"
#include "sheet/content/work_limit.h"
#include "sheet/editing/undo_looks.h"
#include "sheet/tessera.h"
#include "sheet/undo/running_step.h"
#include "sheet/undo/undo_manager.h"
#include "sheet/undo/undo_move.h"

namespace {

struct MovingCell {
    tsCellPosition target;
    std::unique_ptr<tsCellData> data;
};

/// Stores the cells of a list that has gaps, and leaves nothing but gaps.
void PutDown(tsTessera& sheet, std::vector<MovingCell>& cells) {
    constexpr size_t kCellsAhead = 8;
    for (size_t i = 0; i < cells.size(); ++i) {
        // In their new order the cells are scattered over memory, and waiting for each would take longest.
        if (i + kCellsAhead < cells.size()) __builtin_prefetch(cells[i + kCellsAhead].data.get());
        if (!cells[i].data) continue;
        // A formula's relative references now read other cells.
        if (tsCellFormula* formula = AsFormula(cells[i].data.get())) formula->ForgetResult();
        sheet.SetCell(cells[i].target, std::move(cells[i].data));
    }
}

/// Where each line goes in an order that tells which line comes to each place, or the other way round.
std::vector<int32_t> Inverse(const std::vector<int32_t>& order) {
    std::vector<int32_t> inverse(order.size());
    for (int32_t place = 0; place < std::ssize(order); ++place) inverse[order[place]] = place;
    return inverse;
}

void MoveCells(tsTessera& sheet, const tsReordering& sort) {
    const tsRange& range = sort.range;
    std::vector<MovingCell> cells;
    const auto take_up = [&](tsCellPosition from, tsCellPosition to) {
        return MovingCell{to, sheet.SetCell(from, nullptr)};
    };
    if (sort.axis == Axis::kColumns) {
        // Each column keeps its order.
        for (const auto [from, cell] : sheet.CellsIn(range)) {
            const tsCellPosition to = *PositionAfter(from, sort);
            if (to != from) cells.push_back(take_up(from, to));
        }
        PutDown(sheet, cells);
    } else {
        // No cell leaves its column, which would have to close up for each but the last.
        cells.resize(range.bottom - range.top + 1);
        for (const auto [column, stored] :
             sheet.Columns().GetStoredLines().Between(range.left, range.right)) {
            for (tsCellPosition from{column, range.bottom}; from.row >= range.top; --from.row) {
                const tsCellPosition to = *PositionAfter(from, sort);
                if (to != from && sheet.GetCellData(from)) cells[to.row - range.top] = take_up(from, to);
            }
            PutDown(sheet, cells);
        }
    }
    sheet.ContentChanged(sort.range);
    sheet.MarkChanged();
}

/// The lines across the sorted ones in which a range style covers only some of those.
std::set<int32_t> FindUnevenlyStyledLines(tsTessera& sheet, Axis axis, const tsRange& range) {
    const tsRangeStyleList& range_styles = sheet.Styles().range_styles;
    std::set<int32_t> lines;
    for (const auto id : range_styles.GetEntries().FindIntersecting(range)) {
        const tsRange part = range_styles.GetEntries().Find(id)->range.Intersection(range);
        if (part.First(axis) == range.First(axis) && part.Last(axis) == range.Last(axis)) continue;
        RequireManageable(sheet, CellCount(part.WithSpan(axis, range.First(axis), range.Last(axis))));
        for (int32_t line = part.First(Across(axis)); line <= part.Last(Across(axis)); ++line)
            lines.insert(line);
    }
    return lines;
}

/// A cell's own style moves with it. One that lands under another range style takes its whole look along.
void CarryLooks(tsTessera& sheet, const tsReordering& sort) {
    const auto beneath = [&](tsCellPosition cell) {
        const tsRangeStyle* entry = sheet.Styles().range_styles.FindAt(cell);
        return entry ? entry->style : tsCellStyle();
    };
    std::vector<tsStyleCell> carried;
    tsStyleSharer sharer;
    for (const int32_t across : FindUnevenlyStyledLines(sheet, sort.axis, sort.range)) {
        for (int32_t line = sort.range.First(sort.axis); line <= sort.range.Last(sort.axis); ++line) {
            const auto from = tsCellPosition::Along(sort.axis, line, across);
            const tsCellPosition to = *PositionAfter(from, sort);
            if (beneath(from) != beneath(to))
                carried.push_back({from, sharer.ObjectFor(sheet.GetCellStyle(from))});
        }
    }
    if (carried.empty()) return;
    const StRecorded<tsUndoStyle> recorded(sheet.UndoMgr(), VCellRangeList{sort.range});
    for (auto& [cell, style] : carried) sheet.SetCellStyleObject(cell, std::move(style));
}

bool IsBlank(const tsTessera& sheet, const tsRange& range) {
    for (const auto [position, cell] : sheet.CellsIn(range)) {
        if (!cell->IsEmpty()) return false;
    }
    return true;
}

/// The sort with the blank cells beside its lines, in which somebody may be about to go on. Lines of a
/// linked list keep theirs, as its records stay.
tsReordering WithBlankCells(const tsTessera& sheet, tsReordering sort) {
    const Axis across = Across(sort.axis);
    int32_t& last = sort.range.Last(across);
    const tsRange beside = sort.range.WithSpan(across, last + 1, kEndOfSheet);
    const bool has_records = sheet.HasLinkedCellsIn(sort.range.WithSpan(across, 1, kEndOfSheet));
    if (!has_records && IsBlank(sheet, beside)) last = kEndOfSheet;
    return sort;
}

/// A sort that has been made.
class tsUndoModifyRange final : public tsUndoMove {
public:
    /// `moved` includes the blank cells beside the range.
    tsUndoModifyRange(tsTessera& sheet, Axis axis, const tsRange& range, const tsRange& chosen,
                      const tsRange& moved, std::vector<int32_t> order)
        : tsUndoMove(sheet, tsUndoAction::kCellValue, {chosen}),
          axis_(axis),
          range_(range),
          chosen_(chosen),
          moved_(moved),
          order_(std::move(order)) {}

    VCellRangeList GetCells() const override {
        return std::ranges::is_sorted(order_) ? VCellRangeList() : VCellRangeList{moved_};
    }

    MAY_RUN_HOST std::optional<tsMessage> Run(tsTessera& sheet) override {
        tsRange range = range_;
        tsRange chosen = chosen_;
        for (const tsSheetChange& change : sheet.UndoMgr().ChangesSince(*this)) {
            range = BlockAfter(range, change);
            chosen = BlockAfter(chosen, change);
        }
        // What a program has written there since belongs to the lines as they are now. A linked list
        // elsewhere may reach further.
        const Axis across = Across(axis_);
        const int32_t last_used = std::min(sheet.GetUsedExtent(chosen)[across], chosen.Last(across));
        range.Last(across) = std::max(range.Last(across), last_used);
        const bool has_all_lines = range.Last(axis_) - range.First(axis_) + 1 == std::ssize(order_);
        if (!has_all_lines || !AreContentsThere(sheet)) return tsMessage::kHostDataHasChanged;
        if (IsLockedSince(sheet)) return tsMessage::kCellsAreLocked;
        ReorderLines(sheet, axis_, range, chosen, Inverse(order_), tsCarryLooks::kNo);
        sheet.UndoMgr().GetRunningStep()->Select({range}, range.TopLeft());
        return {};
    }

private:
    Axis axis_;
    tsRange range_;
    tsRange chosen_;
    tsRange moved_;
    std::vector<int32_t> order_;
};

}  // namespace

void ReorderLines(tsTessera& sheet, Axis axis, const tsRange& range, const tsRange& chosen,
                  std::vector<int32_t> order, tsCarryLooks looks) {
    const tsReordering sort{axis, range, std::make_shared<const std::vector<int32_t>>(Inverse(order))};
    if (looks == tsCarryLooks::kYes) CarryLooks(sheet, sort);
    MoveCells(sheet, sort);
    const tsReordering moved = WithBlankCells(sheet, sort);
    sheet.UndoMgr().Add<tsUndoModifyRange>(axis, range, chosen, moved.range, std::move(order));
    sheet.CellsHaveMoved(moved);
}
