// Reading a string as a value of another kind.

#include <algorithm>
#include <array>

#include "core/byte_order.h"
#include "core/hex_digits.h"
#include "values/date.h"
#include "values/host_services.h"
#include "values/hour.h"
#include "values/numbers.h"
#include "values/strings/text.h"
#include "values/strings/text_parsing.h"

namespace oldpack {
namespace {

// Reads text as a truth value, number, date, time, four-character code or hexadecimal digits.
// Numbers, dates and times go through parsing helpers with the current locale settings. GuessValue
// tries the kinds in a fixed order and builds a value of the first that fits, and NewValueFromText
// falls back to a copy of the text.
constexpr int16_t kLastTwoDigitYear = 99;
constexpr uint32_t kHexBase = kHexDigits.size();

bool IsBooleanWord(const VString& text, bool flag) {
    VStr<15> word;
    GetBooleanWord(word, flag);
    // Without the test for empty text, an empty string would equal an empty word.
    return !text.IsEmpty() && text.CompareText(word) == 0;
}

}  // namespace

bool VString::GetBoolean() const {
    return IsBooleanWord(*this, true) || CompareText(L"1") == 0 || CompareText(L"true") == 0;
}

int32_t VString::GetLong() const {
    return ParseLong(VStringView(*this), GetLocaleSettings());
}

int64_t VString::GetLong8() const {
    return ParseLong8(VStringView(*this), GetLocaleSettings());
}

double VString::GetReal() const {
    return ParseReal(VStringView(*this), GetLocaleSettings());
}

DateRecord VString::GetDate() const {
    std::optional<DateRecord> date = ParseDate(VStringView(*this), GetLocaleSettings());
    if (!date) return {};
    // Years up to 99 are expanded, while 100 and later stand as written.
    if (date->year <= kLastTwoDigitYear) date->year = ExpandTwoDigitYear(date->year);
    return *date;
}

int32_t VString::GetHour() const {
    return ParseTime(VStringView(*this), GetLocaleSettings()).value_or(kNoTime);
}

OSType VString::GetOSType() const {
    std::array<char, sizeof(OSType)> code;
    // Shorter text is padded with spaces: "AB" gives 0x41422020. Longer text is cut to four bytes
    // by ToChars.
    code.fill(' ');
    ToChars(code, CharSet::kAnsi);
    return LoadScalar<OSType>(code.data(), ByteOrder::kBigEndian);
}

uint32_t VString::GetHexLong() const {
    uint32_t number = 0;
    for (const wchar_t unit : VStringView(*this)) {
        // Units that are no digits are skipped, so "12 34" gives 0x1234. Beyond eight digits the
        // number wraps and the last eight remain.
        if (const int32_t digit = HexDigitValue(unit); digit >= 0) number = number * kHexBase + digit;
    }
    return number;
}

// Unlike GetHexLong, takes a unit that is no digit as 0. An odd last digit becomes the high half
// of its byte, so "123" gives 0x12 and 0x30. Returns the count of bytes filled.
int32_t VString::ToHexBytes(std::span<uint8_t> bytes) const {
    const auto digit_at = [this](int32_t position) {
        return std::max(HexDigitValue(GetUniChar(position)), 0);
    };
    int32_t count = 0;
    for (uint8_t& byte : bytes) {
        const int32_t position = 2 * count + 1;
        // GetUniChar gives 0 past the end, which ends the loop when the text is shorter than the
        // buffer.
        if (GetUniChar(position) == 0) break;
        byte = static_cast<uint8_t>(digit_at(position) * kHexBase + digit_at(position + 1));
        ++count;
    }
    return count;
}

std::unique_ptr<VValue> VString::GuessValue() const {
    const VStringView text(*this);
    const LocaleSettings& locale = GetLocaleSettings();
    // Where dates have the separator of thousands, 1.012.024 is a number.
    switch (GetNumberForm(text, locale)) {
        case NumberForm::kLong: return std::make_unique<VLong>(GetLong());
        case NumberForm::kReal: return std::make_unique<VReal>(GetReal());
        default: break;
    }
    if (const VDate date(GetDate()); date.IsValid()) return date.Clone();
    // A parsed time is not enough; MayBeTime must accept the text as well.
    if (const int32_t seconds = GetHour(); seconds != kNoTime && MayBeTime(text, locale))
        return std::make_unique<VHour>(seconds);
    for (const bool flag : {true, false}) {
        // The fixed word that GetBoolean also accepts, "true", does not count here unless it is
        // the word from GetBooleanWord.
        if (IsBooleanWord(*this, flag)) return std::make_unique<VBoolean>(flag);
    }
    return nullptr;
}

std::unique_ptr<VValue> VString::NewValueFromText() const {
    std::unique_ptr<VValue> value = GuessValue();
    return value ? std::move(value) : Clone();
}

}  // namespace oldpack
