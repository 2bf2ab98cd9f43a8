#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "abi/win32.h"
#include "graphics/geometry/point.h"
#include "views/menus/menu_lines.h"

namespace oldpack {

class VMenuFull;

/// Does for a window that owns native menus what the framework's owner-drawn entries and menus need:
/// measures them, draws them and lets them follow the mouse.
class VMenuHook {
public:
    VMenuHook() = default;
    /// `give_up` is asked whenever the menu loop is idle; true ends the loop.
    explicit VMenuHook(std::function<bool()> give_up) : give_up_(std::move(give_up)) {}

    /// Shows a native pop-up, with this hook on the window that owns it: the active window's top child,
    /// the active window, or else `fallback_owner`. Answers the identifier chosen, or 0.
    uint32_t TrackPopup(HMENU menu, VPoint screen_point, HWND fallback_owner);

    /// Handles the message or passes it to `next`; answers as a window procedure does.
    LRESULT HandleMessage(WNDPROC next, HWND window, UINT message, WPARAM wparam, LPARAM lparam);

    /// After the menu loop: chooses the cell of an owner-drawn menu on which it ended, unless it was
    /// ended with Escape. Such a menu has no native identifiers to report a choice with.
    void ChooseHoveredCell();
    [[nodiscard]] std::optional<WinMenuLine> GetHoveredCell() const;
    /// Forgets the menus seen so far; call it before they are released.
    void Reset() { *this = {}; }

private:
    void Measure(HWND window, MEASUREITEMSTRUCT& request);
    void FollowPointer();

    std::function<bool()> give_up_;
    bool cancelled_ = false;
    VMenuFull* hovered_ = nullptr;
};

/// Shows plain texts as a pop-up at a screen point. Answers the number of the one chosen, from 1, or 0.
[[nodiscard]] int32_t PopUpStringList(VPoint screen_point, const std::vector<std::wstring>& texts);

}  // namespace oldpack
