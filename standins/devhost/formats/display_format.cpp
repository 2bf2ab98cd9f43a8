#include "devhost/formats/display_format.h"

#include <algorithm>
#include <charconv>
#include <cstdint>
#include <optional>
#include <vector>

#include "devhost/encoding.h"

namespace devhost {
namespace {

constexpr std::string_view kPlaceholders = "0#^*";
constexpr size_t kGroupSize = 3;

bool IsPlaceholder(char character) {
    return kPlaceholders.find(character) != kPlaceholders.npos;
}

bool AreDigits(std::string_view text) {
    return text.find_first_not_of("0123456789") == text.npos;
}

/// What a placeholder shows in place of a digit.
std::string_view Filler(char placeholder) {
    switch (placeholder) {
        case '0': return "0";
        case '^': return " ";
        case '*': return "*";
        default: return "";
    }
}

std::vector<std::string_view> SplitParts(std::string_view format) {
    std::vector<std::string_view> parts;
    for (size_t end = format.find(';'); end != format.npos; end = format.find(';')) {
        parts.push_back(format.substr(0, end));
        format.remove_prefix(end + 1);
    }
    parts.push_back(format);
    return parts;
}

/// A number as decimal digits, so that formatting it adds no error of its own.
struct Decimal {
    bool negative = false;
    std::string integer;   ///< Without leading zeros.
    std::string fraction;  ///< Without trailing zeros.

    /// `point` digits stand before the decimal point.
    static Decimal FromDigits(bool negative, std::string digits, int32_t point) {
        if (point < 0) digits.insert(0, -point, '0');
        const size_t integer_size = std::max(point, 0);
        digits.resize(std::max(digits.size(), integer_size), '0');
        Decimal number = {negative, digits.substr(0, integer_size), digits.substr(integer_size)};
        number.integer.erase(0, number.integer.find_first_not_of('0'));
        number.fraction.erase(number.fraction.find_last_not_of('0') + 1);
        return number;
    }

    static std::optional<Decimal> Parse(std::string_view text) {
        const bool negative = text.starts_with('-');
        if (negative) text.remove_prefix(1);
        std::string digits(text.substr(0, text.find('E')));
        std::string_view exponent_text = text.substr(std::min(digits.size() + 1, text.size()));
        if (exponent_text.starts_with('+')) exponent_text.remove_prefix(1);
        int16_t exponent = 0;
        std::from_chars(exponent_text.data(), exponent_text.data() + exponent_text.size(), exponent);

        const size_t point = std::min(digits.find('.'), digits.size());
        digits.erase(point, 1);
        if (digits.empty() || !AreDigits(digits)) return std::nullopt;
        return FromDigits(negative, digits, static_cast<int32_t>(point) + exponent);
    }

    bool IsZero() const { return integer.empty() && fraction.empty(); }

    Decimal Rounded(size_t decimals) const {
        if (fraction.size() <= decimals) return *this;
        // The zero in front takes the last carry.
        std::string digits = std::string("0").append(integer).append(fraction, 0, decimals);
        if (fraction[decimals] >= '5') {
            const auto raised = digits.begin() + digits.find_last_not_of('9');
            ++*raised;
            std::fill(raised + 1, digits.end(), '0');
        }
        return FromDigits(negative, digits, static_cast<int32_t>(integer.size()) + 1);
    }
};

/// One of the three parts of a format.
struct Pattern {
    std::string_view integer;
    std::string_view fraction;  ///< With the point in front.

    explicit Pattern(std::string_view part) {
        // A point that no placeholder follows, as in "approx. 0", is an ordinary character.
        size_t point = part.find('.');
        while (point != part.npos && part.find_first_of(kPlaceholders, point) != point + 1) {
            point = part.find('.', point + 1);
        }
        integer = part.substr(0, point);
        fraction = part.substr(integer.size());
    }

