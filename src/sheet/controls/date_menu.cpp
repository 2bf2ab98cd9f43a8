/*
 * Lets somebody pick a date by moving the pointer over days, months and years. `GetMenuSize` lays
 * out the three areas, and drawing and hit testing rely on its measures, so it has to run first.
 * `TrackMouse` turns a point into an item number through `ItemAt`, and the item either scrolls the
 * ten visible years or replaces one part of `date_`. The areas this affects are then drawn again.
 * The result is read with `GetChosenDate`.
 */
#include "sheet/controls/date_menu.h"

#include <algorithm>

#include "files/resources/mac_res_file.h"
#include "graphics/painter/painter.h"
#include "host/engine/engine.h"
#include "host/system/system.h"
#include "values/date.h"
#include "values/strings/text.h"

namespace {

constexpr int32_t kWeekDays = 7;
constexpr int32_t kWeeks = 6;
constexpr int32_t kMonths = 12;
constexpr int32_t kYears = 10;
constexpr int32_t kYearsBefore = 4;
constexpr int32_t kLinesAboveDays = 3;
constexpr int32_t kDayPadding = 3;
constexpr int32_t kColumnGap = 6;
constexpr int32_t kArrowSize = 12;
constexpr uint32_t kTicksPerScroll = 9;
constexpr int16_t kUpIcon = 12541;
constexpr int16_t kDownIcon = 12542;

/// Keeps the whole column among the years that a date can have.
int32_t ValidFirstYear(int32_t year) {
    // The upper limit is 32767 - 10 + 1 = 32758, so that the last of the ten lines shows 32767,
    // the largest year an `int16_t` can hold.
    return std::clamp(year, 1, INT16_MAX - kYears + 1);
}

int16_t DaysInMonthOf(DateRecord date) {
    // Goes down from 31 until the date is valid, whatever day was passed in: for February 2023 it
    // refuses 31, 30 and 29 and stops at 28.
    for (date.day = 31; date.day > 1 && !VDate(date).IsValid();) --date.day;
    return date.day;
}

std::wstring NameOfDay(int32_t day, NameLength length) {
    VText name;
    // Callers may count past the end of the week: day 8 is taken as 1, and day 7 as 0.
    VSystem::GetDayName(day % kWeekDays, length, name);
    return name.ToWide();
}

std::wstring NameOfMonth(int32_t month) {
    VText name;
    VSystem::GetMonthName(month, NameLength::kFull, name);
    return name.ToWide();
}

}  // namespace

// The date's year normally stands on the fifth line: for 2024 the column runs from 2020 to 2029.
// For the year 3 it starts at 1 instead.
tsDateMenu::tsDateMenu(ICommandOwner* owner, DateRecord date)
    : tsPickerMenu(owner),
      date_(date),
      first_week_day_(gSystem->GetFirstDayOfWeek()),
      first_year_(ValidFirstYear(date.year - kYearsBefore)) {}

std::optional<DateRecord> tsDateMenu::GetChosenDate() const {
    // A gap or a blank day still counts as inside, so the date is returned there even if the
    // pointer has changed nothing.
    return pointer_inside_ && IsYearShown() ? std::optional(date_) : std::nullopt;
}

MenuItemNumber tsDateMenu::GetFirstDayItem() const {
    const int32_t week_day = VDate({1, date_.month, date_.year}).GetDayOfWeek();
    // Adding 7 keeps the difference from going negative. If the month begins on weekday 1 and the
    // week on weekday 2, this gives (1 - 2 + 7) % 7 + 1 = 7, the last column.
    return (week_day - first_week_day_ + kWeekDays) % kWeekDays + 1;
}

bool tsDateMenu::IsYearShown() const {
    return date_.year >= first_year_ && date_.year < first_year_ + kYears;
}

// Layout

