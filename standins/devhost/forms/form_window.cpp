#include "devhost/forms/form_window.h"

#include <commctrl.h>

#include <algorithm>
#include <stdexcept>

#include "abi/mac_layer/windows.h"
#include "devhost/encoding.h"
#include "devhost/forms/form.h"
#include "devhost/host.h"
#include "devhost/pictures/rendering.h"
#include "devhost/services/areas.h"
#include "devhost/window/input_events.h"
#include "devhost/window/png_file.h"

namespace devhost {
namespace {

constexpr wchar_t kWindowClass[] = L"DevHostDialog";
constexpr DWORD kStyle = WS_POPUP | WS_CAPTION | WS_SYSMENU;
constexpr DWORD kExtendedStyle = WS_EX_DLGMODALFRAME | WS_EX_CONTROLPARENT;
constexpr int kFontHeight = -11;
/// Above the numbers that Windows sends for Return and Escape.
constexpr int kFirstControlID = 100;
constexpr int32_t kTopLeftPictureMode = 1;

RECT ToRect(HostRect rect) {
    return {rect.left, rect.top, rect.right, rect.bottom};
}

/// A little above the middle of the owner, or of the screen.
RECT CentredOver(HWND owner, SIZE size) {
    RECT outer = {};
    ::GetWindowRect(owner ? owner : ::GetDesktopWindow(), &outer);
    constexpr LONG kRoomForFrame = 32;
    const LONG left = std::max(kRoomForFrame, (outer.left + outer.right - size.cx) / 2);
    const LONG top = std::max(kRoomForFrame, outer.top + (outer.bottom - outer.top - size.cy) / 3);
    return {left, top, left + size.cx, top + size.cy};
}

HWND MakeWindow(WNDPROC procedure, HWND owner, const std::wstring& title, SIZE size, HostRect frame) {
    WNDCLASSW window_class = {};
    window_class.lpfnWndProc = procedure;
    window_class.hCursor = ::LoadCursorA(nullptr, reinterpret_cast<LPCSTR>(IDC_ARROW));
    window_class.hbrBackground = ::GetSysColorBrush(COLOR_BTNFACE);
    window_class.lpszClassName = kWindowClass;
    ::RegisterClassW(&window_class);
    RECT outer = frame.right > frame.left ? ToRect(frame) : CentredOver(owner, size);
    ::AdjustWindowRectEx(&outer, kStyle, FALSE, kExtendedStyle);
    const HWND window = ::CreateWindowExW(kExtendedStyle, kWindowClass, title.c_str(), kStyle, outer.left,
                                          outer.top, outer.right - outer.left, outer.bottom - outer.top,
                                          owner, nullptr, nullptr, nullptr);
    if (!window) throw std::runtime_error("cannot make a window");
    return window;
}

HFONT MakeDialogFont() {
    LOGFONTW font = {};
    font.lfHeight = kFontHeight;
    font.lfCharSet = DEFAULT_CHARSET;
    std::wstring_view(L"Tahoma").copy(font.lfFaceName, LF_FACESIZE - 1);
    return ::CreateFontIndirectW(&font);
}

}  // namespace

FormWindow::FormWindow(Host& host, Form& form, const std::wstring& title, SIZE size, HostRect frame)
    : host_(host),
      form_(form),
      owner_(::GetActiveWindow()),
      window_(MakeWindow(Procedure, owner_, title, size, frame)),
      port_(mac::NewWindowPort(window_)),
      font_(MakeDialogFont()) {
    for (const FormObject* previous = nullptr; const FormObject& object : form_.Objects()) {
        controls_.emplace_back(window_, kFirstControlID + static_cast<int>(controls_.size()), object, font_,
                               previous && object.IsRadioBeside(*previous));
        previous = &object;
    }
    // Tabs lie behind the controls of their pages.
    for (const FormObject& object : form_.Objects()) {
        if (object.kind != ObjectKind::kTabs) continue;
        ::SetWindowPos(ControlOf(object), HWND_BOTTOM, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    }
    ::SetWindowLongPtrW(window_, GWLP_USERDATA, reinterpret_cast<LONG_PTR>(this));
}

FormWindow::~FormWindow() {
    ::SetWindowLongPtrW(window_, GWLP_USERDATA, 0);
    if (is_modal_) ::EnableWindow(owner_, TRUE);
    mac::DisposePort(port_);
    ::DestroyWindow(window_);
    ::DeleteObject(font_);
}

HWND FormWindow::ControlOf(const FormObject& object) const {
    for (size_t index = 0; index < controls_.size(); ++index) {
        if (&form_.Objects()[index] == &object) return controls_[index].Handle();
    }
    return nullptr;
}

void FormWindow::Show(bool modal) {
    if (modal && owner_ && !std::exchange(is_modal_, true)) ::EnableWindow(owner_, FALSE);
    if (::IsWindowVisible(window_)) return;
    ::ShowWindow(window_, SW_SHOWNORMAL);
    ::SetForegroundWindow(window_);
    if (const FormObject* focused = form_.Focused()) return MoveFocusTo(*focused);
    const HWND first = ::GetNextDlgTabItem(window_, nullptr, FALSE);
    ::SetFocus(first);
    if (::SendMessageW(first, WM_GETDLGCODE, 0, 0) & DLGC_HASSETSEL) ::SendMessageW(first, EM_SETSEL, 0, -1);
    FollowFocus();
}

void FormWindow::Refresh() {
    is_refreshing_ = true;
    for (size_t index = 0; index < controls_.size(); ++index) {
        const FormObject& object = form_.Objects()[index];
        controls_[index].Show(object, form_.IsShown(object));
        const RECT bounds = ToRect(object.bounds);
        if (!controls_[index].Handle()) ::InvalidateRect(window_, &bounds, TRUE);
    }
    is_refreshing_ = false;
}

void FormWindow::MoveFocusTo(const FormObject& object) {
    const HWND control = ControlOf(object);
    if (!control || !::IsWindowVisible(window_)) return;
    ::SetFocus(control);
    if (object.kind == ObjectKind::kEdit) ::SendMessageW(control, EM_SETSEL, 0, -1);
}

void FormWindow::Pump() {
    for (MSG message; !form_.HasPending() && ::PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE);) {
        if (!::IsDialogMessageW(window_, &message)) {
            ::TranslateMessage(&message);
            ::DispatchMessageW(&message);
        }
        FollowFocus();
    }
    for (FormObject& object : form_.Objects()) SendToArea(object, MakeAreaEvent(AreaEvent::kIdle));
}

void FormWindow::FollowFocus() {
    const HWND focus = ::GetFocus();
    if (!focus || ::GetParent(focus) != window_) return;
    const auto index = static_cast<size_t>(::GetDlgCtrlID(focus) - kFirstControlID);
    if (index < controls_.size()) form_.Focus(form_.Objects()[index]);
}

void FormWindow::SaveScreenshot(const std::wstring& path) {
    Show(false);
    ::RedrawWindow(window_, nullptr, nullptr,
                   RDW_INVALIDATE | RDW_ERASE | RDW_FRAME | RDW_ALLCHILDREN | RDW_UPDATENOW);
    RECT client = {};
    ::GetClientRect(window_, &client);
    const HDC window_dc = ::GetDC(window_);
    const std::unique_ptr<HBITMAP__, decltype(&::DeleteObject)> bitmap(
        ::CreateCompatibleBitmap(window_dc, client.right, client.bottom), ::DeleteObject);
    const HDC dc = ::CreateCompatibleDC(window_dc);
    ::SelectObject(dc, bitmap.get());
    ::BitBlt(dc, 0, 0, client.right, client.bottom, window_dc, 0, 0, SRCCOPY);
    ::DeleteDC(dc);
    ::ReleaseDC(window_, window_dc);
    SaveAsPng(bitmap.get(), path);
}

HostPoint FormWindow::PointerWithin(const FormObject& object) const {
    RECT bounds = ToRect(object.bounds);
    ::MapWindowPoints(window_, nullptr, reinterpret_cast<POINT*>(&bounds), 2);
    POINT pointer = {};
    ::GetCursorPos(&pointer);
    if (!::IsWindowVisible(window_) || !::PtInRect(&bounds, pointer)) pointer = {bounds.left, bounds.top};
    return {static_cast<int16_t>(pointer.y), static_cast<int16_t>(pointer.x)};
}

LRESULT CALLBACK FormWindow::Procedure(HWND window, UINT message, WPARAM wparam, LPARAM lparam) {
    auto* self = reinterpret_cast<FormWindow*>(::GetWindowLongPtrW(window, GWLP_USERDATA));
    MSG whole = {window, message, wparam, lparam, static_cast<DWORD>(::GetMessageTime()), {}};
    ::GetCursorPos(&whole.pt);
    const std::optional<LRESULT> answer = self ? self->HandleMessage(whole) : std::nullopt;
    return answer ? *answer : ::DefWindowProcW(window, message, wparam, lparam);
}

std::optional<LRESULT> FormWindow::HandleMessage(const MSG& message) {
    switch (message.message) {
        case WM_PAINT: Paint(); return 0;
        case WM_CLOSE: form_.Escape(); return 0;
        case WM_COMMAND: HandleCommand(LOWORD(message.wParam), HIWORD(message.wParam)); return 0;
        case WM_NOTIFY:
            if (const auto* notice = ParamAddress<NMHDR>(message.lParam);
                notice->code == static_cast<UINT>(TCN_SELCHANGE)) {
                HandleCommand(static_cast<int>(notice->idFrom), LBN_SELCHANGE);
            }
            return 0;
        case WM_SETFOCUS:
            if (const FormObject* focused = form_.Focused()) ::SetFocus(ControlOf(*focused));
            return 0;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONUP:
        case WM_MOUSEMOVE: HandleMouse(message); return 0;
        default: return std::nullopt;
    }
}

void FormWindow::HandleCommand(int id, int code) {
    static_assert(LBN_SELCHANGE == CBN_SELCHANGE);
    if (is_refreshing_) return;
    if (id == IDCANCEL) form_.Escape();
    if (id == IDOK) {
        FormObject* focused = form_.Focused();
        if (focused && focused->kind == ObjectKind::kButton && form_.IsUsable(*focused))
            return form_.Click(*focused);
        form_.ClickButtonThat(&ObjectDesign::is_default);
    }
    const auto index = static_cast<size_t>(id - kFirstControlID);
    if (index >= controls_.size()) return;
    FormObject& object = form_.Objects()[index];
    if (object.kind == ObjectKind::kEdit) {
        if (code == EN_CHANGE) form_.Type(object, controls_[index].Text());
    } else if (!object.HasElements()) {
        if (code == BN_CLICKED) form_.Click(object);
    } else if (code == LBN_SELCHANGE) {
        form_.Choose(object, controls_[index].SelectedElement());
    } else if (code == LBN_DBLCLK && object.kind == ObjectKind::kList) {
        form_.DoubleClick(object);
    }
}

void FormWindow::HandleMouse(const MSG& message) {
    const POINT where = {static_cast<int16_t>(LOWORD(message.lParam)),
                         static_cast<int16_t>(HIWORD(message.lParam))};
    const std::optional<EventRecord> event = TranslateInput({message, message});
    for (FormObject& object : form_.Objects()) {
        const RECT bounds = ToRect(object.bounds);
        const bool is_drawn = object.kind == ObjectKind::kArea || object.kind == ObjectKind::kPicture;
        if (!event || !is_drawn || !form_.IsUsable(object) || !::PtInRect(&bounds, where)) continue;
        SendToArea(object, *event);
        if (message.message == WM_LBUTTONDOWN) form_.Click(object);
    }
}

void FormWindow::Paint() {
    PAINTSTRUCT paint;
    ::BeginPaint(window_, &paint);
    for (FormObject& object : form_.Objects()) {
        if (!form_.IsShown(object)) continue;
        if (!object.picture.empty()) {
            Rendering(object.picture).Draw(paint.hdc, ToRect(object.bounds), kTopLeftPictureMode, 1, false);
        }
        SendToArea(object, MakeAreaEvent(AreaEvent::kUpdate));
    }
    ::EndPaint(window_, &paint);
}

void FormWindow::OpenAreas() {
    for (FormObject& object : form_.Objects()) {
        if (!object.area_procedure) continue;
        AreaCreationRecord creation = {.is_enterable = true, .display_mode = object.page};
        EventRecord create = MakeAreaEvent(AreaEvent::kCreate);
        create.message = AddressParam(&creation);
        SendToArea(object, create);
        if (object.area_reference == 0) continue;
        Areas::Area& area = host_.Get<Areas>().At(object.area_reference);
        area.window = window_;
        area.bounds = object.bounds;
    }
}

void FormWindow::CloseAreas() {
    for (FormObject& object : form_.Objects()) {
        EventRecord close = MakeAreaEvent(AreaEvent::kClose);
        close.message = kForcedClose;
        SendToArea(object, close);
        if (object.area_reference != 0) host_.Get<Areas>().Forget(std::exchange(object.area_reference, 0));
    }
}

void FormWindow::ClickArea(FormObject& area, POINT where) {
    POINT point = {area.bounds.left + where.x, area.bounds.top + where.y};
    ::ClientToScreen(window_, &point);
    for (const EventCode code : {EventCode::kMouseDown, EventCode::kMouseUp}) {
        SendToArea(area,
                   {.what = code, .where = {static_cast<int16_t>(point.y), static_cast<int16_t>(point.x)}});
    }
    form_.Click(area);
}

void FormWindow::SendToArea(FormObject& area, EventRecord event) {
    if (!area.area_procedure || (area.area_reference == 0 && AreaEventOf(event) != AreaEvent::kCreate))
        return;
    const mac::Port outer_port = mac::GetPort();
    mac::SetPort(port_);
    const CountedText255 name = ToCounted(area.name);
    HostRect bounds = area.bounds;
    area.area_procedure(&area.area_reference, &name, &bounds, &event);
    mac::SetPort(outer_port);
}

}  // namespace devhost
