/*
 * Collects the sheets whose pending reports the host has dropped and recalculates each of them
 * once. A sheet is remembered only if a counting command came before it, and TakeUp resets both
 * notes.
 */
#include "sheet/links/sources/forgotten_changes.h"

#include <set>
#include <utility>

#include "model/formula/dependencies/dependency_manager.h"
#include "model/formula/own_changes.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/linked_range.h"
#include "sheet/tessera.h"

namespace {

int32_t gHearingMethods = 0;
bool gHasProgramRun = false;
std::set<tsTessera*> gSheets;

}  // namespace

StHearingMethod::StHearingMethod() {
    ++gHearingMethods;
}

StHearingMethod::~StHearingMethod() {
    --gHearingMethods;
}

bool StHearingMethod::IsRunning() {
    return gHearingMethods > 0;
}

void tsForgottenChanges::NoteCommand() {
    gHasProgramRun |= !StHearingMethod::IsRunning() && !StOwnChanges::AreUnderWay();
}

void tsForgottenChanges::NoteForgotten(tsTessera& sheet) {
    if (gHasProgramRun) gSheets.insert(&sheet);
}

void tsForgottenChanges::TakeUp() {
    gHasProgramRun = false;
    // The set is emptied before the loop, so sheets noted during the recalculation wait for the
    // next round.
    for (tsTessera* sheet : std::exchange(gSheets, {})) {
        // The sheet may have been closed since it was noted, so its pointer is checked before it
        // is used.
        const auto range = tsDependencyManager::IsSheetOpen(sheet) ? sheet->Links().GetRange() : nullptr;
        if (!range) continue;
        range->ForgetValues();
        sheet->RecalcRangeDependents(sheet->GetLinkedExtent());
        sheet->RequestRedraw();
    }
}
