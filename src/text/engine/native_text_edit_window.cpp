#include "host/engine/engine.h"
#include "text/drop_info.h"
#include "text/engine/links.h"
#include "text/engine/native_text_edit.h"
#include "text/frame_text_edit.h"

namespace oldpack {
namespace {

using namespace text_option;

constexpr wchar_t kWindowClass[] = L"ControlWindow";
/// Where, among its window's extra bytes, the host keeps a word that is not 0 while nothing may draw.
constexpr int kHostDrawLockOffset = 50;
constexpr int32_t kMaxLinkLength = 999;

/// The module that holds this code, which the window class must not outlive.
HINSTANCE ThisModule() {
    HMODULE module = nullptr;
    ::GetModuleHandleExW(
        GET_MODULE_HANDLE_EX_FLAG_FROM_ADDRESS | GET_MODULE_HANDLE_EX_FLAG_UNCHANGED_REFCOUNT, kWindowClass,
        &module);
    return module;
}

/// Whether the text services get the message also while their window lacks the focus.
bool IsAlwaysWanted(UINT message) {
    switch (message) {
        case WM_MOVE:
        case WM_SIZE:
        case WM_SHOWWINDOW:
        case WM_SETFOCUS:
        case WM_KILLFOCUS:
        case WM_WINDOWPOSCHANGING:
        case WM_WINDOWPOSCHANGED:
        case WM_STYLECHANGING:
        case WM_STYLECHANGED:
        case WM_DISPLAYCHANGE:
        case WM_NCCALCSIZE:
        case WM_SYSCOMMAND:
        case WM_HSCROLL:
        case WM_VSCROLL: return true;
    }
    return false;
}

LRESULT DefaultTreatment(const MSG& message) {
    return ::DefWindowProcW(message.hwnd, message.message, message.wParam, message.lParam);
}

}  // namespace

void NativeTextEdit::UnregisterWindowClass() {
    ::UnregisterClassW(kWindowClass, ThisModule());
}

HWND NativeTextEdit::CreateControlWindow(const VRect& bounds) const {
    WNDCLASSW window_class = {};
    window_class.style = CS_DBLCLKS;
    window_class.lpfnWndProc = WindowProc;
    window_class.hInstance = ThisModule();
    window_class.hbrBackground = static_cast<HBRUSH>(::GetStockObject(NULL_BRUSH));
    window_class.lpszClassName = kWindowClass;
    ::RegisterClassW(&window_class);  // Fails harmlessly the second time.

    const DWORD style = WS_CHILD | WS_CLIPSIBLINGS | WS_CLIPCHILDREN | host_.GetWindowStyle();
    const HWND window =
        ::CreateWindowExW(host_.GetExtendedWindowStyle(), kWindowClass, L"", style, bounds.left, bounds.top,
                          bounds.width, bounds.height, owner_window_, nullptr, ThisModule(), nullptr);
    const SCROLLINFO nothing_to_scroll = {
        sizeof nothing_to_scroll, SIF_ALL | SIF_DISABLENOSCROLL, 0, 0, 0, 0, 0};
    if (style & WS_HSCROLL) ::SetScrollInfo(window, SB_HORZ, &nothing_to_scroll, FALSE);
    if (style & WS_VSCROLL) ::SetScrollInfo(window, SB_VERT, &nothing_to_scroll, FALSE);
    return window;
}

LRESULT CALLBACK NativeTextEdit::WindowProc(HWND window, UINT message, WPARAM wparam, LPARAM lparam) {
    const DWORD position = ::GetMessagePos();
    const MSG record = {window,
                        message,
                        wparam,
                        lparam,
                        static_cast<DWORD>(::GetMessageTime()),
                        {static_cast<int16_t>(LOWORD(position)), static_cast<int16_t>(HIWORD(position))}};
    auto* engine = reinterpret_cast<NativeTextEdit*>(::GetWindowLongPtrW(window, GWLP_USERDATA));
    return engine && gEngine ? engine->HandleWindowMessage(record) : DefaultTreatment(record);
}

LRESULT NativeTextEdit::HandleWindowMessage(const MSG& message) {
    switch (message.message) {
        case WM_DESTROY:
            ::SetWindowLongPtrW(message.hwnd, GWLP_USERDATA, 0);
            host_.Stop();
            return DefaultTreatment(message);
        case WM_PAINT: Paint(); return 0;
        case WM_SETCURSOR:
            if (LOWORD(message.lParam) != HTCLIENT) return DefaultTreatment(message);
            SetCursor();
            return TRUE;
        case WM_NOTIFY: return DefaultTreatment(message);
        case WM_TIMER: return ::DefWindowProcW(message.hwnd, WM_TIMER, message.wParam, 0);
        case WM_HSCROLL:
        case WM_VSCROLL: was_scrolled_ = true; break;
    }
    if (const std::optional<LRESULT> answer = HandleInputMessage(message)) return *answer;

    if (!IsAlwaysWanted(message.message) && ::GetFocus() != message.hwnd) return DefaultTreatment(message);
    return host_.HandleMessage(message.message, message.wParam, message.lParam);
}

void NativeTextEdit::Paint() {
    const HWND window = GetWindow();
    // Without the focus the frame draws the text, unless the owner window keeps it from drawing there.
    const bool is_out_of_frames_reach = (::GetWindowLongW(owner_window_, GWL_STYLE) & WS_CLIPCHILDREN) != 0;
    const bool is_wanted =
        std::exchange(was_scrolled_, false) || ::GetFocus() == window || is_out_of_frames_reach;
    const bool is_allowed =
        !host_.Has(kRedrawSuspended) && ::GetWindowLongPtrW(owner_window_, kHostDrawLockOffset) == 0;

    PAINTSTRUCT paint;
    const HDC dc = ::BeginPaint(window, &paint);
    if (is_wanted && is_allowed) {
        RECT client = {};
        ::GetClientRect(window, &client);
        host_.Draw(dc, VRect(client));
        if (host_.Has(kSunkenBorder)) host_.DrawSunkenBorder(dc);
    }
    ::EndPaint(window, &paint);
}

void NativeTextEdit::SetCursor() {
    POINT point = {};
    ::GetCursorPos(&point);
    ::ScreenToClient(GetWindow(), &point);
    if (host_.Has(kReadOnly) || !host_.SetCursorAt({point.x, point.y}))
        ::SetCursor(::LoadCursorW(nullptr, IDC_ARROW));
}

void NativeTextEdit::Show(bool shown) {
    if (GetWindow()) ::ShowWindow(GetWindow(), shown ? SW_SHOWNA : SW_HIDE);
}

// A suspended window drops its paint messages, so it has to catch up afterwards.
void NativeTextEdit::SetRedrawSuspended(bool suspended) {
    if (!suspended) host_.TxInvalidateRect(nullptr, TRUE);
}

void NativeTextEdit::SetFocused(bool focused) {
    if (focused) {
        host_.TxSetFocus();
    } else if (GetWindow() && ::GetFocus() == GetWindow()) {
        ::SetFocus(owner_window_);
    }
}

void NativeTextEdit::SetActive(bool active) {
    if (active) {
        host_.TxSetFocus();
    } else {
        host_.TxSetCapture(FALSE);
    }
}

void NativeTextEdit::LinkTouched(const ENLINK& link) {
    if (link.msg != WM_LBUTTONDOWN || (link_needs_control_ && !(link.wParam & MK_CONTROL))) return;
    OpenLink(GetText({link.chrg.cpMin, link.chrg.cpMax}).substr(0, kMaxLinkLength));
}

bool NativeTextEdit::TextDropped(std::string_view bytes, DroppedTextKind kind, VPoint point) {
    return frame_ && frame_->CallDropHandler(VFrameTextEditDropInfo(bytes, kind, GetCharIndexAt(point)));
}

}  // namespace oldpack
