// Writing numbers, dates and times into a string.

#include <algorithm>
#include <array>
#include <bit>
#include <charconv>
#include <climits>
#include <cmath>
#include <limits>
#include <optional>

#include "core/byte_order.h"
#include "core/hex_digits.h"
#include "values/host_services.h"
#include "values/rounding.h"
#include "values/strings/text.h"

namespace oldpack {
namespace {

// Writes numbers, dates and times as text and applies the host's formats to a string. Methods such
// as FromReal clear the string and hand over to their Append counterpart. Integers of all widths
// meet in AppendInteger, which picks decimal, real, four-character or hexadecimal notation, while
// AppendReal returns the notations it lacks to AppendLong. Dates, times and formats need the
// routines from GetHostTextRoutines(), whose absence is checked before use.
constexpr int32_t kBitsPerHexDigit = 4;
constexpr int32_t kExponentPrecision = 6;
constexpr int32_t kMaxPrecision = 255;
/// Holds the largest real in fixed notation, with its sign, its separator and all decimals.
constexpr size_t kMaxNumberLength = std::numeric_limits<double>::max_exponent10 + kMaxPrecision + 3;

// Must name only notations that AppendReal writes itself. AppendReal passes unknown ones to
// AppendLong, so a further format here without a case there would make the two call each other
// without end.
bool IsRealNotation(NumberFormat format) {
    return format == NumberFormat::kFixed || format == NumberFormat::kExponent ||
           format == NumberFormat::kGeneral;
}

/// Appends what `std::to_chars` makes of the arguments, with a capital "E" and the user's decimal separator.
template <typename... Arguments>
void AppendChars(VString& target, Arguments... arguments) {
    // The error code of the conversion is not looked at, so the buffer has to fit the longest
    // output. Callers must keep the precision within kMaxPrecision, as AppendReal does.
    std::array<char, kMaxNumberLength> chars;
    std::array<wchar_t, kMaxNumberLength> units;
    char* end = std::to_chars(chars.begin(), chars.end(), arguments...).ptr;
    wchar_t* units_end = std::transform(chars.begin(), end, units.begin(), [](char character) -> wchar_t {
        if (character == '.') return GetLocaleSettings().decimal_separator;
        return character == 'e' ? L'E' : character;
    });
    target.AppendString({units.begin(), units_end});
}

// The fixed formats give their width; others get as many digits as the value needs. 0x1FF has 9
// bits, and (9 + 3) / 4 gives 3 digits. Zero has no bits and gives 0, which AppendInteger may
// raise.
int32_t HexDigitCount(uint32_t bits, NumberFormat format) {
    switch (format) {
        case NumberFormat::kHex2: return 2;
        case NumberFormat::kHex4: return 4;
        case NumberFormat::kHex8: return 8;
        case NumberFormat::kHex16: return 16;
        default: return (std::bit_width(bits) + kBitsPerHexDigit - 1) / kBitsPerHexDigit;
    }
}

// Writes the highest digit first and drops what lies above digit_count: 0x123 with two digits
// gives "23". The 64-bit parameter keeps the shift valid for 16 digits, where it reaches 60.
void AppendHex(VString& target, uint64_t bits, int32_t digit_count) {
    for (int32_t digit = digit_count - 1; digit >= 0; --digit) {
        target.AppendUniChar(kHexDigits[(bits >> digit * kBitsPerHexDigit) % kHexDigits.size()]);
    }
}

/// `code_set` is the character set of a four-character code.
template <typename Integer>
void AppendInteger(VString& target, Integer number, NumberFormat format, CharSet code_set) {
    // Hexadecimal and four-character notation use these 32 bits for every integer type, so -1 is
    // written as eight digits of value 15.
    const auto low_bits = static_cast<uint32_t>(number);
    if (format == NumberFormat::kDecimal) {
        AppendChars(target, number);
    } else if (IsRealNotation(format)) {
        target.AppendReal(static_cast<double>(number), format);
    } else if (format == NumberFormat::kFourCC) {
        // Builds a Pascal string: the length byte 4, then the number with its top byte first.
        // 0x54455854 therefore reads "TEXT".
        std::array<uint8_t, 1 + sizeof low_bits> code = {sizeof low_bits};
        StoreScalar(&code[1], low_bits, ByteOrder::kBigEndian);
        target.AppendPString(code.data(), code_set);
    } else {
        // A 64-bit zero has no digits at all.
        const int32_t least_digits = sizeof number == sizeof low_bits ? 1 : 0;
        AppendHex(target, low_bits, std::max(HexDigitCount(low_bits, format), least_digits));
    }
}

/// The texts of the host's formatting routines, which have at most 255 bytes in its own set. What that
/// lacks travels as control characters, which mean nothing in a format.
class HostTexts {
public:
    /// None for a text that would arrive damaged.
    std::optional<CountedText255> Encode(const VString& text) {
        const VStringView given(text);
        if (given.GetLength() > VString::kMaxPStringLength) return std::nullopt;
        CountedText255 counted = {};
        std::wstring units(given.View());
        for (wchar_t& unit : units) {
            if (IsInHostSet(unit)) continue;
            // A unit met before gets its old index. A new one gets the size of the list, since
            // `min` turns the "not found" value into it, and is then added. The first foreign unit
            // thus travels as character 1.
            const size_t index = std::min(foreign_.find(unit), foreign_.size());
            // Characters 1 to 31 are available, so the 32nd different foreign unit makes the text
            // impossible to encode.
            if (index == kStandInCount) return std::nullopt;
            if (index == foreign_.size()) foreign_ += unit;
            unit = static_cast<wchar_t>(index + 1);
        }
        // In Japanese, most characters take two.
        const std::string bytes = VText(units).ToBytes(CharSet::kMac);
        // The earlier test counted units; this one counts bytes, because the length has to fit in
        // the single byte in front.
        if (bytes.size() > VString::kMaxPStringLength) return std::nullopt;
        counted.bytes[0] = static_cast<uint8_t>(bytes.size());
        std::ranges::copy(bytes, counted.bytes + 1);
        return counted;
    }

