#include "sheet/editing/sort_cells.h"

#include <algorithm>
#include <numeric>

#include "core/scope_exit.h"
#include "model/cells/held_value.h"
#include "model/formula/calc_request.h"
#include "model/formula/dependencies/dependency_manager.h"
#include "model/formula/formula_cell.h"
#include "sheet/content/sheet_document.h"
#include "sheet/content/work_limit.h"
#include "sheet/editing/edit_gate.h"
#include "sheet/editing/fit_rows.h"
#include "sheet/events/language_errors.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"
#include "sheet/undo/content_records.h"
#include "sheet/undo/follow_change.h"
#include "sheet/undo/undo_manager.h"
#include "values/date.h"

namespace {

/// Puts numbers, booleans, times and dates into one order: a date counts its seconds, as a time does.
double NumberOf(const VValue& value) {
    if (value.GetKind() != ValueKind::kDate) return value.GetReal();
    return static_cast<double>(VDate(value.GetDate()).GetSeconds());
}

int32_t CompareValues(const VValue& a, const VValue& b) {
    const bool a_is_text = a.GetKind() == ValueKind::kString;
    const bool b_is_text = b.GetKind() == ValueKind::kString;
    if (a_is_text && b_is_text)
        return static_cast<const VString&>(a).CompareTextNoWildcard(static_cast<const VString&>(b));
    if (a_is_text || b_is_text) return a_is_text - b_is_text;
    if (a.GetKind() != b.GetKind()) return CompareOrdered(NumberOf(a), NumberOf(b));
    const int32_t order = a.CompareTo(b);
    return order == kNotComparable ? 0 : order;
}

/// A missing key comes first.
int32_t CompareKeys(const tsHeldValue& a, const tsHeldValue& b) {
    if (!a || !b) return static_cast<bool>(a) - static_cast<bool>(b);
    if (const auto x = a.GetReal(), y = b.GetReal(); x && y) return CompareOrdered(*x, *y);
    return CompareValues(*a.GetView(), *b.GetView());
}

/// The keys of the lines to be sorted. The first line without any stands for all such, which may be millions.
struct KeyTable {
    std::vector<int32_t> lines;       ///< Counted from 0.
    std::vector<tsHeldValue> values;  ///< For each of those lines, one for each key.
    std::vector<int32_t> blanks;      ///< All lines without values.
};

KeyTable ReadKeys(tsTessera& sheet, Axis axis, const tsRange& range, std::span<const tsSortKey> keys) {
    const StCalcRequest request;
    const StPrefetchedRows linked_rows(sheet, range);
    KeyTable table;
    for (int32_t line = range.First(axis); line <= range.Last(axis); ++line) {
        bool is_blank = true;
        for (const tsSortKey& key : keys) {
            table.values.push_back(sheet.GetCellValueCopy(tsCellPosition::Along(axis, line, key.line)));
            is_blank = is_blank && !table.values.back();
        }
        if (is_blank) table.blanks.push_back(line - range.First(axis));
        if (table.blanks.size() > 1 && is_blank) {
            table.values.resize(table.values.size() - keys.size());
        } else {
            table.lines.push_back(line - range.First(axis));
        }
    }
    return table;
}

/// For each place in the sorted range, the line that goes there; both count from 0. Equal lines keep their
/// order, so that people can sort by one column and then by another.
std::vector<int32_t> SortedOrder(tsTessera& sheet, Axis axis, const tsRange& range,
                                 std::span<const tsSortKey> keys) {
    const KeyTable table = ReadKeys(sheet, axis, range, keys);
    const auto& values = table.values;
    const auto precedes = [&](int32_t a, int32_t b) {
        for (size_t k = 0; k < keys.size(); ++k) {
            const int32_t order = CompareKeys(values[a * keys.size() + k], values[b * keys.size() + k]);
            if (order != 0) return (order < 0) == keys[k].ascending;
        }
        return false;
    };

    std::vector<int32_t> sorted(table.lines.size());
    std::iota(sorted.begin(), sorted.end(), 0);
    // Texts have no strict order, which a merge sort survives.
    std::stable_sort(sorted.begin(), sorted.end(), precedes);

    std::vector<int32_t> order;
    order.reserve(range.Last(axis) - range.First(axis) + 1);
    for (const int32_t index : sorted) {
        const int32_t line = table.lines[index];
        if (!table.blanks.empty() && line == table.blanks.front()) {
            order.insert(order.end(), table.blanks.begin(), table.blanks.end());
        } else {
            order.push_back(line);
        }
    }
    return order;
}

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

/// Reorders the lines of a range, and puts them back.
class LineReordering {
public:
    LineReordering(Axis axis, const tsRange& range, std::vector<int32_t> order) : axis_(axis), range_(range) {
        SetOrder(std::move(order));
    }

