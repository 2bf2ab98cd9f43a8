#include "model/styles/display_format.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <limits>
#include <utility>

#include "core/ascii.h"
#include "core/is_one_of.h"
#include "host/plugin_strings.h"
#include "host/system/system.h"
#include "model/styles/document_lists.h"
#include "values/date.h"
#include "values/hour.h"
#include "values/rounding.h"

namespace {

constexpr int16_t kDateTimeSeparatorList = 12263;

constexpr size_t kLongestNumberFormat = 40;
constexpr size_t kLongestTextFormat = 31;
constexpr wchar_t kDigitPlaceholders[] = L"#^*0";
/// What stands between thousands: blanks as in France, and apostrophes as in Switzerland.
constexpr std::wstring_view kGroupMarks = L"., \u00A0\u202F'\u2019";

/// The host's formats that a date-time format id stands for.
struct HostFormats {
    uint16_t id;
    int16_t date;
    int16_t separator = 0;  ///< The item between date and time; 0 when no time is shown.
    int16_t time = 0;
};

constexpr HostFormats kHostFormats[] = {
    {kFormatShortDate, 1},
    {kFormatAbbreviatedDate, 2},
    {kFormatLongDate, 3},
    {kFormatPaddedDate, 7},
    {kFormatMonthDayYear, 5},
    {kFormatAbbreviatedMonthDayYear, 6},
    {kFormatLongDateAndTime, 3, 1, 5},
    {kFormatAbbreviatedDateAndTime, 2, 2, 5},
    {kFormatShortDateAndTime, 1, 3, 1},
    {kFormatMonthDayYearAndTime, 5, 4, 5},
    {kFormatPaddedDateAndTime, 7, 5, 3},
};
constexpr HostFormats kPlainDate{kNoFormat, 0};
constexpr HostFormats kPlainTimestamp{kNoFormat, 1, 1, 1};

bool IsNoFormat(uint16_t id) {
    return id == kNoFormat || id == kIdNotSet;
}

/// Null for the ids that show one part of a date, or no date at all.
const HostFormats* HostFormatsOf(uint16_t id, const HostFormats& plain) {
    if (IsNoFormat(id)) return &plain;
    const auto found = std::find_if(std::begin(kHostFormats), std::end(kHostFormats),
                                    [id](const HostFormats& formats) { return formats.id == id; });
    return found == std::end(kHostFormats) ? nullptr : found;
}

void ShowDate(const VDate& date, uint16_t id, const HostFormats* formats, VString& out) {
    const DateRecord record = date.GetDate();
    out.Clear();
    if (formats) return out.FromDateFormatted(record, formats->date);
    switch (id) {
        case kFormatDayName:
            // An empty date counts as a Sunday.
            if (record != DateRecord{}) VSystem::GetDayName(date.GetDayOfWeek(), NameLength::kFull, out);
            return;
        case kFormatDayNumber: return out.FromLong(record.day);
        case kFormatMonthName: return VSystem::GetMonthName(record.month, NameLength::kFull, out);
        case kFormatMonthNumber: return out.FromLong(record.month);
        case kFormatYear: return out.FromLong(record.year);
    }
}

template <typename Number>
tsSignClass SignOf(Number number) {
    if (number == 0) return tsSignClass::kZero;
    return number < 0 ? tsSignClass::kNegative : tsSignClass::kPositive;
}

bool IsPlaceholder(wchar_t unit) {
    return std::wstring_view(kDigitPlaceholders).find(unit) != std::wstring_view::npos;
}

wchar_t OtherMark(wchar_t point_or_comma) {
    return point_or_comma == L'.' ? L',' : L'.';
}

bool IsUsersMark(wchar_t mark) {
    const LocaleSettings& locale = gSystem->Locale();
    return mark == locale.decimal_separator || mark == locale.thousands_separator;
}

/// The point or comma that the author of a number format has before decimals. 0 where there is none, as in
/// the code 00.00.00, and where that is not sure: one before 000 may group thousands if the user's country
/// has it.
wchar_t FindDecimalMark(std::wstring_view format) {
    constexpr wchar_t kMarks[] = L".,";
    constexpr size_t kGroupSize = 3;
    format = format.substr(0, format.find(L';'));
    std::wstring_view number =
        format.substr(std::min(format.find_first_of(kDigitPlaceholders), format.size()));
    const auto end = std::ranges::find_if_not(
        number, [&](wchar_t unit) { return IsPlaceholder(unit) || IsOneOf(unit, kGroupMarks); });
    number = number.substr(0, end - number.begin());
    number = number.substr(0, number.find_last_of(kDigitPlaceholders) + 1);

    const size_t at = number.find_last_of(kMarks);
    if (at == number.npos) return 0;
    const wchar_t mark = number[at];
    const std::wstring_view integer = number.substr(0, at);
    const std::wstring_view decimals = number.substr(at + 1);
    const size_t earlier = integer.find_last_of(kGroupMarks);
    const bool is_repeated = earlier != integer.npos;
    // Of two different marks, the last one stands before the decimals.
    if (is_repeated && integer[earlier] != mark) return mark;
    const bool is_group = decimals.size() == kGroupSize;
    // Of decimals, the last ones are those that may be missing.
    const bool are_thousands = is_repeated || (decimals.front() != L'0' && decimals.back() == L'0');
    if (is_group && are_thousands) return OtherMark(mark);
    // No digit that may be missing comes after one that may not, but for decimals.
    const bool are_decimals = (integer.back() == L'0' && decimals.front() != L'0') ||
                              (decimals.front() == L'0' && decimals.back() != L'0');
    const bool may_be_group = is_group && !are_decimals && IsUsersMark(mark);
    return is_repeated || may_be_group ? 0 : mark;
}

wchar_t AsTyped(wchar_t mark) {
    if (IsNoBreakSpace(mark)) return L' ';
    return mark == L'\u2019' ? L'\'' : mark;
}

/// Keyboards have neither the curly apostrophe of the Swiss nor the blanks of the French, and Windows has
/// changed both.
VText WithUsersThousandsMark(std::wstring_view format) {
    const wchar_t users = gSystem->Locale().thousands_separator;
    std::wstring units(format);
    for (size_t at = 1; at + 1 < units.size(); ++at) {
        const bool is_between_digits = IsPlaceholder(units[at - 1]) && IsPlaceholder(units[at + 1]);
        if (is_between_digits && AsTyped(units[at]) == AsTyped(users)) units[at] = users;
    }
    return VText(units);
}

/// Puts the user's own marks between the digits. The host reads formats as its user writes numbers.
VText WithUsersMarks(const VText& format, wchar_t decimal_mark) {
    const LocaleSettings& locale = gSystem->Locale();
    const wchar_t thousands_mark = OtherMark(decimal_mark);
    const bool is_foreign = decimal_mark != locale.decimal_separator;
    if (!is_foreign && thousands_mark == locale.thousands_separator) return format;
    std::wstring units = format.ToWide();
    for (size_t at = 1; at + 1 < units.size(); ++at) {
        if (!IsPlaceholder(units[at - 1]) || !IsPlaceholder(units[at + 1])) continue;
        if (units[at] == decimal_mark) {
            units[at] = locale.decimal_separator;
        } else if (units[at] == thousands_mark || (is_foreign && IsOneOf(units[at], kGroupMarks))) {
            units[at] = locale.thousands_separator;
        }
    }
    return VText(units);
}

/// Whether it has up to ten digits and four decimals, like most that are typed.
bool IsShort(double number) {
    constexpr double kScale = 1e4;
    return std::abs(number) < 1e10 && std::round(number * kScale) / kScale == number;
}

/// How many it takes for the text to read back as the very number.
size_t CountDigits(double number) {
    std::array<char, std::numeric_limits<double>::max_digits10 + sizeof "-.e-308"> text;
    const char* end = std::to_chars(text.begin(), text.end(), number, std::chars_format::scientific).ptr;
    return std::count_if(text.cbegin(), std::find(text.cbegin(), end, 'e'), IsAsciiDigit);
}

/// With all the digits that a user may have typed, so that neither an edit nor an exported text loses any.
/// Any more are traces of a calculation.
VText PlainTextOfReal(double number) {
    constexpr int32_t kMostTypedDigits = 15;
    constexpr double kWholeNumberLimit = int64_t{1} << 53;
    VText text;
    if (std::trunc(number) == number && std::abs(number) < kWholeNumberLimit) {
        text.FromLong8(static_cast<int64_t>(number));
    } else if (!IsShort(number) && CountDigits(number) == kMostTypedDigits) {
        text.FromReal(number, NumberFormat::kGeneral, kMostTypedDigits);
    } else {
        text.FromReal(number);
    }
    return text;
}

/// The host's formatter takes the digits of a number and cuts them where the format ends, so a number is
/// rounded first, and never written with an exponent.
void WriteDigitsFor(double number, std::wstring_view format, VString& out) {
    int32_t decimals = VString::kDefaultPrecision;
    out.FromReal(number);
    // The first one of "approx. 0.0" is in a text.
    const size_t start = std::max<size_t>(format.find_first_of(kDigitPlaceholders), 1) - 1;
    if (const size_t point = format.find(gSystem->Locale().decimal_separator, start); point != format.npos) {
        decimals =
            std::min(format.find_first_not_of(kDigitPlaceholders, point + 1), format.size()) - point - 1;
        number = RoundToDecimals(number, decimals);
        out.FromString(PlainTextOfReal(number));
    }
    if (out.FindUniChar(L'E') != 0) out.FromReal(number, NumberFormat::kFixed, decimals);
}

}  // namespace

