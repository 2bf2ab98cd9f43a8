/*
 * Converts text between a byte encoding and 16-bit units, one character at a time. Each factory
 * stores a pair of member functions that fit its kind of table or code page, and ToUni and FromUni
 * run their loops over that pair. The tables are used in place and not copied, so they must
 * outlive the codec. Both loops stop at a whole character when the target is full and report how
 * far they got, so a caller can continue from there.
 */
#include "values/intl/byte_codec.h"

#include <algorithm>

#include "abi/text_services.h"
#include "abi/win32.h"
#include "core/byte_order.h"

namespace oldpack {
namespace {

constexpr wchar_t kFirstNonAscii = 0x80;
constexpr wchar_t kLineSeparator = 0x2028;
constexpr wchar_t kParagraphSeparator = 0x2029;
constexpr size_t kWordSize = sizeof(uint16_t);
constexpr size_t kByteCount = ConversionTables::kByteCount;

uint16_t WordAt(const uint8_t* words, size_t index, ByteOrder order = ByteOrder::kNative) {
    return LoadScalar<uint16_t>(words + index * kWordSize, order);
}

// The text must not be empty. The cast keeps bytes from 0x80 up from turning negative where char
// is signed.
uint8_t FirstByte(std::string_view text) {
    return static_cast<uint8_t>(text.front());
}

/// A code of a record table, without its padding.
std::string_view CodeAt(const uint8_t* code, size_t max_size) {
    const std::string_view padded(reinterpret_cast<const char*>(code), max_size);
    // A code that fills the whole field has no zero, and is then returned at full length.
    return padded.substr(0, padded.find('\0'));
}

/// An entry of a packed table.
VByteCodec::Encoded PackedCode(wchar_t unit, uint16_t code) {
    // The high byte goes first: 0x82A0 becomes the bytes 82 and A0.
    if (code >= kByteCount) return {2, {static_cast<char>(code / kByteCount), static_cast<char>(code)}};
    // Code 0 marks a unit that the table cannot express, which becomes a question mark. Only unit
    // 0 itself may give a zero byte.
    return {1, {code == 0 && unit != 0 ? '?' : static_cast<char>(code)}};
}

}  // namespace

VByteCodec VByteCodec::FromPackedTables(const uint8_t* to_uni, const uint8_t* from_uni) {
    VByteCodec codec;
    codec.to_uni_ = to_uni + ConversionTables::kPackedHeaderSize;
    codec.from_uni_ = from_uni + ConversionTables::kPackedHeaderSize;
    if (LoadScalar<uint16_t>(from_uni + ConversionTables::kPackedCharSizeOffset, ByteOrder::kBigEndian) ==
        2) {
        codec.max_char_size_ = 2;
        // The lead byte flags and then the trail byte flags stand ahead of the words, so their
        // address is kept before to_uni_ moves past both.
        codec.byte_flags_ = codec.to_uni_;
        codec.to_uni_ += 2 * kByteCount;
        codec.decode_ = &VByteCodec::BytesToUniDoubleByte;
        codec.encode_ = &VByteCodec::UniToBytesDoubleByte;
    } else {
        codec.decode_ = &VByteCodec::BytesToUniSingleByte;
        codec.encode_ = &VByteCodec::UniToBytesSingleByte;
    }
    return codec;
}

VByteCodec VByteCodec::FromRecordTables(const uint8_t* to_uni, const uint8_t* from_uni) {
    VByteCodec codec;
    // The clamp keeps a code within the room that Encoded has for it, and rules out a size of 0.
    // Words of these tables are in native order, unlike those of the packed ones.
    codec.max_char_size_ = std::clamp<uint16_t>(WordAt(from_uni, 0), 1, kMaxCodeSize);
    codec.to_uni_ = to_uni + kWordSize;
    codec.from_uni_ = from_uni + kWordSize;
    codec.decode_ = &VByteCodec::BytesToUniRecords;
    codec.encode_ = &VByteCodec::UniToBytesRuns;
    return codec;
}

VByteCodec VByteCodec::FromCodePage(uint32_t code_page) {
    VByteCodec codec;
    codec.code_page_ = code_page;
    codec.decode_ = &VByteCodec::BytesToUniCodePage;
    codec.encode_ = &VByteCodec::UniToBytesCodePage;
    return codec;
}

Conversion VByteCodec::ToUni(std::string_view source, std::span<wchar_t> target) const {
    size_t consumed = 0;
    size_t produced = 0;
    while (consumed < source.size()) {
        // Tested before decoding, so the character that finds no room is not counted as consumed.
        if (produced == target.size()) return {consumed, produced, false};
        const Decoded character = Decode(source.substr(consumed));
        consumed += character.byte_count;
        // Bytes that stand for nothing are skipped without output. The decoders consume at least
        // one byte each time, so the loop ends.
        if (character.unit) target[produced++] = *character.unit;
    }
    return {consumed, produced};
}

Conversion VByteCodec::FromUni(std::wstring_view source, std::span<char> target,
                               std::string_view line_end) const {
    size_t produced = 0;
    for (size_t consumed = 0; consumed < source.size(); ++consumed) {
        const wchar_t unit = source[consumed];
        const Encoded code = Encode(unit);
        const bool ends_line = unit == kLineSeparator || unit == kParagraphSeparator;
        // Both separators give the caller's line end, whatever the encoding has for them.
        const std::string_view bytes =
            ends_line ? line_end : std::string_view(code.bytes.data(), code.byte_count);
        // A code or line end is written whole or not at all. A unit without any code has no bytes,
        // so it passes here and leaves no trace.
        if (bytes.size() > target.size() - produced) return {consumed, produced, false};
        produced += bytes.copy(target.data() + produced, bytes.size());
    }
    return {source.size(), produced};
}

bool VByteCodec::IsLeadByte(char byte) const {
    // Without flags no byte counts as a lead byte, and none as a trail byte below.
    return byte_flags_ && byte_flags_[static_cast<uint8_t>(byte)] != 0;
}

bool VByteCodec::IsTrailByte(char byte) const {
    return byte_flags_ && byte_flags_[kByteCount + static_cast<uint8_t>(byte)] != 0;
}

ByteType VByteCodec::GetCharacterByteType(std::string_view text, size_t offset) const {
    if (offset >= text.size() || (offset > 0 && !IsTrailByte(text[offset]))) return ByteType::kSingle;
    ByteType type = ByteType::kSingle;
    // The same value can be both a lead and a trail byte, so pairing has to start at the beginning
    // of the text. If 82 is both, the bytes 82 82 82 read as first, second, first.
    for (const char byte : text.substr(0, offset + 1)) {
        if (type == ByteType::kFirstOfTwo && IsTrailByte(byte)) {
            type = ByteType::kSecondOfTwo;
        } else {
            type = IsLeadByte(byte) ? ByteType::kFirstOfTwo : ByteType::kSingle;
        }
    }
    return type;
}

VByteCodec::Decoded VByteCodec::BytesToUniSingleByte(std::string_view text) const {
    return {1, WordAt(to_uni_, FirstByte(text), ByteOrder::kBigEndian)};
}

VByteCodec::Decoded VByteCodec::BytesToUniDoubleByte(std::string_view text) const {
    if (FirstByte(text) < kFirstNonAscii) return {1, FirstByte(text)};
    if (!IsLeadByte(text.front())) return BytesToUniSingleByte(text);
    // A lead byte at the very end is consumed and yields no unit.
    if (text.size() < 2) return {1, std::nullopt};
    // The two bytes together are the index: 82 A0 selects word 0x82A0.
    return {2,
            WordAt(to_uni_, LoadScalar<uint16_t>(text.data(), ByteOrder::kBigEndian), ByteOrder::kBigEndian)};
}

VByteCodec::Decoded VByteCodec::BytesToUniRecords(std::string_view text) const {
    if (FirstByte(text) < kFirstNonAscii) return {1, FirstByte(text)};
    // With one byte per character the table is a plain array of words, with no count and no codes.
    if (max_char_size_ == 1) return {1, WordAt(to_uni_, FirstByte(text))};

    // A binary search over a count and then records, each a unit followed by its padded code. The
    // records must ascend by code, with bytes compared as unsigned.
    size_t low = 0;
    size_t high = WordAt(to_uni_, 0);
    while (low < high) {
        const size_t middle = (low + high) / 2;
        const uint8_t* record = to_uni_ + kWordSize + middle * (kWordSize + GetPaddedCodeSize());
        const std::string_view code = CodeAt(record + kWordSize, max_char_size_);
        // The text usually runs on after the character, so a match is a prefix and not equality.
        if (!code.empty() && text.starts_with(code)) return {code.size(), WordAt(record, 0)};
        if (text < code) {
            high = middle;
        } else {
            low = middle + 1;
        }
    }
    return {1, std::nullopt};
}

VByteCodec::Decoded VByteCodec::BytesToUniCodePage(std::string_view text) const {
    // The byte's own value is the result for ASCII, and remains if the system call fails.
    wchar_t unit = FirstByte(text);
    if (unit >= kFirstNonAscii) ::MultiByteToWideChar(code_page_, 0, text.data(), 1, &unit, 1);
    return {1, unit};
}

VByteCodec::Encoded VByteCodec::UniToBytesSingleByte(wchar_t unit) const {
    // This table has one byte for each unit, where the double-byte one has a word.
    return PackedCode(unit, from_uni_[unit]);
}

VByteCodec::Encoded VByteCodec::UniToBytesDoubleByte(wchar_t unit) const {
    return PackedCode(unit, unit < kFirstNonAscii ? unit : WordAt(from_uni_, unit, ByteOrder::kBigEndian));
}

VByteCodec::Encoded VByteCodec::UniToBytesRuns(wchar_t unit) const {
    if (unit < kFirstNonAscii) return {1, {static_cast<char>(unit)}};
    Encoded encoded = {};
    const uint8_t* run = from_uni_ + kWordSize;
    // Runs must ascend, because the search stops at the first one that starts above the unit. Each
    // holds its first and last unit and then a code for every unit between them, both ends
    // included.
    for (uint16_t left = WordAt(from_uni_, 0); left > 0 && WordAt(run, 0) <= unit; --left) {
        const wchar_t first = WordAt(run, 0);
        const wchar_t last = WordAt(run, 1);
        const uint8_t* codes = run + 2 * kWordSize;
        if (unit <= last) {
            // In a run from 0xC0 to 0xC3, unit 0xC2 takes the code at index 2, and passing over
            // the run skips 4 codes.
            const std::string_view code =
                CodeAt(codes + (unit - first) * GetPaddedCodeSize(), max_char_size_);
            encoded.byte_count = code.copy(encoded.bytes.data(), encoded.bytes.size());
            break;
        }
        run = codes + (last - first + 1) * GetPaddedCodeSize();
    }
    return encoded;
}

VByteCodec::Encoded VByteCodec::UniToBytesCodePage(wchar_t unit) const {
    char byte = static_cast<char>(unit);
    // The flag asks for the default character where the code page has no exact match, in place of
    // a similar-looking letter.
    if (unit >= kFirstNonAscii) {
        ::WideCharToMultiByte(code_page_, WC_NO_BEST_FIT_CHARS, &unit, 1, &byte, 1, nullptr, nullptr);
    }
    return {1, {byte}};
}

}  // namespace oldpack
