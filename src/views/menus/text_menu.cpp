// A text menu's entries and the choice of one.

#include "views/menus/text_menu.h"

#include "values/numbers.h"

namespace oldpack {

// Without a file, or with id 0, ReadItems does nothing and the menu starts empty.
VTextMenu::VTextMenu(ICommandOwner* owner, CommandID command, VResourceFile_base* file, int16_t id)
    : VScrolledMenu(owner, command, kFastReserve) {
    ReadItems(file, id);
}

VTextMenu::~VTextMenu() {
    DeleteItems();
}

VMenuItem& VTextMenu::InsertItem(std::unique_ptr<VMenuItem> item, MenuItemNumber position) {
    // Ownership is given up only after the list has taken the entry, so it is still deleted if the
    // insertion throws.
    items_.InsertBefore(item.get(), position == 1 ? items_.First() : GetItem(position));
    return *item.release();
}

std::unique_ptr<VMenuItem> VTextMenu::RemoveItem(VMenuItem& item) {
    return std::unique_ptr<VMenuItem>(items_.Remove(&item) ? &item : nullptr);
}

void VTextMenu::DeleteItems() {
    // The returned pointer is dropped at once, which deletes the entry. The loop therefore needs a
    // list that allows its current entry to be removed during the walk.
    for (VMenuItem* item : items_) RemoveItem(*item);
}

VMenuItem* VTextMenu::GetItem(MenuItemNumber number) const {
    // Numbers start at 1, list positions at 0. Number 0 means no entry and gives null.
    return number >= 1 ? items_.At(number - 1) : nullptr;
}

VMenuItem* VTextMenu::FindItemOf(CommandID command) const {
    for (VMenuItem* item : items_) {
        if (item->GetCommand() && item->GetCommandID() == command) return item;
        const VMenu* sub_menu = item->PeekSubMenu();
        // The cast below is valid only for text menus; other kinds of sub-menu are not searched.
        if (!sub_menu || !sub_menu->IsTextMenu()) continue;
        if (VMenuItem* found = static_cast<const VTextMenu*>(sub_menu)->FindItemOf(command)) return found;
    }
    return nullptr;
}

VMenu* VTextMenu::GetSubMenuOf(CommandID command) const {
    for (const VMenuItem* item : items_) {
        if (item->HasSubMenu() && item->GetCommand() && item->GetCommandID() == command) {
            return item->PeekSubMenu();
        }
    }
    return nullptr;
}

void VTextMenu::SetLook(LookKind look) {
    VMenu::SetLook(look);
    // This reaches the entries only. Sub-menus get the look and font size in InsertNativeItem,
    // when they are built.
    for (VMenuItem* item : items_) item->SetLook(look);
}

void VTextMenu::SetSmallFont(bool small_font) {
    VMenu::SetSmallFont(small_font);
    for (VMenuItem* item : items_) item->SetSmallFont(small_font);
}

void VTextMenu::SelectItem(MenuItemNumber number) {
    const VMenuItem* item = GetItem(number);
    VCommand* command = item ? item->GetCommand() : nullptr;
    if (!command) return;

    const VCommand* group = command->GetGroup();
    if (group) {
        // The value is set before the command is sent, so the receiver already finds the new
        // state.
        command->SetValue(VLong(command_value::kOn));
    } else if (item->IsCheckable()) {
        // Anything but a plain "on" counts as off, so a mixed value or one that is not a long
        // switches on.
        const bool was_on = command->HasLongValue() && command->GetValueLong() == command_value::kOn;
        command->SetValue(VLong(was_on ? command_value::kOff : command_value::kOn));
    }
    SendCommand((group ? group : command)->GetID(), item->GetParameter());
}

}  // namespace oldpack
