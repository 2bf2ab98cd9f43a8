#include "sheet/editing/line_reordering.h"

#include <algorithm>
#include <memory>
#include <span>
#include <utility>

#include "model/formula/dependencies/dependency_manager.h"
#include "model/formula/formula_cell.h"
#include "sheet/content/work_limit.h"
#include "sheet/editing/fit_rows.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"
#include "sheet/undo/content_records.h"
#include "sheet/undo/follow_change.h"

namespace {

struct MovingCell {
    tsCellPosition target;
    std::unique_ptr<tsCellData> data;
};

/// Stores the cells, in the order that the grid takes fastest, and empties the list.
void PutDown(tsTessera& sheet, std::vector<MovingCell>& cells) {
    constexpr size_t kCellsAhead = 8;
    std::sort(cells.begin(), cells.end(),
              [](const MovingCell& a, const MovingCell& b) { return a.target < b.target; });
    for (size_t i = 0; i < cells.size(); ++i) {
        // In their new order the cells are scattered over memory, and waiting for each would take longest.
        if (i + kCellsAhead < cells.size()) __builtin_prefetch(cells[i + kCellsAhead].data.get());
        // Its relative references now read other cells.
        if (tsCellFormula* formula = AsFormula(cells[i].data.get())) formula->ForgetResult();
        sheet.SetCell(cells[i].target, std::move(cells[i].data));
    }
    cells.clear();
}

}  // namespace

void tsLineReordering::Apply(tsTessera& sheet) {
    swapped_styles_ = StylesToCarry(sheet);
    MoveCells(sheet, targets_);
    SwapStyles(sheet);
    reads_ = FindReads(sheet);
    has_ties_ = !swapped_styles_.empty() || HasTies(sheet);
}

void tsLineReordering::Revert(tsTessera& sheet) {
    SwapStyles(sheet);
    MoveCells(sheet, sources_);
    // The heights have stayed in their places.
    if (has_lost_lines_) GrowRowsToFit(sheet, range_);
}

std::optional<tsSheetChanges> tsLineReordering::Follow(const tsSheetChange& change, tsWay way) {
    const tsLineSpan* lines = LinesOf(change);
    if (!lines) {
        // What formulas read beside them follows a move, but no sort.
        const bool is_read = std::holds_alternative<tsBlockMove>(change) && reads_ != Reads::kNone;
        const tsRange held =
            is_read ? tsRange::OfLines(axis_, range_.First(axis_), range_.Last(axis_)) : range_;
        const auto meets = [&](const tsRange& cells) { return cells.Intersects(held); };
        if ((is_read && reads_ == Reads::kOtherLines) || std::ranges::any_of(CellsMovedBy(change), meets))
            return std::nullopt;
        return tsSheetChanges{change};
    }
    if (lines->axis == axis_ && reads_ == Reads::kOtherLines) return std::nullopt;
    const tsRange former = std::exchange(range_, BlockAfter(range_, change));
    for (tsStyleCell& entry : swapped_styles_)
        entry.cell = PositionAfter(entry.cell, change).value_or(kNoCell);
    std::erase_if(swapped_styles_, [](const tsStyleCell& entry) { return !entry.cell.IsCell(); });
    if (range_.Last(axis_) - range_.First(axis_) + 1 != std::ssize(*sources_)) {
        if (const auto* deletion = std::get_if<tsDeletion>(&change)) return LeaveOut(*deletion, former, way);
        SetOrder(PlacesAround(*sources_, lines->first - former.First(axis_), lines->count));
    }
    return tsSheetChanges{change};
}

std::optional<tsSheetChanges> tsLineReordering::LeaveOut(const tsDeletion& deletion, const tsRange& former,
                                                         tsWay way) {
    const tsLineSpan& lines = deletion.lines;
    // Negative for a line that has gone.
    const auto place_after = [&](int32_t place) {
        return LineAfter(axis_, former.First(axis_) + place, deletion) - range_.First(axis_);
    };
    const bool is_undo = way == tsWay::kUndo;
    const std::vector<int32_t>& places = is_undo ? *targets_ : *sources_;
    std::vector<int32_t> order(range_.Last(axis_) - range_.First(axis_) + 1);
    tsSheetChanges beyond;
    bool are_the_same = true;
    int32_t kept = 0;
    for (int32_t line = 0; line < std::ssize(places); ++line) {
        if (const int32_t place = place_after(places[line]); place >= 0) {
            order[is_undo ? place : kept] = is_undo ? kept : place;
            ++kept;
            continue;
        }
        are_the_same = are_the_same && place_after(line) < 0;
        const int32_t first = former.First(axis_) + kept;
        tsLineSpan* last = beyond.empty() ? nullptr : &std::get<tsDeletion>(beyond.back()).lines;
        if (last && last->first == first) {
            ++last->count;
        } else {
            beyond.emplace_back(tsDeletion{{axis_, first, 1}});
        }
    }
    SetOrder(std::move(order));
    if (are_the_same) return tsSheetChanges{deletion};
    const bool are_all_sorted = lines.first >= former.First(axis_) && lines.Last() <= former.Last(axis_);
    if (has_ties_ || !are_all_sorted) return std::nullopt;
    has_lost_lines_ = true;
    return beyond;
}

