/*
 * Walks the formula's text once and takes the run of name characters before each "(" outside
 * quotation marks. The lexer is then given that run alone, and the first one that does not yield a
 * call token is returned.
 */
#include "model/formula/syntax/unknown_function.h"

#include <cwctype>

#include "model/formula/syntax/lexer.h"

namespace {

bool IsInName(wchar_t unit) {
    return std::iswalnum(unit) || unit == L'_' || unit == L'.';
}

bool IsCallable(tsTessera& sheet, std::wstring_view name) {
    const tsTokenizedFormula lexed = TokenizeFormula(sheet, name, {.origin = {1, 1}});
    if (lexed.error != tsFormulaError::kNone) return false;
    const tsToken start(lexed.tokens.GetWords().data());
    return IsCallToken(start.Next().Code());
}

}  // namespace

std::wstring_view FindUnknownFunction(tsTessera& sheet, std::wstring_view formula) {
    bool quoted = false;
    size_t name_start = 0;
    for (size_t index = 0; index < formula.size(); ++index) {
        const wchar_t unit = formula[index];
        if (unit == L'"') quoted = !quoted;
        if (!quoted && unit == L'(' && name_start < index) {
            const std::wstring_view name = formula.substr(name_start, index - name_start);
            if (!IsCallable(sheet, name)) return name;
        }
        // Text in quotes and separators push the start past themselves. In `A+Foo(1)` it moves to
        // 2, so "(" at 5 yields `Foo`.
        if (quoted || !IsInName(unit)) name_start = index + 1;
    }
    return {};
}
