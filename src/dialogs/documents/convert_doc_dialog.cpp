/*
 * Shows a warning with a box for seeing it again, ticked at the start; applying the dialog with
 * the box cleared sets the flag that callers read.
 */
#include "dialogs/documents/convert_doc_dialog.h"

#include "host/plugin_strings.h"

namespace {

constexpr int16_t kWarningList = 12356;
constexpr int16_t kWarningItem = 152;

}  // namespace

bool tsCalcConvertDocDialog::PrepareDialog() {
    SetObjectText("txtWarning", PlugInString(kWarningList, kWarningItem));
    return true;
}

bool tsCalcConvertDocDialog::InitDialog() {
    SetObjectValue("chkDisplayNextTime", 1);
    return true;
}

void tsCalcConvertDocDialog::ApplyDialog() {
    settled_ = GetObjectValue("chkDisplayNextTime") == 0;
}
