#pragma once

#include <memory>
#include <utility>

#include "views/menus/menu_item.h"
#include "views/menus/scrolled_menu.h"

namespace oldpack {

class VResourceFile_base;

/// A menu of text entries, separators and sub-menus, which it owns.
class VTextMenu : public VScrolledMenu {
public:
    /// With a file and an id, reads its entries from that 'XMNU' resource.
    VTextMenu(ICommandOwner* owner, CommandID command, VResourceFile_base* file = nullptr, int16_t id = 0);
    ~VTextMenu() override;

    // Entries. Add and remove them only while there is no native menu.

    /// Appends the entries of an 'XMNU' resource and takes its title; a menu without a command also
    /// takes its command. A sub-menu that would contain itself is left out.
    void ReadItems(VResourceFile_base* file, int16_t id);
    /// Appends `Item(*this, arguments...)`.
    template <typename Item, typename... Arguments>
    Item& AddItem(Arguments&&... arguments) {
        return static_cast<Item&>(
            AppendItem(std::make_unique<Item>(*this, std::forward<Arguments>(arguments)...)));
    }
    /// The entry must have been made for this menu. A position that no entry has appends.
    VMenuItem& InsertItem(std::unique_ptr<VMenuItem> item, MenuItemNumber position);
    VMenuItem& AppendItem(std::unique_ptr<VMenuItem> item) { return InsertItem(std::move(item), 0); }
    /// Hands the entry to the caller; null when it is not in the menu.
    std::unique_ptr<VMenuItem> RemoveItem(VMenuItem& item);
    void DeleteItems();
    /// For texts that people have entered, where an '&' underlines nothing.
    void ShowAmpersands() { shows_ampersands_ = true; }

    [[nodiscard]] const VWalkList<VMenuItem>& GetItems() const { return items_; }
    /// The first entry with that command, sub-menus included, depth first; or null.
    [[nodiscard]] VMenuItem* FindItemOf(CommandID command) const;
    /// The sub-menu of the first of this menu's own entries that has one and that command; or null.
    [[nodiscard]] VMenu* GetSubMenuOf(CommandID command) const;

    [[nodiscard]] bool IsTextMenu() const override { return true; }
    [[nodiscard]] int32_t CountItems() const override { return static_cast<int32_t>(items_.Count()); }
    [[nodiscard]] VMenuItem* GetItem(MenuItemNumber number) const override;
    void SetLook(LookKind look) override;
    void SetSmallFont(bool small_font) override;
    /// Switches a member of a group on and sends the group's number; otherwise toggles a checkable
    /// entry and sends the entry's.
    void SelectItem(MenuItemNumber number) override;

    // The native menu: text_menu_native.cpp

    void BuildNativeMenu(VPainter& painter, Use use, Nesting nesting) override;
    void ReleaseNativeMenu() override;
    void UpdateNativeMenu(VCommand& changed) override;

    // Measuring and drawing: text_menu_drawing.cpp

    [[nodiscard]] int32_t GetItemWidth() const override;
    void DrawNativeItem(VPainter& painter, VMenuItem& item, int32_t width, bool hilited) override;
    VExtent GetMenuSize(VPainter& painter, int32_t available_height = INT32_MAX) override;
    void DrawMenu(VPainter& painter, VExtent size) override;
    void DrawItem(VPainter& painter, int32_t width, MenuItemNumber number, bool hilited) override;
    /// The entry under a point, also one that cannot be hilited; or 0.
    [[nodiscard]] MenuItemNumber GetItemAt(VExtent size, VPoint point) const;
    [[nodiscard]] VRect GetItemRect(MenuItemNumber number) const override;

private:
    static constexpr int32_t kFastReserve = 5;

    void InsertNativeItems(VPainter& painter, Use use);
    void InsertNativeItem(VPainter& painter, Use use, MenuItemNumber number);
    void RefreshNativeItems();

    [[nodiscard]] MenuItemNumber GetChoiceAt(VExtent size, VPoint point) const override;
    void DrawScrollBand(VPainter& painter, VExtent size, bool hilited) const override;

    VWalkList<VMenuItem> items_;
    bool shows_ampersands_ = false;
    /// What `GetMenuSize` found.
    VMenuColumns columns_;
};

}  // namespace oldpack