tsSignClass tsValueFormatter::FormatCellValue(const VValue& value, VString& out) const {
    const ValueKind kind = value.GetKind();
    if (formats_.forced_text == tsFlag::kOn && kind != ValueKind::kEmpty && kind != ValueKind::kPicture) {
        return FormatText(TextToEdit(value), out);
    }
    switch (kind) {
        case ValueKind::kBoolean: return FormatBoolean(value.GetBoolean(), out);
        case ValueKind::kWord:
        case ValueKind::kLong: return FormatLong(value.GetLong(), out);
        case ValueKind::kBigLong: return FormatNumber(value.GetReal(), out);
        case ValueKind::kReal:
            return formats_.real_as_time ? FormatTime(value.GetHour(), out)
                                         : FormatNumber(value.GetReal(), out);
        case ValueKind::kHour: return FormatTime(value.GetHour(), out);
        case ValueKind::kDate: return FormatDate(value.GetDate(), out);
        case ValueKind::kString: return FormatText(TextOf(value), out);
        case ValueKind::kLong8: return FormatTimestamp(value.GetLong8(), out);
        default: out.Clear(); return tsSignClass::kPositive;
    }
}

tsSignClass tsValueFormatter::FormatNumber(double number, VString& out) const {
    const VText format = GetNumberFormat();
    if (format.IsEmpty()) {
        WriteUnformatted(number, out);
    } else {
        WriteDigitsFor(number, format, out);
        out.ApplyNumberFormat(format);
    }
    return SignOf(number);
}

