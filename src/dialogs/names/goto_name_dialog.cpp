/*
 * Lets the user pick a name, and keeps the cell that has it for the caller. OK is off until a row
 * is selected, and a double click on a list does the same as OK. The rows come from a copy made on
 * opening, so the cell is looked up in the sheet's present names when the choice is accepted.
 */
#include "dialogs/names/goto_name_dialog.h"

#include "host/engine/engine.h"
#include "host/plugin_strings.h"
#include "host/system/system.h"

bool tsGotoNameDialog::PrepareDialog() {
    if (names_.empty()) {
        gEngine->Alert(MessageText(tsMessage::kNoCellNames));
        return false;
    }
    FillLists();
    return true;
}

bool tsGotoNameDialog::InitDialog() {
    SetObjectEnabled("bOK", false);
    return true;
}

void tsGotoNameDialog::HandleObjectEvent(const VObjectName& name, int16_t /*page*/) {
    if (IsList(name)) SetObjectEnabled("bOK", lists_.GetSelected() > 0);
    if (name == "bOK") AcceptSelected();
}

void tsGotoNameDialog::DoDoubleClick(const VObjectName& name, int16_t /*page*/, VPoint /*where*/) {
    if (IsList(name)) AcceptSelected();
}

void tsGotoNameDialog::AcceptSelected() {
    const int32_t row = lists_.GetSelected();
    if (row == 0) return;
    // The host's program may have moved or renamed the cell while the dialog was open.
    const std::optional<tsCellPosition> cell = present_names_.FindCellByName(names_[row - 1].name);
    // cell_ is left alone and the dialog stays open, so that another name can be chosen.
    if (!cell) return VSystem::Beep();
    cell_ = *cell;
    AcceptDialog();
}
