#pragma once

#include "core/framework.h"
#include "views/controls/menu_chooser.h"
#include "views/menus/custom_menu.h"

/// Samples of the border styles that draw a line. A choice stores the style as the command's value, and
/// sends it as the parameter too.
class tsBorderMenu final : public VCustomMenu {
public:
    using VCustomMenu::VCustomMenu;

    [[nodiscard]] int32_t CountItems() const override;
    void SelectItem(MenuItemNumber number) override;
    VExtent GetMenuSize(VPainter& painter, int32_t available_height = INT32_MAX) override;
    void DrawItem(VPainter& painter, int32_t width, MenuItemNumber number, bool hilited) override;
    MenuItemNumber TrackMouse(VPainter& painter, VExtent size, VPoint point, MenuItemNumber hilited) override;
    [[nodiscard]] VRect GetItemRect(MenuItemNumber number) const override;
};

/// The bar item that shows the current border style, and opens a `tsBorderMenu`.
class tsBorderMenuChooser final : public VMenuChooser {
public:
    /// The item's type among a bar's items.
    static constexpr OSType kItemType = FourCC("PBCH");

    using VMenuChooser::VMenuChooser;

    VFrame* Clone(VView* parent) const override { return CloneAs<tsBorderMenuChooser>(parent); }

private:
    void DrawSample(VPainter& painter, const VRect& rect) override;
    [[nodiscard]] std::unique_ptr<VMenu> MakeMenu() override;
};
