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

const char* ReadShortDecimal(const char* text, const char* end, double& number) {
    const bool is_negative = text != end && *text == '-';
    const char* const start = text + is_negative;
    uint64_t digits = 0;  // More than it holds are too many anyway.
    const auto read_digits = [&](const char* next) {
        for (; next != end && *next >= '0' && *next <= '9'; ++next) digits = digits * 10 + (*next - '0');
        return next;
    };

    const char* next = read_digits(start);
    const char* places = next;
    if (next != start && next != end && *next == '.') next = read_digits(places = next + 1);
    if (next == start || next - start > kMostShortDigits) return nullptr;
    number = static_cast<double>(static_cast<int64_t>(digits));
    if (places != next) number /= kPowersOfTen[next - places];
    if (is_negative) number = -number;
    return next;
}

std::optional<double> ReadReal(std::string_view word) {
    const char* const limit = word.data() + word.size();
    double number = 0;
    if (const char* end = ReadShortDecimal(word.data(), limit, number); end && end == limit) return number;
    const auto [end, error] = std::from_chars(word.data(), limit, number);
    if (error != std::errc() || end != limit || !std::isfinite(number)) return std::nullopt;
    return number;
}

PrintedReal::PrintedReal(double number) {
    char* const start = characters_.data();
    length_ = WriteReal(number, start, start + characters_.size()) - start;
}

}  // namespace devhost
