#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "devhost/person/menu_choice.h"
#include "devhost/window/area_window.h"

namespace devhost {

/// Works an area as a person does: all that the plug-in sees are the events of keys, the mouse, the menus and
/// the form. The window need not be shown.
class AreaUser {
public:
    /// The window outlives this object.
    AreaUser(Host& host, AreaWindow& window) : host_(host), window_(window) {}

    [[nodiscard]] const AreaWindow& Window() const { return window_; }

    /// A tab and a return in the text are those keys.
    void Type(std::wstring_view text);
    /// Presses and releases a virtual key, with the modifiers of an event held.
    void Press(UINT virtual_key, uint16_t modifiers = 0);
    /// Clicks at a point of the window, such as a control of a bar.
    void Click(POINT where, uint16_t modifiers = 0);
    /// The two halves of a click. With `kEventControlKey` it is the right button's.
    void PressButton(POINT where, uint16_t modifiers = 0);
    void ReleaseButton(POINT where, uint16_t modifiers = 0);
    /// Clicks in the middle of a cell that shows, in a sheet without splits.
    void ClickCell(int32_t column, int32_t row, uint16_t modifiers = 0);
    /// Chooses an area command from the menus of the area.
    MenuChoice Choose(int32_t command);
    /// Whether the menus have it, enabled or not.
    [[nodiscard]] bool Offers(int32_t command);

    /// Gives the focus to another object of the form, and takes it back.
    void LeaveAndReturn();
    /// Turns to another program, and comes back.
    void SwitchAwayAndBack();
    /// Turns to another page of the form, and comes back.
    void TurnPageAndBack();

private:
    struct Menus {
        std::vector<LONG> places;
        /// The places by the titles of their entries, some of which change.
        std::map<std::wstring, LONG> place_of_entry;
    };

    [[nodiscard]] std::wstring TitleOf(int32_t command) const;
    void SendButton(UINT message, POINT where, uint16_t modifiers);
    void SendKey(UINT virtual_key, wchar_t character, uint16_t modifiers);
    void FindMenus();
    [[nodiscard]] int32_t Ask(int32_t language_command, int32_t subject) const;
    /// A property of the first pane.
    [[nodiscard]] int32_t AskPane(int32_t language_command, int32_t property) const;

    Host& host_;
    AreaWindow& window_;
    /// Where the titles of an area's menus are. That takes a while to find out, and most areas have the same.
    static inline Menus menus_;
};

}  // namespace devhost
