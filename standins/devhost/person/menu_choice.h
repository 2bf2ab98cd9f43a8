#pragma once

#include <atomic>
#include <functional>
#include <string>
#include <vector>

#include "abi/win32.h"

namespace devhost {

/// What became of a choice from a pop-up menu.
enum class MenuChoice {
    kNoMenu,    ///< None has opened.
    kNoEntry,   ///< The menu has no such entry.
    kDisabled,  ///< The entry cannot be chosen.
    kChosen,
};

/// Does something that may open a pop-up menu, and chooses from it with the keyboard, as a person would.
/// Without a choice, the menu is cancelled.
class MenuUser {
public:
    /// An entry of the menu, or of one within it.
    struct Entry {
        std::wstring title;
        bool is_disabled;
        /// How many entries to go down in each menu.
        std::vector<int> path;
    };

    /// `window` is any of this thread. `get_title` answers the wanted entry's once the menu is open.
    MenuUser(HWND window, std::function<std::wstring()> get_title)
        : window_(window), get_title_(std::move(get_title)) {}
    MenuUser(const MenuUser&) = delete;
    MenuUser& operator=(const MenuUser&) = delete;

    MenuChoice Choose(const std::function<void()>& open);
    /// Whether a menu has opened that will close by itself. Any thread may ask.
    [[nodiscard]] static bool HasFoundMenu() { return has_found_menu_; }
    /// The entries of the menu that has opened.
    [[nodiscard]] const std::vector<Entry>& Entries() const { return entries_; }

private:
    static LRESULT CALLBACK Hear(int code, WPARAM wparam, LPARAM lparam);
    void Use(HMENU menu);
    void List(HMENU menu, std::vector<int> path, bool is_disabled);
    void Press(WPARAM key) const { ::PostMessageW(window_, WM_KEYDOWN, key, 0); }

    static inline MenuUser* current_ = nullptr;
    static inline std::atomic<bool> has_found_menu_ = false;
    HWND window_;
    std::function<std::wstring()> get_title_;
    std::vector<Entry> entries_;
    MenuChoice outcome_ = MenuChoice::kNoMenu;
};

}  // namespace devhost
