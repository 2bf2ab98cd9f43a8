/*
 * Hangs one owner-drawn entry in the native menu, with `whole_` as its item data, and turns a
 * picked entry into the command's long value. `SelectItem` checks the range; `ChooseValue` decides
 * whether the pick is stored and sent.
 */
#include "views/menus/custom_menu.h"

#include "values/numbers.h"

namespace oldpack {

void VCustomMenu::BuildNativeMenu(VPainter&, Use use, Nesting) {
    // Appending again would give the menu a second whole entry.
    if (GetNativeMenu()) return;
    EnsureNativeMenu(use);
    ::AppendMenuW(GetNativeMenu(), MF_OWNERDRAW, 0, reinterpret_cast<LPCWSTR>(&whole_));
    LoadContent();
}

void VCustomMenu::ReleaseNativeMenu() {
    ReleaseContent();
    VMenu::ReleaseNativeMenu();
}

void VCustomMenu::DrawMenu(VPainter& painter, VExtent size) {
    for (MenuItemNumber number = 1; number <= CountItems(); ++number) {
        DrawItem(painter, size.width, number, false);
    }
}

int32_t VCustomMenu::CurrentValue() const {
    return GetCommand() ? GetCommand()->GetValueLong() : 0;
}

void VCustomMenu::SelectItem(MenuItemNumber number) {
    if (number >= 1 && number <= CountItems()) ChooseValue(number);
}

void VCustomMenu::ChooseValue(int32_t value, int32_t parameter) {
    VCommand* command = GetCommand();
    if (!command || !command->IsEnabled()) return;
    // A null value does not count as a current choice, so a first pick goes through whatever
    // `GetValueLong` answers.
    if (command->HasLongValue() && !command->IsValueNull() && command->GetValueLong() == value) return;
    command->SetValue(std::make_unique<VLong>(value));
    SendCommand(GetCommandID(), parameter);
}

}  // namespace oldpack
