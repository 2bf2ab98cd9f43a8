#include "devhost/window/input_events.h"

#include <algorithm>

#include "abi/area_event.h"
#include "abi/mac_layer/system.h"
#include "abi/ticks.h"
#include "abi/virtual_keys.h"
#include "devhost/encoding.h"
#include "devhost/formats/display_format.h"

namespace devhost {
namespace {

uint16_t HeldModifiers() {
    const auto if_down = [](int key, uint16_t bit) { return ::GetKeyState(key) < 0 ? bit : 0; };
    return if_down(VK_SHIFT, kEventShiftKey) | if_down(VK_MENU, kEventOptionKey) |
           if_down(VK_CONTROL, kEventCommandKey) | (::GetKeyState(VK_CAPITAL) & 1 ? kEventCapsLock : 0);
}

EventRecord MakeEvent(AreaEvent code, POINT on_screen) {
    EventRecord event = MakeAreaEvent(code);
    event.when = mac::TickCount();
    event.where = {.v = static_cast<int16_t>(on_screen.y), .h = static_cast<int16_t>(on_screen.x)};
    event.modifiers = HeldModifiers();
    return event;
}

/// Clicks that had to wait are no double click for being handled at once.
uint32_t TicksAt(const MSG& message) {
    const auto now = static_cast<int64_t>(::GetTickCount64());
    const auto age = std::max(static_cast<int32_t>(static_cast<DWORD>(now) - message.time), 0);
    return TicksOf(now - age);
}

bool IsModifierKey(WPARAM key) {
    return key == VK_SHIFT || key == VK_CONTROL || key == VK_MENU || key == VK_CAPITAL || key == VK_LWIN ||
           key == VK_RWIN;
}

std::optional<EventRecord> KeyEvent(AreaEvent code, const NativeEvents::Event& input) {
    const MSG& pressed = input.message;
    if (IsModifierKey(pressed.wParam)) return std::nullopt;
    EventRecord event = MakeEvent(code, pressed.pt);
    EventKey key = KeyOfVirtualKey(static_cast<UINT>(pressed.wParam));
    if (pressed.wParam == VK_RETURN && (HIWORD(pressed.lParam) & KF_EXTENDED) != 0) key = kKeypadEnter;

    const MSG& typed = input.following;
    if ((typed.message == WM_CHAR || typed.message == WM_SYSCHAR) && typed.wParam >= L' ') {
        key.character = ToCounted(std::wstring(1, static_cast<wchar_t>(typed.wParam))).bytes[1];
        // The keypad types the decimal separator of the user's country, whatever the keyboard says.
        if (pressed.wParam == VK_DECIMAL && key.character == '.')
            key.character = static_cast<uint8_t>(UserNumberMarks().decimal_point);
        // AltGr arrives as Ctrl with Alt, and types a character rather than a shortcut.
        if ((event.modifiers & kEventOptionKey) != 0) event.modifiers &= ~kEventCommandKey;
    }
    event.message = key.key_code << 8 | key.character;
    return event;
}

EventRecord MouseEvent(AreaEvent code, const MSG& message, uint16_t button = 0) {
    POINT point = PointOf(message);
    ::ClientToScreen(message.hwnd, &point);
    EventRecord event = MakeEvent(code, point);
    event.when = TicksAt(message);
    event.modifiers |= button;
    return event;
}

EventRecord WheelEvent(const MSG& message) {
    EventRecord event = MakeEvent(AreaEvent::kMouseWheel, PointOf(message));
    event.message = GET_WHEEL_DELTA_WPARAM(message.wParam) / WHEEL_DELTA;
    return event;
}

}  // namespace

MSG WholeMessage(HWND window, UINT message, WPARAM wparam, LPARAM lparam) {
    MSG whole = {window, message, wparam, lparam, static_cast<DWORD>(::GetMessageTime()), {}};
    ::GetCursorPos(&whole.pt);
    return whole;
}

POINT PointOf(const MSG& message) {
    return {static_cast<int16_t>(LOWORD(message.lParam)), static_cast<int16_t>(HIWORD(message.lParam))};
}

NativeEvents::Event InputOf(const MSG& message) {
    // An input method's character comes without a key.
    if (message.message == WM_CHAR) {
        return {{message.hwnd, WM_KEYDOWN, VK_PACKET, 0, message.time, message.pt}, message};
    }
    if (message.message != WM_KEYDOWN && message.message != WM_SYSKEYDOWN) return {message, message};
    const UINT character = message.message == WM_KEYDOWN ? WM_CHAR : WM_SYSCHAR;
    MSG pressed = message;
    pressed.message = WM_KEYDOWN;
    MSG typed;
    return {pressed, ::PeekMessageW(&typed, message.hwnd, character, character, PM_REMOVE) ? typed : pressed};
}

EventRecord NullEvent() {
    POINT pointer = {};
    ::GetCursorPos(&pointer);
    return MakeEvent(AreaEvent::kIdle, pointer);
}

std::optional<EventRecord> TranslateInput(const NativeEvents::Event& input) {
    const MSG& message = input.message;
    switch (message.message) {
        case WM_KEYDOWN: {
            const bool repeats = (HIWORD(message.lParam) & KF_REPEAT) != 0;
            return KeyEvent(repeats ? AreaEvent::kAutoKey : AreaEvent::kKeyDown, input);
        }
        case WM_KEYUP: return KeyEvent(AreaEvent::kKeyUp, input);
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK: return MouseEvent(AreaEvent::kMouseDown, message);
        case WM_LBUTTONUP: return MouseEvent(AreaEvent::kMouseUp, message);
        case WM_RBUTTONDOWN:
        case WM_RBUTTONDBLCLK: return MouseEvent(AreaEvent::kMouseDown, message, kEventControlKey);
        case WM_RBUTTONUP: return MouseEvent(AreaEvent::kMouseUp, message, kEventControlKey);
        case WM_MOUSEMOVE: return MouseEvent(AreaEvent::kMouseMoved, message);
        case WM_MOUSEWHEEL: return WheelEvent(message);
        case WM_IME_ENDCOMPOSITION: return MakeEvent(AreaEvent::kContentChanged, message.pt);
        default: return std::nullopt;
    }
}

}  // namespace devhost