VExtent tsDateMenu::GetMenuSize(VPainter& painter, int32_t) {
    painter.SetLookFont(LookFont::kMenu);
    const auto width_of = [&](const VStringView& text) {
        return TruncateToPixel(painter.GetStringWidth(text));
    };
    int32_t month_width = 0;
    for (int32_t month = 1; month <= kMonths; ++month)
        month_width = std::max(month_width, width_of(NameOfMonth(month)));

    // `ItemAt` divides by the line height, so it must not be 0.
    line_height_ = std::max(painter.GetLineHeight(), 1);
    day_size_ = {width_of(L" 99 ") + kDayPadding, line_height_ + kDayPadding};
    // The three lines above the grid hold the title and the letters of the weekdays.
    days_ = {0, line_height_ * kLinesAboveDays, day_size_.width * kWeekDays, day_size_.height * kWeeks};
    months_ = {days_.Right() + kColumnGap, 0, month_width + width_of(L"  "), line_height_ * kMonths};
    years_ = {months_.Right() + kColumnGap, kArrowSize, width_of(L" 9999 "), line_height_ * kYears};
    return {years_.Right(), months_.height};
}

VRect tsDateMenu::GetItemRect(MenuItemNumber item) const {
    // The arrows have to be tested first: `kDownArrow` is 2000, which is above `kFirstMonthItem`
    // and would be taken for a month.
    if (item == kUpArrow || item == kDownArrow) {
        return {years_.Right() - years_.width / 2 - kArrowSize / 2,
                item == kUpArrow ? 0 : months_.height - line_height_, kArrowSize, kArrowSize};
    }
    if (item >= kFirstYearItem)
        return {years_.left, years_.top + (item - kFirstYearItem) * line_height_ + 1, years_.width,
                line_height_};
    if (item >= kFirstMonthItem)
        return {months_.left, (item - kFirstMonthItem) * line_height_, months_.width, line_height_};
    if (item < 1) return {};
    return {{(item - 1) % kWeekDays * day_size_.width, days_.top + (item - 1) / kWeekDays * day_size_.height},
            day_size_};
}

MenuItemNumber tsDateMenu::ItemAt(VPoint point) const {
    if (days_.ContainsPoint(point)) {
        const MenuItemNumber item =
            (point.y - days_.top) / day_size_.height * kWeekDays + point.x / day_size_.width + 1;
        // If the first day is item 3, item 12 is day 10, while items 1 and 2 give -1 and 0 and
        // count as blank.
        const int32_t day = item - GetFirstDayItem() + 1;
        return day >= 1 && day <= DaysInMonthOf(date_) ? item : 0;
    }
    if (months_.ContainsPoint(point)) return kFirstMonthItem + point.y / line_height_;
    if (years_.ContainsPoint(point)) return kFirstYearItem + (point.y - years_.top) / line_height_;
    for (const MenuItemNumber arrow : {kUpArrow, kDownArrow}) {
        if (IsInOrOnEdge(GetItemRect(arrow), point)) return arrow;
    }
    return 0;
}

// The pointer

MenuItemNumber tsDateMenu::TrackMouse(VPainter& painter, VExtent size, VPoint point, MenuItemNumber) {
    // Kept for `GetChosenDate`, which asks where the pointer was last.
    pointer_inside_ = IsInOrOnEdge({{}, size}, point);
    const MenuItemNumber item = pointer_inside_ ? ItemAt(point) : 0;
    if (item == kUpArrow || item == kDownArrow) {
        ScrollYears(painter, item == kUpArrow ? -1 : 1);
    } else if (item != 0) {
        Pick(painter, item);
    }
    return item;
}

void tsDateMenu::Pick(VPainter& painter, MenuItemNumber item) {
    DateRecord picked = date_;
    if (item >= kFirstYearItem) {
        picked.year = static_cast<int16_t>(first_year_ + item - kFirstYearItem);
    } else if (item >= kFirstMonthItem) {
        picked.month = static_cast<int16_t>(item - kFirstMonthItem + 1);
    } else {
        picked.day = static_cast<int16_t>(item - GetFirstDayItem() + 1);
    }
    // A shorter month cuts the day: 31 January 2023 becomes 28 February. The day stays at 28 if a
    // longer month is picked next.
    picked.day = std::min(picked.day, DaysInMonthOf(picked));
    // Moving within one item changes nothing, so nothing is drawn again and the menu does not
    // flicker.
    if (picked == date_) return;

    const DateRecord old = std::exchange(date_, picked);
    DrawTitle(painter);
    // Even a new day alone moves the mark in the grid, and a new month or year also shifts the
    // days to other columns.
    DrawDays(painter);
    if (picked.month != old.month) DrawMonths(painter);
    if (picked.year != old.year) DrawYears(painter);
}

