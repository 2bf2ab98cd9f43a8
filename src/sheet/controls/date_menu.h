#pragma once

#include <optional>

#include "abi/date_record.h"
#include "sheet/controls/picker_menu.h"

/// A calendar: the days of a month, the months, and ten years between two arrows that scroll them.
/// `tsColumnDatePopup` opens it.
class tsDateMenu final : public tsPickerMenu {
public:
    // A day's item is its place in the grid of weeks, from 1.
    static constexpr MenuItemNumber kFirstMonthItem = 1001;
    static constexpr MenuItemNumber kFirstYearItem = 10001;
    static constexpr MenuItemNumber kUpArrow = -2000;
    static constexpr MenuItemNumber kDownArrow = 2000;

    /// The date must be valid.
    tsDateMenu(ICommandOwner* owner, DateRecord date);

    /// The date that has been picked. Nothing when the pointer was last outside the menu, or the year has
    /// been scrolled out of sight.
    [[nodiscard]] std::optional<DateRecord> GetChosenDate() const;

    VExtent GetMenuSize(VPainter& painter, int32_t available_height = INT32_MAX) override;
    [[nodiscard]] int32_t GetItemWidth() const override { return years_.Right(); }
    [[nodiscard]] VRect GetItemRect(MenuItemNumber item) const override;
    void DrawMenu(VPainter& painter, VExtent size) override;
    MenuItemNumber TrackMouse(VPainter& painter, VExtent size, VPoint point, MenuItemNumber hilited) override;

private:
    [[nodiscard]] MenuItemNumber GetFirstDayItem() const;
    [[nodiscard]] bool IsYearShown() const;
    [[nodiscard]] MenuItemNumber ItemAt(VPoint point) const;

    void Pick(VPainter& painter, MenuItemNumber item);
    void ScrollYears(VPainter& painter, int32_t step);

    // The parts of the menu, each with the mark on what is picked. They draw over what was there.
    void DrawTitle(VPainter& painter) const;
    void DrawDays(VPainter& painter) const;
    void DrawMonths(VPainter& painter) const;
    void DrawYears(VPainter& painter) const;

    DateRecord date_;
    int32_t first_week_day_;
    int32_t first_year_;
    uint32_t last_scroll_tick_ = 0;
    bool pointer_inside_ = false;

    int32_t line_height_ = 1;
    VExtent day_size_{1, 1};
    VRect days_;
    VRect months_;
    VRect years_;
};
