// Sound commands that put anything a sheet can hold into its top left corner, or move it about there.
#pragma once

#include <string>
#include <string_view>

#include "robustness/cases.h"

/// The edits start in so many columns and rows.
inline constexpr int32_t kEditedLines = 5;

/// Gives the variables that the edits name their values, most of them empty or odd.
void SetEditVariables();

/// A script of a line or two for the area `$s` and the sample database. It may raise a language error.
[[nodiscard]] std::string MakeEdit(Case& current);

/// Replaces each mark in the script: `#` by a line's number, `~` by a range's four, `^` by a cell's name,
/// `?` by a flag, and `%` and `&` by the name of a variable and of an array.
[[nodiscard]] std::string FillIn(Case& current, std::string_view script);
