/*
 * Names the current cell and deletes names, working on a form with two paired lists and an entry
 * box. Preparing fills the lists and selects the current cell's own name, which is then shown in
 * the box. After that, a click in a list fills the box, and typing in the box moves the selection.
 * Row n of the lists is names_[n - 1], so a deletion has to take the entry out of both. Giving a
 * name asks the sheet itself, as names_ dates from the opening.
 */
#include "dialogs/names/cell_name_dialog.h"

#include <algorithm>
#include <optional>

#include "host/engine/engine.h"
#include "host/plugin_strings.h"
#include "host/system/system.h"
#include "model/formula/syntax/cell_name_rule.h"
#include "sheet/editing/name_cells.h"
#include "sheet/tessera.h"
#include "views/grid/a1_notation.h"

namespace {

/// 0 for none.
int32_t RowOfName(const std::vector<tsCellName>& names, const VText& wanted) {
    // The search halves the range, so the names must be in the order of this same comparison.
    const auto found = std::ranges::partition_point(
        names, [&](const tsCellName& named) { return named.name.CompareTextNoWildcard(wanted) < 0; });
    // The place found may be the end or the next larger name. With Cost and Tax listed, Rent stops
    // at Tax, which is not equal, and the answer is 0.
    const bool is_listed = found != names.end() && found->name.CompareTextNoWildcard(wanted) == 0;
    return is_listed ? static_cast<int32_t>(found - names.begin() + 1) : 0;
}

/// Apr1 is also a cell of a sheet with that many columns, and formulas mean that one.
bool ReadsAsOtherCell(const VText& name, const tsTessera& sheet) {
    const std::optional<tsCellPosition> cell = ParseCellName(name.View());
    const tsCellPosition end = sheet.GetGridEnd();
    // Apr1 is column 1 * 676 + 16 * 26 + 18 = 1110, so it raises no doubt in a grid of 1000
    // columns. The current cell's own address is let through, as it means the same cell.
    return cell && cell->IsCell() && cell->column <= end.column && cell->row <= end.row &&
           *cell != sheet.GetCurrentCell();
}

}  // namespace

tsCellNameDialog::tsCellNameDialog(tsTessera& sheet)
    : tsNameListDialog("TSCellName", sheet.CellNames()), sheet_(sheet) {}

bool tsCellNameDialog::PrepareDialog() {
    const tsCellPosition cell = sheet_.GetCurrentCell();
    // With no name to delete and no cell to name, the dialog would have nothing to do.
    if (names_.empty() && !cell.IsCell()) return false;
    FillLists();
    // If the cell has no name, the selection stays at row 0, where FillLists has put it.
    if (const auto own = std::ranges::find(names_, cell, &tsCellName::cell); own != names_.end()) {
        lists_.Select(static_cast<int32_t>(own - names_.begin() + 1));
    }
    return true;
}

bool tsCellNameDialog::InitDialog() {
    ShowSelectedName();
    SetObjectEnterable("vName", sheet_.HasCurrentCell());
    return true;
}

void tsCellNameDialog::HandleObjectEvent(const VObjectName& name, int16_t /*page*/) {
    if (IsList(name)) {
        ShowSelectedName();
    } else if (name == "bDelete") {
        DeleteSelectedName();
    } else if (name == "bOK") {
        GiveName();
    }
}

void tsCellNameDialog::DoAfterKeystroke(const VObjectName& name, int16_t /*page*/, const VKeySwitch&) {
    if (name != "vName") return;
    const VText typed = GetEditedText().value_or(VText());
    const int32_t row = RowOfName(names_, typed);
    lists_.Select(row);
    // Any text turns OK on here; whether it is a valid name is checked in GiveName.
    SetObjectEnabled("bOK", !typed.IsEmpty());
    SetObjectEnabled("bDelete", row > 0);
}

void tsCellNameDialog::ShowSelectedName() {
    const int32_t row = lists_.GetSelected();
    SetObjectText("vName", lists_.GetRow(row).left);
    SetObjectEnabled("bDelete", row > 0);
    SetObjectEnabled("bOK", row > 0 && sheet_.HasCurrentCell());
}

void tsCellNameDialog::DeleteSelectedName() {
    const int32_t row = lists_.GetSelected();
    if (row == 0) return;
    // The list changes only after the sheet has given up the name, so that both stay in step.
    if (!DeleteCellName(sheet_, names_[row - 1].name)) return;
    names_.erase(names_.begin() + (row - 1));
    lists_.Delete(row);
    ShowSelectedName();
}

void tsCellNameDialog::GiveName() {
    VText name = GetObjectText("vName");
    if (!IsValidCellName(name, sheet_)) return gEngine->Alert(MessageText(tsMessage::kNoCellName));
    if (!sheet_.HasCurrentCell() || name.IsEmpty()) return VSystem::Beep();
    const bool is_doubtful = !sheet_.CellNames().FindCellByName(name) && ReadsAsOtherCell(name, sheet_);
    if (is_doubtful && !gEngine->Confirm(MessageText(tsMessage::kNameReadsAsCell))) return;
    const tsCellPosition cell = sheet_.GetCurrentCell();
    // An unused name counts as being here already, so the question comes only when another cell
    // would lose the name.
    const bool moves = sheet_.CellNames().FindCellByName(name).value_or(cell) != cell;
    if (moves && !gEngine->Confirm(MessageText(tsMessage::kMoveCellName))) return;
    // Where it is by now, as the host's program may have moved it during the question.
    if (sheet_.HasCurrentCell() && MoveCellName(sheet_, name, sheet_.GetCurrentCell())) AcceptDialog();
}
