/*
 * Picks an entry of a pop-up menu by posting keystrokes. Choose hooks the calling thread's sent
 * messages while open runs, and Hear passes the first menu that opens to Use, which lists the
 * entries, settles the outcome and queues the keys. A hook procedure gets no context of its own,
 * so it finds its user through the static current_.
 */
#include "devhost/person/menu_choice.h"

#include <algorithm>
#include <array>

namespace devhost {

MenuChoice MenuUser::Choose(const std::function<void()>& open) {
    outcome_ = MenuChoice::kNoMenu;
    current_ = this;
    const HHOOK hook = ::SetWindowsHookExW(WH_CALLWNDPROC, Hear, nullptr, ::GetCurrentThreadId());
    open();
    ::UnhookWindowsHookEx(hook);
    current_ = nullptr;
    has_found_menu_ = false;
    return outcome_;
}

LRESULT CALLBACK MenuUser::Hear(int code, WPARAM wparam, LPARAM lparam) {
    const auto& sent = *reinterpret_cast<const CWPSTRUCT*>(lparam);
    // Submenus announce themselves with the same message; by then the outcome is settled, so they
    // are passed over.
    if (code == HC_ACTION && sent.message == WM_INITMENUPOPUP && current_->outcome_ == MenuChoice::kNoMenu)
        current_->Use(reinterpret_cast<HMENU>(sent.wParam));
    return ::CallNextHookEx(nullptr, code, wparam, lparam);
}

// The menu's loop takes the keys as soon as it runs.
void MenuUser::Use(HMENU menu) {
    has_found_menu_ = true;
    entries_.clear();
    List(menu, {}, false);
    // The title is asked for after the listing, so get_title_ can already read Entries().
    const auto entry = std::ranges::find(entries_, get_title_(), &Entry::title);
    outcome_ = entry == entries_.end() ? MenuChoice::kNoEntry
               : entry->is_disabled    ? MenuChoice::kDisabled
                                       : MenuChoice::kChosen;
    if (outcome_ != MenuChoice::kChosen) return Press(VK_ESCAPE);
    for (const int steps : entry->path) {
        if (&steps != &entry->path.front()) Press(VK_RIGHT);
        Press(VK_HOME);
        for (int step = 0; step < steps; ++step) Press(VK_DOWN);
    }
    ::PostMessageW(window_, WM_CHAR, L'\r', 0);
}

void MenuUser::List(HMENU menu, std::vector<int> path, bool is_disabled) {
    // The path is a copy, so the step added here doesn't reach the caller's.
    path.push_back(0);
    for (int position = 0; position < ::GetMenuItemCount(menu); ++position) {
        std::array<wchar_t, 256> buffer = {};
        MENUITEMINFOW item = {.cbSize = sizeof item,
                              .fMask = MIIM_STATE | MIIM_FTYPE | MIIM_SUBMENU | MIIM_STRING,
                              .dwTypeData = buffer.data(),
                              .cch = buffer.size()};
        ::GetMenuItemInfoW(menu, position, TRUE, &item);
        // Separators add no step, because the Down key passes over them.
        if ((item.fType & MFT_SEPARATOR) != 0) continue;
        const bool is_item_disabled = is_disabled || (item.fState & MFS_DISABLED) != 0;
        if (item.hSubMenu) {
            List(item.hSubMenu, path, is_item_disabled);
        } else {
            // A shortcut follows the title.
            const std::wstring title = buffer.data();
            // "Copy\tCtrl+C" is kept as "Copy"; without a tab, find gives npos and the title stays
            // whole.
            entries_.push_back({title.substr(0, title.find(L'\t')), is_item_disabled, path});
        }
        ++path.back();
    }
}

}  // namespace devhost
