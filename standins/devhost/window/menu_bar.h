#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "abi/win32.h"

namespace devhost {

/// The menus of a window of the host.
class MenuBar {
public:
    struct Item {
        /// Empty for a separator.
        std::wstring title = {};
        std::function<void()> action = nullptr;
        /// Asked when the menu opens. Without it, the item is always enabled.
        std::function<bool()> is_enabled = nullptr;
    };

    /// The window owns the native menus.
    explicit MenuBar(HWND window);

    /// Adds an item at the end of the menu with that title, which is made at the end of the bar when there is
    /// none.
    void Add(const std::wstring& menu, Item item);
    /// False for a message that is not about these menus.
    bool HandleMessage(const MSG& message) const;

private:
    void Update(HMENU menu) const;

    HWND window_;
    HMENU bar_ = ::CreateMenu();
    std::map<std::wstring, HMENU> menus_;
    /// An item's number is its place here, from 1.
    std::vector<Item> items_;
};

}  // namespace devhost
