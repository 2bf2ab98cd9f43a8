// Most numbers in a sheet are short decimals, of at most 15 digits. Those digits and a power of ten are both
// exact as reals, so one division converts them correctly, and no two of them give the same real. They need
// none of the library's general algorithms, which take several times as long.

#include "devhost/script/reals.h"

#include <charconv>
#include <cmath>
#include <cstdint>

namespace devhost {
namespace {

constexpr size_t kMostShortDigits = 15;
constexpr double kPowersOfTen[kMostShortDigits + 1] = {1,   1e1, 1e2,  1e3,  1e4,  1e5,  1e6,  1e7,
                                                       1e8, 1e9, 1e10, 1e11, 1e12, 1e13, 1e14, 1e15};

constexpr double kSmallestFixed = 1e-6;
constexpr double kSmallestWithExponent = 1e21;

/// Reads digits, with at most one point after the first.
std::optional<double> ReadShortDecimal(std::string_view word) {
    if (word.empty() || word.size() > kMostShortDigits) return std::nullopt;
    int64_t digits = 0;
    size_t point = 0;
    for (size_t index = 0; index < word.size(); ++index) {
        if (word[index] >= '0' && word[index] <= '9') {
            digits = digits * 10 + (word[index] - '0');
        } else if (word[index] == '.' && index > 0 && point == 0) {
            point = index;
        } else {
            return std::nullopt;
        }
    }
    const auto whole = static_cast<double>(digits);
    return point == 0 ? whole : whole / kPowersOfTen[word.size() - point - 1];
}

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

std::optional<double> ReadReal(std::string_view word) {
    const bool is_negative = !word.empty() && word.front() == '-';
    if (const auto size = ReadShortDecimal(word.substr(is_negative))) return is_negative ? -*size : *size;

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
