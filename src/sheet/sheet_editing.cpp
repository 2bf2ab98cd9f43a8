#include "sheet/input/sheet_editor.h"
#include "sheet/tessera.h"

bool tsTessera::IsEditing() const {
    return editor_->GetInputBox() || editor_->IsEntryBarEdited();
}

bool tsTessera::IsStoringEntry() const {
    return editor_->IsStoring();
}

void tsTessera::EndEditing(tsEditEnd how) {
    editor_->EndEditing(how);
}

void tsTessera::UpdateEntryBar() {
    editor_->UpdateEntryBar();
}
