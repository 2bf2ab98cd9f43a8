/*
 * Reads cell references in three notations: A1, bracketed offsets, and the English row and column
 * form. `ScanCellReference` picks one by the syntax and the character after the first. The A1 form
 * is measured ahead of the cursor and taken when it is known to match, while the other two work on
 * a copy that replaces the cursor on success. A range is one reference, or two joined by a colon.
 */
#include "model/formula/syntax/reference_scanner.h"

#include <limits>

#include "core/ascii.h"
#include "core/framework.h"

namespace {

using Part = std::optional<tsRefPart>;
using Reference = std::optional<tsTokenCellRef>;

struct Digits {
    wchar_t first;
    wchar_t last;
    int32_t value_of_first;
};

constexpr Digits kDecimalDigits = {L'0', L'9', 0};
// Letters count from 1, as there is no zero among them: A is 1, Z is 26, and AB is 1 * 26 + 2 =
// 28.
constexpr Digits kLetters = {L'A', L'Z', 1};

constexpr int32_t kNoNumber = -1;

/// Reads the number that starts `ahead` characters from the cursor, and moves `ahead` past it. `kNoNumber`
/// without a digit, and for a number too large to be a column or row.
template <Digits digits>
int32_t ReadNumeral(const tsFormulaCursor& cursor, size_t& ahead) {
    int64_t number = 0;
    const size_t start = ahead;
    for (wchar_t digit; (digit = cursor.Peek(ahead)) >= digits.first && digit <= digits.last; ++ahead) {
        number = number * (digits.last - digits.first + 1) + (digit - digits.first + digits.value_of_first);
        // Checked after each digit, so the 64-bit number never comes near its own limit. `ahead`
        // then still stands within the digits, which does no harm as the callers give up.
        if (number > std::numeric_limits<int32_t>::max()) return kNoNumber;
    }
    return ahead == start ? kNoNumber : static_cast<int32_t>(number);
}

std::optional<int32_t> ScanDigits(tsFormulaCursor& cursor) {
    // The cursor moves only after the whole number was read.
    size_t length = 0;
    const int32_t number = ReadNumeral<kDecimalDigits>(cursor, length);
    if (number == kNoNumber) return std::nullopt;
    cursor.Take(length);
    return number;
}

/// What follows a "[": a signed number and the "]".
std::optional<int32_t> ScanOffset(tsFormulaCursor& cursor) {
    // At most one sign is taken: "+3]" is 3, "-3]" is -3, and "+-3]" is none. After a failure the
    // cursor stands where reading stopped, so callers either throw or work on a copy.
    const bool negative = !cursor.Accept(L'+') && cursor.Accept(L'-');
    const std::optional<int32_t> magnitude = ScanDigits(cursor);
    if (!magnitude || !cursor.Accept(L']')) return std::nullopt;
    return negative ? -*magnitude : *magnitude;
}

// For places where the text can be nothing but a bracketed offset, so a missing or broken one is
// an error.
tsRefPart RequireBracketed(tsFormulaCursor& cursor) {
    const std::optional<int32_t> offset = cursor.Accept(L'[') ? ScanOffset(cursor) : std::nullopt;
    if (!offset) throw tsEncodeError();
    return {*offset, tsRefMode::kBracketed};
}

Part ScanLinkedRow(tsFormulaCursor& cursor) {
    if (!cursor.Accept(L'{')) return std::nullopt;
    const bool first = cursor.Accept(L'1');
    // Once there is a "{", only "{1}" and "{N}" will do; anything else throws instead of answering
    // none.
    if (!(first || cursor.Accept(L'N')) || !cursor.Accept(L'}')) throw tsEncodeError();
    return tsRefPart{first ? kFirstLinkedRow : kLastLinkedRow, tsRefMode::kLinkedRow};
}

/// Reads a part like `A` or `$1` as `ReadNumeral` does. False when there is none.
/// Nearly every formula has some, and an optional answer would take three times as long.
template <Digits digits>
bool ReadA1Part(const tsFormulaCursor& cursor, size_t& ahead, int32_t origin, int32_t shift,
                tsRefPart& part) {
    const bool absolute = cursor.Peek(ahead) == L'$';
    if (absolute) ++ahead;
    const int32_t index = ReadNumeral<digits>(cursor, ahead);
    // Turns down both `kNoNumber` and 0, so "A0" is no reference.
    if (index < 1) return false;
    part.mode = absolute ? tsRefMode::kAbsolute : tsRefMode::kRelative;
    // The shift applies to absolute parts only. The sum is made in 64 bits, since index and shift
    // together may exceed 32.
    part.Designate(int64_t{index} + (absolute ? shift : 0), origin);
    return true;
}

Reference ScanA1Form(tsFormulaCursor& cursor, const tsReferenceNotation& notation) {
    const tsCellPosition origin = notation.origin;
    size_t length = 0;
    tsTokenCellRef reference;
    if (!ReadA1Part<kLetters>(cursor, length, origin.column, notation.shift.columns, reference.column))
        return std::nullopt;
    // The "{" was just seen, so `ScanLinkedRow` either answers a row or throws, and its answer can
    // be used unchecked.
    if (cursor.Peek(length) == L'{') {
        cursor.Take(length);
        reference.row = *ScanLinkedRow(cursor);
        return reference;
    }
    if (!ReadA1Part<kDecimalDigits>(cursor, length, origin.row, notation.shift.rows, reference.row))
        return std::nullopt;
    // A letter right behind the row makes it something else, such as the name "A1B". Nothing was
    // taken yet, so the caller can try that.
    if (IsAsciiUpper(cursor.Peek(length))) return std::nullopt;
    cursor.Take(length);
    return reference;
}

Reference ScanColumnFirstForm(tsFormulaCursor& cursor) {
    const tsRefPart column = RequireBracketed(cursor);
    if (const Part linked_row = ScanLinkedRow(cursor)) return tsTokenCellRef{column, *linked_row};
    if (!cursor.Accept(L'R')) return std::nullopt;
    return tsTokenCellRef{column, RequireBracketed(cursor)};
}

Reference ScanRowFirstForm(tsFormulaCursor& cursor) {
    const tsRefPart row = RequireBracketed(cursor);
    // The row is complete by now, so a missing column throws. The row had to be read into a
    // variable first, because the reference lists its column before it.
    if (!cursor.Accept(L'C')) throw tsEncodeError();
    return tsTokenCellRef{RequireBracketed(cursor), row};
}

Reference ScanBracketedForm(tsFormulaCursor& cursor) {
    if (cursor.Accept(L'C')) return ScanColumnFirstForm(cursor);
    return cursor.Accept(L'R') ? ScanRowFirstForm(cursor) : std::nullopt;
}

// "R" alone is the formula's own row, "R[2]" is two rows further, and "R2" or "R+2" is row 2
// itself. A broken offset or too large a number answers none.
Part ScanEnglishPart(tsFormulaCursor& cursor, wchar_t letter) {
    if (!cursor.Accept(letter)) return std::nullopt;
    if (cursor.Accept(L'[')) {
        const std::optional<int32_t> offset = ScanOffset(cursor);
        return offset ? Part({*offset, tsRefMode::kRelative}) : std::nullopt;
    }
    // An absolute part may carry a "+". A "-" is always a subtraction, since no cell has a negative index.
    if (IsAsciiDigit(cursor.Peek(1))) cursor.Accept(L'+');
    if (!IsAsciiDigit(cursor.Peek())) return tsRefPart{0, tsRefMode::kRelative};
    const std::optional<int32_t> index = ScanDigits(cursor);
    return index ? Part({*index, tsRefMode::kAbsolute}) : std::nullopt;
}

Reference ScanEnglishForm(tsFormulaCursor& cursor) {
    const Part row = ScanEnglishPart(cursor, L'R');
    const Part column = row ? ScanEnglishPart(cursor, L'C') : std::nullopt;
    return column ? Reference({*column, *row}) : std::nullopt;
}

}  // namespace

std::optional<tsTokenCellRef> ScanCellReference(tsFormulaCursor& cursor,
                                                const tsReferenceNotation& notation) {
    const bool english = notation.syntax == tsSyntax::kEnglish;
    // The bracket after the first character tells "C[1]R[2]" from "C1", where C is a column
    // letter.
    if (!english && cursor.Peek(1) != L'[') return ScanA1Form(cursor, notation);

    tsFormulaCursor trial = cursor;
    const Reference reference = english ? ScanEnglishForm(trial) : ScanBracketedForm(trial);
    if (reference) cursor = trial;
    return reference;
}

std::optional<tsScannedRange> ScanCellRange(tsFormulaCursor& cursor, const tsReferenceNotation& notation) {
    const Reference first = ScanCellReference(cursor, notation);
    if (!first) return std::nullopt;
    if (!cursor.Accept(L':')) return tsScannedRange{*first};

    const Reference second = ScanCellReference(cursor, notation);
    // A colon commits to a range, so the cursor is not put back to the first reference.
    if (!second) throw tsEncodeError();
    return tsScannedRange{*first, second};
}
