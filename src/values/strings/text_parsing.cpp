#include "values/strings/text_parsing.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <limits>
#include <ranges>
#include <string>
#include <string_view>

#include "core/ascii.h"
#include "values/hour.h"
#include "values/intl/intl_manager.h"
#include "values/rounding.h"

namespace oldpack {
namespace {

constexpr size_t kMaxNumberLength = 79;
/// Far beyond the range of reals, and far from overflowing.
constexpr int32_t kMaxExponent = 99999;
/// A text of this many characters may spell more than a long holds.
constexpr size_t kLengthOfLargeNumbers = 9;
constexpr int32_t kHoursPerHalfDay = 12;
constexpr int64_t kFirstYearInFull = 1000;
constexpr size_t kDigitsOfThousands = 3;

bool IsSign(wchar_t unit) {
    return unit == L'+' || unit == L'-';
}

bool HasMinus(std::wstring_view text) {
    return text.find(L'-') != text.npos;
}

bool IsBlank(wchar_t unit) {
    return unit == L' ' || IsNoBreakSpace(unit);
}

bool DividesThousands(wchar_t unit, const LocaleSettings& locale) {
    return IsBlank(unit) || unit == locale.thousands_separator;
}

std::wstring_view Before(std::wstring_view text, wchar_t end) {
    return text.substr(0, text.find(end));
}

std::wstring_view BeforeExponent(std::wstring_view number) {
    return number.substr(0, number.find_first_of(L"eE"));
}

bool AreDigits(std::wstring_view text) {
    return std::ranges::all_of(text, IsAsciiDigit);
}

std::wstring_view WithoutSign(std::wstring_view text) {
    return text.substr(!text.empty() && IsSign(text.front()) ? 1 : 0);
}

std::wstring_view WithoutBlanksBehind(std::wstring_view text) {
    while (!text.empty() && IsBlank(text.back())) text.remove_suffix(1);
    return text;
}

/// The digits of a text as a number that goes no higher than `limit`.
int64_t SaturatedDigits(std::wstring_view text, int32_t limit) {
    int64_t number = 0;
    for (const wchar_t unit : text) {
        if (IsAsciiDigit(unit)) number = std::min<int64_t>(number * 10 + (unit - L'0'), limit);
    }
    return number;
}

template <typename Unsigned>
struct WrappedInteger {
    Unsigned magnitude = 0;
    bool negative = false;

    /// A minus counts until the first digit other than 0.
    explicit WrappedInteger(std::wstring_view text) {
        for (const wchar_t unit : text) {
            if (unit == L'-' && magnitude == 0) negative = true;
            if (IsAsciiDigit(unit)) magnitude = magnitude * 10 + (unit - L'0');
        }
    }

    std::make_signed_t<Unsigned> Value() const { return negative ? -magnitude : magnitude; }
};

struct NumberParts {
    std::wstring_view integer;
    std::wstring_view fraction;
    int32_t exponent = 0;
};

std::wstring_view NumberText(std::wstring_view text) {
    return Before(text.substr(0, kMaxNumberLength), L'\0');
}

NumberParts SplitNumber(std::wstring_view text, const LocaleSettings& locale) {
    text = NumberText(text);
    const std::wstring_view mantissa = BeforeExponent(text);
    const std::wstring_view exponent = text.substr(mantissa.size());
    const std::wstring_view integer = Before(mantissa, locale.decimal_separator);
    const auto magnitude = static_cast<int32_t>(SaturatedDigits(exponent, kMaxExponent));
    return {integer, mantissa.substr(integer.size()), HasMinus(exponent) ? -magnitude : magnitude};
}

char* CopyDigits(std::wstring_view text, char* target) {
    return std::copy_if(text.begin(), text.end(), target, IsAsciiDigit);
}

/// None when it lies beyond the range of reals, or is too near to 0.
std::optional<double> ParseMagnitude(const NumberParts& parts) {
    std::array<char, kMaxNumberLength + sizeof "0.e-99999"> plain;
    char* end = plain.begin();
    *end++ = '0';
    end = CopyDigits(parts.integer, end);
    *end++ = '.';
    end = CopyDigits(parts.fraction, end);
    *end++ = 'e';
    end = std::to_chars(end, plain.end(), parts.exponent).ptr;

    double magnitude = 0;
    if (std::from_chars(plain.begin(), end, magnitude).ec == std::errc::result_out_of_range)
        return std::nullopt;
    return magnitude;
}

/// Up to three runs of digits between separators.
struct Fields {
    static constexpr int32_t kMaxValue = std::numeric_limits<int32_t>::max();

