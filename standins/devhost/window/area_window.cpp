#include "devhost/window/area_window.h"

#include <stdexcept>

#include "abi/mac_layer/system.h"
#include "abi/mac_layer/windows.h"
#include "devhost/forms/forms.h"
#include "devhost/host.h"
#include "devhost/services/cursors.h"
#include "devhost/services/processes.h"
#include "devhost/window/input_events.h"
#include "devhost/window/png_file.h"

namespace devhost {
namespace {

constexpr wchar_t kWindowClass[] = L"DevHostForm";
/// An area's text editors are windows of their own.
constexpr DWORD kWindowStyle = WS_OVERLAPPEDWINDOW | WS_CLIPCHILDREN;
constexpr POINT kWindowPosition = {20, 20};
constexpr DWORD kIdleMilliseconds = 15;

HWND MakeWindow(WNDPROC procedure, const std::wstring& title, SIZE size) {
    WNDCLASSW window_class = {};
    window_class.lpfnWndProc = procedure;
    window_class.lpszClassName = kWindowClass;
    ::RegisterClassW(&window_class);
    RECT outer = {0, 0, size.cx, size.cy};
    ::AdjustWindowRect(&outer, kWindowStyle, FALSE);
    const HWND window = ::CreateWindowExW(0, kWindowClass, title.c_str(), kWindowStyle, kWindowPosition.x,
                                          kWindowPosition.y, outer.right - outer.left,
                                          outer.bottom - outer.top, nullptr, nullptr, nullptr, nullptr);
    if (!window) throw std::runtime_error("cannot make a window");
    return window;
}

}  // namespace

AreaWindow::AreaWindow(Host& host, const std::wstring& title, AreaSetup setup, SIZE size)
    : host_(host), window_(MakeWindow(Procedure, title, size)), port_(mac::NewWindowPort(window_)) {
    mac::SetMainWindow(window_);
    try {
        area_ = std::make_unique<FormArea>(host, port_, ClientBounds(), std::move(setup));
    } catch (...) {
        Destroy();
        throw;
    }
    ::SetWindowLongPtrW(window_, GWLP_USERDATA, reinterpret_cast<LONG_PTR>(this));
    area_->Focus();
}

AreaWindow::~AreaWindow() {
    Destroy();
}

void AreaWindow::Destroy() {
    ::SetWindowLongPtrW(window_, GWLP_USERDATA, 0);
    area_.reset();
    mac::SetMainWindow(nullptr);
    mac::DisposePort(port_);
    ::DestroyWindow(window_);
}

void AreaWindow::Show() {
    ::ShowWindow(window_, SW_SHOWNORMAL);
    ::SetForegroundWindow(window_);
}

void AreaWindow::Pump() {
    Processes& processes = host_.Get<Processes>();
    while (processes.DispatchNext()) {
        while (const auto posted = host_.Get<NativeEvents>().TakePosted()) SendInput(*posted);
    }
    host_.Get<Forms>().ServeModeless();
    area_->Send(AreaEvent::kIdle);
    processes.Yield();
}

void AreaWindow::Run() {
    Show();
    while (Reference() != 0) {
        Pump();
        ::MsgWaitForMultipleObjects(0, nullptr, FALSE, kIdleMilliseconds, QS_ALLINPUT);
    }
}

void AreaWindow::SaveScreenshot(const std::wstring& path) {
    area_->Send(AreaEvent::kIdle);
    const HostRect bounds = ClientBounds();
    const HDC window_dc = mac::GetPortDC(port_);
    const std::unique_ptr<HBITMAP__, decltype(&::DeleteObject)> bitmap(
        ::CreateCompatibleBitmap(window_dc, bounds.right, bounds.bottom), ::DeleteObject);
    const HDC dc = ::CreateCompatibleDC(window_dc);
    ::SelectObject(dc, bitmap.get());
    const mac::Port port = mac::NewDevicePort(dc);
    area_->Send(MakeAreaEvent(AreaEvent::kUpdate), port);
    mac::DisposePort(port);
    ::DeleteDC(dc);
    SaveAsPng(bitmap.get(), path);
}

LRESULT CALLBACK AreaWindow::Procedure(HWND window, UINT message, WPARAM wparam, LPARAM lparam) {
    auto* self = reinterpret_cast<AreaWindow*>(::GetWindowLongPtrW(window, GWLP_USERDATA));
    if (self && self->HandleMessage(WholeMessage(window, message, wparam, lparam)))
        return message == WM_SETCURSOR;
    return ::DefWindowProcW(window, message, wparam, lparam);
}

bool AreaWindow::HandleMessage(const MSG& message) {
    switch (message.message) {
        case WM_PAINT: Paint(); return true;
        case WM_SIZE:
            if (message.wParam != SIZE_MINIMIZED) area_->SetBounds(ClientBounds());
            return true;
        case WM_ACTIVATE: area_->Activate(LOWORD(message.wParam) != WA_INACTIVE); return false;
        case WM_CLOSE: area_->Close(); return true;
        case WM_SETCURSOR:
            if (LOWORD(message.lParam) != HTCLIENT || reinterpret_cast<HWND>(message.wParam) != window_)
                return false;
            ::SetCursor(host_.Get<Cursors>().Current());
            return true;
        default: return SendInput(InputOf(message));
    }
}

bool AreaWindow::SendInput(const NativeEvents::Event& input) {
    const std::optional<EventRecord> event = TranslateInput(input);
    if (!event) return false;
    const NativeEvents::Current current(host_.Get<NativeEvents>(), input);
    const AreaAnswer answer = AnswerOf(area_->Send(*event));
    // The form has no other object for the focus to move on to.
    if (answer == AreaAnswer::kTabForward || answer == AreaAnswer::kTabBackward) area_->Focus();
    return true;
}

void AreaWindow::Paint() {
    mac::BeginUpdate(port_);
    area_->Send(AreaEvent::kUpdate);
    mac::EndUpdate(port_);
}

HostRect AreaWindow::ClientBounds() const {
    RECT client = {};
    ::GetClientRect(window_, &client);
    return {0, 0, static_cast<int16_t>(client.bottom), static_cast<int16_t>(client.right)};
}

}  // namespace devhost
