#include "model/formula/syntax/reference_scanner.h"

#include <limits>

#include "core/ascii.h"
#include "core/framework.h"

namespace {

using Part = std::optional<tsRefPart>;
using Reference = std::optional<tsTokenCellRef>;

/// Reads the digits `first` to `last`, of which the first is worth `first_value`. None without a digit, and
/// for a number too large to be a column or row.
inline std::optional<int32_t> ScanNumeral(tsFormulaCursor& cursor, wchar_t first, wchar_t last,
                                          int32_t first_value) {
    int64_t number = 0;
    size_t length = 0;
    for (wchar_t digit; (digit = cursor.Peek(length)) >= first && digit <= last; ++length) {
        number = number * (last - first + 1) + (digit - first + first_value);
        if (number > std::numeric_limits<int32_t>::max()) return std::nullopt;
    }
    if (cursor.Take(length).empty()) return std::nullopt;
    return static_cast<int32_t>(number);
}

std::optional<int32_t> ScanDigits(tsFormulaCursor& cursor) {
    return ScanNumeral(cursor, L'0', L'9', 0);
}

std::optional<int32_t> ScanLetters(tsFormulaCursor& cursor) {
    return ScanNumeral(cursor, L'A', L'Z', 1);
}

/// What follows a "[": a signed number and the "]".
std::optional<int32_t> ScanOffset(tsFormulaCursor& cursor) {
    const bool negative = !cursor.Accept(L'+') && cursor.Accept(L'-');
    const std::optional<int32_t> magnitude = ScanDigits(cursor);
    if (!magnitude || !cursor.Accept(L']')) return std::nullopt;
    return negative ? -*magnitude : *magnitude;
}

tsRefPart RequireBracketed(tsFormulaCursor& cursor) {
    const std::optional<int32_t> offset = cursor.Accept(L'[') ? ScanOffset(cursor) : std::nullopt;
    if (!offset) throw tsEncodeError();
    return {*offset, tsRefMode::kBracketed};
}

Part ScanLinkedRow(tsFormulaCursor& cursor) {
    if (!cursor.Accept(L'{')) return std::nullopt;
    const bool first = cursor.Accept(L'1');
    if (!(first || cursor.Accept(L'N')) || !cursor.Accept(L'}')) throw tsEncodeError();
    return tsRefPart{first ? kFirstLinkedRow : kLastLinkedRow, tsRefMode::kLinkedRow};
}

template <typename ScanIndex>
Part ScanA1Part(tsFormulaCursor& cursor, ScanIndex scan_index, int32_t origin, int32_t shift) {
    const bool absolute = cursor.Accept(L'$');
    const std::optional<int32_t> index = scan_index(cursor);
    if (!index || *index < 1) return std::nullopt;
    tsRefPart part{.mode = absolute ? tsRefMode::kAbsolute : tsRefMode::kRelative};
    part.Designate(int64_t{*index} + (absolute ? shift : 0), origin);
    return part;
}

Reference ScanA1Form(tsFormulaCursor& cursor, const tsReferenceNotation& notation) {
    const Part column = ScanA1Part(cursor, ScanLetters, notation.origin.column, notation.shift.columns);
    if (!column) return std::nullopt;
    if (const Part linked_row = ScanLinkedRow(cursor)) return tsTokenCellRef{*column, *linked_row};

    const Part row = ScanA1Part(cursor, ScanDigits, notation.origin.row, notation.shift.rows);
    if (!row || IsAsciiUpper(cursor.Peek())) return std::nullopt;
    return tsTokenCellRef{*column, *row};
}

Reference ScanColumnFirstForm(tsFormulaCursor& cursor) {
    const tsRefPart column = RequireBracketed(cursor);
    if (const Part linked_row = ScanLinkedRow(cursor)) return tsTokenCellRef{column, *linked_row};
    if (!cursor.Accept(L'R')) return std::nullopt;
    return tsTokenCellRef{column, RequireBracketed(cursor)};
}

Reference ScanRowFirstForm(tsFormulaCursor& cursor) {
    const tsRefPart row = RequireBracketed(cursor);
    if (!cursor.Accept(L'C')) throw tsEncodeError();
    return tsTokenCellRef{RequireBracketed(cursor), row};
}

Reference ScanLocalForm(tsFormulaCursor& cursor, const tsReferenceNotation& notation) {
    if (cursor.Peek(1) != L'[') return ScanA1Form(cursor, notation);
    if (cursor.Accept(L'C')) return ScanColumnFirstForm(cursor);
    return cursor.Accept(L'R') ? ScanRowFirstForm(cursor) : std::nullopt;
}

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
    tsFormulaCursor trial = cursor;
    const Reference reference =
        notation.syntax == tsSyntax::kEnglish ? ScanEnglishForm(trial) : ScanLocalForm(trial, notation);
    if (reference) cursor = trial;
    return reference;
}

std::optional<tsScannedRange> ScanCellRange(tsFormulaCursor& cursor, const tsReferenceNotation& notation) {
    const Reference first = ScanCellReference(cursor, notation);
    if (!first) return std::nullopt;
    if (!cursor.Accept(L':')) return tsScannedRange{*first};

    const Reference second = ScanCellReference(cursor, notation);
    if (!second) throw tsEncodeError();
    return tsScannedRange{*first, second};
}
