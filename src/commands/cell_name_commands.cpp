// The names of cells.

#include "commands/area_locker.h"
#include "commands/array_arguments.h"
#include "commands/command_groups.h"
#include "model/cells/cell_names.h"
#include "model/formula/syntax/cell_name_rule.h"
#include "sheet/editing/undo_cell_name.h"
#include "sheet/undo/undo_manager.h"

namespace {

constexpr int32_t kLongestName = 255;
/// With any other mode, the name joins those that the cell has.
constexpr int32_t kReplaceNames = 1;

void RemoveNames(tsTessera& sheet, tsCellPosition cell) {
    // Leaves early when the cell has no name, so that no undo step is recorded and the sheet is
    // not marked as changed for nothing.
    if (sheet.CellNames().GetNameOfCell(cell).IsEmpty()) return;
    // Set up before the names go, while there is still something to record for undoing.
    const StRecorded<tsUndoCellName> recorded(sheet.UndoMgr(), cell);
    sheet.CellNames().RemoveNamesOfCell(cell);
    sheet.MarkChanged();
    sheet.ContentChanged(tsRange::OfCell(cell));
}

void SetCellName(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const tsCellPosition cell = call.Cell(2);
    const bool replaces = call.Long(5) == kReplaceNames;
    sheet->CheckCellBounds(cell);

    VText name = call.Text(4, kLongestName);
    // Replacing with an empty name takes the cell's names away. In any other mode, an empty name
    // is an error.
    const bool only_removes = replaces && name.IsEmpty();
    if (!only_removes) {
        // The test takes the blanks out, so the name is looked up as it would be stored.
        const bool is_valid = IsValidCellName(name, *sheet) && !name.IsEmpty();
        // An unused name passes because `value_or` puts in the cell itself, and so does a name
        // that this cell already has. This test comes first, so a name found on another cell is
        // reported as in use even if it is also invalid.
        sheet.Require(sheet->CellNames().FindCellByName(name).value_or(cell) == cell, kErrorCellNameInUse);
        sheet.Require(is_valid, kErrorBadCellName);
    }

    // Joins the removal and the addition into one undo step. All checks are done by now, so a
    // refused name removes nothing.
    const StUndoGroup step(sheet->UndoMgr());
    if (replaces) RemoveNames(*sheet, cell);
    if (!only_removes) sheet->AddCellName(cell, name);
    sheet.UpdateCommands();
}

void GetCellName(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    call.ReturnText(sheet->CellNames().GetNameOfCell(sheet.CheckedCellOrEnd(call.Cell(2))));
}

void ListCellNames(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    // All three arrays are checked before the first is stored, so a wrong kind in the last does
    // not leave the others overwritten.
    HostValue& column_array = CheckNumericArray(*sheet, call.Array(2));
    HostValue& row_array = CheckNumericArray(*sheet, call.Array(3));
    HostValue& name_array = CheckTextArray(*sheet, call.Array(4));

    std::vector<int32_t> columns;
    std::vector<int32_t> rows;
    std::vector<VText> names;
    // The lists grow together, so equal indexes in the three arrays describe the same entry.
    for (const auto& [cell, name] : sheet->CellNames().GetNames()) {
        columns.push_back(cell.column);
        rows.push_back(cell.row);
        names.push_back(name);
    }
    StoreLongs(columns, column_array);
    StoreLongs(rows, row_array);
    StoreTexts(names, name_array);
}

}  // namespace

tsCommandGroup CellNameCommands() {
    static constexpr tsCommandHandler kHandlers[] = {
        {"SetCellName", SetCellName},
        {"GetCellName", GetCellName},
        {"ListCellNames", ListCellNames},
    };
    return kHandlers;
}
