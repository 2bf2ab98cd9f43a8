/*
 * Decides how an entered text is read, and how a text must be spelled so that entering it gives
 * the same text back. EntryFor adds the quote that WithoutQuotes takes off. TextForPrograms needs
 * it only for a constant that looks like a formula.
 */
#include "sheet/content/entered_text.h"

#include "model/cells/cell_value.h"
#include "model/host_syntax.h"
#include "sheet/tessera.h"
#include "values/host_services.h"
#include "values/strings/text.h"
#include "values/strings/text_parsing.h"

namespace {

bool BeginsWithQuote(std::wstring_view text) {
    return text.starts_with(L'\'') || text.starts_with(L'"');
}

}  // namespace

bool IsFormulaText(std::wstring_view text) {
    // Every text starts with an empty prefix, so without the test for emptiness all texts would be
    // formulas while gHostSyntax is not filled.
    const std::wstring& host_prefix = gHostSyntax.formula_prefix;
    return text.starts_with(L'=') || (!host_prefix.empty() && text.starts_with(host_prefix));
}

bool KeepsEntriesAsText(const tsTessera& sheet, tsCellPosition cell) {
    return sheet.GetCellStyle(cell).formats.forced_text == tsFlag::kOn;
}

bool SpellsNumber(std::wstring_view text) {
    return GetNumberForm(text, GetLocaleSettings()) != NumberForm::kNone;
}

std::wstring_view WithoutQuotes(std::wstring_view entered) {
    constexpr std::wstring_view kDittoMark = L"\"";
    if (!BeginsWithQuote(entered) || entered == kDittoMark) return entered;
    // A lone apostrophe is its own front and back, but no pair. '007' loses two characters and
    // '007 one; both give 007.
    const bool is_pair = entered.size() > 1 && entered.back() == entered.front();
    return entered.substr(1, entered.size() - (is_pair ? 2 : 1));
}

std::wstring EntryFor(const tsTessera& sheet, tsCellPosition cell, std::wstring_view text) {
    const bool is_read_otherwise =
        !KeepsEntriesAsText(sheet, cell) && (IsFormulaText(text) || VText(text).GuessValue());
    // A text with a quote of its own needs another even where entries stay texts: 'a' becomes
    // "'a', which loses only the first.
    if (!is_read_otherwise && !BeginsWithQuote(text)) return std::wstring(text);
    // An apostrophe at the end would make a pair.
    return (text.ends_with(L'\'') ? L'"' : L'\'') + std::wstring(text);
}

std::wstring TextForPrograms(const tsTessera& sheet, tsCellPosition cell, std::wstring_view text) {
    const bool would_compute = IsFormulaText(text) && ConstantIn(sheet.GetContent(cell));
    return would_compute ? EntryFor(sheet, cell, text) : std::wstring(text);
}
