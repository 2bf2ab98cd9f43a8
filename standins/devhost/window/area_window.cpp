/*
 * Runs a plug-in area in a window and turns the window's messages into area events. Run calls Pump
 * until the area's reference is 0; Pump dispatches messages, passes posted input to SendInput,
 * follows a change of the area's expansion and sends an idle event. Messages come in through
 * Procedure, which finds the object in GWLP_USERDATA. That pointer is set only when the area
 * exists and cleared before the area goes, so HandleMessage can use area_ unchecked. Whatever may
 * change the caption only sets is_caption_stale_, and Run writes the caption once per turn at
 * most.
 */
#include "devhost/window/area_window.h"

#include <stdexcept>

#include "abi/mac_layer/system.h"
#include "abi/mac_layer/windows.h"
#include "devhost/forms/forms.h"
#include "devhost/host.h"
#include "devhost/services/areas.h"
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
// The longest that Run waits for a message, so the area gets its idle events even when the user
// does nothing.
constexpr DWORD kIdleMilliseconds = 15;
constexpr UINT kOtherProgramInFront = WM_APP;

struct EditItem {
    const wchar_t* title;
    AreaEvent event;
    /// Among the flags that the area answers to AreaEvent::kQueryEditState.
    int bit;
    bool starts_group = false;
};

/// The area knows the shortcuts itself.
constexpr EditItem kEditItems[] = {
    {L"&Undo\tCtrl+Z", AreaEvent::kUndo, 0},
    {L"&Redo\tCtrl+Y", AreaEvent::kRedo, 1},
    {L"Cu&t\tCtrl+X", AreaEvent::kCut, 2, true},
    {L"&Copy\tCtrl+C", AreaEvent::kCopy, 3},
    {L"&Paste\tCtrl+V", AreaEvent::kPaste, 4},
    {L"C&lear", AreaEvent::kClear, 5},
    {L"Select &All\tCtrl+A", AreaEvent::kSelectAll, 6, true},
};

HWND MakeWindow(WNDPROC procedure, const std::wstring& title, SIZE size) {
    WNDCLASSW window_class = {};
    window_class.style = CS_HREDRAW | CS_VREDRAW;
    window_class.lpfnWndProc = procedure;
    window_class.hbrBackground = ::GetSysColorBrush(COLOR_BTNFACE);
    window_class.lpszClassName = kWindowClass;
    ::RegisterClassW(&window_class);
    // The size asked for is that of the client area. AdjustWindowRect grows the rectangle by the
    // frame, the caption and one row of menus, which makes left and top negative, so the outer
    // size is taken from the differences.
    RECT outer = {0, 0, size.cx, size.cy};
    ::AdjustWindowRect(&outer, kWindowStyle, /*bMenu=*/TRUE);
    const HWND window = ::CreateWindowExW(0, kWindowClass, title.c_str(), kWindowStyle, kWindowPosition.x,
                                          kWindowPosition.y, outer.right - outer.left,
                                          outer.bottom - outer.top, nullptr, nullptr, nullptr, nullptr);
    if (!window) throw std::runtime_error("cannot make a window");
    return window;
}

std::vector<HWND> FloatingWindows() {
    std::vector<HWND> windows;
    const WNDENUMPROC collect = [](HWND window, LPARAM list) -> BOOL {
        if (mac::GetWindowTraits(mac::GetWindowPort(window)).variant == mac::WindowVariant::kFloating)
            reinterpret_cast<std::vector<HWND>*>(list)->push_back(window);
        return TRUE;
    };
    ::EnumThreadWindows(::GetCurrentThreadId(), collect, reinterpret_cast<LPARAM>(&windows));
    return windows;
}

/// Where no window manager stacks the windows, Wine raises the one that gets the focus above those that it
/// owns, and restacks them only for a real change.
void RaiseFloatingWindows() {
    for (const HWND window : FloatingWindows()) {
        // Going topmost and back is two real changes, and leaves the window above the ordinary
        // ones without keeping it in front of other programs.
        for (const HWND layer : {HWND_TOPMOST, HWND_NOTOPMOST}) {
            ::SetWindowPos(window, layer, 0, 0, 0, 0,
                           SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE | SWP_NOOWNERZORDER);
        }
    }
}

}  // namespace

