#pragma once

#include <string>

#include "model/language_error.h"

/// What the error means, for people; empty for `kErrorNone`.
[[nodiscard]] std::wstring LanguageErrorText(TSLanguageErrorKind error);

/// Hands the last error to the error call-back. Without one, and for an error of that call-back's
/// own commands, shows it in an alert.
void ReportLastError();
