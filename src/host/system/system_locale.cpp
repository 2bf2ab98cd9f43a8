#include <algorithm>

#include "core/ascii.h"
#include "files/resources/mac_res_file.h"
#include "host/engine/engine.h"
#include "host/system/system.h"
#include "values/intl/intl_root.h"
#include "values/strings/string.h"

namespace oldpack {
namespace {

constexpr int32_t kDaysPerWeek = 7;
constexpr int32_t kMonthsPerYear = 12;
constexpr size_t kMaxDesignatorLength = 8;

constexpr int16_t kBooleanWordList = 9003;
constexpr int16_t kFalseItem = 1;
constexpr int16_t kTrueItem = 2;
constexpr size_t kMaxBooleanWordLength = 15;

std::wstring LocaleText(LCID locale, LCTYPE type) {
    wchar_t text[128] = {};
    ::GetLocaleInfoW(locale, type, text, std::size(text));
    return text;
}

wchar_t LocaleChar(LCID locale, LCTYPE type) {
    const std::wstring text = LocaleText(locale, type);
    return *std::ranges::find_if_not(text.c_str(), text.c_str() + text.size(), IsDirectionMark);
}

std::wstring Designator(LCID locale, LCTYPE type) {
    std::wstring text = LocaleText(locale, type);
    if (!text.empty() && text.front() != L' ') text.insert(0, 1, L' ');
    return text.substr(0, kMaxDesignatorLength);
}

bool IsAccentedLetter(uint8_t mac_roman) {
    return (mac_roman >= 0x80 && mac_roman <= 0x9F) || mac_roman == 0xAE || mac_roman == 0xBE ||
           (mac_roman >= 0xCB && mac_roman <= 0xCF);
}

}  // namespace

void VSystem::ReadLocaleSettings(LCID locale) {
    const wchar_t thousands = LocaleChar(locale, LOCALE_STHOUSAND);
    locale_.decimal_separator = LocaleChar(locale, LOCALE_SDECIMAL);
    locale_.thousands_separator = IsNoBreakSpace(thousands) ? L' ' : thousands;
    locale_.date_separator = LocaleChar(locale, LOCALE_SDATE);
    locale_.time_separator = LocaleChar(locale, LOCALE_STIME);
    locale_.morning_designator = Designator(locale, LOCALE_S1159);
    locale_.evening_designator = Designator(locale, LOCALE_S2359);
    if (const wchar_t order = LocaleChar(locale, LOCALE_IDATE); order >= L'0' && order <= L'2') {
        locale_.date_order = static_cast<DateOrder>(order - L'0');
    }
    // Windows counts the days from Monday.
    if (const wchar_t day = LocaleChar(locale, LOCALE_IFIRSTDAYOFWEEK); day >= L'0') {
        locale_.first_day_of_week = (day - L'0' + 1) % kDaysPerWeek;
    }
}

void VSystem::GetDayName(int32_t day, NameLength length, VString& name) {
    if (day < 0 || day >= kDaysPerWeek) return name.Clear();
    const LCTYPE monday = length == NameLength::kFull ? LOCALE_SDAYNAME1 : LOCALE_SABBREVDAYNAME1;
    name.FromString(LocaleText(LOCALE_USER_DEFAULT, monday + (day + kDaysPerWeek - 1) % kDaysPerWeek));
}

void VSystem::GetMonthName(int32_t month, NameLength length, VString& name) {
    if (month < 1 || month > kMonthsPerYear) return name.Clear();
    const LCTYPE january = length == NameLength::kFull ? LOCALE_SMONTHNAME1 : LOCALE_SABBREVMONTHNAME1;
    name.FromString(LocaleText(LOCALE_USER_DEFAULT, january + month - 1));
}

void VSystem::GetBooleanWord(VString& word, bool value) {
    if (false_word_.empty()) {
        VMacResFile& file = *gEngine->GetResFile();
        false_word_ = file.GetString(kBooleanWordList, kFalseItem).substr(0, kMaxBooleanWordLength);
        true_word_ = file.GetString(kBooleanWordList, kTrueItem).substr(0, kMaxBooleanWordLength);
    }
    word.FromString(value ? true_word_ : false_word_);
}

bool VSystem::IsCharOfClass(uint8_t character, MacCharClass char_class) {
    constexpr uint8_t kDelete = 127;
    const bool is_digit = IsAsciiDigit(character);
    const bool is_letter = IsAsciiLetter(character) || character == '_';
    switch (char_class) {
        case MacCharClass::kPrintable:
            return character == '\r' || character == '\t' || (character >= ' ' && character != kDelete);
        case MacCharClass::kAlphanumeric: return is_letter || is_digit || IsAccentedLetter(character);
        case MacCharClass::kAlphabetic: return is_letter || IsAccentedLetter(character);
        case MacCharClass::kAsciiAlphanumeric: return is_letter || is_digit;
        case MacCharClass::kAsciiAlphabetic: return is_letter;
        case MacCharClass::kDigit: return is_digit;
    }
    return false;
}

void VSystem::SetDefaultConverter(int32_t code) {
    gIntlRoot->SetDefault(code);
}

}  // namespace oldpack
