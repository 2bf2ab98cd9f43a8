/*
 * Brings formulas up to date with the host's data, both when that data changes and when a document
 * has just been read. Either way the readers of bound cells are recalculated cell by cell, while
 * the linked range is dealt with as a whole.
 */
#include "sheet/links/host_recalculation.h"

#include "host/package/area_object.h"
#include "model/formula/dependencies/dependency_manager.h"
#include "model/formula/formula_cell.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/bound_cell.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/tessera.h"

namespace {

void RecalcReadersOfBoundCells(tsTessera& sheet) {
    for (const tsBoundCell* cell : sheet.Links().GetBoundCells())
        sheet.RecalcRangeDependents(tsRange::OfCell(cell->GetPosition()));
}

}  // namespace

void RecalcReadersOfHost(tsTessera& sheet) {
    RecalcReadersOfBoundCells(sheet);
    // Has to come before the recalculation, or formulas could read values remembered from the old
    // data.
    if (const auto& range = sheet.Links().GetRange()) range->ForgetValues();
    sheet.RecalcLinkedDependents(1, kEndOfSheet);
    sheet.Pictures().RefreshFromSources();
}

void RecalcOpenedDocument(tsTessera& sheet) {
    if (!sheet.IsAutoRecalc()) {
        // The setting has come after the cells, some of which follow changes even so.
        sheet.RestoreAutoRecalc(true);
        sheet.SetAutoRecalc(false);
    }
    const AreaRole role = RoleOfReference(sheet.GetAreaReference());
    // This setting lasts just for the recalculation below; the one after it stays. A printing area
    // keeps its results under both, a form under neither.
    sheet.Dependencies().KeepResultsOverAreas(role != AreaRole::kForm);
    RecalcReadersOfBoundCells(sheet);
    const bool shows_host_data = !sheet.Links().GetBoundCells().empty() || sheet.Links().GetRange();
    sheet.Dependencies().RecalcStoredResults(NextCalcStamp(), shows_host_data);
    sheet.Dependencies().KeepResultsOverAreas(role == AreaRole::kPrinting);
}
