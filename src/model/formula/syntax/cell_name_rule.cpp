/*
 * Strips the spaces from a proposed cell name, which stay gone even when the answer is false, then
 * looks for refused characters anywhere and for ASCII digits near the start.
 */
#include "model/formula/syntax/cell_name_rule.h"

#include <algorithm>
#include <string>

#include "core/ascii.h"
#include "core/framework.h"
#include "model/formula/syntax/syntax.h"
#include "model/sheet_access.h"
#include "values/strings/string.h"

namespace {

struct UnitRange {
    wchar_t first;
    wchar_t last;
};

constexpr UnitRange kRefusedUnits[] = {
    {L'\0', L'/'}, {L':', L'@'}, {L'[', L'`'}, {L'{', L'~'}, {0xA0, 0xA2},
    {0xA4, 0xA6},  {0xA8, 0xBF}, {0xD7, 0xD7}, {0xF7, 0xF7},
};

bool IsRefused(wchar_t unit) {
    return std::any_of(std::begin(kRefusedUnits), std::end(kRefusedUnits),
                       [unit](UnitRange range) { return unit >= range.first && unit <= range.last; });
}

// Counts divisions by 26 until less than 26 is left: 256 becomes 9 after one, which gives 2.
size_t Base26Digits(int32_t number) {
    constexpr int32_t kLetterCount = 26;
    size_t digits = 1;
    for (; number >= kLetterCount; number /= kLetterCount) ++digits;
    return digits;
}

}  // namespace

bool IsValidCellName(VString& name, tsTessera& sheet) {
    std::wstring units = name.ToWide();
    if (std::erase(units, L' ') > 0) name.FromString(units);

    // The more columns the sheet has, the longer the start that must be free of digits; a shorter
    // name is checked whole.
    const std::wstring_view start =
        std::wstring_view(units).substr(0, Base26Digits(sheet_access::GetExtent(sheet).last_cell.column));
    return std::none_of(start.begin(), start.end(), IsAsciiDigit) &&
           std::none_of(units.begin(), units.end(), IsRefused);
}
