#include "host/system/modal_scope.h"

namespace oldpack {

StModalScope::StModalScope(HWND owner) : active_(::GetActiveWindow()) {
    const WNDENUMPROC collect = [](HWND window, LPARAM list) -> BOOL {
        if (::IsWindowVisible(window) && ::IsWindowEnabled(window))
            reinterpret_cast<std::vector<HWND>*>(list)->push_back(window);
        return TRUE;
    };
    ::EnumThreadWindows(::GetCurrentThreadId(), collect, reinterpret_cast<LPARAM>(&disabled_));
    std::erase(disabled_, owner);
    for (const HWND window : disabled_) ::EnableWindow(window, FALSE);
}

StModalScope::~StModalScope() {
    for (const HWND window : disabled_) ::EnableWindow(window, TRUE);
    // The dialog has left the keyboard to its owner, which may be another sheet's window, or disabled itself.
    if (active_) ::SetActiveWindow(active_);
}

}  // namespace oldpack
