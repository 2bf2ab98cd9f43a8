/*
 * Converts between UTF-8 and UTF-16 by way of code points, one character per turn of a loop. Both
 * directions report how much they consumed and produced, so a caller can resume where a call
 * stopped. A character is written whole or not at all. Reading accepts sequences of up to six
 * bytes, while writing makes at most four.
 */
#include "values/intl/utf8.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstdint>

namespace oldpack {
namespace {

constexpr char32_t kFirstHighSurrogate = 0xD800;
constexpr char32_t kFirstLowSurrogate = 0xDC00;
constexpr char32_t kSurrogateCount = 0x400;  // Of each kind.
constexpr char32_t kFirstPairedCodePoint = 0x10000;
constexpr char32_t kLastCodePoint = 0x10FFFF;

constexpr uint8_t kContinuationMark = 0x80;
constexpr int32_t kContinuationBits = 6;
constexpr char32_t kContinuationMask = (1 << kContinuationBits) - 1;
constexpr int32_t kLongestSequence = 6;

// By the number of continuation bytes.
constexpr std::array<uint8_t, kLongestSequence> kLeadMarks = {0x00, 0xC0, 0xE0, 0xF0, 0xF8, 0xFC};
constexpr std::array<char32_t, 4> kFirstCodePoints = {0, 0x80, 0x800, kFirstPairedCodePoint};

bool IsSurrogate(char32_t unit, char32_t first_of_kind) {
    return unit >= first_of_kind && unit < first_of_kind + kSurrogateCount;
}

size_t SequenceLength(char lead) {
    // The number of leading one bits is the length: 0xE2 has three. ASCII has none and a stray
    // continuation byte has one, so both count as one byte; 0xFF has eight, cut to six.
    return std::clamp(std::countl_one(static_cast<uint8_t>(lead)), 1, kLongestSequence);
}

char32_t Decode(std::string_view sequence) {
    // Subtracting the marks leaves the payload bits. For E2 82 AC, 0xE2 - 0xE0 is 2, then 2 * 64 +
    // 2 is 130, and 130 * 64 + 44 is 8364, or U+20AC.
    char32_t code_point = static_cast<uint8_t>(sequence.front()) - kLeadMarks[sequence.size() - 1];
    for (const char byte : sequence.substr(1)) {
        code_point = (code_point << kContinuationBits) + static_cast<uint8_t>(byte) - kContinuationMark;
    }
    return code_point;
}

size_t EncodedLength(char32_t code_point) {
    // Counts the limits that are not above the code point: 0x20AC has passed 0, 0x80 and 0x800, so
    // it takes 3 bytes.
    return std::ranges::upper_bound(kFirstCodePoints, code_point) - kFirstCodePoints.begin();
}

void Encode(char32_t code_point, std::span<char> sequence) {
    // Fills from the back, six bits at a time, so that what remains of the code point at the end
    // is just the lead byte's share.
    for (size_t index = sequence.size() - 1; index > 0; --index, code_point >>= kContinuationBits) {
        sequence[index] = static_cast<char>(kContinuationMark | (code_point & kContinuationMask));
    }
    sequence.front() = static_cast<char>(kLeadMarks[sequence.size() - 1] | code_point);
}

}  // namespace

char32_t TakeCodePoint(std::wstring_view& text) {
    const char32_t first = text.front();
    text.remove_prefix(1);
    if (!IsSurrogate(first, kFirstHighSurrogate) || text.empty() ||
        !IsSurrogate(text.front(), kFirstLowSurrogate)) {
        return first;
    }
    const char32_t second = text.front();
    text.remove_prefix(1);
    // D83D DE00 gives 0x10000 + 0x3D * 0x400 + 0x200, which is 0x1F600.
    return kFirstPairedCodePoint + (first - kFirstHighSurrogate) * kSurrogateCount +
           (second - kFirstLowSurrogate);
}

Conversion Utf8ToUni(std::string_view source, std::span<wchar_t> target) {
    size_t consumed = 0;
    size_t produced = 0;
    while (consumed < source.size()) {
        const size_t length = SequenceLength(source[consumed]);
        if (length > source.size() - consumed) break;
        const char32_t code_point = Decode(source.substr(consumed, length));
        // The malformed sequence counts as consumed, so a caller can go on behind it. When the
        // target is full, the character is not counted and can be tried again.
        if (code_point > kLastCodePoint) return {consumed + length, produced, false};

        const bool needs_pair = code_point >= kFirstPairedCodePoint;
        if (target.size() - produced < (needs_pair ? 2u : 1u)) return {consumed, produced, false};
        if (needs_pair) {
            const char32_t offset = code_point - kFirstPairedCodePoint;
            target[produced++] = static_cast<wchar_t>(kFirstHighSurrogate + offset / kSurrogateCount);
            target[produced++] = static_cast<wchar_t>(kFirstLowSurrogate + offset % kSurrogateCount);
        } else {
            target[produced++] = static_cast<wchar_t>(code_point);
        }
        consumed += length;
    }
    return {consumed, produced};
}

Conversion UniToUtf8(std::wstring_view source, std::span<char> target) {
    size_t consumed = 0;
    size_t produced = 0;
    for (std::wstring_view rest = source; !rest.empty(); consumed = source.size() - rest.size()) {
        const char32_t code_point = TakeCodePoint(rest);
        // `break` skips the loop's update of `consumed`, so the surrogate stays in the source and
        // can be paired once more text follows.
        if (rest.empty() && IsSurrogate(code_point, kFirstHighSurrogate)) break;
        const size_t length = EncodedLength(code_point);
        if (length > target.size() - produced) return {consumed, produced, false};
        Encode(code_point, target.subspan(produced, length));
        produced += length;
    }
    return {consumed, produced};
}

}  // namespace oldpack
