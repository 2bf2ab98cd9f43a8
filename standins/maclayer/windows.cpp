/*
 * Makes the layer's windows out of Win32 popup windows and translates between the two worlds:
 * variants to style bits, content rectangles to outer frames, hit-test codes to window parts, and
 * points with the vertical part first to POINTs. NewWindow creates a window and ties it to a port
 * record, whose fields the later calls read. BeginUpdate narrows the clip of a port to its damaged
 * region and EndUpdate widens it again, so the two belong in pairs.
 */
#include "abi/mac_layer/windows.h"

#include "abi/mac_layer/system.h"
#include "maclayer/port_record.h"

namespace mac {
namespace {

constexpr wchar_t kWindowClass[] = L"MacLayerWindow";
constexpr UINT kQuietly = SWP_NOZORDER | SWP_NOACTIVATE;
constexpr UINT kReturnFocusMessage = WM_USER;

struct WindowStyle {
    DWORD style;
    DWORD extended;
};

WindowStyle StyleOf(WindowVariant variant) {
    switch (variant) {
        case WindowVariant::kModalDialog: return {WS_DLGFRAME, WS_EX_DLGMODALFRAME};
        case WindowVariant::kMovableDialog: return {WS_CAPTION, WS_EX_DLGMODALFRAME};
        case WindowVariant::kDocument: return {WS_CAPTION | WS_THICKFRAME, 0};
        case WindowVariant::kFixedDocument: return {WS_CAPTION, 0};
        case WindowVariant::kZoomDocument: return {WS_CAPTION | WS_THICKFRAME | WS_MAXIMIZEBOX, 0};
        case WindowVariant::kFixedZoomDocument: return {WS_CAPTION | WS_MAXIMIZEBOX, 0};
        case WindowVariant::kFloating: return {WS_CAPTION, WS_EX_TOOLWINDOW};
        default: return {WS_BORDER, WS_EX_TOOLWINDOW};
    }
}

WindowStyle StyleOf(HWND window) {
    return {static_cast<DWORD>(::GetWindowLongW(window, GWL_STYLE)),
            static_cast<DWORD>(::GetWindowLongW(window, GWL_EXSTYLE))};
}

// Takes the rectangle by value and grows that copy outwards. The FALSE says that the window has no
// menu bar, which would need more room at the top.
RECT FrameAround(RECT content, WindowStyle style) {
    ::AdjustWindowRectEx(&content, style.style, FALSE, style.extended);
    return content;
}

void ReturnFocus(HWND floating) {
    const HWND owner = ::GetWindow(floating, GW_OWNER);
    // The message that leads here was posted, so the focus may have moved on by now. It is taken
    // back only if the floating window still has it.
    if (owner && ::GetFocus() == floating) ::SetFocus(owner);
}

/// Only its owner closes a window, and a floating one has the keyboard only for a child window.
LRESULT CALLBACK WindowProcedure(HWND window, UINT message, WPARAM wparam, LPARAM lparam) {
    if (GetWindowTraits(GetWindowPort(window)).variant == WindowVariant::kFloating) {
        switch (message) {
            // The click still reaches the window, but the active window stays active.
            case WM_MOUSEACTIVATE: return MA_NOACTIVATE;
            // Later: whoever is moving the focus does not expect another window to be activated meanwhile.
            case WM_SETFOCUS: ::PostMessageW(window, kReturnFocusMessage, 0, 0); break;
            case kReturnFocusMessage: ReturnFocus(window); return 0;
        }
    }
    // DefWindowProcW would destroy the window on WM_CLOSE, so the message ends here.
    return message == WM_CLOSE ? 0 : ::DefWindowProcW(window, message, wparam, lparam);
}

void RegisterWindowClass() {
    WNDCLASSW window_class = {};
    window_class.lpfnWndProc = WindowProcedure;
    window_class.hInstance = ::GetModuleHandleW(nullptr);
    window_class.hCursor = ::LoadCursorA(nullptr, reinterpret_cast<LPCSTR>(IDC_ARROW));
    window_class.lpszClassName = kWindowClass;
    ::RegisterClassW(&window_class);  // Fails harmlessly from the second time on.
}

WindowPart PartAt(HWND window, POINT point) {
    // Asks the default procedure directly, so the answer comes from the frame styles of the window
    // and not from a procedure of its own.
    switch (::DefWindowProcW(window, WM_NCHITTEST, 0, MAKELPARAM(point.x, point.y))) {
        case HTCLIENT: return WindowPart::kContent;
        case HTMENU: return WindowPart::kMenuBar;
        case HTCAPTION: return WindowPart::kDrag;
        case HTGROWBOX:
        case HTBOTTOMRIGHT: return WindowPart::kGrow;
        case HTCLOSE: return WindowPart::kCloseBox;
        // The same button has two meanings: a window that is already maximized is to go back.
        case HTMAXBUTTON: return ::IsZoomed(window) ? WindowPart::kZoomIn : WindowPart::kZoomOut;
        default: return WindowPart::kOther;
    }
}

// A null handle stands for the screen, on either side.
HostPoint MapPoint(HostPoint point, HWND from, HWND to) {
    POINT mapped = {point.h, point.v};
    ::MapWindowPoints(from, to, &mapped, 1);
    return {static_cast<int16_t>(mapped.y), static_cast<int16_t>(mapped.x)};
}

}  // namespace

Port NewWindow(HostRect content, WindowVariant variant, bool visible, bool close_box, void* reference) {
    RegisterWindowClass();
    WindowStyle style = StyleOf(variant);
    // WS_VISIBLE is left out, so that nothing shows before the port is filled in.
    style.style |= WS_POPUP | WS_CLIPCHILDREN | (close_box ? WS_SYSMENU : 0);
    // The caller gives the content, but CreateWindowExW wants the outside. With a border of 1
    // pixel, 100 to 300 becomes 99 to 301, a width of 202.
    const RECT frame = FrameAround({content.left, content.top, content.right, content.bottom}, style);
    // Windows destroys owned windows along with their owner. The end of the owner chain is taken,
    // as an active dialog may go sooner than the new window.
    const HWND owner = ::GetAncestor(::GetActiveWindow(), GA_ROOTOWNER);
    const HWND window = ::CreateWindowExW(style.extended, kWindowClass, L"", style.style, frame.left,
                                          frame.top, frame.right - frame.left, frame.bottom - frame.top,
                                          owner, nullptr, ::GetModuleHandleW(nullptr), nullptr);
    const Port port = NewWindowPort(window);
    if (!port) {
        ::DestroyWindow(window);
        return nullptr;
    }
    // These fields must be set before the window is shown: showing sends messages, and
    // WindowProcedure looks at the variant.
    port->owns_window = true;
    port->variant = variant;
    port->reference = reference;
    SetWindowVisible(port, visible);
    return port;
}

WindowTraits GetWindowTraits(Port window) {
    const HWND handle = GetPortWindow(window);
    if (!handle) return {};
    // A port may belong to a child window. The boxes and the highlight are then those of the
    // top-level window around it, while the variant comes from the port's own record.
    const HWND root = ::GetAncestor(handle, GA_ROOT);
    const DWORD style = StyleOf(root).style;
    return {.variant = window->variant,
            .has_close_box = (style & WS_SYSMENU) != 0,
            .has_zoom_box = (style & WS_MAXIMIZEBOX) != 0,
            .highlighted = root == ::GetActiveWindow()};
}

void* GetWindowReference(Port window) {
    return FindPortRecord(window) ? window->reference : nullptr;
}

void SetWindowVisible(Port window, bool visible) {
    ::ShowWindow(GetPortWindow(window), visible ? SW_SHOWNA : SW_HIDE);
}

void MoveWindowContent(Port window, int16_t screen_x, int16_t screen_y) {
    const HWND handle = GetPortWindow(window);
    if (!handle) return;
    // An empty rectangle will do, as only the upper left corner is needed. With borders of 4 and a
    // caption of 20, content at (100, 200) puts the corner at (96, 176).
    const RECT frame = FrameAround({screen_x, screen_y, screen_x, screen_y}, StyleOf(handle));
    // SetWindowPos counts from the parent for a child window, so the corner is mapped from the
    // screen to the parent.
    POINT corner = {frame.left, frame.top};
    ::MapWindowPoints(nullptr, ::GetAncestor(handle, GA_PARENT), &corner, 1);
    ::SetWindowPos(handle, nullptr, corner.x, corner.y, 0, 0, kQuietly | SWP_NOSIZE);
}

void SizeWindowContent(Port window, int16_t width, int16_t height) {
    const HWND handle = GetPortWindow(window);
    if (!handle) return;
    const RECT frame = FrameAround({0, 0, width, height}, StyleOf(handle));
    ::SetWindowPos(handle, nullptr, 0, 0, frame.right - frame.left, frame.bottom - frame.top,
                   kQuietly | SWP_NOMOVE);
}

void BeginUpdate(Port window) {
    const HWND handle = GetPortWindow(window);
    if (!handle) return;
    // GetUpdateRgn needs a region that exists. It has to run before ValidateRgn, which empties the
    // update region, and SelectClipRgn takes a copy, so the region can be deleted at the end.
    const HRGN damaged = ::CreateRectRgn(0, 0, 0, 0);
    ::GetUpdateRgn(handle, damaged, FALSE);
    ::ValidateRgn(handle, nullptr);
    ::SelectClipRgn(window->dc, damaged);
    ::DeleteObject(damaged);
}

void EndUpdate(Port window) {
    ResetPortClip(window);
    FlushPort(window);
}

void ResetPortClip(Port port) {
    if (FindPortRecord(port)) ::SelectClipRgn(port->dc, nullptr);
}

// GDI collects the drawing calls of a thread, not of a window, so the port plays no part.
void FlushPort(Port) {
    ::GdiFlush();
}

HostPoint GlobalToLocal(HostPoint point) {
    // Local means the window of the current port, so the caller has to set that port first.
    return MapPoint(point, nullptr, GetPortWindow(GetPort()));
}

HostPoint LocalToGlobal(HostPoint point) {
    return MapPoint(point, GetPortWindow(GetPort()), nullptr);
}

void ClearMenuHilite() {
    const HWND window = GetMainWindowRecord()->window;
    const HMENU bar = ::GetMenu(window);
    // Without a menu bar the loop ends at once.
    for (int title = 0; bar && title < ::GetMenuItemCount(bar); ++title) {
        if (::GetMenuState(bar, title, MF_BYPOSITION) & MF_HILITE) {
            ::HiliteMenuItem(window, bar, title, MF_BYPOSITION | MF_UNHILITE);
        }
    }
}

WindowHit FindWindowAt(HostPoint point) {
    const POINT screen = {point.h, point.v};
    // A child window without a port counts as part of the nearest window around it that has one,
    // and PartAt is asked about that window. Past the last parent the loop ends and the hit is
    // empty.
    for (HWND window = ::WindowFromPoint(screen); window; window = ::GetAncestor(window, GA_PARENT)) {
        if (const Port port = GetWindowPort(window)) return {port, PartAt(window, screen)};
    }
    return {};
}

}  // namespace mac
