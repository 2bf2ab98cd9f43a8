/*
 * Gives the area's content view as its sheet, by an unchecked cast that keeps null.
 */
#include "sheet/sheet_owner.h"

#include "sheet/tessera.h"

tsTessera* tsSheetOwner::GetSheet() const {
    return static_cast<tsTessera*>(GetContentView());
}
