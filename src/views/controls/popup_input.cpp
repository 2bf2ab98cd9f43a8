/*
 * Gathers mouse and keyboard input for a pop-up window that stays inactive. A message hook
 * readdresses keys and wheel turns to the pop-up, mouse capture brings the buttons, and a replaced
 * window procedure hands everything to Collect. The pop-up's loop calls Hold to keep the capture
 * and pump waiting messages, then empties the queue with the Take methods. What NoteChoice records
 * outlives the object, so that IsSecondPress can still answer after the pop-up has closed.
 */
#include "views/controls/popup_input.h"

#include <utility>

#include "core/is_one_of.h"
#include "host/system/system.h"
#include "views/windows/native_window.h"

namespace oldpack {
namespace {

// The hook and the window procedure are static and find the object through this.
VPopupInput* gInput = nullptr;
bool gHasChosen = false;  ///< By the last press.

constexpr std::pair<WPARAM, KeyCode> kListKeys[] = {
    {VK_RETURN, key::kReturn}, {VK_ESCAPE, key::kEscape}, {VK_PRIOR, key::kPageUp},
    {VK_NEXT, key::kPageDown}, {VK_END, key::kEnd},       {VK_HOME, key::kHome},
    {VK_LEFT, key::kLeft},     {VK_UP, key::kUp},         {VK_RIGHT, key::kRight},
    {VK_DOWN, key::kDown},     {VK_EXECUTE, key::kEnter},
};

// Windows sends these to the focus window, so capture alone would not bring them.
constexpr UINT kRedirectedMessages[] = {WM_KEYDOWN, WM_KEYUP, WM_CHAR, WM_MOUSEWHEEL};

/// While no window has the focus, all keys arrive as system keys, which otherwise only Alt makes them.
void MakePlainKey(MSG& message) {
    const bool is_system_key = message.message >= WM_SYSKEYDOWN && message.message <= WM_SYSCHAR;
    // The shift keeps the order of the messages: WM_SYSCHAR, 0x0106, becomes WM_CHAR, 0x0102.
    if (is_system_key && !(HIWORD(message.lParam) & KF_ALTDOWN))
        message.message -= WM_SYSKEYDOWN - WM_KEYDOWN;
}

void DispatchWaiting(UINT first, UINT last) {
    for (MSG message; ::PeekMessageW(&message, nullptr, first, last, PM_REMOVE);) {
        // PeekMessageW returns WM_QUIT whatever the filter. It is posted again so that the host's
        // own loop still sees it.
        if (message.message == WM_QUIT) return ::PostQuitMessage(static_cast<int>(message.wParam));
        ::TranslateMessage(&message);
        ::DispatchMessageW(&message);
    }
}

}  // namespace

VPopupInput::VPopupInput(HWND window)
    : window_(window), active_window_(::GetActiveWindow()), previous_capture_(::SetCapture(window)) {
    // Must be set before the procedure is replaced, as WindowProcedure uses it without a check.
    gInput = this;
    previous_procedure_ = SetWindowProcedure(window, WindowProcedure);
    hook_ = ::SetWindowsHookExW(WH_GETMESSAGE, RedirectMessage, nullptr, ::GetCurrentThreadId());
}

VPopupInput::~VPopupInput() {
    ::UnhookWindowsHookEx(hook_);
    // For the same reason the old procedure returns before `gInput` is cleared.
    SetWindowProcedure(window_, previous_procedure_);
    gInput = nullptr;
    if (::GetCapture() != window_) return;
    // Whoever had the mouse waits for a release, and would keep it for good once that has passed.
    if (previous_capture_ && VSystem::IsMouseDown()) {
        ::SetCapture(previous_capture_);
    } else {
        ::ReleaseCapture();
    }
}

bool VPopupInput::Exists() {
    return gInput != nullptr;
}

void VPopupInput::NoteChoice(VClic click) {
    // Ends any earlier series, so that the count starts with this click.
    gSystem->EndClickSeries();
    click.ComputeClickCount();
    gHasChosen = click.GetClickCount() == 1;
}

bool VPopupInput::IsSecondPress(VPoint on_screen, uint32_t ticks) {
    // Whichever press asks first uses up the note, even if it turns out to be no double click.
    if (!std::exchange(gHasChosen, false)) return false;
    const bool is_second = gSystem->CountClick({on_screen.x, on_screen.y}, ticks) == 2;
    gSystem->EndClickSeries();
    return is_second;
}

bool VPopupInput::Hold() {
    // An activation that happens during the dispatching below is noticed at the next call.
    if (switched_application_ || !IsOneOf(::GetActiveWindow(), {active_window_, window_})) return false;
    if (::GetCapture() != window_) ::SetCapture(window_);
    // The host may dispatch only what is addressed to the pop-up, and keys start out for the focus window.
    DispatchWaiting(WM_KEYDOWN, WM_CHAR);
    if (!::GetFocus()) DispatchWaiting(WM_SYSKEYDOWN, WM_SYSCHAR);
    DispatchWaiting(WM_MOUSEWHEEL, WM_MOUSEWHEEL);
    return true;
}

std::optional<VPopupInput::Event> VPopupInput::TakeEvent() {
    if (events_.empty()) return std::nullopt;
    Event event = std::move(events_.front());
    events_.pop_front();
    return event;
}

int16_t VPopupInput::TakeWheelNotches() {
    // Division rounds toward zero and the remainder keeps its sign. With a WHEEL_DELTA of 120, a
    // turn of 300 gives 2 notches and leaves 60; -150 gives -1 and leaves -30.
    const auto notches = static_cast<int16_t>(wheel_turn_ / WHEEL_DELTA);
    wheel_turn_ %= WHEEL_DELTA;
    return notches;
}

bool VPopupInput::TakePaintRequest() {
    return std::exchange(needs_paint_, false);
}

LRESULT CALLBACK VPopupInput::RedirectMessage(int code, WPARAM removal, LPARAM record) {
    if (code == HC_ACTION && gInput) {
        MSG& message = *reinterpret_cast<MSG*>(record);
        // An alert that comes up meanwhile keeps its keys.
        if (::GetActiveWindow() == gInput->active_window_) {
            MakePlainKey(message);
            if (IsOneOf(message.message, kRedirectedMessages)) message.hwnd = gInput->window_;
        }
    }
    return ::CallNextHookEx(nullptr, code, removal, record);
}

LRESULT CALLBACK VPopupInput::WindowProcedure(HWND window, UINT message, WPARAM wparam, LPARAM lparam) {
    // An empty answer passes the message on, as happens to WM_PAINT and WM_ACTIVATEAPP after they
    // have been noted.
    if (const std::optional<LRESULT> answer = gInput->Collect(message, wparam, lparam)) return *answer;
    return CallWindowProcedure(gInput->previous_procedure_, window, message, wparam, lparam);
}

std::optional<LRESULT> VPopupInput::Collect(UINT message, WPARAM wparam, LPARAM lparam) {
    switch (message) {
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
        case WM_RBUTTONDOWN:
        case WM_MBUTTONDOWN: CollectClick(lparam, false); return 0;
        case WM_LBUTTONUP:
        case WM_RBUTTONUP:
        case WM_MBUTTONUP: CollectClick(lparam, true); return 0;
        case WM_MOUSEWHEEL: wheel_turn_ += GET_WHEEL_DELTA_WPARAM(wparam); return 0;
        case WM_KEYDOWN: CollectKey(wparam); return 0;
        case WM_CHAR: events_.emplace_back(VKeySwitch(static_cast<wchar_t>(wparam), key::kNone)); return 0;
        case WM_MOUSEMOVE: ::SetCursor(::LoadCursorW(nullptr, IDC_ARROW)); return 0;
        // Keeps a click in the pop-up from activating it, while the click itself still arrives.
        case WM_MOUSEACTIVATE: return MA_NOACTIVATE;
        case WM_ACTIVATEAPP: switched_application_ = true; break;
        case WM_PAINT: needs_paint_ = true; break;
    }
    return std::nullopt;
}

void VPopupInput::CollectClick(LPARAM point, bool mouse_up) {
    // Captured points may lie left of or above the window, so the halves are read as signed:
    // 0xFFF6 is -10, not 65526.
    const VPoint on_screen = MapWindowPoint(
        window_, nullptr, {static_cast<int16_t>(LOWORD(point)), static_cast<int16_t>(HIWORD(point))});
    events_.emplace_back(
        VClic(on_screen.x, on_screen.y, {.time = VSystem::GetTicks(), .mouse_up = mouse_up}));
}

void VPopupInput::CollectKey(WPARAM virtual_key) {
    // Keys outside the list give no event here; typed characters come through WM_CHAR.
    for (const auto& [list_key, code] : kListKeys) {
        if (list_key == virtual_key) events_.emplace_back(VKeySwitch(0, code));
    }
}

}  // namespace oldpack
