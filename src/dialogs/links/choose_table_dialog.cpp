/*
 * Offers the host's listable tables by name and converts between the stored table number that the
 * dialog takes and returns and the displayed numbers behind its rows; without a selected row, OK
 * does nothing.
 */
#include "dialogs/links/choose_table_dialog.h"

bool tsChooseTableDialog::PrepareDialog() {
    SetArrayTexts("ListTables", tables_.GetNames());
    return tables_.HostHasTables();
}

bool tsChooseTableDialog::InitDialog() {
    SetObjectValue("ListTables", tables_.RowOfTable(DisplayedTable(table_)));
    SetObjectEnabled("bOK", SelectedTable() != 0);
    return true;
}

void tsChooseTableDialog::HandleObjectEvent(const VObjectName& name, int16_t /*page*/) {
    if (name == "ListTables") {
        SetObjectEnabled("bOK", SelectedTable() != 0);
    } else if (name == "bOK" && SelectedTable() != 0) {
        table_ = StoredTable(SelectedTable());
        AcceptDialog();
    }
}
