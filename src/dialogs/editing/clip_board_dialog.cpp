/*
 * Offers four kinds of cell data as checkboxes, set from the stored choices. Only "bOK" reads them
 * back, so leaving the dialog in another way keeps the choices as they were.
 */
#include "dialogs/editing/clip_board_dialog.h"

#include "sheet/tessera.h"

tsClipBoardDialog::tsClipBoardDialog(tsTessera& sheet, tsMessage prompt)
    : VDialOrbis(nullptr, "TSClipBoard"), sheet_(sheet), prompt_(prompt) {}

bool tsClipBoardDialog::PrepareDialog() {
    SetObjectText("vPrompt", MessageText(prompt_));
    return true;
}

bool tsClipBoardDialog::InitDialog() {
    // With a linked range in the selection, the box for values is disabled and the stored choice
    // is not put into it.
    if (sheet_.SelectionTouchesLinkedRange()) {
        SetObjectEnabled("chkValues", false);
    } else {
        SetObjectValue("chkValues", choices_.values);
    }
    SetObjectValue("chkFormulas", choices_.other_contents);
    SetObjectValue("chkFormats", choices_.styles);
    SetObjectValue("chkBorders", choices_.borders);
    return true;
}

void tsClipBoardDialog::HandleObjectEvent(const VObjectName& name, int16_t /*page*/) {
    if (name != "bOK") return;
    choices_.values = GetObjectValue("chkValues") != 0;
    choices_.other_contents = GetObjectValue("chkFormulas") != 0;
    choices_.styles = GetObjectValue("chkFormats") != 0;
    choices_.borders = GetObjectValue("chkBorders") != 0;
}