void tsLineReordering::SetOrder(std::vector<int32_t> order) {
    std::vector<int32_t> targets(order.size());
    for (int32_t place = 0; place < std::ssize(order); ++place) targets[order[place]] = place;
    sources_ = std::make_shared<const std::vector<int32_t>>(std::move(order));
    targets_ = std::make_shared<const std::vector<int32_t>>(std::move(targets));
}

tsCellPosition tsLineReordering::PlaceAfter(tsCellPosition cell, const Places& places) const {
    cell[axis_] = range_.First(axis_) + (*places)[cell[axis_] - range_.First(axis_)];
    return cell;
}

std::vector<tsStyleCell> tsLineReordering::StylesToCarry(tsTessera& sheet) const {
    const tsRangeStyleList& range_styles = sheet.Styles().range_styles;
    const auto beneath = [&](tsCellPosition cell) {
        const tsRangeStyle* entry = range_styles.FindAt(cell);
        return entry ? entry->style : tsCellStyle();
    };

    std::vector<tsStyleCell> carried;
    tsStyleSharer sharer;
    for (const int32_t across : UnevenlyStyledLines(sheet)) {
        for (int32_t line = range_.First(axis_); line <= range_.Last(axis_); ++line) {
            const auto from = tsCellPosition::Along(axis_, line, across);
            const tsCellPosition to = PlaceAfter(from, targets_);
            if (beneath(from) != beneath(to))
                carried.push_back({to, sharer.ObjectFor(sheet.GetCellStyle(from))});
        }
    }
    return carried;
}

std::set<int32_t> tsLineReordering::UnevenlyStyledLines(tsTessera& sheet) const {
    const tsRangeStyleList& range_styles = sheet.Styles().range_styles;
    std::set<int32_t> lines;
    for (const auto id : range_styles.GetEntries().FindIntersecting(range_)) {
        const tsRange part = range_styles.GetEntries().Find(id)->range.Intersection(range_);
        if (part.First(axis_) == range_.First(axis_) && part.Last(axis_) == range_.Last(axis_)) continue;
        RequireManageable(sheet, CellCount(part.WithSpan(axis_, range_.First(axis_), range_.Last(axis_))));
        for (int32_t line = part.First(Across(axis_)); line <= part.Last(Across(axis_)); ++line)
            lines.insert(line);
    }
    return lines;
}

void tsLineReordering::SwapStyles(tsTessera& sheet) {
    for (auto& [cell, style] : swapped_styles_) {
        const tsCellData* data = sheet.GetCellData(cell);
        sheet.SetCellStyleObject(cell, std::exchange(style, data ? data->GetStyleObject() : nullptr));
    }
}

tsLineReordering::Reads tsLineReordering::FindReads(const tsTessera& sheet) const {
    Reads reads = Reads::kNone;
    for (const auto [position, cell] : sheet.CellsIn(range_)) {
        const tsCellFormula* formula = AsFormula(cell);
        if (!formula) continue;
        for (const auto& [corners, count] : GetReferences(formula->GetCode())) {
            for (const tsTokenCellRef& corner : std::span(corners).first(count)) {
                if (!corner[axis_].IsOffset()) continue;
                if (corner[axis_].value != 0) return Reads::kOtherLines;
                reads = Reads::kOwnLine;
            }
        }
    }
    return reads;
}

bool tsLineReordering::HasTies(const tsTessera& sheet) const {
    const tsRange lines = tsRange::OfLines(axis_, range_.First(axis_), range_.Last(axis_));
    if (sheet.Links().HasCellsIn(lines)) return true;
    for (const auto [position, cell] : sheet.CellsIn(lines)) {
        if (!range_.Contains(position) && IsWorthRecording(sheet, *cell)) return true;
    }
    std::vector<tsCellPosition> readers;
    sheet.Dependencies().CollectFormulasToAdjust({.source = lines}, readers);
    for (const tsCellPosition position : readers) {
        const bool is_sorted = range_.Contains(position);
        const tsCellFormula* formula = AsFormula(sheet.GetCellData(position));
        if (!formula) continue;
        for (const auto& [corners, count] : GetReferences(formula->GetCode())) {
            const int32_t first = corners[0][axis_].Designated(position[axis_]);
            const int32_t last = corners[count - 1][axis_].Designated(position[axis_]);
            const bool is_own_line = is_sorted && first == position[axis_] && last == first;
            const bool takes_in_all = first <= range_.First(axis_) && last >= range_.Last(axis_);
            const bool is_apart = last < range_.First(axis_) || first > range_.Last(axis_);
            if (!is_own_line && !takes_in_all && !is_apart) return true;
        }
    }
    return false;
}

void tsLineReordering::MoveCells(tsTessera& sheet, const Places& places) const {
    std::vector<MovingCell> cells;
    for (const auto [position, cell] : sheet.CellsIn(range_)) {
        // When rows are sorted, no cell leaves its column.
        if (axis_ == Axis::kRows && !cells.empty() && cells.back().target.column != position.column)
            PutDown(sheet, cells);
        if (const tsCellPosition to = PlaceAfter(position, places); to != position)
            cells.push_back({to, sheet.TakeCell(position)});
    }
    PutDown(sheet, cells);
    sheet.ContentChanged(range_);
    sheet.MarkChanged();
}
