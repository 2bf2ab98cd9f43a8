#pragma once

#include <functional>
#include <string>

#include "model/language_error.h"

class tsTessera;

/// What the error means, for people; empty for `kErrorNone`.
[[nodiscard]] std::wstring LanguageErrorText(TSLanguageErrorKind error);

/// Runs `action`, and shows a language error that it throws in an alert. False after one.
bool AlertingOfErrors(const std::function<void()>& action);

/// Runs a command of the area. A language error goes to the language command that runs it, or else to the
/// person.
void RunReportingErrors(const tsTessera& sheet, const std::function<void()>& command);

/// Hands the last error to the error call-back. Without one, and for an error of that call-back's
/// own commands, shows it in an alert.
void ReportLastError();
