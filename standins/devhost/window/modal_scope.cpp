#include "devhost/window/modal_scope.h"

namespace devhost {

ModalScope::ModalScope(HWND spared) {
    const WNDENUMPROC collect = [](HWND window, LPARAM list) -> BOOL {
        if (::IsWindowVisible(window) && ::IsWindowEnabled(window))
            reinterpret_cast<std::vector<HWND>*>(list)->push_back(window);
        return TRUE;
    };
    ::EnumThreadWindows(::GetCurrentThreadId(), collect, reinterpret_cast<LPARAM>(&disabled_));
    std::erase(disabled_, spared);
    for (const HWND window : disabled_) ::EnableWindow(window, FALSE);
}

ModalScope::~ModalScope() {
    for (const HWND window : disabled_) ::EnableWindow(window, TRUE);
}

}  // namespace devhost
