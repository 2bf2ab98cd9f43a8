/*
 * Dismisses the dialogs of the thread that creates the object. A timer without a window calls
 * CancelOpenDialog about every 20 ms while that thread dispatches messages; it looks for a dialog,
 * reports its title once and posts button commands to it. The callback receives no context, so it
 * reaches the host through gHost.
 */
#include "devhost/person/absent_person.h"

#include <array>

#include "devhost/forms/forms.h"
#include "devhost/host.h"

namespace devhost {
namespace {

constexpr UINT kPauseMilliseconds = 20;
/// A window's property.
constexpr wchar_t kIsReported[] = L"DevHostIsReported";

Host* gHost = nullptr;

/// The first one is in front.
HWND FindOpenDialog() {
    HWND dialog = nullptr;
    const WNDENUMPROC consider = [](HWND window, LPARAM found) -> BOOL {
        // A dialog that is disabled, as the owner of another modal one is, is passed over.
        const bool is_open = ::IsWindowVisible(window) && ::IsWindowEnabled(window) &&
                             ::GetClassWord(window, GCW_ATOM) == LOWORD(WC_DIALOG);
        if (is_open) *reinterpret_cast<HWND*>(found) = window;
        return !is_open;
    };
    ::EnumThreadWindows(::GetCurrentThreadId(), consider, reinterpret_cast<LPARAM>(&dialog));
    return dialog;
}

/// A modal dialog lets its thread's timers run.
void CALLBACK CancelOpenDialog(HWND, UINT, UINT_PTR, DWORD) {
    const HWND dialog = FindOpenDialog();
    if (!dialog) return;
    // The property marks the window itself, so a dialog that outlasts several ticks is reported
    // once.
    if (!::GetPropW(dialog, kIsReported)) {
        ::SetPropW(dialog, kIsReported, dialog);
        std::array<wchar_t, 80> title = {};
        ::GetWindowTextW(dialog, title.data(), title.size());
        gHost->Get<Forms>().ReportUnanswered(title.data());
    }
    // A question without a Cancel button takes No.
    for (const int button : {IDCANCEL, IDNO}) ::PostMessageW(dialog, WM_COMMAND, button, 0);
}

}  // namespace

AbsentPerson::AbsentPerson(Host& host)
    : timer_(::SetTimer(nullptr, 0, kPauseMilliseconds, CancelOpenDialog)) {
    gHost = &host;
}

AbsentPerson::~AbsentPerson() {
    ::KillTimer(nullptr, timer_);
}

}  // namespace devhost
