#pragma once

#include "views/menus/menu.h"

namespace oldpack {

/// A palette that the framework draws and tracks whole: its native menu is one owner-drawn entry. The entry
/// that is hilited when the menu closes is chosen, and the choice is the long value of the menu's command.
class VCustomMenu : public VMenu {
public:
    using VMenu::VMenu;

    [[nodiscard]] bool IsCustom() const override { return true; }
    /// Stores the entry's number. Choosing the value that the command holds sends nothing.
    void SelectItem(MenuItemNumber number) override;
    /// Draws every entry.
    void DrawMenu(VPainter& painter, VExtent size) override;
    void BuildNativeMenu(VPainter& painter, Use use, Nesting nesting) override;
    void ReleaseNativeMenu() override;

protected:
    /// What the menu shows is held as long as the native menu.
    virtual void LoadContent() {}
    virtual void ReleaseContent() {}

    /// 0 without a command.
    [[nodiscard]] int32_t CurrentValue() const;
    void ChooseValue(int32_t value, int32_t parameter = 0);

private:
    VMenuFull whole_{*this};
};

}  // namespace oldpack
