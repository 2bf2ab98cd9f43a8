#pragma once

#include <deque>
#include <optional>
#include <variant>

#include "abi/win32.h"
#include "views/input/click.h"
#include "views/input/key_switch.h"

namespace oldpack {

/// Takes the mouse buttons, the wheel and the keys for a pop-up window, which is not activated for that.
/// Events are collected whenever the host dispatches messages, and wait here for the pop-up's loop.
class VPopupInput {
public:
    /// A press or release at a point of the screen, or a key.
    using Event = std::variant<VClic, VKeySwitch>;

    /// Only one object may exist at a time: see `Exists`.
    explicit VPopupInput(HWND window);
    VPopupInput(const VPopupInput&) = delete;
    VPopupInput& operator=(const VPopupInput&) = delete;
    ~VPopupInput();

    [[nodiscard]] static bool Exists();

    /// Notes that a press or release, at a point of the screen, has chosen something and closed the pop-up.
    static void NoteChoice(VClic click);
    /// Whether the next press makes a double click with such a press. It is then not meant for what lies
    /// below.
    [[nodiscard]] static bool IsSecondPress(VPoint on_screen, uint32_t ticks);

    /// Takes the mouse back from whoever took it. False once another window or application has been
    /// activated.
    [[nodiscard]] bool Hold();

    /// The oldest event that waits; nothing when there is none.
    [[nodiscard]] std::optional<Event> TakeEvent();
    [[nodiscard]] int16_t TakeWheelNotches();
    [[nodiscard]] bool TakePaintRequest();

private:
    static LRESULT CALLBACK WindowProcedure(HWND window, UINT message, WPARAM wparam, LPARAM lparam);
    static LRESULT CALLBACK RedirectMessage(int code, WPARAM removal, LPARAM record);
    [[nodiscard]] std::optional<LRESULT> Collect(UINT message, WPARAM wparam, LPARAM lparam);
    void CollectClick(LPARAM point, bool mouse_up);
    void CollectKey(WPARAM virtual_key);

    HWND window_;
    HWND active_window_;
    HWND previous_capture_;
    WNDPROC previous_procedure_;
    HHOOK hook_;
    std::deque<Event> events_;
    int32_t wheel_turn_ = 0;
    bool needs_paint_ = false;
    bool switched_application_ = false;
};

}  // namespace oldpack
