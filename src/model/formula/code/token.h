#pragma once

// A token is its code word followed by its data: first its counted texts (a length, the units, a zero), then
// a literal or one or two references. Wide values stand unaligned, in the machine's byte order.

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "abi/database.h"
#include "model/formula/code/cell_reference.h"
#include "model/formula/code/token_code.h"

/// The unit of an encoded formula. It is the UTF-16 unit, so that texts can be read in place.
using tsFormulaWord = wchar_t;
static_assert(sizeof(tsFormulaWord) == sizeof(uint16_t));

inline constexpr size_t kMaxTokenWords = 4096;
/// What a counted text has beside its units: the length word and the terminator.
inline constexpr size_t kTextOverheadWords = 2;
/// What a reference takes: the column's value, the row's value, and a word with their two modes.
inline constexpr size_t kReferenceWords = 5;

/// What follows a code word.
struct tsTokenLayout {
    uint8_t texts = 0;
    uint8_t literals = 0;
    uint8_t literal_words = 0;  ///< Of each literal.
    uint8_t references = 0;
};

[[nodiscard, gnu::always_inline]] constexpr tsTokenLayout LayoutOf(TSFormulaToken code) {
    switch (code) {
        using enum TSFormulaToken;
        case kNumber:
        case kDate: return {.literals = 1, .literal_words = 4};
        case kTime: return {.literals = 1, .literal_words = 2};
        case kField: return {.literals = 2, .literal_words = 1};
        case kString:
        case kUnknownName:
        case kMarkedMethod:
        case kInterprocessVariable:
        case kProcessVariable:
        case kMethod:
        case kCellName:
        case kUnderscoreName: return {.texts = 1};
        case kCellRef: return {.references = 1};
        case kCellRange: return {.references = 2};
        case kQualifiedName: return {.texts = 2};
        case kQualifiedCellRef: return {.texts = 1, .references = 1};
        case kQualifiedCellRange: return {.texts = 1, .references = 2};
        default: return {};
    }
}

/// A view of one token inside well-formed token words.
class tsToken {
public:
    explicit tsToken(const tsFormulaWord* words) : words_(words) {}

    [[nodiscard]] TSFormulaToken Code() const { return static_cast<TSFormulaToken>(*words_); }
    [[nodiscard]] const tsFormulaWord* Words() const { return words_; }
    [[nodiscard]] tsToken Next() const {
        const tsTokenLayout layout = LayoutOf(Code());
        return tsToken(AfterTexts(layout.texts) + layout.literals * layout.literal_words +
                       layout.references * kReferenceWords);
    }

    /// Whether the name is that of a function or method: a parenthesis follows.
    [[nodiscard]] bool IsCalled() const { return Next().Code() == TSFormulaToken::kOpenParen; }

    /// A qualified token's first text is the name of the area.
    [[nodiscard]] std::wstring_view Text(int32_t index = 0) const;
    /// A name's text, with a parenthesis if the name is called: a variable is no function.
    [[nodiscard]] std::wstring CalledText() const { return std::wstring(Text()) + (IsCalled() ? L"(" : L""); }
    [[nodiscard]] double Number() const;
    /// Seconds since the date origin; 0 is the empty date.
    [[nodiscard]] int64_t DateSeconds() const;
    [[nodiscard]] int32_t TimeSeconds() const;
    /// The field that the token names, in the stored numbering.
    [[nodiscard]] HostField Field() const;

    /// 1 for a cell, 2 for the corners of a range, otherwise 0.
    [[nodiscard]] int32_t ReferenceCount() const { return LayoutOf(Code()).references; }
    [[nodiscard]] tsTokenCellRef Reference(int32_t index = 0) const;
    [[nodiscard]] bool HasDeadReference() const;
    [[nodiscard]] const tsFormulaWord* ReferenceWords(int32_t index) const;

private:
    [[nodiscard]] const tsFormulaWord* AfterTexts(int32_t count) const {
        const tsFormulaWord* data = words_ + 1;
        for (; count > 0; --count) data += *data + kTextOverheadWords;
        return data;
    }

    const tsFormulaWord* words_;
};

/// The tokens up to the end token, for a range-based `for`.
class tsTokenSequence {
public:
    struct End {};

    explicit tsTokenSequence(const tsFormulaWord* words) : token_(words) {}

    [[nodiscard]] tsTokenSequence begin() const { return *this; }
    [[nodiscard]] End end() const { return {}; }
    tsToken operator*() const { return token_; }
    void operator++() { token_ = token_.Next(); }
    bool operator==(End) const { return token_.Code() == TSFormulaToken::kEnd; }

private:
    tsToken token_;
};

void StoreReference(tsFormulaWord* words, const tsTokenCellRef& reference);

/// Collects token words. Each operation throws `tsEncodeError` rather than exceed `kMaxTokenWords`.
class tsTokenWriter {
public:
    void PutCode(TSFormulaToken code);
    void PutText(std::wstring_view text);
    void PutNumber(double number) { PutWords(&number, sizeof number); }
    void PutDateSeconds(int64_t seconds) { PutWords(&seconds, sizeof seconds); }
    void PutTimeSeconds(int32_t seconds) { PutWords(&seconds, sizeof seconds); }
    void PutField(HostField field) { PutWords(&field, sizeof field); }
    void PutReference(const tsTokenCellRef& reference) { StoreReference(Extend(kReferenceWords), reference); }
    /// Puts all that follows the token's code.
    void PutData(tsToken token) {
        const std::span words(token.Words() + 1, token.Next().Words());
        PutWords(words.data(), words.size_bytes());
    }

    [[nodiscard]] std::span<const tsFormulaWord> GetWords() const { return words_; }

private:
    tsFormulaWord* Extend(size_t count);
    void PutWords(const void* data, size_t byte_count);

    std::vector<tsFormulaWord> words_;
};
