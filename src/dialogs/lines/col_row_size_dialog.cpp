#include "dialogs/lines/col_row_size_dialog.h"

#include <algorithm>

#include "host/plugin_strings.h"
#include "host/system/system.h"
#include "values/strings/text_parsing.h"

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
        const int32_t typed = ParseSize(GetObjectText("vValue").View());
        size_ = typed > 0 ? static_cast<int16_t>(std::min<int32_t>(typed, INT16_MAX)) : kNoSize;
    }
}

// A line of no size would be gone for good, so 0 is refused as what is no number is. Without any text, the
// sizes stay.
bool tsColRowSizeDialog::TakeEntry() {
    const VText typed = GetObjectText("vValue");
    if (typed.IsEmpty() || ParseSize(typed.View()) > 0) return true;
    VSystem::Beep();
    GotoObject("vValue");
    return false;
}

void tsColRowSizeDialog::ShowSize(int16_t size) {
    SetObjectText("vValue", size >= 0 ? std::to_wstring(size) : std::wstring());
}
