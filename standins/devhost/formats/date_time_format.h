#pragma once

// The host's numbered date and time formats, with English names. An unknown number counts as 0.

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "abi/date_record.h"

namespace devhost {

/// How a country writes dates and times in numbers.
struct DateStyle {
    std::string_view order = "mdy";
    char separator = '/';
    char time_separator = ':';
};

/// How the user's country writes dates and times, until somebody changes it.
[[nodiscard]] DateStyle& UserDateStyle();

/// 0, 1: 3/5/2024.  2: Tue, Mar 5, 2024.  3: Tuesday, March 5, 2024.  4: 03/05/24.  5: March 5, 2024.
/// 6: Mar 5, 2024.  7: 03/05/2024.  The formats with names give nothing for a day that does not exist.
[[nodiscard]] std::string FormatDate(DateRecord date, int16_t format, DateStyle style = {});

/// A date in numbers, as the country writes it.
[[nodiscard]] std::optional<DateRecord> ParseDate(std::string_view text, DateStyle style = {});

/// 0, 1: 09:05:07.  2: 09:05.  3: 9:05:07.  4: 9 hours 5 minutes.  5: 9:05 AM.
/// Only format 5 folds a time into one day.
[[nodiscard]] std::string FormatTime(int32_t seconds, int16_t format, DateStyle style = {});

/// The seconds of hours, minutes and seconds as the country divides them, with an optional sign, "AM" or
/// "PM".
[[nodiscard]] std::optional<int32_t> ParseTime(std::string_view text, DateStyle style = {});

}  // namespace devhost
