#include "host/tasks/native_event.h"

#include "abi/mac_layer/system.h"
#include "core/is_one_of.h"
#include "host/system/key_state.h"
#include "values/intl/intl_manager.h"

namespace oldpack {
namespace {

constexpr uint8_t kFirstHighCharacter = 0x80;

bool IsExtendedKey(const MSG& message) {
    return (HIWORD(message.lParam) & KF_EXTENDED) != 0;
}

EventCode KeyDownCode(const MSG& key_down) {
    return HIWORD(key_down.lParam) & KF_REPEAT ? EventCode::kAutoKey : EventCode::kKeyDown;
}

uint16_t KeyboardModifiers() {
    const auto if_down = [](int key, uint16_t bit) { return WasKeyDown(key) ? bit : 0; };
    return if_down(VK_SHIFT, kEventShiftKey) | if_down(VK_MENU, kEventOptionKey) |
           if_down(VK_CONTROL, kEventCommandKey) | (::GetKeyState(VK_CAPITAL) & 1 ? kEventCapsLock : 0);
}

HostPoint ToHostPoint(POINT point) {
    return {.v = static_cast<int16_t>(point.y), .h = static_cast<int16_t>(point.x)};
}

EventRecord KeyRecord(EventCode code, EventKey key, POINT where, uint16_t modifiers) {
    return {code, key.key_code << 8 | key.character, mac::TickCount(), ToHostPoint(where), modifiers};
}

/// The key of a message that no character follows. It never adds the option bit to the record.
EventKey UntypedKey(const MSG& message, uint16_t modifiers) {
    const auto virtual_key = static_cast<UINT>(message.wParam);
    return VNativeEvent::ConvertKeyChar(
        virtual_key, VNativeEvent::CharFromVirtualKey(virtual_key, message.lParam, modifiers), modifiers);
}

EventRecord TypedKeyRecord(const MSG& key_down, const MSG& typed, uint16_t modifiers) {
    // AltGr arrives as Ctrl with Alt, and types a character rather than a shortcut.
    if (modifiers & kEventOptionKey) modifiers &= ~kEventCommandKey;

    const auto virtual_key = static_cast<UINT>(key_down.wParam);
    const auto character = static_cast<wchar_t>(typed.wParam);
    EventKey key;
    if ((character == L'\r' || character == L'\n') && IsExtendedKey(typed)) {
        key = kKeypadEnter;
    } else if (virtual_key >= VK_SPACE && modifiers & kEventCommandKey) {
        key = {KeyOfVirtualKey(virtual_key).key_code, static_cast<uint8_t>(virtual_key)};
    } else {
        key = VNativeEvent::ConvertKeyChar(virtual_key, character, modifiers);
    }
    return KeyRecord(KeyDownCode(key_down), key, typed.pt, modifiers);
}

EventRecord MouseRecord(const MSG& message, uint16_t modifiers) {
    POINT where = {static_cast<int16_t>(LOWORD(message.lParam)),
                   static_cast<int16_t>(HIWORD(message.lParam))};
    ::ClientToScreen(message.hwnd, &where);
    modifiers &= ~(kEventShiftKey | kEventCommandKey);
    if (message.wParam & MK_SHIFT) modifiers |= kEventShiftKey;
    if (message.wParam & MK_CONTROL) modifiers |= kEventCommandKey;
    if (IsOneOf(message.message, {WM_RBUTTONDOWN, WM_RBUTTONUP, WM_RBUTTONDBLCLK}))
        modifiers |= kEventControlKey;
    // Releasing the right button counts as a press too.
    const EventCode code = message.message == WM_LBUTTONUP ? EventCode::kMouseUp : EventCode::kMouseDown;
    return {code, 0, mac::TickCount(), ToHostPoint(where), modifiers};
}

uint8_t UserDecimalSeparator() {
    char separator[2] = {};
    ::GetProfileStringA("intl", "sDecimal", "", separator, sizeof separator);
    return separator[0] ? separator[0] : '.';
}

}  // namespace

VNativeEvent::VNativeEvent(const MSG& native, const MSG& following, bool is_host_key)
    : VOrbisEvent(TranslateNativeMessage(native, following), native),
      following_(following),
      is_host_key_(is_host_key) {
    const bool is_key_down = native.message == WM_KEYDOWN;
    is_keyboard_ = is_host_key && (is_key_down || native.message == WM_KEYUP);
    if (is_key_down && IsOneOf(following.message, {WM_CHAR, WM_SYSCHAR})) {
        character_ = static_cast<wchar_t>(following.wParam);
    } else if (native.message == WM_KEYUP || (is_key_down && following.message == WM_KEYDOWN)) {
        character_ = static_cast<wchar_t>(native.wParam);
    }
}

MSG VNativeEvent::GetKeyDownMessage() const {
    return IsOneOf(following_.message, {WM_CHAR, WM_KEYDOWN}) ? NativeMessageIf({WM_KEYDOWN}) : MSG{};
}

MSG VNativeEvent::GetKeyUpMessage() const {
    return NativeMessageIf({WM_KEYUP});
}

MSG VNativeEvent::GetCharMessage() const {
    return NativeMessage().message == WM_KEYDOWN && following_.message == WM_CHAR ? following_ : MSG{};
}

MSG VNativeEvent::GetMouseDownMessage() const {
    return NativeMessageIf({WM_LBUTTONDOWN, WM_RBUTTONDOWN});
}

MSG VNativeEvent::GetMouseUpMessage() const {
    return NativeMessageIf({WM_LBUTTONUP, WM_RBUTTONUP});
}

MSG VNativeEvent::GetDoubleClickMessage() const {
    return NativeMessageIf({WM_LBUTTONDBLCLK, WM_RBUTTONDBLCLK});
}

MSG VNativeEvent::GetRightMouseDownMessage() const {
    return NativeMessageIf({WM_RBUTTONDOWN});
}

MSG VNativeEvent::GetRightMouseUpMessage() const {
    return NativeMessageIf({WM_RBUTTONUP});
}

MSG VNativeEvent::GetRightDoubleClickMessage() const {
    return NativeMessageIf({WM_RBUTTONDBLCLK});
}

MSG VNativeEvent::NativeMessageIf(std::initializer_list<UINT> messages) const {
    return IsOneOf(NativeMessage().message, messages) ? NativeMessage() : MSG{};
}

EventRecord VNativeEvent::TranslateNativeMessage(const MSG& native, const MSG& following) {
    uint16_t modifiers = KeyboardModifiers();
    if (native.message == WM_KEYDOWN && following.message == WM_CHAR) {
        return TypedKeyRecord(native, following, modifiers);
    }
    if (native.message == WM_KEYDOWN && following.message == WM_KEYDOWN) {
        return KeyRecord(KeyDownCode(native), UntypedKey(native, modifiers), following.pt, modifiers);
    }
    if (following.message == WM_SYSCHAR) {
        const EventKey key = ConvertKeyChar(0, static_cast<wchar_t>(following.wParam), modifiers);
        return KeyRecord(EventCode::kKeyDown, key, following.pt, modifiers);
    }
    if (native.message == WM_IME_ENDCOMPOSITION)
        return {.what = EventCode::kEndComposition, .when = mac::TickCount()};
    if (native.message == WM_KEYUP) {
        const bool is_enter =
            (native.wParam == VK_RETURN || following.wParam == L'\n') && IsExtendedKey(native);
        return KeyRecord(EventCode::kKeyUp, is_enter ? kKeypadEnter : UntypedKey(native, modifiers),
                         native.pt, modifiers);
    }
    if (native.message >= WM_LBUTTONDOWN && native.message <= WM_RBUTTONDBLCLK)
        return MouseRecord(native, modifiers);
    return {};
}

uint8_t VNativeEvent::CharFromVirtualKey(UINT virtual_key, LPARAM key_data, uint16_t modifiers) {
    BYTE state[256] = {};
    ::GetKeyboardState(state);
    if (modifiers & kEventCommandKey) {
        state[VK_CONTROL] = 0;
        if (modifiers & kEventOptionKey) state[VK_MENU] = 0;
    }
    WORD characters[2] = {};
    const auto translate = [&] {
        return ::ToAscii(virtual_key, LOBYTE(HIWORD(key_data)), state, characters, 0);
    };
    int count = translate();
    // A dead key types its character when it is pressed again.
    if (count == -1) count = translate();
    return count == 1 ? LOBYTE(characters[0]) : KeyOfVirtualKey(virtual_key).character;
}

EventKey VNativeEvent::ConvertKeyChar(UINT virtual_key, wchar_t character, uint16_t& modifiers) {
    const std::string bytes = GetDefaultIntlMgr().UniToMac({&character, 1});
    EventKey key = {KeyOfVirtualKey(virtual_key).key_code, static_cast<uint8_t>(bytes.c_str()[0])};
    if (key.character >= kFirstHighCharacter) {
        modifiers |= kEventOptionKey;
    } else if (key.character == '\n') {
        key.character = '\r';
    } else if (key.character == '.' && virtual_key == VK_DECIMAL) {
        key.character = UserDecimalSeparator();
    }
    return key;
}

}  // namespace oldpack
