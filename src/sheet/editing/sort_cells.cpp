#include "sheet/editing/sort_cells.h"

#include <algorithm>
#include <array>
#include <optional>
#include <utility>
#include <vector>

#include "sheet/content/compute_formulas.h"
#include "sheet/content/open_document.h"
#include "sheet/content/work_limit.h"
#include "sheet/editing/line_reordering.h"
#include "sheet/events/language_errors.h"
#include "sheet/gate/edit_gate.h"
#include "sheet/gate/locks.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sort_records.h"
#include "sheet/links/sources/linked_range.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"
#include "views/grid/cell_scrolled_view.h"

namespace {

bool IsPointerOverTitle(const tsTessera& sheet, int32_t column) {
    for (const VSplittedPane* pane : sheet.GetPanes()) {
        const VCellScrolledView* header = VCellView::GetPartView(pane, PanePart::kColumnHeader);
        if (!header) continue;
        const VPoint pointer = header->GetMousePosition();
        if (header->GetVisibleContent().ContainsPoint(pointer))
            return sheet.GetColumnAt(pointer.x, Zoom::kZoomed) == column;
    }
    return false;
}

/// Widens the used part of a range over the controls beside it, which must stay with their lines.
tsRange WithControls(const tsTessera& sheet, tsRange used, const tsRange& range, Axis across) {
    const tsRange beside = used.WithSpan(across, used.Last(across) + 1, range.Last(across));
    for (const auto [position, cell] : sheet.CellsIn(beside)) {
        if (cell->HasCellControl(sheet)) used.Last(across) = std::max(used.Last(across), position[across]);
    }
    return used;
}

/// What a sort changes.
struct SortedCells {
    tsRange lines;   ///< The lines, as far as they have keys.
    tsRange cells;   ///< All cells that go with the lines.
    tsRange chosen;  ///< `cells` with the blank ones beside them.
};

/// What a sort of `range` changes. Nothing if there is nothing to sort.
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
    const Axis across = Across(axis);
    return SortedCells{
        .lines = used,
        .cells = WithControls(sheet, used, range, across),
        .chosen = used.WithSpan(across, used.First(across), sheet.ClipToGrid(range).Last(across)),
    };
}

MAY_RUN_HOST void Reorder(tsTessera& sheet, Axis axis, const SortedCells& sorted,
                          std::span<const tsSortKey> keys) {
    tsUndoMgr& undo = sheet.UndoMgr();
    std::vector<int32_t> order = SortedOrder(sheet, axis, sorted.lines, keys);
    std::optional<StUndoRecording> recorded;
    if (undo.IsAnsweringEdit() && !undo.IsRunning()) recorded.emplace(undo);
    const bool is_step = undo.IsRecording() && !undo.IsInStep() && !recorded;
    if (!is_step && std::ranges::is_sorted(order)) return;
    const StUndoGroup step(undo, tsUndoAction::kCellValue);
    ReorderLines(sheet, axis, sorted.cells, sorted.chosen, std::move(order));
}

/// For a method that answers an edit or an Undo with a sort while that is under way. The cells that have yet
/// to be written go by their positions, and would replace others. If lines come or go until then, other cells
/// may be in the range, and nothing is sorted.
void ReorderAfterEdit(tsTessera& sheet, Axis axis, const tsRange& range, std::span<const tsSortKey> keys) {
    sheet.UndoMgr().CallAfterEdit([&sheet, axis, range, keys = std::vector(keys.begin(), keys.end()),
                                   document = tsOpenDocument(sheet), end = sheet.GetGridEnd()] {
        if (!document.IsStillOpen() || sheet.GetGridEnd() != end) return;
        const std::optional<SortedCells> sorted = FindSortedCells(sheet, axis, range, keys);
        const tsEditGate gate(sheet, tsActor::kProgram);
        if (!sorted || gate.WhyNotSort(sorted->cells) != tsObstacle::kNone) return;
        // The command has ended, and nobody else would catch its errors.
        AlertingOfErrors([&]() MAY_RUN_HOST { Reorder(sheet, axis, *sorted, keys); });
    });
}

