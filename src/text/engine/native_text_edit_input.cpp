// The way of keys and clicks: from the engine's window to the host, and from the frame to the text services.

#include <algorithm>
#include <array>

#include "host/engine/current_native_event.h"
#include "host/system/key_state.h"
#include "text/engine/native_text_edit.h"
#include "text/frame_text_edit.h"
#include "values/intl/intl_manager.h"
#include "values/strings/whole_characters.h"
#include "views/input/click.h"
#include "views/input/key_switch.h"

namespace oldpack {
namespace {

/// Wakes the host's event loop once an event waits for it.
constexpr UINT kEventPostedMessage = 0x8320;

/// A key that edits or moves rather than types.
struct EditingKey {
    uint8_t code;
    KeyCode key;
    /// 0 where the code stands for several keys.
    WPARAM virtual_key;
};

constexpr EditingKey kEditingKeys[] = {
    {char_code::kHome, key::kHome, VK_HOME},
    {char_code::kEnd, key::kEnd, VK_END},
    {char_code::kHelp, key::kHelp, VK_HELP},
    {char_code::kBackspace, key::kBackspace, VK_BACK},
    {char_code::kPageUp, key::kPageUp, VK_PRIOR},
    {char_code::kPageDown, key::kPageDown, VK_NEXT},
    {char_code::kFunctionKey, key::kF1, 0},
    {char_code::kEscape, key::kEscape, VK_ESCAPE},
    {char_code::kLeft, key::kLeft, VK_LEFT},
    {char_code::kRight, key::kRight, VK_RIGHT},
    {char_code::kUp, key::kUp, VK_UP},
    {char_code::kDown, key::kDown, VK_DOWN},
    {char_code::kDelete, key::kDelete, VK_DELETE},
};

const EditingKey* FindEditingKey(uint8_t code) {
    const auto* found = std::ranges::find(kEditingKeys, code, &EditingKey::code);
    return found == std::end(kEditingKeys) ? nullptr : found;
}

uint8_t CharCodeOf(const VKeySwitch& key) {
    if (key.HasEvent() || key.GetCharacter() != 0) return key.GetCharCode();
    if (key.GetKey() == key::kReturn || key.GetKey() == key::kTab) return static_cast<uint8_t>(key.GetKey());
    const auto* found = std::ranges::find(kEditingKeys, key.GetKey(), &EditingKey::key);
    return found == std::end(kEditingKeys) ? 0 : found->code;
}

/// Whether the host must hear of a key-down because no character will follow it.
bool IsHostKey(WPARAM key) {
    const auto within = [key](WPARAM first, WPARAM last) { return key >= first && key <= last; };
    if (within(VK_PRIOR, VK_DOWN) || within(VK_INSERT, VK_HELP) || within(VK_F1, VK_F24)) return true;

    const bool is_alt_gr = WasKeyDown(VK_LCONTROL) && WasKeyDown(VK_RMENU);
    if (!WasKeyDown(VK_CONTROL) || is_alt_gr) return false;
    return within('0', ';') || within(VK_NUMPAD0, VK_DIVIDE) || key == VK_SNAPSHOT ||
           within(VK_OEM_1, VK_OEM_COMMA) || within(VK_OEM_PERIOD, VK_OEM_3) || within(VK_OEM_4, VK_OEM_8) ||
           key == VK_OEM_102;
}

bool Matches(const TextEventFilter::Key& entry, wchar_t character, KeyModifiers held) {
    const KeyModifiers wanted = entry.modifiers;
    return entry.character == character && (wanted == KeyModifiers{} || (wanted.shift && held.shift) ||
                                            (wanted.control && held.control) || (wanted.alt && held.alt));
}

/// The text services read the modifiers from the keyboard: this has them find the given ones for a scope.
class StKeyboardModifiers {
public:
    explicit StKeyboardModifiers(KeyModifiers modifiers) {
        ::GetKeyboardState(saved_.data());
        State state = saved_;
        state[VK_SHIFT] = state[VK_LSHIFT] = modifiers.shift ? kDown : 0;
        state[VK_CONTROL] = state[VK_LCONTROL] = modifiers.control ? kDown : 0;
        state[VK_MENU] = state[VK_LMENU] = modifiers.alt ? kDown : 0;
        state[VK_RSHIFT] = state[VK_RCONTROL] = state[VK_RMENU] = 0;
        ::SetKeyboardState(state.data());
    }
    StKeyboardModifiers(const StKeyboardModifiers&) = delete;
    StKeyboardModifiers& operator=(const StKeyboardModifiers&) = delete;
    ~StKeyboardModifiers() { ::SetKeyboardState(saved_.data()); }

private:
    using State = std::array<BYTE, 256>;
    static constexpr BYTE kDown = 0x80;

