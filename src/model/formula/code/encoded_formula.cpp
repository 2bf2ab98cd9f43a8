/*
 * Builds, loads, stores and copies compiled formulas, each held in one counted block. Its sizes
 * are computed from the two counts at its head, so these must be in place, in native byte order,
 * before WordCount or anything built on it is used. Stored bytes become a formula only after their
 * sizes and contents pass the checks in FromStoredBlock.
 */
#include "model/formula/code/encoded_formula.h"

#include <algorithm>
#include <cstring>
#include <new>

#include "core/byte_order.h"
#include "model/formula/code/validation.h"

VRef<tsEncodedFormula::Block> tsEncodedFormula::Block::Make(size_t word_count) {
    // The words stay uninitialized, so each caller must fill them, counts included.
    return VRef<Block>::Adopt(new (::operator new(sizeof(Block) + word_count * sizeof(tsFormulaWord))) Block);
}

void tsEncodedFormula::Block::Release() {
    if (--ref_count_ == 0) ::operator delete(this);
}

tsEncodedFormula::tsEncodedFormula(size_t word_count) : block_(Block::Make(word_count)) {}

tsEncodedFormula::tsEncodedFormula(std::span<const tsFormulaWord> tokens,
                                   std::span<const tsProgramEntry> program)
    : tsEncodedFormula(kHeaderWords + tokens.size() + program.size()) {
    Words()[0] = static_cast<tsFormulaWord>(tokens.size());
    Words()[1] = static_cast<tsFormulaWord>(program.size());
    tsFormulaWord* program_words = std::copy(tokens.begin(), tokens.end(), Words() + kHeaderWords);
    // Copies the bits, so negative entries such as count markers survive in the word type;
    // ProgramEntry casts them back.
    std::memcpy(program_words, program.data(), program.size_bytes());
}

std::optional<tsEncodedFormula> tsEncodedFormula::FromStoredBlock(std::span<const uint8_t> bytes,
                                                                  bool swapped) {
    const size_t word_count = bytes.size() / sizeof(tsFormulaWord);
    if (word_count < kHeaderWords || bytes.size() % sizeof(tsFormulaWord) != 0) return std::nullopt;

    tsEncodedFormula formula(word_count);
    const std::span<tsFormulaWord> words(formula.Words(), word_count);
    std::memcpy(words.data(), bytes.data(), bytes.size());
    if (swapped) SwapArray16(words.data(), static_cast<int32_t>(word_count));
    // Counts of 5 and 4 call for exactly 11 words. This also keeps the spans below inside the
    // block.
    if (formula.WordCount() != word_count) return std::nullopt;

    const std::span<tsFormulaWord> tokens = words.subspan(kHeaderWords, formula.TokenWordCount());
    if (!IsWellFormed(tokens, words.last(formula.ProgramLength()))) return std::nullopt;
    if (swapped) ReorderWideValues(tokens);
    return formula;
}

std::vector<uint8_t> tsEncodedFormula::ToStoredBlock(bool swapped) const {
    std::vector<tsFormulaWord> words(Words(), Words() + WordCount());
    if (swapped && block_) {
        // Mirrors FromStoredBlock: wide values are reordered while the words are still in native
        // order, and only then is everything swapped, counts included.
        ReorderWideValues(std::span(words).subspan(kHeaderWords, TokenWordCount()));
        SwapArray16(words.data(), static_cast<int32_t>(words.size()));
    }
    const auto* bytes = reinterpret_cast<const uint8_t*>(words.data());
    return {bytes, bytes + words.size() * sizeof(tsFormulaWord)};
}

tsTokenSequence tsEncodedFormula::Tokens() const {
    static constexpr auto kNoTokens = static_cast<tsFormulaWord>(TSFormulaToken::kEnd);
    return tsTokenSequence(block_ ? Words() + kHeaderWords : &kNoTokens);
}

std::span<const tsFormulaWord> tsEncodedFormula::TokenWords() const {
    if (!block_) return {};
    return {Words() + kHeaderWords, TokenWordCount()};
}

tsEncodedFormula tsEncodedFormula::Unshared() const {
    if (!block_) return {};
    tsEncodedFormula copy(WordCount());
    // Uses this formula's WordCount, as the copy has no counts until the words are in.
    std::copy_n(Words(), WordCount(), copy.Words());
    return copy;
}

void tsEncodedFormula::SetReference(tsToken token, int32_t index, const tsTokenCellRef& reference) {
    // The token must point into this block: its offset there yields the writable address.
    StoreReference(Words() + (token.ReferenceWords(index) - Words()), reference);
}
