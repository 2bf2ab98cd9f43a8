#pragma once

#include <functional>
#include <string>

#include "core/may_run_host.h"
#include "model/language_error.h"

class tsTessera;

/// Why an action has failed. Without a language error, there was no memory for it.
[[nodiscard]] TSLanguageErrorKind ErrorOf(const std::exception& failure);

/// What the error means, for people; empty for `kErrorNone`.
[[nodiscard]] std::wstring LanguageErrorText(TSLanguageErrorKind error);

/// Runs `action`. If that fails, shows in an alert why, and answers false.
bool AlertingOfErrors(const std::function<void()>& action);

/// Runs a command of the area. Its language error goes to the language command that runs it, or else to the
/// person.
void RunReportingErrors(const tsTessera& sheet, const std::function<void()>& command);

/// Hands the last error to the error call-back. Shows it in an alert if there is none, or if the call-back's
/// own commands have failed.
MAY_RUN_HOST void ReportLastError();