/// Ends what is being typed, and computes the keys. The host's methods that run for either may move what is
/// to be sorted, which goes along. No keys are left if they open another document.
MAY_RUN_HOST void PrepareSort(tsTessera& sheet, Axis axis, tsRange& block, std::vector<tsSortKey>& keys) {
    const StCellMoves moves(sheet);
    sheet.StoreEntry();
    sheet.FinishFormula();
    const auto place_of = [&](const tsSortKey& key) {
        return moves.Follow(block.WithSpan(Across(axis), key.line, key.line));
    };
    VCellRangeList lines;
    for (const tsSortKey& key : keys) lines.push_back(place_of(key));
    // Amid an edit or a step, the sort waits for its end, and reads the keys only then.
    if (!sheet.UndoMgr().IsInStep()) ComputeFormulas(sheet, std::move(lines));
    for (tsSortKey& key : keys) key.line = place_of(key).IsEmpty() ? 0 : place_of(key).First(Across(axis));
    block = moves.Follow(block);
    if (!moves.IsStillOpen()) keys.clear();
}

/// A person who sorts whole columns means what is below their frozen titles, also where these may be changed.
tsRange WithoutTitles(const tsTessera& sheet, Axis axis, const tsRange& block) {
    tsRange cells = tsLocks(sheet).WithoutTitles(block);
    const bool is_persons = sheet.Turn().IsPersons() || sheet.Turn().IsHostsMenus();
    const bool is_whole = cells.First(axis) == 1 && cells.Last(axis) >= sheet.GetGridEnd()[axis];
    if (is_persons && is_whole && sheet.IsFrozen()) cells.First(axis) += sheet.Settings().frozen[axis].count;
    return cells;
}

}  // namespace

// Without an `StEdit`, as a sort may have to wait for the end of the edit in which a method asks for it.
bool SortLines(tsTessera& sheet, Axis axis, const tsRange& chosen, std::span<const tsSortKey> chosen_keys) {
    tsRange block = chosen;
    std::vector<tsSortKey> keys(chosen_keys.begin(), chosen_keys.end());
    PrepareSort(sheet, axis, block, keys);
    const tsRange range = WithoutTitles(sheet, axis, block);
    const std::optional<SortedCells> sorted = FindSortedCells(sheet, axis, range, keys);
    if (!sorted) return true;
    RequireManageableLines(sheet, sorted->lines.First(axis), sorted->lines.Last(axis));
    if (!MayEdit(sheet, tsEditGate(sheet).WhyNotSort(sorted->cells))) return false;
    if (sheet.UndoMgr().IsInStep()) {
        ReorderAfterEdit(sheet, axis, range, keys);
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
        const bool are_elements = sheet.Links().GetRange()->GetTable() == 0;
        if (moves_records && !MayEdit(sheet, tsEditGate(sheet).WhyNotSortRecords(are_elements))) return false;
        if (!SortRecords(sheet, column, ascending, mode)) return false;
    } else {
        const VCellColumn* stored = sheet.GetColumnRecord(column);
        if (!stored || stored->GetCellCount() == 0) return false;
        if (!SortLines(sheet, Axis::kRows, tsRange::OfLines(Axis::kColumns, column, column),
                       std::array{tsSortKey{column, ascending}}))
            return false;
    }
    sheet.Settings().sort_column = column;
    sheet.Settings().sort_order = ascending;
    return true;
}

void SortByReleasedTitle(tsTessera& sheet) {
    tsSheetSettings& settings = sheet.Settings();
    const int32_t column = std::exchange(sheet.PersonsPlace().pressed_title, 0);
    sheet.Invalidate();
    if (!IsPointerOverTitle(sheet, column)) return;
    const bool ascending = column != settings.sort_column || settings.sort_order == 0;
    if (SortByColumn(sheet, column, ascending))
        sheet.CallHostAreaEvent(tsHostEvent::kSorted, {column, 0}, ascending);
}
