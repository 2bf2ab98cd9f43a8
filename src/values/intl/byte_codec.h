#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

#include "values/intl/conversion.h"

namespace oldpack {

/// The place of a byte in a text of a double-byte set.
enum class ByteType : int8_t { kFirstOfTwo = -1, kSingle = 0, kSecondOfTwo = 1 };

/// Converts between UTF-16 and one Mac or ANSI set, a character at a time. The tables, whose formats
/// `ConversionTables` describes, must outlive it.
class VByteCodec {
public:
    static constexpr size_t kMaxCodeSize = 4;

    struct Decoded {
        size_t byte_count;
        std::optional<wchar_t> unit;  ///< None for bytes that are no character.
    };
    struct Encoded {
        size_t byte_count;
        std::array<char, kMaxCodeSize> bytes;
    };

    /// A character that the set lacks becomes "?".
    [[nodiscard]] static VByteCodec FromPackedTables(const uint8_t* to_uni, const uint8_t* from_uni);
    /// A character that the set lacks is dropped.
    [[nodiscard]] static VByteCodec FromRecordTables(const uint8_t* to_uni, const uint8_t* from_uni);
    /// Asks Windows, for a single-byte code page.
    [[nodiscard]] static VByteCodec FromCodePage(uint32_t code_page);

    [[nodiscard]] uint16_t GetMaxCharSize() const { return max_char_size_; }

    /// The first character of a text that is not empty.
    [[nodiscard]] Decoded Decode(std::string_view text) const { return (this->*decode_)(text); }
    [[nodiscard]] Encoded Encode(wchar_t unit) const { return (this->*encode_)(unit); }

    Conversion ToUni(std::string_view source, std::span<wchar_t> target) const;
    /// The Unicode line and paragraph separators become `line_end`.
    Conversion FromUni(std::wstring_view source, std::span<char> target, std::string_view line_end) const;

    /// Only packed double-byte tables tell bytes apart; with any other, every byte counts as single.
    [[nodiscard]] bool IsLeadByte(char byte) const;
    [[nodiscard]] ByteType GetCharacterByteType(std::string_view text, size_t offset) const;

private:
    VByteCodec() = default;

    [[nodiscard]] bool IsTrailByte(char byte) const;
    [[nodiscard]] size_t GetPaddedCodeSize() const { return (max_char_size_ + 1) / 2 * 2; }

    Decoded BytesToUniSingleByte(std::string_view text) const;
    Decoded BytesToUniDoubleByte(std::string_view text) const;
    Decoded BytesToUniRecords(std::string_view text) const;
    Decoded BytesToUniCodePage(std::string_view text) const;
    Encoded UniToBytesSingleByte(wchar_t unit) const;
    Encoded UniToBytesDoubleByte(wchar_t unit) const;
    Encoded UniToBytesRuns(wchar_t unit) const;
    Encoded UniToBytesCodePage(wchar_t unit) const;

    Decoded (VByteCodec::*decode_)(std::string_view) const = nullptr;
    Encoded (VByteCodec::*encode_)(wchar_t) const = nullptr;
    // The tables, each from behind its header.
    const uint8_t* to_uni_ = nullptr;
    const uint8_t* from_uni_ = nullptr;
    const uint8_t* byte_flags_ = nullptr;
    uint32_t code_page_ = 0;
    uint16_t max_char_size_ = 1;
};

}  // namespace oldpack