    void Apply(tsTessera& sheet) {
        swapped_styles_ = StylesToCarry(sheet);
        MoveCells(sheet, targets_);
        SwapStyles(sheet);
        reads_other_lines_ = ReadsOtherLines(sheet);
        has_ties_ = !swapped_styles_.empty() || HasTies(sheet);
    }

    void Revert(tsTessera& sheet) {
        SwapStyles(sheet);
        MoveCells(sheet, sources_);
        // The heights have stayed in their places.
        if (has_lost_lines_) GrowRowsToFit(sheet, range_);
    }

    /// Lines have come or gone without a record where `way` begins. Answers which have come or gone on the
    /// other side. Those that have come among the sorted ones stay where they are. Nothing if cells beside
    /// sorted lines have gone with others there, or if a formula would read other cells in the end.
    [[nodiscard]] std::optional<tsSheetChanges> Follow(const tsSheetChange& change, tsWay way) {
        const tsLineSpan* lines = LinesOf(change);
        if (!lines || (lines->axis == axis_ && reads_other_lines_)) return std::nullopt;
        const tsRange former = std::exchange(range_, BlockAfter(range_, change));
        for (tsStyleCell& entry : swapped_styles_)
            entry.cell = PositionAfter(entry.cell, change).value_or(kNoCell);
        std::erase_if(swapped_styles_, [](const tsStyleCell& entry) { return !entry.cell.IsCell(); });
        const int32_t count = range_.Last(axis_) - range_.First(axis_) + 1;
        if (count == std::ssize(sources_)) return tsSheetChanges{change};

        // Negative for a line that has gone.
        const auto place_after = [&](int32_t place) {
            return LineAfter(axis_, former.First(axis_) + place, change) - range_.First(axis_);
        };
        std::vector<int32_t> order(count);
        if (std::holds_alternative<tsInsertion>(change)) {
            std::iota(order.begin(), order.end(), 0);
            for (int32_t place = 0; place < std::ssize(sources_); ++place)
                order[place_after(place)] = place_after(sources_[place]);
            SetOrder(std::move(order));
            return tsSheetChanges{change};
        }

        const bool is_undo = way == tsWay::kUndo;
        const std::vector<int32_t>& places = is_undo ? targets_ : sources_;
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
        if (are_the_same) return tsSheetChanges{change};
        const bool are_all_sorted =
            lines->first >= former.First(axis_) && lines->Last() <= former.Last(axis_);
        if (has_ties_ || !are_all_sorted) return std::nullopt;
        has_lost_lines_ = true;
        return beyond;
    }

    [[nodiscard]] Axis GetAxis() const { return axis_; }
    [[nodiscard]] const tsRange& GetRange() const { return range_; }

private:
    void SetOrder(std::vector<int32_t> order) {
        sources_ = std::move(order);
        targets_.resize(sources_.size());
        for (int32_t place = 0; place < std::ssize(sources_); ++place) targets_[sources_[place]] = place;
    }

    [[nodiscard]] tsCellPosition PlaceAfter(tsCellPosition cell, const std::vector<int32_t>& places) const {
        cell[axis_] = range_.First(axis_) + places[cell[axis_] - range_.First(axis_)];
        return cell;
    }

