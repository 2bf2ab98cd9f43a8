#include "sheet/links/sources/record_choice.h"

#include "forms/area/plug_in_doc_mgr.h"
#include "host/engine/engine.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"

bool MayChooseRecord(const tsTessera& sheet, int16_t table) {
    tsSheetOwner* area = sheet.GetArea();
    if (table == 0 || !area || area->GetTable() != table) return true;
    return !area->GetDocMgr().IsBound() && gEngine->TableService537(table);
}
