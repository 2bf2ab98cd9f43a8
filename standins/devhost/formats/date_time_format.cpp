#include "devhost/formats/date_time_format.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <charconv>
#include <chrono>
#include <cstdlib>
#include <limits>

namespace devhost {
namespace {

constexpr int64_t kSecondsPerMinute = 60;
constexpr int64_t kSecondsPerHour = 3600;
constexpr int64_t kSecondsPerDay = 86400;
constexpr int64_t kHoursPerHalfDay = 12;
constexpr size_t kAbbreviationLength = 3;
constexpr int16_t kClockFormat = 5;

constexpr std::array<std::string_view, 8> kDatePatterns = {
    "{m}/{d}/{yyyy}", "{m}/{d}/{yyyy}",      "{Day}, {Mon} {d}, {yyyy}", "{Weekday}, {Month} {d}, {yyyy}",
    "{mm}/{dd}/{yy}", "{Month} {d}, {yyyy}", "{Mon} {d}, {yyyy}",        "{mm}/{dd}/{yyyy}"};

constexpr std::array<std::string_view, 6> kTimePatterns = {
    "{hh}:{mm}:{ss}", "{hh}:{mm}:{ss}", "{hh}:{mm}", "{h}:{mm}:{ss}", "{hours} {minutes}", "{h12}:{mm} {AM}"};

constexpr std::array<std::string_view, 7> kDayNames = {"Sunday",   "Monday", "Tuesday", "Wednesday",
                                                       "Thursday", "Friday", "Saturday"};
constexpr std::array<std::string_view, 12> kMonthNames = {"January",   "February", "March",    "April",
                                                          "May",       "June",     "July",     "August",
                                                          "September", "October",  "November", "December"};

template <size_t kCount>
std::string_view Choose(const std::array<std::string_view, kCount>& patterns, int16_t format) {
    return patterns[format >= 0 && static_cast<size_t>(format) < kCount ? format : 0];
}

/// Replaces each name in braces by `field(name)`; nothing at all when one of them is empty.
template <typename Field>
std::string Fill(std::string_view pattern, Field field) {
    std::string text;
    for (size_t open = pattern.find('{'); open != pattern.npos; open = pattern.find('{')) {
        const size_t close = pattern.find('}');
        const std::string value = field(pattern.substr(open + 1, close - open - 1));
        if (value.empty()) return {};
        text.append(pattern.substr(0, open)).append(value);
        pattern.remove_prefix(close + 1);
    }
    return text.append(pattern);
}

std::string Padded(int64_t number, size_t digit_count) {
    const std::string digits = std::to_string(std::abs(number));
    return std::string(number < 0 ? "-" : "")
               .append(digit_count - std::min(digit_count, digits.size()), '0') +
           digits;
}

std::string Counted(int64_t count, std::string_view noun) {
    return std::to_string(count).append(" ").append(noun).append(count == 1 ? "" : "s");
}

std::string DateName(DateRecord date, std::string_view name) {
    const auto day = std::chrono::year(date.year) / date.month / date.day;
    if (date.day != static_cast<uint8_t>(date.day) || date.month != static_cast<uint8_t>(date.month) ||
        !day.ok())
        return {};
    const std::string_view full = name.starts_with('M') ? kMonthNames[date.month - 1]
                                                        : kDayNames[std::chrono::weekday(day).c_encoding()];
    return std::string(name.size() == kAbbreviationLength ? full.substr(0, kAbbreviationLength) : full);
}

std::string DateField(DateRecord date, std::string_view name) {
    switch (name.front()) {
        case 'd': return Padded(date.day, name.size());
        case 'm': return Padded(date.month, name.size());
        case 'y': return Padded(name == "yy" ? date.year % 100 : date.year, name.size());
        default: return DateName(date, name);
    }
}

std::string TimeField(int64_t seconds, std::string_view name) {
    const int64_t hours = seconds / kSecondsPerHour;
    const int64_t minutes = seconds % kSecondsPerHour / kSecondsPerMinute;
    if (name == "hours") return Counted(hours, "hour");
    if (name == "minutes") return Counted(minutes, "minute");
    if (name == "h12") return std::to_string((hours + kHoursPerHalfDay - 1) % kHoursPerHalfDay + 1);
    if (name == "AM") return hours < kHoursPerHalfDay ? "AM" : "PM";
    if (name == "mm") return Padded(minutes, name.size());
    return Padded(name == "ss" ? seconds % kSecondsPerMinute : hours, name.size());
}

/// The fields of a pattern in numbers, as the country writes them.
std::string InStyle(std::string_view pattern, DateStyle style) {
    std::string text;
    for (const char field : style.order) {
        if (!text.empty()) text += style.separator;
        const size_t open = pattern.find(std::string{'{', field});
        text += pattern.substr(open, pattern.find('}', open) + 1 - open);
    }
    return text;
}

bool Take(std::string_view& text, std::string_view prefix) {
    if (!text.starts_with(prefix)) return false;
    text.remove_prefix(prefix.size());
    return true;
}

std::optional<int64_t> TakeNumber(std::string_view& text) {
    uint32_t number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc()) return std::nullopt;
    text.remove_prefix(end - text.data());
    return number;
}

/// Arabic countries write a mark of direction before the separator of a date.
char LocaleChar(LCTYPE type) {
    char text[8] = {};
    ::GetLocaleInfoA(LOCALE_USER_DEFAULT, type, text, sizeof text);
    return *std::ranges::find_if(text, [](char character) { return character >= 0; });
}

}  // namespace

