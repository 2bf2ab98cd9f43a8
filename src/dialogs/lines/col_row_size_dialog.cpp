#include "dialogs/lines/col_row_size_dialog.h"

#include "host/plugin_strings.h"

tsColRowSizeDialog::tsColRowSizeDialog(int16_t size, int16_t standard, bool columns)
    : VDialOrbis(nullptr, "TSColRowSize"), size_(size), standard_(standard), columns_(columns) {}

bool tsColRowSizeDialog::PrepareDialog() {
    SetObjectText("vMessage", MessageText(columns_ ? tsMessage::kColumnWidth : tsMessage::kRowHeight));
    if (size_ > 0) ShowSize(size_);
    return true;
}

void tsColRowSizeDialog::HandleObjectEvent(const VObjectName& name, int16_t /*page*/) {
    if (name == "bRestore") {
        ShowSize(size_);
    } else if (name == "bStandard") {
        ShowSize(standard_);
    } else if (name == "bOK") {
        const VText text = GetObjectText("vValue");
        size_ = text.View().empty() ? kNoSize : text.GetWord();
    }
}

void tsColRowSizeDialog::ShowSize(int16_t size) {
    SetObjectText("vValue", size >= 0 ? std::to_wstring(size) : std::wstring());
}
