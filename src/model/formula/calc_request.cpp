/*
 * Collects formulas that a late change concerns and, once no request is under way, has the
 * dependencies of each sheet still open recalculate them.
 */
#include "model/formula/calc_request.h"

#include <utility>
#include <vector>

#include "model/formula/dependencies/dependency_manager.h"
#include "model/formula/formula_cell.h"
#include "model/formula/own_changes.h"
#include "model/sheet_access.h"

namespace {

struct LateChange {
    tsTessera* sheet;
    tsCellPosition formula;
};

std::vector<LateChange> gLateChanges;

}  // namespace

void StCalcRequest::NoteLateChange(tsTessera& sheet, tsCellPosition formula) {
    gLateChanges.push_back({&sheet, formula});
    has_late_changes_ = true;
}

void StCalcRequest::DropLateFormulas() {
    // Flag and list are emptied before the loop, so a late change noted during it is kept for the
    // next call.
    has_late_changes_ = false;
    const StOwnChanges own;
    for (const auto& [sheet, formula] : std::exchange(gLateChanges, {})) {
        if (tsDependencyManager::IsSheetOpen(sheet))
            sheet_access::GetDependencies(*sheet).RecalcFormula(formula, NextCalcStamp());
    }
}