tsSignClass tsValueFormatter::FormatLong(int32_t number, VString& out) const {
    out.FromLong(number);
    out.ApplyNumberFormat(GetNumberFormat());
    return SignOf(number);
}

tsSignClass tsValueFormatter::FormatBoolean(bool flag, VString& out) const {
    const VText format = TextOfFormat(formats_.boolean, kLongestTextFormat);
    const std::wstring_view words = format;
    if (const size_t split = words.find(L';'); split != words.npos) {
        out.FromString(flag ? words.substr(0, split) : words.substr(split + 1));
    } else {
        out.FromBoolean(flag);
    }
    return tsSignClass::kPositive;
}

tsSignClass tsValueFormatter::FormatText(const VStringView& text, VString& out) const {
    out.FromString(text.View());
    out.ApplyTextFormat(TextOfFormat(formats_.string, kLongestTextFormat));
    return tsSignClass::kPositive;
}

tsSignClass tsValueFormatter::FormatTime(int32_t seconds, VString& out) const {
    const uint16_t id = formats_.date_time;
    out.FromHourFormatted(seconds, IsTimeFormat(id) ? id - kFormatFirstTime + 1 : 0);
    return tsSignClass::kPositive;
}

tsSignClass tsValueFormatter::FormatDate(DateRecord date, VString& out) const {
    ShowDate(VDate(date), formats_.date_time, HostFormatsOf(formats_.date_time, kPlainDate), out);
    return tsSignClass::kPositive;
}

tsSignClass tsValueFormatter::FormatTimestamp(int64_t seconds, VString& out) const {
    // From one date with a time to another it is no date in the first years, but some hours.
    if (std::in_range<int32_t>(seconds)) return FormatTime(static_cast<int32_t>(seconds), out);
    const auto time = static_cast<int32_t>(seconds % kSecondsPerDay);
    VDate date;
    date.SetFromSeconds(seconds - time);
    const HostFormats* formats = HostFormatsOf(formats_.date_time, kPlainTimestamp);
    ShowDate(date, formats_.date_time, formats, out);
    if (formats && formats->separator != 0) {
        out += PlugInString(kDateTimeSeparatorList, formats->separator);
        out.AppendHour(time, formats->time);
    }
    return SignOf(seconds);
}

VText tsValueFormatter::GetNumberFormat() const {
    const VText format = TextOfFormat(formats_.numeric, kLongestNumberFormat);
    return formats_.numeric < kFirstCustomFormat ? WithUsersMarks(format, L'.') : AsUserWrites(format);
}

VText tsValueFormatter::TextOfFormat(uint16_t id, size_t longest) const {
    if (IsNoFormat(id)) return {};
    if (id < kFirstCustomFormat) return VText(PlugInString(kBuiltInFormatList, id).substr(0, longest));
    const VText* custom = custom_formats_.FindById(id);
    return custom ? VText(custom->View().substr(0, longest)) : VText();
}

bool ShowsPlainNumbers(const tsStyleFormats& formats) {
    return formats.forced_text != tsFlag::kOn && !formats.real_as_time && IsNoFormat(formats.numeric);
}

VText AsUserWrites(const VStringView& number_format) {
    const VText format = WithUsersThousandsMark(number_format.View());
    const wchar_t decimal_mark = FindDecimalMark(format.View());
    return decimal_mark != 0 ? WithUsersMarks(format, decimal_mark) : format;
}

void WriteUnformatted(double number, VString& out) {
    // A whole number may be that of a device. The last digits of others may be traces of a calculation.
    std::trunc(number) == number ? out.FromString(PlainTextOfReal(number)) : out.FromReal(number);
}

VText TextToEdit(const VValue& value) {
    if (value.GetKind() == ValueKind::kReal) return PlainTextOfReal(value.GetReal());
    if (value.GetKind() != ValueKind::kLong8) return TextOf(value);
    VText text;
    tsValueFormatter({.date_time = kFormatPaddedDateAndTime}, tsCustomFormatList())
        .FormatTimestamp(value.GetLong8(), text);
    return text;
}
