#pragma once

#include <string>
#include <string_view>

#include "model/cells/range.h"

class tsTessera;

// A quote lets a text be entered that would otherwise be read as something else: 007 as '007 or "007", and
// =A1 as '=A1. It is taken off whatever it stands before, so that programs may put one before every text.

/// Whether the text is one of a formula, which need not compile.
[[nodiscard]] bool IsFormulaText(std::wstring_view text);

/// Whether a text is a number where only numbers can be. One that would lose its last digits stays a text
/// elsewhere.
[[nodiscard]] bool SpellsNumber(std::wstring_view text);

/// Whether whatever is entered into the cell is a text.
[[nodiscard]] bool KeepsEntriesAsText(const tsTessera& sheet, tsCellPosition cell);

/// What remains of an entered text that is no formula, number, date or boolean: it loses a pair of quotes, or
/// else the one that it begins with. Only a ditto mark stays.
[[nodiscard]] std::wstring_view WithoutQuotes(std::wstring_view entered);

/// What has to be entered into the cell to get the text: the text itself or, if an entry would change it, the
/// text behind a quote. None comes at its end, where somebody may type on.
[[nodiscard]] std::wstring EntryFor(const tsTessera& sheet, tsCellPosition cell, std::wstring_view text);

/// What programs read where a cell hands out the text. Of its own text =A1 they would make a formula when
/// they store it again, so it is '=A1 to them.
[[nodiscard]] std::wstring TextForPrograms(const tsTessera& sheet, tsCellPosition cell,
                                           std::wstring_view text);
