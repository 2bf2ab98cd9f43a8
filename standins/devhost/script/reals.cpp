// Most numbers in a sheet are short decimals, of at most 15 digits. Those digits and a power of ten are both
// exact as reals, so one division converts them correctly, and no two of them give the same real. They need
// none of the library's general algorithms, which take several times as long.

#include "devhost/script/reals.h"

#include <charconv>
#include <cmath>
#include <cstddef>
#include <cstdint>

namespace devhost {
namespace {

constexpr ptrdiff_t kMostShortDigits = 15;
constexpr double kPowersOfTen[kMostShortDigits + 1] = {1,   1e1, 1e2,  1e3,  1e4,  1e5,  1e6,  1e7,
                                                       1e8, 1e9, 1e10, 1e11, 1e12, 1e13, 1e14, 1e15};

constexpr double kSmallestFixed = 1e-6;
constexpr double kSmallestWithExponent = 1e21;

/// Answers the end of what it wrote; null unless the number is a short decimal of at most six places.
char* WriteShortDecimal(double number, char* out, char* limit) {
    constexpr int64_t kOne = 1'000'000;
    const double size = std::abs(number);
    if (!(size * kOne < kPowersOfTen[kMostShortDigits])) return nullptr;
    const auto millionths = static_cast<int64_t>(size * kOne + 0.5);
    if (static_cast<double>(millionths) / kOne != size) return nullptr;

    if (std::signbit(number)) *out++ = '-';
    out = std::to_chars(out, limit, static_cast<uint32_t>(millionths / kOne)).ptr;
    int64_t fraction = millionths % kOne;
    if (fraction != 0) *out++ = '.';
    for (; fraction != 0; fraction = fraction * 10 % kOne)
        *out++ = static_cast<char>('0' + fraction * 10 / kOne);
    return out;
}

char* WriteReal(double number, char* out, char* limit) {
    if (char* end = WriteShortDecimal(number, out, limit)) return end;
    const double size = std::abs(number);
    const bool fixed = size >= kSmallestFixed && size < kSmallestWithExponent;
    const auto form = fixed ? std::chars_format::fixed : std::chars_format::scientific;
    return std::to_chars(out, limit, number, form).ptr;
}

}  // namespace

std::optional<double> TakeShortDecimal(std::string_view& text) {
    const bool is_negative = text.starts_with('-');
    const char* const start = text.data() + is_negative;
    const char* const end = text.data() + text.size();
    int64_t digits = 0;
    const auto take_digits = [&](const char* next) {
        for (; next != end && *next >= '0' && *next <= '9' && next - start <= kMostShortDigits; ++next)
            digits = digits * 10 + (*next - '0');
        return next;
    };

    const char* next = take_digits(start);
    if (next == start) return std::nullopt;
    double number = 0;
    if (next != end && *next == '.') {
        const char* const places = ++next;
        next = take_digits(places);
        number = static_cast<double>(digits) / kPowersOfTen[next - places];
    } else {
        number = static_cast<double>(digits);
    }
    if (next - start > kMostShortDigits) return std::nullopt;
    text.remove_prefix(next - text.data());
    return is_negative ? -number : number;
}

std::optional<double> ReadReal(std::string_view word) {
    std::string_view rest = word;
    if (const auto number = TakeShortDecimal(rest); number && rest.empty()) return number;

    double number = 0;
    const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number);
    if (error != std::errc() || end != word.data() + word.size() || !std::isfinite(number))
        return std::nullopt;
    return number;
}

PrintedReal::PrintedReal(double number) {
    char* const start = characters_.data();
    length_ = WriteReal(number, start, start + characters_.size()) - start;
}

}  // namespace devhost
