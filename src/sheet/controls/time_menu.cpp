/*
 * Lets somebody pick an hour and a five-minute step by moving the pointer over a grid of 3 by 12
 * items. Items 1 to 24 are the hours 0 to 23, and items 25 to 36 the minutes 0 to 55. The two
 * marked items are the whole state of the time, and `GetChosenTime` works the seconds out from
 * them.
 */
#include "sheet/controls/time_menu.h"

#include <algorithm>

#include "graphics/painter/painter.h"
#include "values/hour.h"
#include "values/strings/text.h"

namespace {

constexpr int32_t kColumns = 3;
constexpr int32_t kLines = 12;
constexpr MenuItemNumber kFirstMinuteItem = 2 * kLines + 1;
constexpr int32_t kMinutesPerStep = 5;
constexpr int16_t kHoursAndMinutesFormat = 2;

VText TextOfItem(MenuItemNumber item) {
    if (item >= kFirstMinuteItem) return VText(std::to_wstring((item - kFirstMinuteItem) * kMinutesPerStep));
    VText text;
    text.FromHourFormatted(SecondsOfTime(item - 1, 0, 0), kHoursAndMinutesFormat);
    return text;
}

}  // namespace

tsTimeMenu::tsTimeMenu(ICommandOwner* owner, int32_t seconds) : tsPickerMenu(owner) {
    const VHour time(std::clamp(seconds, 0, kSecondsPerDay - 1));
    hour_item_ = time.GetHours() + 1;
    // The minutes are rounded down to a step: 13:47 marks item 14 and item 25 + 9 = 34, which
    // stands for 45.
    minute_item_ = kFirstMinuteItem + time.GetMinutes() / kMinutesPerStep;
}

std::optional<int32_t> tsTimeMenu::GetChosenTime() const {
    if (!chosen_) return std::nullopt;
    return SecondsOfTime(hour_item_ - 1, (minute_item_ - kFirstMinuteItem) * kMinutesPerStep, 0);
}

VExtent tsTimeMenu::GetMenuSize(VPainter& painter, int32_t) {
    painter.SetLookFont(LookFont::kMenu);
    // `TrackMouse` divides by both measures, so neither may be 0.
    item_size_ = {std::max(TruncateToPixel(painter.GetStringWidth(L" 00:00 ")), 1),
                  std::max(painter.GetLineHeight(), 1)};
    return {GetItemWidth(), item_size_.height * kLines};
}

int32_t tsTimeMenu::GetItemWidth() const {
    return item_size_.width * kColumns;
}

VRect tsTimeMenu::GetItemRect(MenuItemNumber item) const {
    return {{(item - 1) / kLines * item_size_.width, (item - 1) % kLines * item_size_.height}, item_size_};
}

void tsTimeMenu::DrawMenu(VPainter& painter, VExtent size) {
    PaintBackground(painter, {{}, size});
    for (MenuItemNumber item = 1; item <= kColumns * kLines; ++item)
        DrawCentred(painter, TextOfItem(item), GetItemRect(item));
    for (const MenuItemNumber item : {hour_item_, minute_item_}) painter.InvertRect(GetItemRect(item));
}

MenuItemNumber tsTimeMenu::TrackMouse(VPainter& painter, VExtent size, VPoint point, MenuItemNumber) {
    // Leaving the menu keeps `chosen_` and both marks, so the last picked time still counts.
    if (!IsInOrOnEdge({{}, size}, point)) return 0;
    const MenuItemNumber item = std::min(point.x / item_size_.width, kColumns - 1) * kLines +
                                std::min(point.y / item_size_.height, kLines - 1) + 1;
    chosen_ = true;
    MenuItemNumber& marked = item < kFirstMinuteItem ? hour_item_ : minute_item_;
    if (marked != item) {
        // Inverting the old item a second time removes its mark, so nothing else needs drawing.
        painter.InvertRect(GetItemRect(std::exchange(marked, item)));
        painter.InvertRect(GetItemRect(item));
    }
    return item;
}
