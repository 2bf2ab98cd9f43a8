#pragma once

#include <cstdint>
#include <string>

namespace oldpack {

enum class DateOrder : int32_t {
    kMonthDayYear = 0,
    kDayMonthYear = 1,
    kYearMonthDay = 2,
    kMonthYearDay = 3,
    kDayYearMonth = 4,
    kYearDayMonth = 5,
};

/// Whether the unit is a space that many languages write between thousands.
[[nodiscard]] constexpr bool IsNoBreakSpace(wchar_t unit) {
    return unit == L'\u00A0' || unit == L'\u202F';
}

/// Whether the unit is a mark that Arabic countries have before each separator of a date. Nobody types it.
[[nodiscard]] constexpr bool IsDirectionMark(wchar_t unit) {
    return unit == L'\u200E' || unit == L'\u200F' || unit == L'\u061C';
}

/// What the user's locale says about numbers, dates and times.
struct LocaleSettings {
    wchar_t decimal_separator = L'.';
    wchar_t thousands_separator = L',';  ///< A no-break space is given as a space.
    wchar_t date_separator = L'/';
    wchar_t time_separator = L':';
    std::wstring morning_designator;  ///< Empty, or beginning with a space; at most 8 characters.
    std::wstring evening_designator;
    int32_t first_day_of_week = 0;                    ///< 0 is Sunday.
    DateOrder date_order = DateOrder::kMonthDayYear;  ///< Of dates in figures.
};

}  // namespace oldpack