    /// A cell's own style moves with it. One that lands under another range style takes its whole look along.
    [[nodiscard]] std::vector<tsStyleCell> StylesToCarry(tsTessera& sheet) const {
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

    /// The lines across the sorted ones in which a range style covers only some of those.
    [[nodiscard]] std::set<int32_t> UnevenlyStyledLines(tsTessera& sheet) const {
        const tsRangeStyleList& range_styles = sheet.Styles().range_styles;
        std::set<int32_t> lines;
        for (const auto id : range_styles.GetEntries().FindIntersecting(range_)) {
            const tsRange part = range_styles.GetEntries().Find(id)->range.Intersection(range_);
            if (part.First(axis_) == range_.First(axis_) && part.Last(axis_) == range_.Last(axis_)) continue;
            RequireManageable(sheet,
                              CellCount(part.WithSpan(axis_, range_.First(axis_), range_.Last(axis_))));
            for (int32_t line = part.First(Across(axis_)); line <= part.Last(Across(axis_)); ++line)
                lines.insert(line);
        }
        return lines;
    }

    void SwapStyles(tsTessera& sheet) {
        for (auto& [cell, style] : swapped_styles_) {
            const tsCellData* data = sheet.GetCellData(cell);
            sheet.SetCellStyleObject(cell, std::exchange(style, data ? data->GetStyleObject() : nullptr));
        }
    }

    /// Whether formulas name cells by their distance along the sorted lines. Those change what they read.
    [[nodiscard]] bool ReadsOtherLines(const tsTessera& sheet) const {
        const auto is_apart = [&](const tsTokenCellRef& corner) {
            return corner[axis_].IsOffset() && corner[axis_].value != 0;
        };
        for (const auto [position, cell] : sheet.CellsIn(range_)) {
            const tsCellFormula* formula = AsFormula(static_cast<tsCellData*>(cell));
            if (!formula) continue;
            for (const auto& [corners, count] : GetReferences(formula->GetCode())) {
                if (std::any_of(corners.begin(), corners.begin() + count, is_apart)) return true;
            }
        }
        return false;
    }

    /// Whether other cells stand beside single lines, or a formula names some of them, and so cannot go
    /// along.
    [[nodiscard]] bool HasTies(const tsTessera& sheet) const {
        const tsRange lines = tsRange::OfLines(axis_, range_.First(axis_), range_.Last(axis_));
        if (sheet.Links().HasCellsIn(lines)) return true;
        for (const auto [position, cell] : sheet.CellsIn(lines)) {
            if (!range_.Contains(position) && IsWorthRecording(sheet, *static_cast<tsCellData*>(cell)))
                return true;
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

    void MoveCells(tsTessera& sheet, const std::vector<int32_t>& places) const {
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

    Axis axis_;
    tsRange range_;
    std::vector<int32_t> sources_;  ///< For each place, the line that the sort puts there.
    std::vector<int32_t> targets_;  ///< For each line, the place that it gets.
    std::vector<tsStyleCell> swapped_styles_;
    bool reads_other_lines_ = false;
    bool has_ties_ = false;
    bool has_lost_lines_ = false;  ///< That were in other places before.
};

/// Widens the used part of a range over the controls beside it, which must stay with their lines.
tsRange WithControls(const tsTessera& sheet, tsRange used, const tsRange& range, Axis across) {
    const tsRange beside = used.WithSpan(across, used.Last(across) + 1, range.Last(across));
    for (const auto [position, cell] : sheet.CellsIn(beside)) {
        if (static_cast<tsCellData*>(cell)->HasCellControl(sheet))
            used.Last(across) = std::max(used.Last(across), position[across]);
    }
    return used;
}

/// A sort that has been applied.
class tsUndoModifyRange final : public tsUndoMove {
public:
    explicit tsUndoModifyRange(LineReordering sort)
        : tsUndoMove(tsUndoAction::kCellValue), sort_(std::move(sort)) {}
    /// One that is taken back when it runs `way`, and shows nobody the cells.
    tsUndoModifyRange(LineReordering sort, tsWay way)
        : tsUndoMove(tsUndoAction::kCellValue), sort_(std::move(sort)), way_back_(way), is_shown_(false) {}

    tsReach GetReach() const override { return tsReach::OfMove(sort_.GetRange()); }
    tsReach GetStakes(tsWay) const override { return tsReach(tsAspect::kContents, sort_.GetRange()); }
    tsChangedPlaces Carry(const tsChangedPlaces& changes, tsWay) const override {
        return changes.AfterSort(sort_.GetAxis(), sort_.GetRange());
    }
    std::optional<tsSheetChanges> FollowThrough(tsTessera&, const tsSheetChange& change, tsWay way) override {
        return sort_.Follow(change, way == way_back_ ? tsWay::kUndo : tsWay::kRedo);
    }
    bool KeepsAllCells() const override { return true; }
    bool IsIdle() const override { return sort_.GetRange().IsEmpty(); }

    void Undo(tsTessera& sheet) override { Run(sheet, tsWay::kUndo); }
    void Redo(tsTessera& sheet) override { Run(sheet, tsWay::kRedo); }

private:
    void Run(tsTessera& sheet, tsWay way) {
        way == way_back_ ? sort_.Revert(sheet) : sort_.Apply(sheet);
        if (is_shown_)
            sheet.SetSelection(sort_.GetRange(), SelectionChange::kReplace, kChooseCell, RedrawMode::kNow);
    }

    LineReordering sort_;
    tsWay way_back_ = tsWay::kUndo;
    bool is_shown_ = true;
};

/// What a sort changes.
struct SortedCells {
    tsRange lines;  ///< As far as they have keys.
    tsRange cells;  ///< All that goes with them.
};

/// Nothing where there is nothing to sort.
std::optional<SortedCells> FindSortedCells(const tsTessera& sheet, Axis axis, const tsRange& range,
                                           std::span<const tsSortKey> keys) {
    const tsCellPosition last_used = sheet.GetUsedExtent(range);
    const tsRange used = sheet.ClipToGrid(range).Intersection({1, 1, last_used.column, last_used.row});
    const auto is_inside = [&](const tsSortKey& key) {
        return key.line >= used.First(Across(axis)) && key.line <= used.Last(Across(axis));
    };
    if (keys.empty() || !std::all_of(keys.begin(), keys.end(), is_inside) ||
        used.Last(axis) <= used.First(axis))
        return std::nullopt;
    return SortedCells{used, WithControls(sheet, used, range, Across(axis))};
}

void Reorder(tsTessera& sheet, Axis axis, const SortedCells& sorted, std::span<const tsSortKey> keys) {
    tsUndoMgr& undo = sheet.UndoMgr();
    std::vector<int32_t> order = SortedOrder(sheet, axis, sorted.lines, keys);
    // A method that answers an entry and keeps no records would cost what the entry has replaced.
    const bool is_kept = undo.IsSuspended() && undo.IsAnswer();
    if (is_kept) undo.Resume();
    const ScopeExit done([&] {
        if (is_kept) undo.Suspend();
    });
    const bool is_step = undo.IsRecording() && !undo.IsInStep() && !undo.IsAnswer();
    // Without a record, it would cost the steps that reach these cells. With one, the entry that it answers
    // could not be passed over once that is locked.
    if (!is_step && std::ranges::is_sorted(order)) return;
    LineReordering sort(axis, sorted.cells, std::move(order));
    const StUndoGroup step(undo);
    sort.Apply(sheet);
    undo.Add(std::make_unique<tsUndoModifyRange>(std::move(sort)));
    GrowRowsToFit(sheet, sorted.cells);
}

/// Where a step has just run, which the sort answers. Mostly, all lines are in order again by then.
void ReorderBetweenSteps(tsTessera& sheet, Axis axis, const SortedCells& sorted,
                         std::span<const tsSortKey> keys) {
    std::vector<int32_t> order = SortedOrder(sheet, axis, sorted.lines, keys);
    if (std::ranges::is_sorted(order)) return;
    const StUndoSuspension no_step(sheet.UndoMgr());
    sheet.UndoMgr().RearrangeAfterStep([&] {
        LineReordering sort(axis, sorted.cells, std::move(order));
        sort.Apply(sheet);
        GrowRowsToFit(sheet, sorted.cells);
        return tsUndoMgr::WaysBack{std::make_unique<tsUndoModifyRange>(sort, tsWay::kUndo),
                                   std::make_unique<tsUndoModifyRange>(sort, tsWay::kRedo)};
    });
}

/// For a method that answers an edit, an Undo or a Redo with a sort while that is under way. The cells that
/// have yet to be written go by their positions, and would replace others. If lines come or go until then,
/// other cells may be in the range, and nothing is sorted.
void ReorderAfterStep(tsTessera& sheet, Axis axis, const tsRange& range, std::span<const tsSortKey> keys) {
    sheet.UndoMgr().CallAfterStep([&sheet, axis, range, keys = std::vector(keys.begin(), keys.end()),
                                   document = sheet.Document().serial_number, end = sheet.GetGridEnd()] {
        if (sheet.IsClosing() || sheet.Document().serial_number != document || sheet.GetGridEnd() != end)
            return;
        const std::optional<SortedCells> sorted = FindSortedCells(sheet, axis, range, keys);
        const tsEditGate gate(sheet, tsAsker::kProgram);
        if (!sorted || gate.WhyNotSort(axis, sorted->cells) != tsObstacle::kNone) return;
        const auto reorder = sheet.UndoMgr().IsInStep() ? &Reorder : &ReorderBetweenSteps;
        // The command has ended, and nobody else would catch its errors.
        AlertingOfErrors([&] { reorder(sheet, axis, *sorted, keys); });
    });
}

}  // namespace

bool SortLines(tsTessera& sheet, Axis axis, const tsRange& block, std::span<const tsSortKey> keys) {
    sheet.EndEditing(tsEditEnd::kStore);
    const tsRange range = tsEditGate(sheet).WithoutTitles(block);
    const std::optional<SortedCells> sorted = FindSortedCells(sheet, axis, range, keys);
    if (!sorted) return true;
    RequireManageableLines(sheet, sorted->lines.First(axis), sorted->lines.Last(axis));
    if (!MayEdit(sheet, tsEditGate(sheet).WhyNotSort(axis, sorted->cells))) return false;
    if (sheet.UndoMgr().IsChangingCells()) {
        ReorderAfterStep(sheet, axis, range, keys);
    } else {
        Reorder(sheet, axis, *sorted, keys);
    }
    return true;
}

bool SortByColumn(tsTessera& sheet, int32_t column, bool ascending) {
    const tsRange linked = sheet.GetLinkedExtent();
    if (column >= 1 && column >= linked.left && column <= linked.right) {
        const tsLinkedSortMode mode = sheet.Settings().sort_by_title_click;
        const bool moves_records = mode != tsLinkedSortMode::kNever && mode != tsLinkedSortMode::kReportOnly;
        if (moves_records && !MayEdit(sheet, tsEditGate(sheet).WhyNotSortRecords())) return false;
        if (!sheet.Links().Sort(column, ascending, mode)) return false;
    } else {
        const VCellColumn* record = sheet.GetColumnRecord(column);
        if (!record || record->GetCellCount() == 0) return false;
        if (!SortLines(sheet, Axis::kRows, tsRange::OfLines(Axis::kColumns, column, column),
                       std::array{tsSortKey{column, ascending}}))
            return false;
    }
    sheet.Settings().sort_column = column;
    sheet.Settings().sort_order = ascending;
    return true;
}
