#pragma once

#include <optional>

#include "sheet/controls/picker_menu.h"

/// A menu for a time: two columns of hours and one of five-minute steps. Items count from 1, column by
/// column. `tsColumnTimePopup` opens it.
class tsTimeMenu final : public tsPickerMenu {
public:
    /// A time outside the day is shown as the nearest within it.
    tsTimeMenu(ICommandOwner* owner, int32_t seconds);

    /// The picked time, in seconds. Nothing until the pointer has been over an item.
    [[nodiscard]] std::optional<int32_t> GetChosenTime() const;

    VExtent GetMenuSize(VPainter& painter, int32_t available_height = INT32_MAX) override;
    [[nodiscard]] int32_t GetItemWidth() const override;
    [[nodiscard]] VRect GetItemRect(MenuItemNumber item) const override;
    void DrawMenu(VPainter& painter, VExtent size) override;
    MenuItemNumber TrackMouse(VPainter& painter, VExtent size, VPoint point, MenuItemNumber hilited) override;

private:
    VExtent item_size_{1, 1};
    MenuItemNumber hour_item_;
    MenuItemNumber minute_item_;
    bool chosen_ = false;
};
