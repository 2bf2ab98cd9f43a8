#pragma once

// Reading numbers, dates and times as a user types them. These never fail: they answer what they could read.

#include <cstdint>
#include <optional>
#include <string_view>

#include "abi/date_record.h"
#include "values/intl/locale_settings.h"

namespace oldpack {

// The number readers look at the first 79 characters, and skip those that have no place in a number.

/// Drops the fraction. Wraps at 32 bits; with an exponent, a number out of range gives the smallest.
[[nodiscard]] int32_t ParseLong(std::wstring_view text, const LocaleSettings& locale);
/// Knows no exponent. Wraps at 64 bits.
[[nodiscard]] int64_t ParseLong8(std::wstring_view text, const LocaleSettings& locale);
/// The whole part of a size or a percentage. Before any but three digits, a point or a comma is a decimal one
/// in any country, so that 9.5 is never 95.
[[nodiscard]] int32_t ParseSize(std::wstring_view text);
/// The double nearest to the digits.
[[nodiscard]] double ParseReal(std::wstring_view text, const LocaleSettings& locale);

/// Three numbers between date separators. The year stays as written; day and month are at least 1, but need
/// not exist.
[[nodiscard]] std::optional<DateRecord> ParseDate(std::wstring_view text, const LocaleSettings& locale);

/// Seconds, from hours with minutes and perhaps seconds, or with the word for morning or evening.
[[nodiscard]] std::optional<int32_t> ParseTime(std::wstring_view text, const LocaleSettings& locale);

// What somebody may mean by a text that they type. It is read as a number, a date or a time only where
// nothing that was typed would be lost, or meant otherwise.

enum class NumberForm : uint8_t {
    kNone,
    kLong,
    kReal,
    /// A number of more digits than a real gives back. It is read as one only where nothing else can be.
    kTooLong,
};
[[nodiscard]] NumberForm GetNumberForm(std::wstring_view text, const LocaleSettings& locale);

/// For a text that `ParseTime` reads: whether a time is meant. Where times have points, only two digits after
/// each make that sure. Otherwise 1. begins a line, 24.12. is a date without its year, and 9.5 a number from
/// another country.
[[nodiscard]] bool MayBeTime(std::wstring_view text, const LocaleSettings& locale);

}  // namespace oldpack