    size_t CountDecimals() const { return std::ranges::count_if(fraction, IsPlaceholder); }
};

std::string FormatInteger(std::string digits, std::string_view pattern) {
    const size_t first = std::min(pattern.find_first_of(kPlaceholders), pattern.size());
    const size_t end = std::max(pattern.find_last_of(kPlaceholders) + 1, first);
    std::string places(pattern.substr(first, end - first));

    // Digits beyond the pattern get places of their own, grouped if the others are.
    const bool grouped = places.find(',') != places.npos;
    for (size_t count = std::ranges::count_if(places, IsPlaceholder); count < digits.size(); ++count) {
        places.insert(0, grouped && count % kGroupSize == 0 ? "#," : "#");
    }
    const size_t blank_count = std::ranges::count_if(places, IsPlaceholder) - digits.size();

    std::string text(pattern.substr(0, first));
    size_t place = 0;
    std::string_view shown;  // For the last placeholder.
    for (const char character : places) {
        if (IsPlaceholder(character)) {
            shown =
                place < blank_count ? Filler(character) : std::string_view(&digits[place - blank_count], 1);
            ++place;
            text += shown;
        } else if (character == ',' && (shown.empty() || !AreDigits(shown))) {
            text += shown;
        } else {
            text += character;
        }
    }
    return text.append(pattern.substr(end));
}

std::string FormatFraction(std::string_view digits, std::string_view pattern) {
    if (pattern.empty()) return {};
    std::string text;
    bool shows_any = !digits.empty();
    for (const char character : pattern.substr(1)) {
        if (!IsPlaceholder(character)) {
            text += character;
        } else if (digits.empty()) {
            text += Filler(character);
            shows_any |= character != '#';
        } else {
            text += digits.front();
            digits.remove_prefix(1);
        }
    }
    return shows_any ? text.insert(0, 1, '.') : text;
}

/// Gives the marks of one country the places of another's. What stood there before comes to where they were.
std::string Exchanged(std::string_view text, NumberMarks from, NumberMarks to) {
    std::string exchanged(text);
    for (char& character : exchanged) {
        if (character == from.decimal_point) {
            character = to.decimal_point;
        } else if (character == from.grouping) {
            character = to.grouping;
        } else if (character == to.decimal_point) {
            character = from.grouping == to.grouping ? from.decimal_point : from.grouping;
        } else if (character == to.grouping) {
            character = from.decimal_point == to.decimal_point ? from.grouping : from.decimal_point;
        }
    }
    return exchanged;
}

char FirstCharacterOf(LCTYPE mark) {
    wchar_t text[8] = {};
    ::GetLocaleInfoW(LOCALE_USER_DEFAULT, mark, text, std::size(text));
    // A no-break space is the plain one in texts.
    if (text[0] == L'\u00A0' || text[0] == L'\u202F') return ' ';
    return static_cast<char>(ToCounted(std::wstring(1, text[0])).bytes[1]);
}

}  // namespace

NumberMarks& UserNumberMarks() {
    static NumberMarks marks{FirstCharacterOf(LOCALE_SDECIMAL), FirstCharacterOf(LOCALE_STHOUSAND)};
    return marks;
}

std::string FormatNumber(std::string_view number, std::string_view format, NumberMarks marks) {
    if (marks.decimal_point != '.' || marks.grouping != ',') {
        return Exchanged(FormatNumber(Exchanged(number, marks, {}), Exchanged(format, marks, {})), {}, marks);
    }

    const std::optional<Decimal> exact = Decimal::Parse(number);
    if (!exact) return std::string(number);

    const std::vector<std::string_view> parts = SplitParts(format);
    const bool has_negative_part = parts.size() > 1 && !parts[1].empty();
    std::string_view part = exact->negative && has_negative_part ? parts[1] : parts[0];
    const Decimal value = exact->Rounded(Pattern(part).CountDecimals());
    if (value.IsZero()) part = parts.size() > 2 ? parts[2] : parts[0];
    if (part.find_first_of(kPlaceholders) == part.npos) return std::string(part);

    const Pattern pattern(part);
    const bool needs_minus = value.negative && !value.IsZero() && !has_negative_part;
    return std::string(needs_minus ? "-" : "")
        .append(FormatInteger(value.integer, pattern.integer))
        .append(FormatFraction(value.fraction, pattern.fraction));
}

std::string FormatText(std::string_view text, std::string_view format) {
    if (const std::vector<std::string_view> parts = SplitParts(format); parts.size() > 1) {
        if (text == "True") return std::string(parts[0]);
        if (text == "False") return std::string(parts[1]);
    }
    std::string shaped;
    for (const char character : format) {
        if (character != '#') {
            shaped += character;
        } else if (!text.empty()) {
            shaped += text.front();
            text.remove_prefix(1);
        }
    }
    return shaped.append(text);
}

}  // namespace devhost
