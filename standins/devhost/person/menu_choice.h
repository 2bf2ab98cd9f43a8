#pragma once

#include <functional>
#include <string>
#include <vector>

#include "abi/win32.h"

namespace devhost {

/// What became of a choice from a pop-up menu.
enum class MenuChoice {
    kNoMenu,    ///< None has opened.
    kNoEntry,   ///< It has no such entry.
    kDisabled,  ///< The entry cannot be chosen.
    kChosen,
};

/// Does something that may open a pop-up menu, and chooses from it with the keyboard, as a person would. The
/// entry may lie in a menu within that menu. Without a choice, the menu is cancelled.
class MenuUser {
public:
    /// `window` is any of this thread.
    MenuUser(HWND window, std::wstring entry) : window_(window), entry_(std::move(entry)) {}
    MenuUser(const MenuUser&) = delete;
    MenuUser& operator=(const MenuUser&) = delete;

    MenuChoice Choose(const std::function<void()>& open);
    /// The menu's first entry, which tells menus apart.
    [[nodiscard]] const std::wstring& FirstEntry() const { return first_entry_; }

private:
    static LRESULT CALLBACK Hear(int code, WPARAM wparam, LPARAM lparam);
    void Use(HMENU menu);
    /// `path` tells how many entries to go down, in the menu and in those within it.
    [[nodiscard]] MenuChoice Find(HMENU menu, std::vector<int>& path) const;
    void Press(WPARAM key) const { ::PostMessageW(window_, WM_KEYDOWN, key, 0); }

    static inline MenuUser* current_ = nullptr;
    HWND window_;
    std::wstring entry_;
    std::wstring first_entry_;
    MenuChoice outcome_ = MenuChoice::kNoMenu;
};

}  // namespace devhost
