#include "sheet/links/sources/record_choice.h"

#include "forms/area/plug_in_doc_mgr.h"
#include "host/engine/engine.h"
#include "sheet/links/sources/host_refusals.h"
#include "sheet/shared_state.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"

void NoteEntryInRecord(int16_t table) {
    tsSharedState::Get().TablesWithEntries().insert(table);
}

void SaveEntriesInRecord(int16_t table) {
    const bool has_entries = tsSharedState::Get().TablesWithEntries().erase(table) > 0;
    if (has_entries && !gEngine->CallTableService2(table)) StHostRefusals::Note();
}

void SaveEntriesBeforeReading(int16_t table) {
    if (tsSharedState::Get().TablesWithEntries().contains(table) && gEngine->TableService537(table).Or(false))
        SaveEntriesInRecord(table);
}

bool MayChooseRecord(const tsTessera& sheet, int16_t table) {
    if (table == 0) return true;
    tsSheetOwner* area = sheet.GetArea();
    const bool is_on_record = area && area->GetTable() == table && area->GetDocMgr().IsBound();
    return !is_on_record && gEngine->TableService537(table).Or(false);
}
