/*
 * Empties cells of contents, styles and borders as the flags choose, along with data of the host
 * that they show. ClearSelection is the whole command: it asks MayClearCells first, and then
 * ClearCells does the work within one edit. A caller with an edit of its own can use
 * MayClearCells, ClearContents and ClearLooks separately. Asking and clearing both take their
 * cells from CellsToClear, which leaves out titles and falls back on the selection.
 */
#include "sheet/editing/clear_cells.h"

#include "model/borders/edge_list.h"
#include "model/sheet_value.h"
#include "sheet/editing/edit_scope.h"
#include "sheet/editing/line_looks.h"
#include "sheet/editing/store_in_sheet.h"
#include "sheet/editing/undo_looks.h"
#include "sheet/gate/edit_gate.h"
#include "sheet/gate/locks.h"
#include "sheet/gate/user_actions.h"
#include "sheet/gate/user_messages.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/links/entry_check.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/store_in_host.h"
#include "sheet/tessera.h"
#include "views/grid/range_joining.h"

namespace {

/// Adds the rows that may now be too tall to `wrapped_rows`.
MAY_RUN_HOST void ClearStoredCells(StWrittenCells& written, const tsRange& range, const tsContentFlags& what,
                                   const tsClearing& how, std::set<int32_t>& wrapped_rows) {
    tsTessera& sheet = written.GetSheet();
    // The flags go by the kind of cell: plain values follow `values`, the rest, such as formulas,
    // follow `other_contents`. A cell with a control goes only with kClear.
    for (const auto [position, cell] : sheet.CellsIn(range)) {
        // What lies beneath a linked column is not to be seen, and comes back when the column is unlinked.
        if (how.spared.contains(position) || sheet.IsLinkedCell(position) || !cell->IsFilled(sheet) ||
            !(cell->IsValue() ? what.values : what.other_contents) ||
            (how.bound != tsWhenBound::kClear && cell->HasCellControl(sheet)))
            continue;
        // kEmpty empties the host's data and leaves the bound cell, kClear empties the data and
        // removes the cell, and kUnbind removes the cell but leaves the data. This is settled
        // before the host is called, which may change the cell.
        const bool stays = how.bound == tsWhenBound::kEmpty && cell->ShowsHostData();
        if (cell->ShowsHostData() && how.bound != tsWhenBound::kUnbind)
            StoreInHost(written, position, nullptr, tsMakeCurrent::kNo);
        if (stays) {
            written.AddStored(position);
        } else {
            StoreInSheet(written, position, nullptr);
        }
        if (sheet.GetCellStyle(position).wrap == tsFlag::kOn) wrapped_rows.insert(position.row);
    }
}

template <typename Visitor>
MAY_RUN_HOST void ForEachLinkedCell(tsTessera& sheet, const tsRange& range, Visitor visit) {
    const tsRange linked = sheet.GetLinkedExtent().Intersection(range);
    if (linked.IsEmpty()) return;
    for (int32_t column = linked.left; column <= linked.right; ++column) {
        // Each cell is tested right before its visit, as visitors may run the host. The first that
        // is not linked ends the column.
        for (int32_t row = linked.top; row <= linked.bottom && sheet.IsLinkedCell({column, row}); ++row)
            visit(tsCellPosition{column, row});
    }
}

VCellRangeList CellsToClear(const tsTessera& sheet, const tsClearing& how) {
    return tsLocks(sheet).WithoutTitles(how.cells.value_or(sheet.GetSelection()));
}

/// The data of the host that clearing would leave.
MAY_RUN_HOST VCellRangeList FindWhatStays(tsTessera& sheet, const tsContentFlags& what,
                                          const tsClearing& how) {
    std::vector<tsRange> found;
    const auto ask = [&](tsCellPosition cell) MAY_RUN_HOST {
        // A blank cell has nothing to lose, so it is not reported even if the host does not let it
        // be emptied.
        if (!how.spared.contains(cell) && !CanBeEmptied(sheet, cell) &&
            !IsBlank(sheet.GetCellValueCopy(cell).get()))
            found.push_back(tsRange::OfCell(cell));
    };
    for (const tsRange& range : CellsToClear(sheet, how)) {
        // Bound cells are gathered before the first is asked about, since `ask` may run the host.
        // For the same reason each is tested again below: the call for one may have changed the
        // next.
        std::vector<tsCellPosition> bound;
        for (const auto [position, cell] : sheet.CellsIn(range)) {
            if (what.other_contents && how.bound != tsWhenBound::kUnbind && cell->ShowsHostData())
                bound.push_back(position);
        }
        for (const tsCellPosition cell : bound) {
            if (sheet.ShowsHostData(cell) && !sheet.IsLinkedCell(cell)) ask(cell);
        }
        if (what.values && !how.keeps_records) ForEachLinkedCell(sheet, range, ask);
    }
    return JoinRanges(found);
}

tsObstacle WhyNotClear(const tsTessera& sheet, const tsContentFlags& what, const tsClearing& how) {
    // Borders alone need no leave from the gate, so clearing nothing but these meets no obstacle
    // here.
    const bool changes_cells = what.values || what.other_contents || what.styles;
    return changes_cells ? tsEditGate(sheet).WhyNotChange(CellsToClear(sheet, how)) : tsObstacle::kNone;
}

}  // namespace

