#pragma once

#include <string>

#include "model/formula/code/encoded_formula.h"
#include "model/formula/syntax/syntax.h"
#include "values/date.h"

/// How to write one formula.
struct tsTextOptions {
    tsCellPosition origin;  ///< The formula's own cell.
    tsSyntax syntax = tsSyntax::kLocal;
    tsLinkedRows linked_rows;  ///< The English syntax has no form for them, and writes their numbers.
};

/// The formula's text, without the spaces it was typed with. Its numbers, texts and references read back as
/// they are stored.
[[nodiscard]] std::wstring FormulaToText(const tsEncodedFormula& formula, const tsTextOptions& options);

/// Appends a reference; "#REF!" when it is dead or lies before the first column or row.
void WriteCellReference(std::wstring& text, const tsTokenCellRef& reference, const tsTextOptions& options);

// The operands that are no references are appended in the same way.
void WriteStringLiteral(std::wstring& text, std::wstring_view string);
/// The fewest digits that read back as the same number; the syntax has no exponent.
void WriteNumberLiteral(std::wstring& text, double number, tsSyntax syntax);
void WriteDateLiteral(std::wstring& text, DateRecord date);
void WriteTimeLiteral(std::wstring& text, int32_t seconds);
void WriteFieldReference(std::wstring& text, HostField field);
