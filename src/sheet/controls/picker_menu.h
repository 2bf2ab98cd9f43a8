#pragma once

#include "core/framework.h"
#include "views/menus/custom_menu.h"

/// A menu in which moving the pointer picks the parts of a value. It sends no command: its user asks for the
/// value afterwards.
class tsPickerMenu : public VCustomMenu {
public:
    explicit tsPickerMenu(ICommandOwner* owner) : VCustomMenu(owner, command_id::kNone) {}

    /// Shows the menu with its top right corner at a screen point. False when Escape closes it.
    [[nodiscard]] bool Track(VPoint corner);

    void SelectItem(MenuItemNumber) final {}

protected:
    static void PaintBackground(VPainter& painter, const VRect& rect);
    static void DrawCentred(VPainter& painter, const VStringView& text, const VRect& box);
};

/// Unlike `VRect::ContainsPoint`, this counts the right and bottom edges in.
[[nodiscard]] inline bool IsInOrOnEdge(const VRect& rect, VPoint point) {
    return point.x >= rect.left && point.x <= rect.Right() && point.y >= rect.top && point.y <= rect.Bottom();
}
