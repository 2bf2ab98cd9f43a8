/*
 * Takes back a change of cell names in some ranges, yet keeps names that the cells have got since.
 * The constructor notes the names before the change and `NoteAfter` those after it; `Run` needs
 * both to tell the change's own names from later ones.
 */
#include "sheet/editing/undo_cell_name.h"

#include <algorithm>
#include <utility>

#include "sheet/content/follow_change.h"
#include "sheet/tessera.h"

tsUndoCellName::tsUndoCellName(tsTessera& sheet, VCellRangeList ranges)
    : tsUndo(tsUndoAction::kCellName),
      ranges_(std::move(ranges)),
      former_(sheet.CellNames().GetNamesIn(ranges_)) {}

void tsUndoCellName::NoteAfter(tsTessera& sheet) {
    left_ = sheet.CellNames().GetNamesIn(ranges_);
}

std::optional<tsMessage> tsUndoCellName::Run(tsTessera& sheet) {
    const tsSheetChanges& changes = sheet.UndoMgr().ChangesSince(*this);
    ranges_ = RangesAfter(std::move(ranges_), changes);
    // Positions must go by the present lines before names are compared. A name whose cell is gone
    // gets `kNoCell` and is not put back.
    for (std::vector<tsCellName>* names : {&former_, &left_}) {
        for (tsCellName& name : *names) name.cell = PositionAfter(name.cell, changes).value_or(kNoCell);
    }
    const StRecorded<tsUndoCellName> recorded(sheet.UndoMgr(), ranges_);
    const auto is_in = [](const std::vector<tsCellName>& names, const tsCellName& name) {
        return std::ranges::any_of(names, [&](const tsCellName& other) {
            return other.cell == name.cell && other.name == name.name.View();
        });
    };
    tsCellNameList& list = sheet.CellNames();
    // With name A before the change, B after it, and B and C now, C and A remain. All go off the
    // list first, so that the search by name below does not hit the cells' own old entries.
    std::vector<tsCellName> names = list.GetNamesIn(ranges_);
    for (const tsCellName& name : names) list.RemoveNamesOfCell(name.cell);
    std::erase_if(names, [&](const tsCellName& name) { return is_in(left_, name) && !is_in(former_, name); });
    for (const tsCellName& name : former_) {
        if (name.cell.IsCell() && !is_in(left_, name)) names.push_back(name);
    }
    for (tsCellName& name : names) {
        // A program may have given it to another cell since.
        if (!list.FindCellByName(name.name)) list.Add(std::move(name));
    }
    sheet.RecalcVolatileCells();
    sheet.MarkChanged();
    return {};
}
