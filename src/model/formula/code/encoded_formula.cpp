#include "model/formula/code/encoded_formula.h"

#include <algorithm>
#include <cstring>

#include "core/byte_order.h"
#include "model/formula/code/validation.h"

tsEncodedFormula::tsEncodedFormula(size_t word_count)
    : block_(std::make_unique<tsFormulaWord[]>(word_count)) {}

tsEncodedFormula::tsEncodedFormula(std::span<const tsFormulaWord> tokens,
                                   std::span<const tsProgramEntry> program)
    : tsEncodedFormula(kHeaderWords + tokens.size() + program.size()) {
    block_[0] = static_cast<tsFormulaWord>(tokens.size());
    block_[1] = static_cast<tsFormulaWord>(program.size());
    tsFormulaWord* program_words = std::copy(tokens.begin(), tokens.end(), block_.get() + kHeaderWords);
    std::memcpy(program_words, program.data(), program.size_bytes());
}

tsEncodedFormula::tsEncodedFormula(const tsEncodedFormula& other) {
    if (!other) return;
    *this = tsEncodedFormula(other.WordCount());
    std::copy_n(other.block_.get(), other.WordCount(), block_.get());
}

std::optional<tsEncodedFormula> tsEncodedFormula::FromStoredBlock(std::span<const uint8_t> bytes,
                                                                  bool swapped) {
    const size_t word_count = bytes.size() / sizeof(tsFormulaWord);
    if (word_count < kHeaderWords || bytes.size() % sizeof(tsFormulaWord) != 0) return std::nullopt;

    tsEncodedFormula formula(word_count);
    const std::span<tsFormulaWord> words(formula.block_.get(), word_count);
    std::memcpy(words.data(), bytes.data(), bytes.size());
    if (swapped) SwapArray16(words.data(), static_cast<int32_t>(word_count));
    if (formula.WordCount() != word_count) return std::nullopt;

    const std::span<tsFormulaWord> tokens = words.subspan(kHeaderWords, formula.TokenWordCount());
    if (!IsWellFormed(tokens, words.last(formula.ProgramLength()))) return std::nullopt;
    if (swapped) ReorderWideValues(tokens);
    return formula;
}

std::vector<uint8_t> tsEncodedFormula::ToStoredBlock(bool swapped) const {
    std::vector<tsFormulaWord> words(block_.get(), block_.get() + WordCount());
    if (swapped && block_) {
        ReorderWideValues(std::span(words).subspan(kHeaderWords, TokenWordCount()));
        SwapArray16(words.data(), static_cast<int32_t>(words.size()));
    }
    const auto* bytes = reinterpret_cast<const uint8_t*>(words.data());
    return {bytes, bytes + words.size() * sizeof(tsFormulaWord)};
}

tsTokenSequence tsEncodedFormula::Tokens() const {
    static constexpr auto kNoTokens = static_cast<tsFormulaWord>(TSFormulaToken::kEnd);
    return tsTokenSequence(block_ ? block_.get() + kHeaderWords : &kNoTokens);
}

void tsEncodedFormula::SetReference(tsToken token, int32_t index, const tsTokenCellRef& reference) {
    StoreReference(block_.get() + (token.ReferenceWords(index) - block_.get()), reference);
}
