#include "host/system/modal_scope.h"

namespace oldpack {

StModalScope::StModalScope(HWND owner) {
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
}

}  // namespace oldpack
