// SYLK's *pictures* are display formats. Records name them by number, which each producer gives its own way.
#pragma once

#include <cstdint>
#include <string_view>

#include "model/styles/display_format.h"

namespace sylk {

/// Tessera's pictures from 1 to this one are the built-in number formats. The date-time formats follow.
inline constexpr int32_t kLastNumberPicture = 18;

enum class PictureNumbering { kUnknown, kCommon, kOwn };
[[nodiscard]] PictureNumbering PictureNumberingOf(std::string_view producer);

/// Sets the number format and the date-time format, unless the numbering is unknown.
void SetFormatsOfPicture(tsStyleFormats& formats, int32_t picture, PictureNumbering numbering);

[[nodiscard]] constexpr bool IsDateFormat(uint16_t format) {
    return format >= kFormatShortDate && format < kFormatFirstTime;
}
[[nodiscard]] constexpr bool ShowsTimeOfDate(uint16_t format) {
    return format >= kFormatLongDateAndTime && format < kFormatFirstTime;
}
[[nodiscard]] constexpr bool ShowsOnlyDate(uint16_t format) {
    return IsDateFormat(format) && !ShowsTimeOfDate(format);
}

}  // namespace sylk
