/*
 * Checks an encoded formula's tokens and program, and reorders the words of its wide values. The
 * token starts are found first, because the program's entries are checked against them. These
 * checks work with indexes, since stepping with tsToken would rely on length words that may be
 * wrong. ReorderWideValues does step that way, so IsWellFormed has to have accepted the tokens
 * before.
 */
#include "model/formula/code/validation.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "core/byte_order.h"
#include "model/formula/code/program.h"

namespace {

using Words = std::span<const tsFormulaWord>;

bool IsStartToken(TSFormulaToken code) {
    return code == TSFormulaToken::kFormulaStart || code == TSFormulaToken::kFormulaStartHost;
}

bool IsBodyToken(TSFormulaToken code) {
    return (code >= TSFormulaToken::kSeparator && code <= TSFormulaToken::kCloseParen) ||
           IsOperatorToken(code) || IsValueToken(code) || IsCallToken(code);
}

/// The index just past the token at `start`, which may lie past the words.
size_t EndOfToken(Words tokens, size_t start) {
    const tsTokenLayout layout = LayoutOf(static_cast<TSFormulaToken>(tokens[start]));
    size_t end = start + 1;
    // A length is read only where a word exists. A damaged one can put the end past the words,
    // which ends the caller's loop without a result.
    for (int32_t text = 0; text < layout.texts && end < tokens.size(); ++text) {
        end += tokens[end] + kTextOverheadWords;
    }
    return end + layout.literals * layout.literal_words + layout.references * kReferenceWords;
}

/// Marks the words at which a token starts; none when the tokens are damaged.
std::optional<std::vector<bool>> FindTokenStarts(Words tokens) {
    if (tokens.empty() || !IsStartToken(static_cast<TSFormulaToken>(tokens[0]))) return std::nullopt;
    std::vector<bool> starts(tokens.size());
    // The start token's own word stays unmarked, so a program entry of 0 is refused.
    for (size_t index = 1; index < tokens.size(); index = EndOfToken(tokens, index)) {
        const auto code = static_cast<TSFormulaToken>(tokens[index]);
        starts[index] = true;
        // An end token counts only as the last word. An earlier one is no body token and ends the
        // search.
        if (code == TSFormulaToken::kEnd && index + 1 == tokens.size()) return starts;
        if (!IsBodyToken(code)) break;
    }
    return std::nullopt;
}

bool IsProgramSound(Words program, Words tokens, const std::vector<bool>& token_starts) {
    const auto entry_at = [&](size_t position) { return static_cast<tsProgramEntry>(program[position]); };
    if (program.empty() || entry_at(program.size() - 1) != kProgramEnd) return false;

    std::vector<bool> is_target(program.size());
    for (size_t position = 0; position + 1 < program.size(); ++position) {
        const tsProgramEntry entry = entry_at(position);
        bool has_distance = entry == kProgramJump;
        if (entry >= 0) {
            if (static_cast<size_t>(entry) >= tokens.size() || !token_starts[entry]) return false;
            has_distance = FunctionOf(static_cast<TSFormulaToken>(tokens[entry])) == tsFunction::kIf;
        }
        if (!has_distance) continue;

        // A distance counts from its own word: 3 at position 5 leads to position 8. It is at least
        // 1, so a program only moves forward and cannot loop. As every jump to a word comes from
        // before it, is_target already tells here whether one would land on this distance and run
        // it as an entry.
        const tsProgramEntry distance = entry_at(++position);
        if (is_target[position] || distance < 1 || position + distance >= program.size()) return false;
        is_target[position + distance] = true;
    }
    return true;
}

tsFormulaWord* ReverseWords(tsFormulaWord* value, size_t count) {
    std::reverse(value, value + count);
    return value + count;
}

}  // namespace

bool IsWellFormed(Words tokens, Words program) {
    const std::optional<std::vector<bool>> starts = FindTokenStarts(tokens);
    return starts && IsProgramSound(program, tokens, *starts);
}

void ReorderWideValues(std::span<tsFormulaWord> tokens) {
    constexpr size_t kCoordinateWords = sizeof(int32_t) / sizeof(tsFormulaWord);
    const auto writable = [&](const tsFormulaWord* word) { return &tokens[word - tokens.data()]; };

    for (const tsToken token : tsTokenSequence(tokens.data())) {
        const tsTokenLayout layout = LayoutOf(token.Code());
        // Reversing one literal is enough: those of several words stand alone, and a field's two
        // numbers have one word each. Codes and lengths stay untouched, so the loop can still step
        // on.
        ReverseWords(writable(token.Words() + 1), layout.literal_words);
        for (int32_t index = 0; index < layout.references; ++index) {
            tsFormulaWord* row = ReverseWords(writable(token.ReferenceWords(index)), kCoordinateWords);
            // Swapping every word exchanges the two mode bytes as well; this second swap cancels
            // that.
            SwapBytes16(ReverseWords(row, kCoordinateWords));  // The modes are single bytes.
        }
    }
}
