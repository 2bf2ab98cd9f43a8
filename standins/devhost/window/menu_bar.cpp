#include "devhost/window/menu_bar.h"

#include <algorithm>

namespace devhost {

MenuBar::MenuBar(HWND window) : window_(window) {
    ::SetMenu(window_, bar_);
}

void MenuBar::Add(const std::wstring& menu, Item item) {
    HMENU& native = menus_[menu];
    if (!native) {
        native = ::CreatePopupMenu();
        ::AppendMenuW(bar_, MF_POPUP, reinterpret_cast<UINT_PTR>(native), menu.c_str());
        ::DrawMenuBar(window_);
    }
    ::AppendMenuW(native, item.title.empty() ? MF_SEPARATOR : MF_STRING, items_.size() + 1,
                  item.title.c_str());
    items_.push_back(std::move(item));
}

bool MenuBar::HandleMessage(const MSG& message) const {
    if (message.message == WM_INITMENUPOPUP) {
        const auto menu = reinterpret_cast<HMENU>(message.wParam);
        if (std::ranges::none_of(menus_, [&](const auto& own) { return own.second == menu; })) return false;
        Update(menu);
        return true;
    }
    const bool is_choice = message.message == WM_COMMAND && message.lParam == 0;
    if (!is_choice || message.wParam < 1 || message.wParam > items_.size()) return false;
    // A copy: the action may add items.
    if (const auto action = items_[message.wParam - 1].action) action();
    return true;
}

void MenuBar::Update(HMENU menu) const {
    for (UINT number = 1; number <= items_.size(); ++number) {
        const Item& item = items_[number - 1];
        if (item.is_enabled) ::EnableMenuItem(menu, number, item.is_enabled() ? MF_ENABLED : MF_GRAYED);
    }
}

}  // namespace devhost
