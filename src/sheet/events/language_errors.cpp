/*
 * Turns exceptions and error codes into texts, and reports them by an alert or through the error
 * method that a program has registered.
 */
#include "sheet/events/language_errors.h"

#include "core/scope_exit.h"
#include "host/engine/engine.h"
#include "host/plugin_strings.h"
#include "sheet/shared_state.h"
#include "sheet/tessera.h"
#include "values/numbers.h"
#include "values/strings/text.h"

namespace {

constexpr int16_t kLanguageErrorList = 12269;

bool gIsInErrorCallback = false;

}  // namespace

// Any exception that is not a `tsLanguageError` counts as lack of memory.
TSLanguageErrorKind ErrorOf(const std::exception& failure) {
    const auto* error = dynamic_cast<const tsLanguageError*>(&failure);
    return error ? error->Kind() : kErrorOutOfMemory;
}

std::wstring LanguageErrorText(TSLanguageErrorKind error) {
    return error > kErrorNone ? PlugInString(kLanguageErrorList, static_cast<int16_t>(error)) : L"";
}

// The result tells whether the action ran through; after an exception, false comes back once the
// alert has been given.
bool AlertingOfErrors(const std::function<void()>& action) try {
    action();
    return true;
} catch (const std::exception& failure) {
    gEngine->Alert(LanguageErrorText(ErrorOf(failure)));
    return false;
}

void RunReportingErrors(const tsTessera& sheet, const std::function<void()>& command) {
    // With no person to tell, an exception passes on to the caller, who has to handle it.
    if (!sheet.Turn().IsPersonTold()) return command();
    AlertingOfErrors(command);
}

void ReportLastError() {
    tsSharedState& shared = tsSharedState::Get();
    const tsSharedState::LastError error = shared.GetLastError();
    const std::wstring text = LanguageErrorText(error.code);
    if (!shared.GetErrorCallback())
        return gEngine->Alert(L"Error: " + std::to_wstring(error.code) + L"\r" + text);
    // A job that nobody watches would stand still at an alert.
    if (gIsInErrorCallback) return;
    // A copy, because the method may replace its own registration.
    VEngineCallback callback;
    callback.CopyFrom(*shared.GetErrorCallback());

    // An error raised while the method runs would call it again without end, so `ReportLastError`
    // returns early while this is set. The scope exit clears it even if the call throws; otherwise
    // later errors would go unreported.
    gIsInErrorCallback = true;
    const ScopeExit leave([] { gIsInErrorCallback = false; });
    callback.CallProcedure(VLong(static_cast<int32_t>(error.area)), VLong(error.code), VText(text));
}
