/*
 * Fills both lists from names_, so that row n shows names_[n - 1].
 */
#include "dialogs/names/name_list_dialog.h"

#include "views/grid/a1_notation.h"

void tsNameListDialog::FillLists() {
    std::vector<tsPairedLists::Row> rows;
    for (const auto& [cell, name] : names_) rows.push_back({name.ToWide(), MakeCellName(cell)});
    lists_.Fill(std::move(rows));
}
