#pragma once

// The function names and character substitutes of the formula syntax. The package loads
// them when it starts; they are then shared, unchanged, by all sheets.

#include <cstdint>
#include <string_view>

#include "model/formula/code/token_code.h"

/// The string list of function names. An item is a name, optionally followed by "(" and its arguments.
inline constexpr int16_t kFunctionNameList = 12258;

/// Reads the tables from the plug-in's resources.
void LoadFunctionNameTables();
void FreeFunctionNameTables();

// The function with that name, whatever its case; `tsFunction::kNone` for an unknown one.
[[nodiscard]] tsFunction FindFunctionItem(std::wstring_view name);
[[nodiscard]] tsFunction FindEnglishFunctionItem(std::wstring_view name);

/// The bare name, without its arguments.
[[nodiscard]] std::wstring_view GetFunctionName(tsFunction function);
/// The function's English name, or empty.
[[nodiscard]] std::wstring_view GetEnglishFunctionName(tsFunction function);

/// The character as the lexer classifies it: a local substitute is replaced by what it stands for, and "a"
/// to "z" become upper case.
[[nodiscard]] wchar_t NormalizeFormulaChar(wchar_t unit);
/// Whether there are local substitutes. Without any, to normalise is to take the upper case of an ASCII
/// letter.
[[nodiscard]] bool HasFormulaSubstitutes();
/// The local substitute for a character of the syntax, or the character itself.
[[nodiscard]] wchar_t LocalizeFormulaChar(wchar_t unit);
