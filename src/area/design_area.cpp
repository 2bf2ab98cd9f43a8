/*
 * Links the host's form editor to the dialog for an area's options, through a properties object
 * that lasts for one edit.
 */
#include "area/design_area.h"

#include "area/doc_mgr.h"
#include "dialogs/properties/advanced_props_dialog.h"

void tsPlugInProperties::ShowDialog() {
    tsAdvancedPropsDialog(*this).Run();
}

void tsDesignPlugIn::EditProperties(AreaCreationRecord& record) {
    tsPlugInProperties(*this, EnsureDocMgr(), record).ShowDialog();
}

std::unique_ptr<VPlugInDocMgr> tsDesignPlugIn::CreateDocMgr() {
    return std::make_unique<tsDocMgr>(nullptr);
}
