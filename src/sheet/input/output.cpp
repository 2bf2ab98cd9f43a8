/*
 * Lends an open entry to its cell; a nested scope places nothing and takes nothing back.
 */
#include "sheet/input/output.h"

#include "sheet/input/sheet_editor.h"
#include "sheet/tessera.h"

StOutput::StOutput(tsTessera& sheet) : sheet_(sheet.Editor().PlaceEntry() ? &sheet : nullptr) {}

StOutput::~StOutput() {
    if (tsTessera* sheet = sheet_.Get()) sheet->Editor().TakeEntryBack();
}
