#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "model/formula/code/program.h"
#include "model/formula/code/token.h"

/// A compiled formula: one block with the two counts, the token words in source order, and the program.
/// Whatever it holds is well-formed, so it can be walked and run without checks.
class tsEncodedFormula {
public:
    /// Holds no formula.
    tsEncodedFormula() = default;
    /// From the lexer's words and the parser's program.
    tsEncodedFormula(std::span<const tsFormulaWord> tokens, std::span<const tsProgramEntry> program);
    tsEncodedFormula(const tsEncodedFormula& other);
    tsEncodedFormula(tsEncodedFormula&&) = default;
    tsEncodedFormula& operator=(tsEncodedFormula&&) = default;

    /// Takes a block that a document stored, in the other byte order when `swapped`. None unless its sizes
    /// agree, every token is known and complete, and the program names only tokens and jumps only forward.
    [[nodiscard]] static std::optional<tsEncodedFormula> FromStoredBlock(std::span<const uint8_t> bytes,
                                                                         bool swapped);

    explicit operator bool() const { return block_ != nullptr; }

    /// The reverse of `FromStoredBlock`; empty without a formula.
    [[nodiscard]] std::vector<uint8_t> ToStoredBlock(bool swapped) const;
    /// Empty without a formula.
    [[nodiscard]] tsTokenSequence Tokens() const;

    [[nodiscard]] tsProgramEntry ProgramEntry(int32_t position) const {
        return static_cast<tsProgramEntry>(block_[kHeaderWords + TokenWordCount() + position]);
    }
    [[nodiscard]] tsToken TokenAt(tsProgramEntry entry) const {
        return tsToken(block_.get() + kHeaderWords + entry);
    }

    /// Rewrites a reference of one of this formula's own tokens.
    void SetReference(tsToken token, int32_t index, const tsTokenCellRef& reference);

private:
    static constexpr size_t kHeaderWords = 2;

    explicit tsEncodedFormula(size_t word_count);

    [[nodiscard]] size_t TokenWordCount() const { return block_[0]; }
    [[nodiscard]] size_t ProgramLength() const { return block_[1]; }
    [[nodiscard]] size_t WordCount() const {
        return block_ ? kHeaderWords + TokenWordCount() + ProgramLength() : 0;
    }

    std::unique_ptr<tsFormulaWord[]> block_;
};
