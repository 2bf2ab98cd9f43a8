#include "sheet/content/entered_text.h"

#include "model/cells/cell_value.h"
#include "model/host_syntax.h"
#include "sheet/tessera.h"
#include "values/host_services.h"
#include "values/strings/text.h"
#include "values/strings/text_parsing.h"

namespace {

constexpr wchar_t kApostrophe = L'\'';
constexpr wchar_t kDoubleQuote = L'"';

bool StartsWithQuote(std::wstring_view text) {
    return text.starts_with(kApostrophe) || text.starts_with(kDoubleQuote);
}

bool IsInQuotes(std::wstring_view text) {
    return StartsWithQuote(text) && text.size() > 1 && text.back() == text.front();
}

std::wstring_view Inside(std::wstring_view quoted) {
    return quoted.substr(1, quoted.size() - 2);
}

bool IsPlainPair(std::wstring_view text) {
    return IsInQuotes(text) && Inside(text).find(text.front()) == text.npos;
}

}  // namespace

bool IsFormulaText(std::wstring_view text) {
    const std::wstring& host_prefix = gHostSyntax.formula_prefix;
    return text.starts_with(L'=') || (!host_prefix.empty() && text.starts_with(host_prefix));
}

bool KeepsEntriesAsText(const tsTessera& sheet, tsCellPosition cell) {
    return sheet.GetCellStyle(cell).formats.forced_text == tsFlag::kOn;
}

bool SpellsNumber(std::wstring_view text) {
    return GetNumberForm(text, GetLocaleSettings()) != NumberForm::kNone;
}

bool IsCode(std::wstring_view text) {
    constexpr std::wstring_view kDigits = L"0123456789";
    // Databases fill codes up with blanks.
    constexpr std::wstring_view kPadding = L" \u00A0\r";
    text = text.substr(0, text.find_last_not_of(kPadding) + 1);
    text.remove_prefix(std::min(text.find_first_not_of(kPadding), text.size()));
    const size_t end = text.find_first_not_of(kDigits);
    if (end == text.npos) return text.size() > 1 && text.front() == L'0';
    const std::wstring_view behind = text.substr(end + 1);
    return end > 0 && (text[end] == L'E' || text[end] == L'e') && !behind.empty() &&
           behind.find_first_not_of(kDigits) == behind.npos;
}

bool IsReadOtherwise(std::wstring_view text) {
    const bool is_quoted = StartsWithQuote(text);
    // A quote counts when what follows it is read otherwise, which may begin with a quote in turn.
    for (; StartsWithQuote(text); text = text.front() == kApostrophe ? text.substr(1) : Inside(text)) {
        if (IsPlainPair(text)) return true;
        if (text.front() == kDoubleQuote && !IsInQuotes(text)) return false;
    }
    // A long number stays a text without a quote. But who has put one before it does not mean to see that.
    return IsFormulaText(text) || VText(text).GuessValue() || (is_quoted && SpellsNumber(text));
}

std::wstring_view WithoutQuotes(std::wstring_view entered) {
    if (!StartsWithQuote(entered) || !IsReadOtherwise(entered)) return entered;
    const bool is_pair = entered.front() == kDoubleQuote || IsPlainPair(entered);
    return is_pair ? Inside(entered) : entered.substr(1);
}

std::wstring_view WithoutQuotesOfValue(std::wstring_view field) {
    if (!field.starts_with(kDoubleQuote) || !IsInQuotes(field)) return field;
    const std::wstring_view inside = Inside(field);
    constexpr std::wstring_view kMarks = L",./:-'\u2019";
    const bool is_code = IsCode(inside) || inside.find_first_of(kMarks, 1) == inside.npos;
    return !is_code && VText(inside).GuessValue() ? inside : field;
}

std::wstring EntryOf(std::wstring_view text) {
    if (!IsReadOtherwise(text)) return std::wstring(text);
    std::wstring entry = kApostrophe + std::wstring(text);
    // An apostrophe at the end would make a pair.
    if (WithoutQuotes(entry) != text) entry = kDoubleQuote + std::wstring(text) + kDoubleQuote;
    return entry;
}

std::wstring EntryFor(const tsTessera& sheet, tsCellPosition cell, std::wstring_view text) {
    return KeepsEntriesAsText(sheet, cell) ? std::wstring(text) : EntryOf(text);
}

std::wstring TextForPrograms(const tsTessera& sheet, tsCellPosition cell, std::wstring_view text) {
    return ConstantIn(sheet.GetContent(cell)) ? EntryFor(sheet, cell, text) : std::wstring(text);
}
