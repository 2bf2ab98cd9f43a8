/*
 * Decodes the values behind a token's code word, and writes them in the same layout. The readers
 * step over the counted texts and copy wide values out; they check no bounds, so the words must be
 * well-formed. The writer grows through Extend alone, which keeps the limit on words for every
 * kind of data.
 */
#include "model/formula/code/token.h"

#include <cstring>

#include "core/byte_order.h"

namespace {

#pragma pack(push, 2)
// Packed to two bytes it takes 10 bytes, or 5 words. The default alignment would pad it to 12.
struct StoredReference {
    int32_t column;
    int32_t row;
    uint8_t column_mode;
    uint8_t row_mode;
};
#pragma pack(pop)
static_assert(sizeof(StoredReference) == kReferenceWords * sizeof(tsFormulaWord));
static_assert(offsetof(StoredReference, column_mode) == 8);

// The top bit of a mode byte marks a dead part, and the rest is the mode: 0x81 loads as mode 1,
// dead.
constexpr uint8_t kDeadBit = 0x80;

tsRefPart LoadPart(int32_t value, uint8_t mode) {
    return {value, static_cast<tsRefMode>(mode & ~kDeadBit), (mode & kDeadBit) != 0};
}

uint8_t StoredMode(const tsRefPart& part) {
    return static_cast<uint8_t>(static_cast<uint8_t>(part.mode) | (part.dead ? kDeadBit : 0));
}

}  // namespace

std::wstring_view tsToken::Text(int32_t index) const {
    const tsFormulaWord* length = AfterTexts(index);
    return {length + 1, *length};
}

double tsToken::Number() const {
    return LoadScalar<double>(words_ + 1);
}

int64_t tsToken::DateSeconds() const {
    return LoadScalar<int64_t>(words_ + 1);
}

int32_t tsToken::TimeSeconds() const {
    return LoadScalar<int32_t>(words_ + 1);
}

HostField tsToken::Field() const {
    return {static_cast<int16_t>(words_[1]), static_cast<int16_t>(words_[2])};
}

const tsFormulaWord* tsToken::ReferenceWords(int32_t index) const {
    // A qualified token's area name comes before its references. With a name of 3 units, they
    // start at words 1 + 3 + 2 = 6 and 6 + 5 = 11.
    return AfterTexts(IsQualifiedToken(Code()) ? 1 : 0) + index * kReferenceWords;
}

tsTokenCellRef tsToken::Reference(int32_t index) const {
    StoredReference stored;
    std::memcpy(&stored, ReferenceWords(index), sizeof stored);
    return {LoadPart(stored.column, stored.column_mode), LoadPart(stored.row, stored.row_mode)};
}

void StoreReference(tsFormulaWord* words, const tsTokenCellRef& reference) {
    const StoredReference stored{reference.column.value, reference.row.value, StoredMode(reference.column),
                                 StoredMode(reference.row)};
    std::memcpy(words, &stored, sizeof stored);
}

tsFormulaWord* tsTokenWriter::Extend(size_t count) {
    // Throws before anything changes. The returned pointer lasts until the next call, as growing
    // may move the words.
    if (count > kMaxTokenWords - words_.size()) throw tsEncodeError();
    words_.resize(words_.size() + count);
    return words_.data() + words_.size() - count;
}

void tsTokenWriter::PutWords(const void* data, size_t byte_count) {
    std::memcpy(Extend(byte_count / sizeof(tsFormulaWord)), data, byte_count);
}

void tsTokenWriter::PutCode(TSFormulaToken code) {
    *Extend(1) = static_cast<tsFormulaWord>(code);
}

void tsTokenWriter::PutText(std::wstring_view text) {
    tsFormulaWord* words = Extend(text.size() + kTextOverheadWords);
    // Extend has refused longer texts, so the length is at most 4094 and fits a word.
    words[0] = static_cast<tsFormulaWord>(text.size());
    text.copy(words + 1, text.size());
    words[1 + text.size()] = 0;
}

bool tsToken::HasDeadReference() const {
    for (int32_t index = 0; index < ReferenceCount(); ++index) {
        if (Reference(index).IsDead()) return true;
    }
    return false;
}
