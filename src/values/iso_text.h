#pragma once

#include <cstdint>

#include "values/strings/text.h"

namespace oldpack {

/// Where a number stands in a text of the form 2024-03-05T13:05:09.
struct IsoField {
    int32_t first;
    int32_t count;

    [[nodiscard]] int32_t ReadFrom(const VString& text) const {
        VStr<31> digits = text;
        digits.KeepRange(first, count);
        return digits.GetLong();
    }
};

inline constexpr IsoField kIsoYear = {1, 4};
inline constexpr IsoField kIsoMonth = {6, 2};
inline constexpr IsoField kIsoDay = {9, 2};
inline constexpr IsoField kIsoHours = {12, 2};
inline constexpr IsoField kIsoMinutes = {15, 2};
inline constexpr IsoField kIsoSeconds = {18, 2};

}  // namespace oldpack