DateStyle& UserDateStyle() {
    static DateStyle style = [] {
        constexpr std::array<std::string_view, 3> kOrders = {"mdy", "dmy", "ymd"};
        return DateStyle{Choose(kOrders, static_cast<int16_t>(LocaleChar(LOCALE_IDATE) - '0')),
                         LocaleChar(LOCALE_SDATE), LocaleChar(LOCALE_STIME)};
    }();
    return style;
}

std::string FormatDate(DateRecord date, int16_t format, DateStyle style) {
    const std::string_view pattern = Choose(kDatePatterns, format);
    const bool has_names = pattern.find('/') == pattern.npos;
    return Fill(has_names ? std::string(pattern) : InStyle(pattern, style),
                [&](std::string_view name) { return DateField(date, name); });
}

std::optional<DateRecord> ParseDate(std::string_view text, DateStyle style) {
    DateRecord date;
    for (const char field : style.order) {
        if (field != style.order.front() && !Take(text, {&style.separator, 1})) return std::nullopt;
        const std::optional<int64_t> number = TakeNumber(text);
        if (!number || *number > std::numeric_limits<int16_t>::max()) return std::nullopt;
        (field == 'd' ? date.day : field == 'm' ? date.month : date.year) = static_cast<int16_t>(*number);
    }
    return text.empty() ? std::optional(date) : std::nullopt;
}

std::string FormatTime(int32_t seconds, int16_t format, DateStyle style) {
    const int64_t shown =
        format == kClockFormat ? (seconds % kSecondsPerDay + kSecondsPerDay) % kSecondsPerDay : seconds;
    const auto field = [&](std::string_view name) { return TimeField(std::abs(shown), name); };
    std::string text = Fill(Choose(kTimePatterns, format), field);
    std::ranges::replace(text, ':', style.time_separator);
    return std::string(shown < 0 ? "-" : "").append(text);
}

std::optional<int32_t> ParseTime(std::string_view text, DateStyle style) {
    std::string compact;
    for (const unsigned char character : text) {
        if (character != ' ') compact += static_cast<char>(std::toupper(character));
    }
    const std::string_view separator(&style.time_separator, 1);
    std::string_view rest = compact;
    const bool negative = Take(rest, "-");
    std::optional<int64_t> hours = TakeNumber(rest);
    const std::optional<int64_t> minutes = Take(rest, separator) ? TakeNumber(rest) : 0;
    const std::optional<int64_t> seconds = Take(rest, separator) ? TakeNumber(rest) : 0;
    if (!hours || !minutes || !seconds || !(rest.empty() || rest == "AM" || rest == "PM"))
        return std::nullopt;

    if (!rest.empty()) hours = *hours % kHoursPerHalfDay + (rest == "PM" ? kHoursPerHalfDay : 0);
    const int64_t total = *hours * kSecondsPerHour + *minutes * kSecondsPerMinute + *seconds;
    if (total > std::numeric_limits<int32_t>::max()) return std::nullopt;
    return static_cast<int32_t>(negative ? -total : total);
}

}  // namespace devhost
