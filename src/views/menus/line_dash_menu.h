#pragma once

#include <vector>

#include "graphics/pattern.h"
#include "views/menus/custom_menu.h"

namespace oldpack {

/// A column of samples of dashed lines.
class VLineDashMenu : public VCustomMenu {
public:
    /// Copies the styles.
    VLineDashMenu(ICommandOwner* owner, CommandID command,
                  std::span<const DashStyle> styles = GetDashTable());

    /// Across the middle of the rectangle, with the painter's pen. A style without length is a solid line.
    static void DrawDash(VPainter& painter, const VRect& rect, DashStyle style);

    [[nodiscard]] int32_t CountItems() const override { return static_cast<int32_t>(styles_.size()); }
    VExtent GetMenuSize(VPainter& painter, int32_t available_height = INT32_MAX) override;
    void DrawItem(VPainter& painter, int32_t width, MenuItemNumber number, bool hilited) override;
    MenuItemNumber TrackMouse(VPainter& painter, VExtent size, VPoint point, MenuItemNumber hilited) override;
    [[nodiscard]] VRect GetItemRect(MenuItemNumber number) const override;

private:
    std::vector<std::vector<int16_t>> styles_;
};

}  // namespace oldpack
