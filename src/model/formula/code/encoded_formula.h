#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "core/ref_countable.h"
#include "model/formula/code/program.h"
#include "model/formula/code/token.h"

/// A compiled formula: one block with the two counts, the token words in source order, and the program.
/// Whatever it holds is well-formed, so it can be walked and run without checks. Copies share the block.
class tsEncodedFormula {
public:
    /// Holds no formula.
    tsEncodedFormula() = default;
    /// From the lexer's words and the parser's program.
    tsEncodedFormula(std::span<const tsFormulaWord> tokens, std::span<const tsProgramEntry> program);

    /// Takes a block that a document stored, in the other byte order when `swapped`. None unless its sizes
    /// agree, every token is known and complete, and the program names only tokens and jumps only forward.
    [[nodiscard]] static std::optional<tsEncodedFormula> FromStoredBlock(std::span<const uint8_t> bytes,
                                                                         bool swapped);

    explicit operator bool() const { return static_cast<bool>(block_); }

    /// Whether both have the same tokens and the same program.
    friend bool operator==(const tsEncodedFormula& one, const tsEncodedFormula& other) {
        return std::ranges::equal(one.AllWords(), other.AllWords());
    }
    [[nodiscard]] bool IsCopyOf(const tsEncodedFormula& other) const { return block_ == other.block_; }
    /// How many copies there are, this one included.
    [[nodiscard]] uint32_t CopyCount() const { return block_ ? block_->GetRefCount() : 0; }

    /// The reverse of `FromStoredBlock`; empty without a formula.
    [[nodiscard]] std::vector<uint8_t> ToStoredBlock(bool swapped) const;
    /// The tokens in the order of the text; none without a formula.
    [[nodiscard]] tsTokenSequence Tokens() const;
    [[nodiscard]] std::span<const tsFormulaWord> TokenWords() const;

    [[nodiscard]] tsProgramEntry ProgramEntry(int32_t position) const {
        return static_cast<tsProgramEntry>(Words()[kHeaderWords + TokenWordCount() + position]);
    }
    [[nodiscard]] tsToken TokenAt(tsProgramEntry entry) const {
        return tsToken(Words() + kHeaderWords + entry);
    }

    /// A formula with a block of its own, which `SetReference` may change.
    [[nodiscard]] tsEncodedFormula Unshared() const;
    /// Rewrites a reference of one of this formula's own tokens. Only for a formula made by `Unshared`.
    void SetReference(tsToken token, int32_t index, const tsTokenCellRef& reference);

private:
    /// The head of a block. The words follow it in the same allocation.
    class Block {
    public:
        [[nodiscard]] static VRef<Block> Make(size_t word_count);
        void Retain() { ++ref_count_; }
        void Release();
        [[nodiscard]] uint32_t GetRefCount() const { return ref_count_; }
        [[nodiscard]] tsFormulaWord* Words() { return reinterpret_cast<tsFormulaWord*>(this + 1); }

    private:
        uint32_t ref_count_ = 1;
    };

    static constexpr size_t kHeaderWords = 2;

    explicit tsEncodedFormula(size_t word_count);

    [[nodiscard]] tsFormulaWord* Words() const { return block_ ? block_->Words() : nullptr; }
    [[nodiscard]] size_t TokenWordCount() const { return Words()[0]; }
    [[nodiscard]] size_t ProgramLength() const { return Words()[1]; }
    [[nodiscard]] size_t WordCount() const {
        return block_ ? kHeaderWords + TokenWordCount() + ProgramLength() : 0;
    }

    [[nodiscard]] std::span<const tsFormulaWord> AllWords() const { return {Words(), WordCount()}; }

    VRef<Block> block_;
};
