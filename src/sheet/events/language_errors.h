#pragma once

#include <functional>
#include <string>

#include "model/language_error.h"

class tsTessera;

/// Why an action has failed. Without a language error, there was no memory for it.
[[nodiscard]] TSLanguageErrorKind ErrorOf(const std::exception& failure);

/// What the error means, for people; empty for `kErrorNone`.
[[nodiscard]] std::wstring LanguageErrorText(TSLanguageErrorKind error);

/// Runs `action`, and shows in an alert why it has failed. False then.
bool AlertingOfErrors(const std::function<void()>& action);

/// Runs a command of the area. A language error goes to the language command that runs it, or else to the
/// person.
void RunReportingErrors(const tsTessera& sheet, const std::function<void()>& command);

/// Hands the last error to the error call-back. Without one, and for an error of that call-back's
/// own commands, shows it in an alert.
void ReportLastError();
