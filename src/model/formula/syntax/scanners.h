#pragma once

// The scanners of names and literals. Each starts at the first character of its form, leaves the cursor just
// past it, and throws `tsEncodeError` when it is malformed.

#include <cstdint>
#include <optional>
#include <string_view>

#include "model/formula/code/token.h"
#include "model/formula/syntax/formula_cursor.h"
#include "model/formula/syntax/syntax.h"

/// A run of word characters and "_".
[[nodiscard]] std::wstring_view ScanFormulaName(tsFormulaCursor& cursor);

/// What stands between the opening mark and its next occurrence. There is no escape.
[[nodiscard]] std::wstring_view ScanFormulaString(tsFormulaCursor& cursor);

/// Digits with the syntax's separators; no sign and no exponent.
[[nodiscard]] double ScanFormulaNumber(tsFormulaCursor& cursor, tsSyntax syntax);

/// A date between two marks, as seconds since the date origin; 0 for the empty date. For interchange it may
/// be written as 2026-12-31.
[[nodiscard]] int64_t ScanFormulaDate(tsFormulaCursor& cursor, tsSyntax syntax);

/// A time between two marks, in seconds. For interchange it may have colons in any country.
[[nodiscard]] int32_t ScanFormulaTime(tsFormulaCursor& cursor, tsSyntax syntax);

/// A field with or without its table; none while the host does not know it.
[[nodiscard]] std::optional<HostField> ScanFieldReference(tsFormulaCursor& cursor);

[[nodiscard]] wchar_t DecimalSeparator(tsSyntax syntax);
