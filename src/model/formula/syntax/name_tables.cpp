/*
 * Translates function names and syntax characters between the user's language and the codes of the
 * formula syntax. Loading fills one shared set of tables from the string lists; before that, and
 * after they are freed, no local name is found and no character is substituted. English names come
 * from a constant array and need no loading. Searches are linear, and the first match wins.
 */
#include "model/formula/syntax/name_tables.h"

#include <string>
#include <vector>

#include "core/ascii.h"
#include "host/plugin_strings.h"
#include "values/intl/intl_manager.h"

namespace {

constexpr int16_t kSubstituteList = 12257;
constexpr int16_t kSubstitutesItem = 1;
constexpr int16_t kMeaningsItem = 2;

// `substitutes` and `meanings` are parallel: a character of one translates to the character at the
// same index of the other. `names[i]` belongs to the function whose value is i + 1.
struct NameTables {
    std::wstring substitutes;
    std::wstring meanings;
    std::vector<std::wstring> names;
};

NameTables gTables;

struct EnglishName {
    std::wstring_view name;
    tsFunction function;
};

constexpr EnglishName kEnglishNames[] = {
    {L"SUM", tsFunction::kSum},         {L"MIN", tsFunction::kMin},     {L"MAX", tsFunction::kMax},
    {L"AVERAGE", tsFunction::kAverage}, {L"NOW", tsFunction::kNow},     {L"IF", tsFunction::kIf},
    {L"PI", tsFunction::kPi},           {L"SIN", tsFunction::kSin},     {L"COS", tsFunction::kCos},
    {L"TAN", tsFunction::kTan},         {L"ACOS", tsFunction::kAcos},   {L"ASIN", tsFunction::kAsin},
    {L"ATAN", tsFunction::kAtan},       {L"EXP", tsFunction::kExp},     {L"LN", tsFunction::kLn},
    {L"SQRT", tsFunction::kSqrt},       {L"ABS", tsFunction::kAbs},     {L"AND", tsFunction::kAnd},
    {L"OR", tsFunction::kOr},           {L"COUNT", tsFunction::kCount},
};

std::vector<std::wstring> LoadNames() {
    std::vector<std::wstring> names;
    // Items count from 1, and an empty one is kept too, so that positions go on matching the
    // function values.
    for (int16_t item = 1; item <= kFunctionCount; ++item) {
        const std::wstring usage = PlugInString(kFunctionNameList, item);
        names.push_back(usage.substr(0, usage.find(L'(')));
    }
    return names;
}

bool IsSameName(std::wstring_view a, std::wstring_view b) {
    return a.size() == b.size() && GetDefaultIntlMgr().CompareUnits(a, b, CaseMode::kIgnore) == 0;
}

wchar_t Translate(wchar_t unit, const std::wstring& from, const std::wstring& to) {
    // For a character that is not in `from`, `find` gives `npos`, which is never below the size,
    // so the character comes back unchanged. So does one whose partner is lacking.
    const size_t index = from.find(unit);
    return index < to.size() ? to[index] : unit;
}

}  // namespace

void LoadFunctionNameTables() {
    gTables = {PlugInString(kSubstituteList, kSubstitutesItem), PlugInString(kSubstituteList, kMeaningsItem),
               LoadNames()};
}

void FreeFunctionNameTables() {
    gTables = {};
}

tsFunction FindFunctionItem(std::wstring_view name) {
    const std::vector<std::wstring>& names = gTables.names;
    for (size_t index = 0; index < names.size(); ++index) {
        if (IsSameName(names[index], name)) return static_cast<tsFunction>(index + 1);
    }
    return tsFunction::kNone;
}

tsFunction FindEnglishFunctionItem(std::wstring_view name) {
    for (const EnglishName& english : kEnglishNames) {
        if (IsSameName(english.name, name)) return english.function;
    }
    return tsFunction::kNone;
}

std::wstring_view GetFunctionName(tsFunction function) {
    const std::vector<std::wstring>& names = gTables.names;
    // A value of 0 wraps round to the largest `size_t` and gets the empty name. The view points
    // into the table, so it must not outlive `FreeFunctionNameTables`.
    const size_t index = static_cast<size_t>(function) - 1;
    return index < names.size() ? names[index] : std::wstring_view();
}

std::wstring_view GetEnglishFunctionName(tsFunction function) {
    for (const EnglishName& english : kEnglishNames) {
        if (english.function == function) return english.name;
    }
    return {};
}

wchar_t NormalizeFormulaChar(wchar_t unit) {
    // Upper case comes last, so that it also applies to what a substitute stands for.
    return ToAsciiUpper(Translate(unit, gTables.substitutes, gTables.meanings));
}

bool HasFormulaSubstitutes() {
    return !gTables.substitutes.empty();
}

wchar_t LocalizeFormulaChar(wchar_t unit) {
    return Translate(unit, gTables.meanings, gTables.substitutes);
}
