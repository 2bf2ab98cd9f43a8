#pragma once

#include <cstdint>

/// A calendar date as the host and the plug-in exchange it. All zero is the empty date.
struct DateRecord {
    int16_t day = 0;
    int16_t month = 0;  ///< 1 to 12.
    int16_t year = 0;   ///< In full, such as 2024.

    friend constexpr bool operator==(const DateRecord&, const DateRecord&) = default;
};
static_assert(sizeof(DateRecord) == 6);