AreaWindow::AreaWindow(Host& host, const std::wstring& title, AreaSetup setup, SIZE size)
    : host_(host),
      title_(title),
      window_(MakeWindow(Procedure, title, size)),
      menus_(window_),
      port_(mac::NewWindowPort(window_)),
      page_(setup.form_page) {
    AddEditMenu();
    mac::SetMainWindow(window_);
    // A constructor that throws gets no destructor call, so the window and the port have to be
    // released here.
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

// The pointer goes first, so that messages sent during the teardown get the default handling
// instead of reaching an area that is gone. The area goes before the port that it was given and
// the window it draws in.
void AreaWindow::Destroy() {
    ::SetWindowLongPtrW(window_, GWLP_USERDATA, 0);
    area_.reset();
    mac::SetMainWindow(nullptr);
    mac::DisposePort(port_);
    ::DestroyWindow(window_);
}

void AreaWindow::AddEditMenu() {
    constexpr wchar_t kMenu[] = L"&Edit";
    for (const EditItem& item : kEditItems) {
        if (item.starts_group) menus_.Add(kMenu, {});
        menus_.Add(kMenu, {item.title, [this, &item] { area_->Send(item.event); },
                           [this, &item] {
                               // The flags come back in `when`. An answer of 12, which is bits 2
                               // and 3, gives true for Cut and Copy and false for the rest.
                               return (area_->Send(AreaEvent::kQueryEditState).when >> item.bit & 1) != 0;
                           }});
    }
}

void AreaWindow::Show() {
    ::ShowWindow(window_, SW_SHOWNORMAL);
    ::SetForegroundWindow(window_);
}

void AreaWindow::Pump() {
    Processes& processes = host_.Get<Processes>();
    while (processes.DispatchNext()) {
        while (const auto posted = host_.Get<NativeEvents>().TakePosted()) {
            (companion_ && ::GetActiveWindow() == companion_->window_ ? companion_ : this)
                ->SendInput(*posted);
        }
    }
    host_.Get<Forms>().ServeModeless();
    FollowExpansion();
    area_->Send(AreaEvent::kIdle);
    if (companion_) ServeCompanion();
    processes.Yield();
}

// A companion whose area has closed is forgotten before its window is hidden. The window is not
// destroyed here, because companion_ is a plain pointer to an object with another owner.
void AreaWindow::ServeCompanion() {
    if (companion_->Reference() != 0) {
        companion_->area_->Send(AreaEvent::kIdle);
    } else {
        ::ShowWindow(std::exchange(companion_, nullptr)->window_, SW_HIDE);
    }
}

void AreaWindow::Run() {
    Show();
    for (HWND focus = nullptr; Reference() != 0;) {
        Pump();
        // The focus is compared with that of the previous turn, so the floating windows are raised
        // once for each change and not in every turn.
        const HWND previous_focus = std::exchange(focus, ::GetFocus());
        if (focus != previous_focus && ::GetActiveWindow() == window_) RaiseFloatingWindows();
        if (std::exchange(is_caption_stale_, false)) UpdateCaption();
        ::MsgWaitForMultipleObjects(0, nullptr, FALSE, kIdleMilliseconds, QS_ALLINPUT);
    }
}

void AreaWindow::UpdateCaption() {
    const std::wstring document = area_->Title();
    ::SetWindowTextW(window_, (document.empty() ? title_ : document + L" - " + title_).c_str());
}

void AreaWindow::HideFloatingWindows() {
    for (const HWND window : FloatingWindows()) {
        // Windows that are hidden already stay off the list, or they would appear when this window
        // is enabled again.
        if (!::IsWindowVisible(window)) continue;
        ::ShowWindow(window, SW_HIDE);
        hidden_floating_windows_.push_back(window);
    }
}

void AreaWindow::ShowFloatingWindowsAgain() {
    for (const HWND window : std::exchange(hidden_floating_windows_, {})) ::ShowWindow(window, SW_SHOWNA);
}

void AreaWindow::FollowExpansion() {
    if (Reference() != 0) SetExpanded(host_.Get<Areas>().At(Reference()).is_expanded);
}

void AreaWindow::SetExpanded(bool expanded) {
    if (page_ < 0 || expanded == is_expanded_) return;
    // Both flags change together. Otherwise FollowExpansion would find the old state at the next
    // Pump and undo a change that came from a click or from closing.
    host_.Get<Areas>().At(Reference()).is_expanded = is_expanded_ = expanded;
    // Before the new size, which would make the area forget its request. One that is on every page is told of
    // the first.
    const int16_t page = std::max<int16_t>(page_, 1);
    area_->ShowPage(0, page);
    area_->ShowPage(page, 0);
    ::ShowWindow(window_, expanded ? SW_MAXIMIZE : SW_RESTORE);
    area_->Focus();
    is_caption_stale_ = true;
}

void AreaWindow::SaveScreenshot(const std::wstring& path) {
    area_->Send(AreaEvent::kIdle);
    const HostRect bounds = ClientBounds();
    const HDC window_dc = mac::GetPortDC(port_);
    // Made from the window's DC: a new memory DC holds a monochrome bitmap, and one compatible
    // with it would have no colours.
    const std::unique_ptr<HBITMAP__, decltype(&::DeleteObject)> bitmap(
        ::CreateCompatibleBitmap(window_dc, bounds.right, bounds.bottom), ::DeleteObject);
    const HDC dc = ::CreateCompatibleDC(window_dc);
    ::SelectObject(dc, bitmap.get());
    ::SendMessageW(window_, WM_ERASEBKGND, reinterpret_cast<WPARAM>(dc), 0);
    const mac::Port port = mac::NewDevicePort(dc);
    area_->Send(MakeAreaEvent(AreaEvent::kUpdate), port);
    mac::DisposePort(port);
    ::DeleteDC(dc);
    // By now the DC is gone and the bitmap is selected nowhere, so it can be read here and deleted
    // on return.
    SaveAsPng(bitmap.get(), path);
}

LRESULT CALLBACK AreaWindow::Procedure(HWND window, UINT message, WPARAM wparam, LPARAM lparam) {
    auto* self = reinterpret_cast<AreaWindow*>(::GetWindowLongPtrW(window, GWLP_USERDATA));
    // A handled message answers 0, except WM_SETCURSOR, where TRUE keeps the system from setting
    // another cursor.
    if (self && self->HandleMessage(WholeMessage(window, message, wparam, lparam)))
        return message == WM_SETCURSOR;
    return ::DefWindowProcW(window, message, wparam, lparam);
}

bool AreaWindow::HandleMessage(const MSG& message) {
    is_caption_stale_ |= message.message == WM_ACTIVATE || message.message == WM_COMMAND;
    if (menus_.HandleMessage(message)) return true;
    switch (message.message) {
        case WM_PAINT: Paint(); return true;
        case WM_SIZE:
            if (message.wParam != SIZE_MINIMIZED) area_->SetBounds(ClientBounds());
            return true;
        // Floating windows would cover the dialog that has disabled this window, and take clicks beside it.
        case WM_ENABLE: message.wParam ? ShowFloatingWindowsAgain() : HideFloatingWindows(); return false;
        case WM_ACTIVATE:
            // The area may ask something, and Wine hands out no input until this message has been handled.
            if (LOWORD(message.wParam) == WA_INACTIVE && message.lParam == 0) {
                ::PostMessageW(window_, kOtherProgramInFront, 0, 0);
            } else {
                FollowActivation(LOWORD(message.wParam) != WA_INACTIVE);
            }
            return false;
        case kOtherProgramInFront:
            // The message was posted, so this window may be active again by the time it arrives.
            if (::GetActiveWindow() != window_) FollowActivation(false);
            return true;
        // Closing an expanded window only takes it back to its former size. Otherwise the area is
        // asked to close, and it is the reference of 0 that ends Run, not this message.
        case WM_CLOSE: is_expanded_ ? SetExpanded(false) : void(area_->Close()); return true;
        // The system has to see the key too, or it opens the menus when Alt comes up.
        case WM_SYSKEYDOWN: SendAltKey(message); return false;
        case WM_SETCURSOR:
            if (LOWORD(message.lParam) != HTCLIENT || reinterpret_cast<HWND>(message.wParam) != window_)
                return false;
            ::SetCursor(host_.Get<Cursors>().Current());
            return true;
        default: return SendInput(InputOf(message));
    }
}

/// The dialogs of Windows belong to the main window, and give the keyboard back to it.
void AreaWindow::FollowActivation(bool active) {
    if (active) mac::SetMainWindow(window_);
    area_->Activate(active);
}

bool AreaWindow::SendInput(const NativeEvents::Event& input) {
    const std::optional<EventRecord> event = TranslateInput(input);
    if (!event) return false;
    const NativeEvents::Current current(host_.Get<NativeEvents>(), input);
    const AreaAnswer answer = AnswerOf(area_->Send(*event));
    // The form has no other object for the focus to move on to.
    if (answer == AreaAnswer::kTabForward || answer == AreaAnswer::kTabBackward) area_->Focus();
    // An area that is too small to use a click expects to be expanded.
    if (event->what == EventCode::kMouseDown && answer != AreaAnswer::kUsed && Reference() != 0)
        SetExpanded(true);
    is_caption_stale_ |= AreaEventOf(*event) != AreaEvent::kMouseMoved;
    // The menus get what the area has no use for.
    if (const MSG& typed = input.following; typed.message == WM_SYSCHAR && answer == AreaAnswer::kNotUsed) {
        ::DefWindowProcW(window_, typed.message, typed.wParam, typed.lParam);
    }
    // True even if the area had no use for the event, so HandleMessage does not hand it to the
    // system a second time.
    return true;
}

void AreaWindow::SendAltKey(const MSG& message) {
    // Alt+F4, F10 and Alt+Space close the window or open its menus, so the area does not get them
    // from here.
    const bool is_systems = message.wParam == VK_F4 || message.wParam == VK_F10 || message.wParam == VK_SPACE;
    if (!is_systems) SendInput(InputOf(message));
}

void AreaWindow::Paint() {
    // Erases what a new size has uncovered: a placeholder does not fill the area.
    ::GetUpdateRect(window_, nullptr, TRUE);
    mac::BeginUpdate(port_);
    area_->Send(AreaEvent::kUpdate);
    mac::EndUpdate(port_);
}

HostRect AreaWindow::ClientBounds() const {
    RECT client = {};
    ::GetClientRect(window_, &client);
    // HostRect runs top, left, bottom, right: a client area 1000 wide and 640 high gives {0, 0,
    // 640, 1000}.
    return {0, 0, static_cast<int16_t>(client.bottom), static_cast<int16_t>(client.right)};
}

}  // namespace devhost