    State saved_ = {};
};

/// One of the messages of the event that the host is handling; all zero when there is none.
MSG CurrentMessage(MSG (VNativeEvent::*kind)() const) {
    const StCurrentNativeEvent event;
    return event.Get() ? (event.Get()->*kind)() : MSG{};
}

/// The point of a mouse message, for another window.
LPARAM MousePointIn(HWND window, const MSG& message) {
    POINT point = {static_cast<int16_t>(LOWORD(message.lParam)),
                   static_cast<int16_t>(HIWORD(message.lParam))};
    ::MapWindowPoints(message.hwnd, window, &point, 1);
    return MAKELPARAM(point.x, point.y);
}

}  // namespace

std::optional<LRESULT> NativeTextEdit::HandleInputMessage(const MSG& message) {
    switch (message.message) {
        case WM_KEYDOWN:
            last_key_down_ = message;
            if (IsHostKey(message.wParam)) PassEventToHost(message);
            return 0;
        // With Alt. The host hears of it with its character.
        case WM_SYSKEYDOWN:
            last_key_down_ = message;
            last_key_down_.message = WM_KEYDOWN;
            break;
        case WM_DEADCHAR: return 0;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK: gEngine->ResetWindowState(owner_window_); [[fallthrough]];
        case WM_LBUTTONUP:
        case WM_CHAR:
        case WM_SYSCHAR: PassEventToHost(message); return 0;
        // The owner window may end the editing, so nothing of this object is touched afterwards.
        case WM_RBUTTONDOWN:
        case WM_RBUTTONUP:
        case WM_RBUTTONDBLCLK:
            return ::SendMessageW(owner_window_, message.message, message.wParam,
                                  MousePointIn(owner_window_, message));
        case WM_MOUSEWHEEL:
            return ::SendMessageW(owner_window_, message.message, message.wParam, message.lParam);
        case WM_IME_COMPOSITION: is_composition_changed_ = true; break;
        case WM_IME_ENDCOMPOSITION:
            if (reports_composition_end_) PassEventToHost(message);
            break;
        case WM_IME_REQUEST:
            if (message.wParam == IMR_RECONVERTSTRING)
                return OfferReconversion(reinterpret_cast<RECONVERTSTRING*>(message.lParam));
            if (message.wParam == IMR_CONFIRMRECONVERTSTRING) return TRUE;
            break;
    }
    return std::nullopt;
}

void NativeTextEdit::PassEventToHost(const MSG& message) {
    const bool is_typed = message.message == WM_CHAR || message.message == WM_SYSCHAR;
    if (is_typed && frame_ && MarksModified(message)) frame_->SetModified(true);

    const int16_t event_process = gEngine->GetMessageTarget();
    gEngine->PassNativeMessage(is_typed ? GetKeyOf(message) : message, message, false,
                               event_process > 0 ? event_process : process_);
    ::PostMessageW(message.hwnd, kEventPostedMessage, 0, 0);
}

// What an input method types, or Alt with the number pad, comes without a key. The last one may have been an
// arrow, which the host would then take it for.
MSG NativeTextEdit::GetKeyOf(const MSG& typed) const {
    constexpr LPARAM kScanCode = 0x1FF0000;
    if (((typed.lParam ^ last_key_down_.lParam) & kScanCode) == 0) return last_key_down_;
    return {typed.hwnd, WM_KEYDOWN, VK_PACKET, typed.lParam, typed.time, typed.pt};
}

bool NativeTextEdit::MarksModified(const MSG& typed) const {
    if (!filter_.keyboard || !filter_.key_down || filter_.keys.empty()) return false;
    const auto character = static_cast<wchar_t>(typed.wParam);
    const KeyModifiers held = {
        .control = WasKeyDown(VK_CONTROL), .alt = WasKeyDown(VK_MENU), .shift = WasKeyDown(VK_SHIFT)};
    if (held.control || held.alt || (character < L' ' && char_code::IsNavigation(LOBYTE(character))))
        return false;
    return std::ranges::none_of(filter_.keys,
                                [&](const auto& entry) { return Matches(entry, character, held); });
}

bool NativeTextEdit::SetEventFilter(const TextEventFilter& filter) {
    if (!filter.IsValid()) return false;
    filter_ = filter;
    return true;
}

bool NativeTextEdit::KeyDown(const VKeySwitch& key) {
    const uint8_t code = CharCodeOf(key);
    if (key.HasEvent() && key.GetEventRecord()->what == EventCode::kKeyUp) {
        const MSG key_up = CurrentMessage(&VNativeEvent::GetKeyUpMessage);
        if (key_up.message != WM_NULL) host_.HandleMessage(key_up.message, key_up.wParam, key_up.lParam);
    } else if (code == char_code::kReturn) {
        if (host_.Has(text_option::kWantReturn)) PressReturn();
    } else if (FindEditingKey(code)) {
        PressEditingKey(key, code);
    } else {
        // The code is a byte of the Mac set, which lacks most of the world's characters.
        const wchar_t character =
            key.GetCharacter() != 0 ? key.GetCharacter() : GetDefaultIntlMgr().MacByteToUnit(code);
        if (character != 0)
            host_.HandleMessage(WM_CHAR, character, CurrentMessage(&VNativeEvent::GetCharMessage).lParam);
    }
    RefreshCaret();
    return char_code::IsNavigation(code);
}

void NativeTextEdit::PressReturn() {
    // With a modifier it would insert another kind of break, or none.
    const StKeyboardModifiers plain({});
    for (const UINT message : {WM_KEYDOWN, WM_CHAR, WM_KEYUP}) host_.HandleMessage(message, VK_RETURN, 0);
}

void NativeTextEdit::PressEditingKey(const VKeySwitch& key, uint8_t code) {
    MSG key_down = CurrentMessage(&VNativeEvent::GetKeyDownMessage);
    const WPARAM virtual_key = FindEditingKey(code)->virtual_key;
    // A frame may pass on another key than the one that was pressed. Insert shares its code with Help.
    const bool is_pressed_key = key_down.message != WM_NULL && (key_down.wParam == virtual_key ||
                                                                virtual_key == 0 || virtual_key == VK_HELP);
    if (!is_pressed_key) key_down = {nullptr, WM_KEYDOWN, virtual_key, 0, 0, {}};
    if (key_down.wParam == 0) return;

    const StKeyboardModifiers modifiers(key.GetModifiers());
    const bool was_whole = !TouchesHalfCharacter();
    const int32_t length = GetTextLength();
    const TextRange selection = GetSelection();
    host_.HandleMessage(WM_KEYDOWN, key_down.wParam, key_down.lParam);
    // Not all text services move by, or delete, a character of two units as one. And some take no notice of
    // the first Backspace after a double click and typing.
    const bool is_ignored = virtual_key == VK_BACK && selection.end > 0 && GetTextLength() == length &&
                            GetSelection() == selection;
    if (is_ignored || (was_whole && TouchesHalfCharacter()))
        host_.HandleMessage(WM_KEYDOWN, key_down.wParam, key_down.lParam);
    // A jump beyond the last word leaves the caret of some where the next Backspace does nothing, and another
    // jump ends the process.
    const TextRange reached = GetSelection();
    if (virtual_key == VK_RIGHT && reached.end == GetTextLength() &&
        (reached.IsEmpty() || reached.end != selection.end))
        host_.Send(EM_SETSEL, reached.start, LPARAM{reached.end});
}

bool NativeTextEdit::TouchesHalfCharacter() const {
    const std::wstring text = GetText();
    const TextRange selection = GetSelection();
    return IsInsideCharacter(text, selection.start) || IsInsideCharacter(text, selection.end);
}

void NativeTextEdit::Click(const VClic& click) {
    if (PassNativeClick(click)) return;
    const WPARAM keys = (click.IsShiftKeyDown() ? MK_SHIFT : 0) | (click.IsControlKeyDown() ? MK_CONTROL : 0);
    const LPARAM point = InText(MAKELPARAM(click.x, click.y));
    const StKeyboardModifiers modifiers(click.GetModifiers());
    if (click.IsMouseDown()) host_.HandleMessage(WM_LBUTTONDOWN, keys, point);
    host_.HandleMessage(WM_LBUTTONUP, keys, point);
}

// To the left of the text, some text services select its whole line. Who clicks there means the first letter.
LPARAM NativeTextEdit::InText(LPARAM point) const {
    const int32_t left = host_.GetFormattingRect().left;
    return MAKELPARAM(std::max<int32_t>(static_cast<int16_t>(LOWORD(point)), left), HIWORD(point));
}

bool NativeTextEdit::PassNativeClick(const VClic& click) {
    const bool is_down = click.IsMouseDown();
    MSG message =
        CurrentMessage(is_down ? &VNativeEvent::GetMouseDownMessage : &VNativeEvent::GetMouseUpMessage);
    if (is_down && !message.hwnd) message = CurrentMessage(&VNativeEvent::GetDoubleClickMessage);
    if (!message.hwnd || !GetWindow()) return false;
    // When the first click of two has made the window, the system takes the second for a single one.
    if (message.message == WM_LBUTTONDOWN && message.hwnd == GetWindow() && click.GetClickCount() == 2)
        message.message = WM_LBUTTONDBLCLK;
    int32_t clicked = GetCharIndexAt({click.x, click.y});
    // What lies right behind a line may count as the start of the next one.
    if (message.message == WM_LBUTTONDBLCLK && GetCharPosition(clicked).y > click.y) --clicked;
    host_.HandleMessage(message.message, message.wParam, InText(MousePointIn(GetWindow(), message)));
    if (is_down) KeepSelectionInParagraph(clicked, message);
    return true;
}

// Some text services count a paragraph twice as they select its last word, which is often a cell's only one.
// What they select then lies as far behind it as the paragraph is long. Or they take the line's end for that
// word.
void NativeTextEdit::KeepSelectionInParagraph(int32_t clicked, const MSG& message) {
    const std::wstring text = GetText();
    const size_t start = clicked > 0 ? text.rfind(L'\r', clicked - 1) + 1 : 0;
    const size_t end = std::min(text.find(L'\r', start), text.size());
    const bool is_double = message.message == WM_LBUTTONDBLCLK;
    CHARRANGE selected = {};
    host_.Send(EM_EXGETSEL, 0, &selected);
    const LONG last = static_cast<LONG>(end);
    if (selected.cpMin < last || (selected.cpMin == last && !is_double)) return;

    if (selected.cpMin > last && selected.cpMin < selected.cpMax) {
        const auto excess = static_cast<LONG>(end + 1 - start);
        selected = {selected.cpMin - excess, selected.cpMax - excess};
    } else {
        const size_t word = text.substr(0, end).find_last_of(L" \t\r") + 1;
        selected = {is_double ? static_cast<LONG>(word) : last, last};
    }
    host_.HandleMessage(WM_LBUTTONUP, 0, MousePointIn(GetWindow(), message));
    host_.Send(EM_SETSEL, selected.cpMin, LPARAM{selected.cpMax});
}

}  // namespace oldpack
