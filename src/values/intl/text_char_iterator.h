#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "values/intl/intl_manager.h"

namespace oldpack {

class VByteCodec;

/// Walks a text of Mac or ANSI bytes a character at a time; in a double-byte script some take two bytes.
class VTextCharIterator {
public:
    static constexpr int32_t kEnded = -1;

    /// Stands on the first character. The text and the manager outlive the iterator.
    VTextCharIterator(std::string_view text, CharSet set, const VIntlMgr& manager = GetDefaultIntlMgr());

    void Reset();
    /// Moves to the next character, and answers whether there is one.
    bool Step();

    /// The bytes of the character; none once the walk has ended.
    [[nodiscard]] std::string_view Current() const;
    /// Both indexes count from 0, and are `kEnded` after the last character.
    [[nodiscard]] int32_t GetByteIndex() const { return byte_index_; }
    [[nodiscard]] int32_t GetCharIndex() const { return char_index_; }
    [[nodiscard]] bool IsAtLastChar() const;

    /// The number of characters before a byte offset. In a double-byte script this walks from the start, and
    /// answers none for an offset inside a character or outside the text.
    [[nodiscard]] std::optional<int32_t> CharIndexOfOffset(int32_t offset);

private:
    [[nodiscard]] int32_t EndOfCurrent() const {
        return byte_index_ + static_cast<int32_t>(Current().size());
    }

    std::string_view text_;
    /// Null for a single-byte script.
    const VByteCodec* codec_;
    int32_t byte_index_ = 0;
    int32_t char_index_ = 0;
};

}  // namespace oldpack
