#include "devhost/person/menu_choice.h"

#include <array>

namespace devhost {
namespace {

struct MenuEntry {
    MenuEntry(HMENU menu, int position) {
        std::array<wchar_t, 256> buffer = {};
        MENUITEMINFOW info = {.cbSize = sizeof info,
                              .fMask = MIIM_STATE | MIIM_FTYPE | MIIM_SUBMENU | MIIM_STRING,
                              .dwTypeData = buffer.data(),
                              .cch = buffer.size()};
        ::GetMenuItemInfoW(menu, position, TRUE, &info);
        is_separator = (info.fType & MFT_SEPARATOR) != 0;
        is_disabled = (info.fState & MFS_DISABLED) != 0;
        sub_menu = info.hSubMenu;
        // A shortcut follows the title.
        title = buffer.data();
        title = title.substr(0, title.find(L'\t'));
    }

    std::wstring title;
    HMENU sub_menu = nullptr;
    bool is_separator = false;
    bool is_disabled = false;
};

}  // namespace

MenuChoice MenuUser::Choose(const std::function<void()>& open) {
    outcome_ = MenuChoice::kNoMenu;
    current_ = this;
    const HHOOK hook = ::SetWindowsHookExW(WH_CALLWNDPROC, Hear, nullptr, ::GetCurrentThreadId());
    open();
    ::UnhookWindowsHookEx(hook);
    current_ = nullptr;
    return outcome_;
}

LRESULT CALLBACK MenuUser::Hear(int code, WPARAM wparam, LPARAM lparam) {
    const auto& sent = *reinterpret_cast<const CWPSTRUCT*>(lparam);
    if (code == HC_ACTION && sent.message == WM_INITMENUPOPUP && current_->outcome_ == MenuChoice::kNoMenu)
        current_->Use(reinterpret_cast<HMENU>(sent.wParam));
    return ::CallNextHookEx(nullptr, code, wparam, lparam);
}

// The menu's loop takes the keys as soon as it runs.
void MenuUser::Use(HMENU menu) {
    first_entry_ = MenuEntry(menu, 0).title;
    std::vector<int> path;
    outcome_ = Find(menu, path);
    if (outcome_ != MenuChoice::kChosen) return Press(VK_ESCAPE);
    for (size_t depth = 0; depth < path.size(); ++depth) {
        if (depth > 0) Press(VK_RIGHT);
        Press(VK_HOME);
        for (int step = 0; step < path[depth]; ++step) Press(VK_DOWN);
    }
    ::PostMessageW(window_, WM_CHAR, L'\r', 0);
}

MenuChoice MenuUser::Find(HMENU menu, std::vector<int>& path) const {
    path.push_back(0);
    for (int position = 0; position < ::GetMenuItemCount(menu); ++position) {
        const MenuEntry entry(menu, position);
        if (entry.is_separator) continue;
        const MenuChoice found = entry.sub_menu          ? Find(entry.sub_menu, path)
                                 : entry.title == entry_ ? MenuChoice::kChosen
                                                         : MenuChoice::kNoEntry;
        if (found != MenuChoice::kNoEntry) return entry.is_disabled ? MenuChoice::kDisabled : found;
        ++path.back();
    }
    path.pop_back();
    return MenuChoice::kNoEntry;
}

}  // namespace devhost
