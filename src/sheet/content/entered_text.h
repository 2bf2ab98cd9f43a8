#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "model/cells/range.h"

class tsTessera;

// A quote lets a text be entered that would otherwise be read as something else: 007 as '007 or "007", and
// =A1 as '=A1. No other quote is touched, so that "Oak" desk, 5'10" and 'tis are entered as they are.

/// Whether the text is one of a formula, which need not compile.
[[nodiscard]] bool IsFormulaText(std::wstring_view text);

/// Whether it is a number where only numbers can be. One that would lose its last digits stays a text
/// elsewhere.
[[nodiscard]] bool SpellsNumber(std::wstring_view text);

/// Whether it would become another as a number. Digits behind a zero are an article number, a postal code or
/// a telephone number. So is 12E4, as programs write a whole number's exponent with a sign.
[[nodiscard]] bool IsCode(std::wstring_view text);

/// Whether whatever is entered into the cell is a text, and stands as it is typed.
[[nodiscard]] bool KeepsEntriesAsText(const tsTessera& sheet, tsCellPosition cell);

/// Whether entering the text gives anything but this text: a formula, a number, a date, a boolean, or what
/// stands between its quotes.
[[nodiscard]] bool IsReadOtherwise(std::wstring_view text);

/// What remains of an entered text that is no formula, number, date or boolean.
[[nodiscard]] std::wstring_view WithoutQuotes(std::wstring_view entered);

/// An amount, a date or a time that another program has put in quotes, without them; anything else as it is.
/// Spreadsheets quote an amount for its comma, and banks whatever they write. Mere digits in quotes are a
/// code.
[[nodiscard]] std::wstring_view WithoutQuotesOfValue(std::wstring_view field);

/// What has to be entered to get the text: the text itself or, if that is read otherwise, the text in quotes.
[[nodiscard]] std::wstring EntryOf(std::wstring_view text);

/// The same for this cell, which may keep entries as text.
[[nodiscard]] std::wstring EntryFor(const tsTessera& sheet, tsCellPosition cell, std::wstring_view text);

/// What programs read of a cell that shows the text: the same, if the cell holds the text itself. What the
/// host or a formula shows comes as it is, as programs look for it in the host's data, and store it there.
[[nodiscard]] std::wstring TextForPrograms(const tsTessera& sheet, tsCellPosition cell,
                                           std::wstring_view text);
