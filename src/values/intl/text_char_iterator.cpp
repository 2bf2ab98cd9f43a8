/*
 * Walks the text by asking the codec whether the byte at the current offset leads a pair; without
 * a codec, each character is one byte.
 */
#include "values/intl/text_char_iterator.h"

#include "values/intl/converter_data.h"

namespace oldpack {

VTextCharIterator::VTextCharIterator(std::string_view text, CharSet set, const VIntlMgr& manager)
    : text_(text), codec_(manager.IsDoubleByte() ? &manager.GetConverterData()->GetCodec(set) : nullptr) {}

void VTextCharIterator::Reset() {
    byte_index_ = char_index_ = 0;
}

std::string_view VTextCharIterator::Current() const {
    if (byte_index_ == kEnded || text_.empty()) return {};
    // `substr` stops at the end of the text, so a lead byte that comes last is a character of one
    // byte.
    return text_.substr(byte_index_, codec_ && codec_->IsLeadByte(text_[byte_index_]) ? 2 : 1);
}

bool VTextCharIterator::IsAtLastChar() const {
    return EndOfCurrent() >= std::ssize(text_);
}

bool VTextCharIterator::Step() {
    if (Current().empty()) return false;
    if (IsAtLastChar()) {
        byte_index_ = char_index_ = kEnded;
        return false;
    }
    byte_index_ = EndOfCurrent();
    ++char_index_;
    return true;
}

std::optional<int32_t> VTextCharIterator::CharIndexOfOffset(int32_t offset) {
    if (!codec_) return offset;
    Reset();
    do {
        if (offset == byte_index_) return char_index_;
        // The end of the text counts as an offset too: for a two-byte character and "A", offsets
        // 0, 2 and 3 give 0, 1 and 2, and 1 gives none.
        if (IsAtLastChar() && offset == EndOfCurrent()) return char_index_ + 1;
    } while (offset > byte_index_ && Step());
    return std::nullopt;
}

}  // namespace oldpack