    std::array<std::optional<int64_t>, 3> values;
    size_t count = 0;
};

std::optional<Fields> SplitFields(std::wstring_view text, wchar_t separator) {
    Fields fields;
    for (std::optional<int64_t>& value : fields.values) {
        const std::wstring_view digits = Before(text, separator);
        if (!AreDigits(digits)) break;
        if (!digits.empty()) value = SaturatedDigits(digits, Fields::kMaxValue);
        ++fields.count;
        if (digits.size() == text.size()) return fields;
        text.remove_prefix(digits.size() + 1);
    }
    return std::nullopt;
}

/// Many languages with points in their dates write 5. 3. 2024, and some 5. 3. 2024. with a last one.
std::wstring WithoutBlanksOfDate(std::wstring_view text, wchar_t separator) {
    if (separator != L'.') return std::wstring(text);
    if (text.ends_with(separator)) text.remove_suffix(1);
    std::wstring plain;
    for (const wchar_t unit : text) {
        if (!IsBlank(unit) || !plain.ends_with(separator)) plain += unit;
    }
    return plain;
}

/// Removes the word for morning or evening, in either case, from the end of a time.
bool RemoveDesignator(std::wstring_view& text, std::wstring_view word) {
    if (word.empty() || word.size() > text.size()) return false;
    const size_t start = text.size() - word.size();
    if (GetDefaultIntlMgr().CompareUnits(text.substr(start), word, CaseMode::kIgnore) != 0) return false;
    text = WithoutBlanksBehind(text.substr(0, start));
    return true;
}

/// Whether these are digits, perhaps with separators that are all alike and only group thousands, as in 1,234
/// or 1 234. A text in which they divide anything else has to stay what it is: 030 1234 is a telephone
/// number, 31.12.2026 a date, and 12,50 or 1 234.567 a number from another country.
bool IsWholeNumber(std::wstring_view text, const LocaleSettings& locale) {
    if (AreDigits(text)) return true;
    if (text.starts_with(L'0')) return false;

    size_t digits = 0;
    wchar_t separator = 0;
    for (const wchar_t unit : std::views::reverse(text)) {
        if (IsAsciiDigit(unit)) {
            ++digits;
            continue;
        }
        // In India, all groups but the last have two digits.
        const bool is_group = digits == kDigitsOfThousands || (digits == 2 && separator == L',');
        if (!is_group || !DividesThousands(unit, locale)) return false;
        const wchar_t kind = IsBlank(unit) ? L' ' : locale.thousands_separator;
        if (separator != 0 && kind != separator) return false;
        separator = kind;
        digits = 0;
    }
    return digits > 0 && digits <= kDigitsOfThousands;
}

/// Whether it is a whole number with its sign in front, and the result a real.
bool IsSoundExponent(std::wstring_view exponent, std::wstring_view number, const LocaleSettings& locale) {
    const std::wstring_view digits = WithoutSign(exponent);
    return !digits.empty() && AreDigits(digits) && ParseMagnitude(SplitNumber(number, locale));
}

/// A country's code never begins with 0, as the numbers of some programs do, and points or commas show an
/// amount: +0000001250 and +1,234,567,890 are no telephone numbers.
bool IsTelephone(std::wstring_view whole_number) {
    constexpr ptrdiff_t kFewestDigits = 9;
    return whole_number.starts_with(L'+') && !whole_number.starts_with(L"+0") &&
           std::ranges::count_if(whole_number, IsAsciiDigit) >= kFewestDigits &&
           std::ranges::all_of(whole_number.substr(1),
                               [](wchar_t unit) { return IsAsciiDigit(unit) || IsBlank(unit); });
}

/// Whether a real gives all of such a whole number back. That of a parcel may be too long, and would lose its
/// end, and that of a telephone its plus.
bool FitsReal(std::wstring_view whole_number) {
    if (IsTelephone(whole_number)) return false;
    std::string digits;
    for (const wchar_t unit : whole_number) {
        if (IsAsciiDigit(unit)) digits += static_cast<char>(unit);
    }
    std::string_view typed = digits;
    typed.remove_prefix(std::min(typed.find_first_not_of('0'), typed.size()));
    typed = typed.substr(0, typed.find_last_not_of('0') + 1);
    if (typed.size() <= std::numeric_limits<double>::digits10) return true;

    // Beyond this, a real gives only some numbers back. They would be strays in a column of texts.
    constexpr uint64_t kLastOfAll = uint64_t{1} << std::numeric_limits<double>::digits;
    uint64_t value = 0;
    const auto read = std::from_chars(digits.data(), digits.data() + digits.size(), value);
    return read.ec == std::errc() && value <= kLastOfAll;
}

}  // namespace

int32_t ParseLong(std::wstring_view text, const LocaleSettings& locale) {
    const NumberParts parts = SplitNumber(text, locale);
    if (parts.exponent != 0) return Truncate<int32_t>(ParseReal(text, locale));
    return WrappedInteger<uint32_t>(parts.integer).Value();
}

int64_t ParseLong8(std::wstring_view text, const LocaleSettings& locale) {
    return WrappedInteger<uint64_t>(Before(NumberText(text), locale.decimal_separator)).Value();
}

int32_t ParseSize(std::wstring_view text) {
    const size_t mark = text.find_last_of(L".,");
    if (mark != text.npos) {
        const size_t end = std::min(text.find_first_not_of(L"0123456789", mark + 1), text.size());
        if (end - mark - 1 != kDigitsOfThousands) text = text.substr(0, mark);
    }
    const auto size = static_cast<int32_t>(SaturatedDigits(text, std::numeric_limits<int32_t>::max()));
    return HasMinus(text) ? -size : size;
}

double ParseReal(std::wstring_view text, const LocaleSettings& locale) {
    const NumberParts parts = SplitNumber(text, locale);
    const double beyond_range = parts.exponent > 0 ? std::numeric_limits<double>::infinity() : 0;
    const double magnitude = ParseMagnitude(parts).value_or(beyond_range);
    return HasMinus(parts.integer) ? -magnitude : magnitude;
}

std::optional<DateRecord> ParseDate(std::wstring_view text, const LocaleSettings& locale) {
    using Field = int16_t DateRecord::*;
    constexpr Field kDay = &DateRecord::day;
    constexpr Field kMonth = &DateRecord::month;
    constexpr Field kYear = &DateRecord::year;
    static constexpr std::array<std::array<Field, 3>, 6> kFieldsByOrder = {{
        {kMonth, kDay, kYear},
        {kDay, kMonth, kYear},
        {kYear, kMonth, kDay},
        {kMonth, kYear, kDay},
        {kDay, kYear, kMonth},
        {kYear, kDay, kMonth},
    }};

    if (text.empty() || !IsAsciiDigit(text.front())) return std::nullopt;
    std::wstring unmarked(text);
    std::erase_if(unmarked, IsDirectionMark);
    const std::wstring plain = WithoutBlanksOfDate(unmarked, locale.date_separator);
    const std::optional<Fields> fields = SplitFields(plain, locale.date_separator);
    if (!fields) return std::nullopt;
    // Headings are numbered like 1. 2. 3. too.
    if (plain.size() != unmarked.size() &&
        std::ranges::none_of(fields->values, [](const auto& value) { return value >= kFirstYearInFull; }))
        return std::nullopt;
    DateRecord date;
    for (size_t index = 0; index < fields->values.size(); ++index) {
        const std::optional<int64_t> value = fields->values[index];
        if (!value || *value > std::numeric_limits<int16_t>::max()) return std::nullopt;
        date.*kFieldsByOrder[static_cast<size_t>(locale.date_order)][index] = static_cast<int16_t>(*value);
    }
    if (date.day == 0 || date.month == 0) return std::nullopt;
    return date;
}

std::optional<int32_t> ParseTime(std::wstring_view text, const LocaleSettings& locale) {
    const bool morning = RemoveDesignator(text, locale.morning_designator);
    const bool evening = !morning && RemoveDesignator(text, locale.evening_designator);
    if (text.empty() || text.starts_with(locale.time_separator)) return std::nullopt;
    const bool negative = text.starts_with(L'-');

    const std::optional<Fields> fields = SplitFields(text.substr(negative ? 1 : 0), locale.time_separator);
    if (!fields || (fields->count == 1 && !morning && !evening)) return std::nullopt;
    int64_t hours = fields->values[0].value_or(0);
    const int64_t minutes = fields->values[1].value_or(0);
    const int64_t seconds = fields->values[2].value_or(0);
    if (minutes >= kMinutesPerHour || seconds >= kSecondsPerMinute) return std::nullopt;

    if ((morning || evening) && hours > kHoursPerHalfDay) return std::nullopt;
    if ((morning || evening) && hours == kHoursPerHalfDay) hours = 0;
    if (evening) hours += kHoursPerHalfDay;
    const int64_t total = hours * kSecondsPerHour + minutes * kSecondsPerMinute + seconds;
    if (total > std::numeric_limits<int32_t>::max()) return std::nullopt;
    return static_cast<int32_t>(negative ? -total : total);
}

NumberForm GetNumberForm(std::wstring_view text, const LocaleSettings& locale) {
    const std::wstring_view mantissa = BeforeExponent(text);
    const std::wstring_view decimal = WithoutBlanksBehind(mantissa);
    const std::wstring_view integer = Before(decimal, locale.decimal_separator);
    const std::wstring_view fraction = decimal.substr(std::min(integer.size() + 1, decimal.size()));
    const std::wstring_view digits = WithoutSign(integer);
    if ((digits.empty() && fraction.empty()) || !IsWholeNumber(digits, locale) || !AreDigits(fraction))
        return NumberForm::kNone;

    const bool has_exponent = mantissa.size() < text.size();
    const bool has_fraction = integer.size() < decimal.size();
    // The point of 1.234E-02 is one before decimals, also where others part thousands.
    if (has_exponent && !has_fraction && digits.find(L'.') != digits.npos) return NumberForm::kNone;
    const bool is_whole = !has_fraction && !has_exponent;
    if (has_exponent && !IsSoundExponent(WithoutBlanksBehind(text.substr(mantissa.size() + 1)), text, locale))
        return NumberForm::kNone;
    // The readers cut a long text. That may cost a number some of its decimals, but nothing else.
    if (text.size() > kMaxNumberLength && (has_exponent || is_whole || integer.size() > kMaxNumberLength))
        return NumberForm::kNone;
    if (!is_whole) return NumberForm::kReal;
    if (text.size() < kLengthOfLargeNumbers) return NumberForm::kLong;
    return FitsReal(text) ? NumberForm::kReal : NumberForm::kTooLong;
}

bool MayBeTime(std::wstring_view text, const LocaleSettings& locale) {
    constexpr size_t kDigitsOfMinutes = 2;
    if (locale.time_separator != L'.') return true;
    for (size_t at = text.find(L'.'); at != text.npos; at = text.find(L'.', at + 1)) {
        const size_t end = std::min(text.find_first_not_of(L"0123456789", at + 1), text.size());
        if (at > 0 && IsAsciiDigit(text[at - 1]) && end - at - 1 != kDigitsOfMinutes) return false;
    }
    return true;
}

}  // namespace oldpack
