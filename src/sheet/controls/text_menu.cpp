/*
 * Builds a menu with one entry for each text and keeps a copy of the chosen text for the caller.
 */
#include "sheet/controls/text_menu.h"

namespace {
constexpr CommandID kCommand = 10000;
}

tsTextMenu::tsTextMenu(ICommandOwner* owner, std::span<const VText> texts, const VString& checked)
    : VTextMenu(owner, command_id::kNone), command_(std::make_unique<VCommand>(kCommand)) {
    command_->SetValueLong(nullptr, command_value::kOn);
    SetCommand(kCommand);
    ShowAmpersands();
    bool found = false;
    for (const VText& text : texts) {
        // After the first match the rest stay unmarked, so a list with duplicates shows a single
        // check mark.
        const bool is_checked = !found && text.CompareTextNoWildcard(checked) == 0;
        AddItem<VMenuItemText>(kCommand, text).SetCheckable(is_checked);
        found = found || is_checked;
    }
}

void tsTextMenu::SelectItem(MenuItemNumber number) {
    // A number without an item leaves the earlier choice alone.
    if (const VMenuItem* item = GetItem(number)) chosen_ = VText(item->GetText());
}
