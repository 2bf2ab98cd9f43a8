/*
 * Writes a field's table and field numbers as marked text, and reads that form back without moving
 * the cursor unless all of it is there.
 */
#include "model/formula/syntax/nameless.h"

#include "core/ascii.h"
#include "model/host_syntax.h"

namespace {

constexpr wchar_t kMark = L'?';

std::optional<int16_t> AcceptNumber(tsFormulaCursor& cursor) {
    const bool negative = cursor.Peek(1) == L'-';
    if (cursor.Peek() != kMark || !IsAsciiDigit(cursor.Peek(1 + negative))) return std::nullopt;
    cursor.Take(1 + negative);
    int32_t number = 0;
    // Stopping once past `INT16_MAX` keeps the sum from overflowing: it reaches 327679 at most.
    // The cursor may have moved by the time this fails, so the caller passes a copy.
    while (IsAsciiDigit(cursor.Peek()) && number <= INT16_MAX)
        number = number * 10 + (cursor.Take().front() - L'0');
    if (number > INT16_MAX) return std::nullopt;
    return static_cast<int16_t>(negative ? -number : number);
}

}  // namespace

std::wstring TextOfNameless(HostField field) {
    return gHostSyntax.table_open + kMark + std::to_wstring(field.table) + gHostSyntax.table_close + kMark +
           std::to_wstring(field.field);
}

bool HasNameless(std::wstring_view formula) {
    // Looks for the opening alone, so "[?]" counts although `AcceptNameless` refuses it.
    return formula.find(gHostSyntax.table_open + kMark) != formula.npos;
}

std::optional<HostField> AcceptNameless(tsFormulaCursor& cursor) {
    tsFormulaCursor ahead = cursor;
    if (!ahead.AcceptKeyword(gHostSyntax.table_open)) return std::nullopt;
    const std::optional<int16_t> table = AcceptNumber(ahead);
    if (!table || !ahead.AcceptKeyword(gHostSyntax.table_close)) return std::nullopt;
    const std::optional<int16_t> number = AcceptNumber(ahead);
    if (!number) return std::nullopt;
    // The caller's cursor moves just here, after both numbers were read.
    cursor = ahead;
    return HostField{*table, *number};
}
