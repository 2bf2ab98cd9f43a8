#include "sheet/content/compute_formulas.h"

#include "model/formula/dependencies/dependency_manager.h"
#include "model/formula/formula_cell.h"
#include "sheet/content/open_document.h"
#include "sheet/tessera.h"

VCellRangeList ComputeFormulas(tsTessera& sheet, VCellRangeList ranges) {
    // Only a method could move cells. Without one, each formula can wait until it is read.
    if (!sheet.Dependencies().MayCallHost() && !sheet.Dependencies().ReadsOtherAreas()) return ranges;
    constexpr int kMostTimes = 8;  // A method may move cells whenever it runs.
    const StCalcRequest request;
    for (int times = 0; times < kMostTimes; ++times) {
        const StCellMoves moves(sheet);
        for (const tsRange& range : ranges) {
            for (const auto [position, cell] : sheet.CellsIn(range)) {
                if (tsCellFormula* formula = AsFormula(cell)) formula->Evaluate(sheet, position);
            }
        }
        if (moves.IsEmpty()) break;
        for (tsRange& range : ranges) range = moves.Follow(range);
    }
    return ranges;
}

void ComputeReadersOfOtherAreas(tsTessera& sheet) {
    if (sheet.Dependencies().ReadsOtherAreas()) ComputeFormulas(sheet, {tsRange::WholeSheet()});
}
