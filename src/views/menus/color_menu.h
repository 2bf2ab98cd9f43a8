#pragma once

#include <vector>

#include "graphics/color.h"
#include "views/menus/custom_menu.h"

namespace oldpack {

/// The palette's colours in a grid of 16 by 16, the current and the hilited colour below it, and then a row
/// for each text of the command's list of choices.
class VColorMenu : public VCustomMenu {
public:
    static constexpr int32_t kCellCount = 256;
    /// A command's value is a `ColorRef`, or these bits with the number of a text, from 1.
    static constexpr uint32_t kTextChoice = 0xFF000000;

    using VCustomMenu::VCustomMenu;

    [[nodiscard]] int32_t CountItems() const override { return kCellCount + text_count_; }
    void SelectItem(MenuItemNumber number) override;
    VExtent GetMenuSize(VPainter& painter, int32_t available_height = INT32_MAX) override;
    void DrawMenu(VPainter& painter, VExtent size) override;
    void DrawItem(VPainter& painter, int32_t width, MenuItemNumber number, bool hilited) override;
    MenuItemNumber TrackMouse(VPainter& painter, VExtent size, VPoint point, MenuItemNumber hilited) override;
    [[nodiscard]] VRect GetItemRect(MenuItemNumber number) const override;

private:
    void LoadContent() override;
    void ReleaseContent() override { colors_.clear(); }

    [[nodiscard]] bool HasColor(MenuItemNumber number) const;
    [[nodiscard]] MenuItemNumber ItemAt(VExtent size, VPoint point) const;
    void DrawTextRow(VPainter& painter, int32_t width, MenuItemNumber number, bool hilited) const;

    std::vector<ColorRef> colors_;
    int32_t text_count_ = 0;
    int32_t text_height_ = 0;
};

}  // namespace oldpack