void tsDateMenu::ScrollYears(VPainter& painter, int32_t step) {
    const uint32_t now = VSystem::GetTicks();
    // The unsigned difference stays right when the tick counter wraps. Calls within 9 ticks of the
    // last step do nothing, so the speed does not depend on how often the pointer is tracked.
    if (now - last_scroll_tick_ < kTicksPerScroll) return;
    last_scroll_tick_ = now;
    // Only the view of the years moves; `date_` stays as it is, even when its year goes out of
    // sight.
    first_year_ = ValidFirstYear(first_year_ + step);
    DrawYears(painter);
}

// Drawing

void tsDateMenu::DrawMenu(VPainter& painter, VExtent size) {
    PaintBackground(painter, {{}, size});
    DrawTitle(painter);
    for (int32_t column = 0; column < kWeekDays; ++column) {
        // The letters stand one day's height above the first week. `DrawDays` paints only the
        // grid, so they need drawing just once.
        DrawCentred(painter, NameOfDay(first_week_day_ + column, NameLength::kAbbreviated).substr(0, 1),
                    GetItemRect(column + 1).MovedBy({0, -day_size_.height}));
    }
    DrawDays(painter);
    DrawMonths(painter);
    DrawYears(painter);
    for (const MenuItemNumber arrow : {kUpArrow, kDownArrow}) {
        VIcon icon(gEngine->GetResFile(), arrow == kUpArrow ? kUpIcon : kDownIcon);
        icon.SetPosition(GetItemRect(arrow).left, GetItemRect(arrow).top);
        painter.DrawIcon(icon);
    }
}

void tsDateMenu::DrawTitle(VPainter& painter) const {
    const VRect box(0, 0, months_.left, line_height_);
    PaintBackground(painter, box);
    DrawCentred(painter,
                NameOfDay(VDate(date_).GetDayOfWeek(), NameLength::kFull) + L' ' +
                    std::to_wstring(date_.day) + L' ' + NameOfMonth(date_.month) + L' ' +
                    std::to_wstring(date_.year),
                box);
}

void tsDateMenu::DrawDays(VPainter& painter) const {
    // The mark is made by inverting, so the grid has to be painted afresh first: inverting the
    // same day twice would remove its mark.
    PaintBackground(painter, days_);
    const MenuItemNumber before_first = GetFirstDayItem() - 1;
    for (int32_t day = DaysInMonthOf(date_); day >= 1; --day)
        DrawCentred(painter, std::to_wstring(day), GetItemRect(before_first + day));
    painter.InvertRect(GetItemRect(before_first + date_.day));
}

void tsDateMenu::DrawMonths(VPainter& painter) const {
    PaintBackground(painter, months_);
    painter.SetLookFont(LookFont::kMenu);
    for (int32_t month = 1; month <= kMonths; ++month) {
        painter.DrawTextBox(L' ' + NameOfMonth(month), HorizontalAlign::kLeft, VerticalAlign::kCenter,
                            GetItemRect(kFirstMonthItem + month - 1), TextFit::kEllipsis);
    }
    painter.InvertRect(GetItemRect(kFirstMonthItem + date_.month - 1));
}

void tsDateMenu::DrawYears(VPainter& painter) const {
    // `GetItemRect` puts the years one pixel below the top of `years_`, so the background is moved
    // along with them.
    PaintBackground(painter, years_.MovedBy({0, 1}));
    for (int32_t line = 0; line < kYears; ++line)
        DrawCentred(painter, std::to_wstring(first_year_ + line), GetItemRect(kFirstYearItem + line));
    // Without this test, a year just before the column would give an item below `kFirstYearItem`,
    // and a rectangle worked out as if for a month.
    if (IsYearShown()) painter.InvertRect(GetItemRect(kFirstYearItem + date_.year - first_year_));
}