bool MayClearCells(tsTessera& sheet, const tsContentFlags& what, const tsClearing& how) {
    if (!MayEdit(sheet, WhyNotClear(sheet, what, how))) return false;
    if (how.bound == tsWhenBound::kUnbind) return true;
    const VCellRangeList staying = FindWhatStays(sheet, what, how);
    if (!staying.empty()) TellWhyNot(sheet, MessageText(tsMessage::kCannotBeEmptied) + NamesOf(staying));
    return staying.empty();
}

bool ClearSelection(tsTessera& sheet, const tsContentFlags& what, const tsClearing& how) {
    if (!PrepareForCommand(sheet) || !SeesSelection(sheet) || !MayClearCells(sheet, what, how) ||
        !ClearCells(sheet, what, how))
        return false;
    // The host has gone from record to record.
    sheet.Links().LoadRecordOf(sheet.GetCurrentCell());
    return true;
}

void EmptySelection(tsTessera& sheet) {
    ClearSelection(sheet, {.styles = false, .borders = false}, {.bound = tsWhenBound::kEmpty});
}

void ClearLooks(tsTessera& sheet, const VCellRangeList& cells, const tsContentFlags& what) {
    if (what.styles) {
        // Fetched before the styles are wiped, and put back only after the last range is cleared,
        // so that clearing one range cannot take away what was kept for another.
        const std::vector<tsRangeStyle> kept = tsLocks(sheet).KeepOpen(cells);
        for (const tsRange& range : cells) sheet.ClearStyles(range);
        for (const auto& [range, style] : kept) sheet.ApplyStyle(range, style);
        sheet.Editor().SelectionStyleChanged();
    }
    if (what.borders) {
        for (const tsRange& range : cells) sheet.Edges().ClearRange(range);
    }
}

std::set<int32_t> ClearContents(StWrittenCells& written, const tsContentFlags& what, const tsClearing& how,
                                tsRecordFinder& records) {
    if (!what.values && !what.other_contents) return {};
    tsTessera& sheet = written.GetSheet();
    // Taken once, since with no cells given this is the selection, which the host may move during
    // the loop.
    const VCellRangeList cells = CellsToClear(sheet, how);
    std::set<int32_t> wrapped_rows;
    for (const tsRange& range : cells) {
        written.Add(range);
        ClearStoredCells(written, range, what, how, wrapped_rows);
        if (what.values && !how.keeps_records) {
            ForEachLinkedCell(sheet, range, [&](tsCellPosition cell) MAY_RUN_HOST {
                if (!how.spared.contains(cell))
                    StoreInHost(written, cell, nullptr, tsMakeCurrent::kNo, &records);
            });
        }
        // Also while recalculation is not automatic.
        sheet.RecalcRangeDependents(range);
    }
    sheet.RecalcVolatileCells();
    return wrapped_rows;
}

// Asks the gate again, but does not look for data that the host would keep. That is left to
// MayClearCells, which has to be called before.
bool ClearCells(tsTessera& sheet, const tsContentFlags& what, const tsClearing& how) {
    StEdit edit(sheet, how.report, tsFitRows::kNo);
    if (!edit.Begin(WhyNotClear(sheet, what, how))) return false;
    const VCellRangeList cells = CellsToClear(sheet, how);
    {
        // Its scope ends before the contents are cleared, so it spans the change of looks alone.
        const StRecordedLooks recorded(sheet.UndoMgr(), cells, what);
        ClearLooks(sheet, cells, what);
    }
    // The list is empty where ClearContents stores nothing in linked cells; the condition has to
    // match the one there.
    tsRecordFinder records(sheet, what.values && !how.keeps_records ? cells : VCellRangeList());
    FitRows(sheet, ClearContents(edit, what, how, records));
    sheet.MarkChanged();
    return true;
}