    // Reverses the replacement with the list that Encode filled, so it must run on the same
    // object. Characters beyond the list stay as they are.
    void Decode(const CountedText255& counted, VString& text) const {
        text.FromPString(counted.bytes);
        if (foreign_.empty()) return;
        std::wstring units = text.ToWide();
        for (wchar_t& unit : units) {
            if (unit >= 1 && unit <= foreign_.size()) unit = foreign_[unit - 1];
        }
        text.FromString(units);
    }

private:
    static constexpr size_t kStandInCount = L' ' - 1;

    static bool IsInHostSet(wchar_t unit) {
        if (unit < 0x80) return unit >= L' ';
        CountedText255 counted = {};
        // Converts the unit to the host's set and back; only a unit that survives unchanged
        // belongs to the set.
        VStr<1>(std::wstring_view(&unit, 1)).ToPString(counted.bytes);
        VStr<1> back;
        back.FromPString(counted.bytes);
        return back.View() == std::wstring_view(&unit, 1);
    }

    std::wstring foreign_;
};

// Leaves the target untouched when the format is empty, the host has no routines, or either text
// cannot be encoded. Otherwise the routine gets both texts by pointer, and the first is read back
// as the result.
void ApplyFormat(VString& target, const VValue& format, TextRoutines::ApplyFormat TextRoutines::*routine) {
    VStr<VString::kMaxPStringLength> format_text;
    format.GetString(format_text);
    const TextRoutines* routines = GetHostTextRoutines();
    if (format_text.IsEmpty() || !routines) return;

    HostTexts texts;
    std::optional<CountedText255> text = texts.Encode(target);
    const std::optional<CountedText255> host_format = texts.Encode(format_text);
    if (!text || !host_format) return;
    (routines->*routine)(&*text, &*host_format);
    texts.Decode(*text, target);
}

}  // namespace

// The set matters for four-character codes alone: signed numbers read their bytes as kAnsi,
// unsigned ones as kMac.
void VString::AppendLong(int32_t number, NumberFormat format) {
    AppendInteger(*this, number, format, CharSet::kAnsi);
}

void VString::AppendULong(uint32_t number, NumberFormat format) {
    AppendInteger(*this, number, format, CharSet::kMac);
}

void VString::AppendLong8(int64_t number, NumberFormat format) {
    AppendInteger(*this, number, format, CharSet::kAnsi);
}

void VString::AppendULong8(uint64_t number, NumberFormat format) {
    AppendInteger(*this, number, format, CharSet::kMac);
}

void VString::AppendReal(double number, NumberFormat format, int32_t precision) {
    // NaN and infinity are handled before the switch, so no notation, including those that
    // truncate to an integer, has to deal with them.
    if (std::isnan(number)) return AppendString(L"NaN");
    if (std::isinf(number)) return AppendString(number > 0 ? L"+\u221E" : L"-\u221E");

    if (number == 0) number = 0;  // Drops the sign of a negative zero, as of ROUND(-0.3;0).
    // A negative precision asks for the default. The upper limit keeps the output within the
    // buffer of AppendChars.
    precision = precision < 0 ? kDefaultPrecision : std::min(precision, kMaxPrecision);
    switch (format) {
        case NumberFormat::kDecimal:
            // A small negative number must not come out as "-0".
            return AppendChars(*this, WholePart(number) + 0.0, std::chars_format::fixed, 0);
        case NumberFormat::kFixed: return AppendChars(*this, number, std::chars_format::fixed, precision);
        // Ignores the caller's precision: 1500 becomes "1.500000E+03" where the decimal separator
        // is a point.
        case NumberFormat::kExponent:
            return AppendChars(*this, number, std::chars_format::scientific, kExponentPrecision);
        case NumberFormat::kGeneral: return AppendChars(*this, number, std::chars_format::general, precision);
        // The remaining notations work on integers, so the fraction is cut off first: 18.7 as
        // kHex4 gives 18, written "0012".
        default: return AppendLong(Truncate<int32_t>(number), format);
    }
}

void VString::FromBoolean(bool flag) {
    GetBooleanWord(*this, flag);
}

void VString::FromLongFormatted(int32_t number, NumberFormat format) {
    Clear();
    AppendLong(number, format);
}

void VString::FromULong(uint32_t number, NumberFormat format) {
    Clear();
    AppendULong(number, format);
}

void VString::FromLong8(int64_t number, NumberFormat format) {
    Clear();
    AppendLong8(number, format);
}

void VString::FromReal(double number, NumberFormat format, int32_t precision) {
    Clear();
    AppendReal(number, format, precision);
}

// Every byte takes two digits, leading zero included, so the bytes 0x01 and 0x20 give "0120" and
// the text can be split again without separators.
void VString::FromHexBytes(std::span<const uint8_t> bytes) {
    Clear();
    for (const uint8_t byte : bytes) AppendHex(*this, byte, CHAR_BIT / kBitsPerHexDigit);
}

void VString::FromDateFormatted(DateRecord date, int16_t format) {
    Clear();
    AppendDate(date, format);
}

void VString::AppendDate(DateRecord date, int16_t format) {
    const TextRoutines* routines = GetHostTextRoutines();
    if (!routines) return SetEmpty();
    // Starts with a length byte of 0, so a routine that writes nothing adds no text.
    CountedText255 text = {};
    routines->format_date(&date, &text, format);
    AppendPString(text.bytes);
}

void VString::FromHourFormatted(int32_t seconds, int16_t format) {
    Clear();
    AppendHour(seconds, format);
}

// Without host routines the string keeps its text; after FromHourFormatted that is the cleared
// state.
void VString::AppendHour(int32_t seconds, int16_t format) {
    const TextRoutines* routines = GetHostTextRoutines();
    if (!routines) return;
    CountedText255 text = {};
    routines->format_time(seconds, &text, format);
    AppendPString(text.bytes);
}

// Differs from ApplyTextFormat only in the routine it selects; both share the encoding and the
// early exits of ApplyFormat.
void VString::ApplyNumberFormat(const VValue& format) {
    ApplyFormat(*this, format, &TextRoutines::format_number);
}

void VString::ApplyTextFormat(const VValue& format) {
    ApplyFormat(*this, format, &TextRoutines::format_text);
}

}  // namespace oldpack
