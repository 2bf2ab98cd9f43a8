/*
 * Converts between cell positions and names such as B12. Column letters are digits of base 26 that
 * run from 1 to 26 with no zero, which is why naming subtracts 1 before each division.
 */
#include "views/grid/a1_notation.h"

#include "core/ascii.h"

namespace oldpack {
namespace {

constexpr int32_t kLetterCount = 26;
constexpr int32_t kDigitCount = 10;

/// 1 for A to 26 for Z, in either case; 0 for any other character.
int32_t LetterValue(wchar_t character) {
    return IsAsciiLetter(character) ? ToAsciiUpper(character) - L'A' + 1 : 0;
}

/// False when the number would no longer fit.
bool AppendDigit(int32_t& number, int32_t base, int32_t digit) {
    // Tested before multiplying, which could overflow. In base 10, 214748364 takes a 7 but not an
    // 8.
    if (number > (INT32_MAX - digit) / base) return false;
    number = number * base + digit;
    return true;
}

}  // namespace

std::wstring MakeColumnName(int32_t column) {
    std::wstring name;
    // 28 gives 27 % 26 = 1, a B, then 27 / 26 = 1, an A in front: AB.
    for (; column > 0; column = (column - 1) / kLetterCount) {
        name.insert(name.begin(), static_cast<wchar_t>(L'A' + (column - 1) % kLetterCount));
    }
    return name;
}

std::wstring MakeCellName(VCellPosition cell) {
    return MakeColumnName(cell.column) + std::to_wstring(cell.row);
}

int32_t GetColumnNumber(std::wstring_view name) {
    int32_t column = 0;
    for (wchar_t character : name) {
        const int32_t letter = LetterValue(character);
        if (letter == 0 || !AppendDigit(column, kLetterCount, letter)) return 0;
    }
    return column;
}

std::optional<VCellPosition> ParseCellName(std::wstring_view name) {
    if (name.empty()) return kNoCell;
    const std::wstring_view letters = name.substr(0, name.find_first_of(L"0123456789"));
    VCellPosition cell{GetColumnNumber(letters), 0};
    // Also refuses "12", whose letters are empty; "B" passes with row 0.
    if (cell.column == 0) return std::nullopt;
    for (wchar_t character : name.substr(letters.size())) {
        const bool is_digit = IsAsciiDigit(character);
        if (!is_digit || !AppendDigit(cell.row, kDigitCount, character - L'0')) return std::nullopt;
    }
    return cell;
}

}  // namespace oldpack
