/*
 * Stands in for the host and the plug-in area around a frame tree, in a real window. `Pump`
 * fetches Windows messages, the window procedure turns them into clicks, keys and paints for the
 * `VWindow`, and after each one the events that were posted to the host are passed on as well. In
 * the other direction, notifications climb to `TestArea`, which has the engine redraw, leaves some
 * to the dock view and records the rest. One global pointer names the window in use, so only one
 * can be served at a time.
 */
#include "support/test_window.h"

#include <cstdlib>
#include <utility>

#include "abi/mac_layer/windows.h"
#include "devhost/host.h"
#include "devhost/services/areas.h"
#include "devhost/services/cursors.h"
#include "devhost/services/native_events.h"
#include "graphics/painter/screen_painter.h"
#include "host/engine/engine.h"
#include "host/system/system.h"
#include "host/tasks/native_event.h"
#include "views/frames/redraw_now_param.h"
#include "views/input/click.h"
#include "views/input/key_switch.h"
#include "views/windows/native_window.h"

namespace oldpack {
namespace {

constexpr wchar_t kWindowClass[] = L"TesseraTestWindow";
constexpr VPoint kWindowPosition = {40, 40};
/// The reference under which the host knows the window's area.
constexpr uint32_t kAreaReference = 0x2FFFFFFF;

// Set once the constructor has built everything and cleared first in the destructor. While it is
// null, messages get the default treatment and never reach a half-built window.
TestWindow* gTestWindow = nullptr;

VClic ClickAt(VPoint point) {
    return {point.x, point.y, {.time = VSystem::GetTicks(), .keys = KeyModifiers::Current()}};
}

}  // namespace

void PrintTo(const HeardNotice& notice, std::ostream* out) {
    *out << notice.code << '(' << notice.number << ')';
}

HeardNotices TestArea::TakeNotices() {
    return std::exchange(notices_, {});
}

// Redraws and updates go to the engine, the two questions about focus are simply answered with
// yes, and focus, capture and frame queries are left to the dock view. What remains is recorded
// for `TakeNotices` and counts as handled.
bool TestArea::Notify(VObject* sender, int32_t code, VNoticeArgument argument) {
    if (code == notice::kRedrawNow) {
        const VRedrawNowParam* request = argument.As<VRedrawNowParam>();
        // Without a request, or without a rectangle in it, the whole window is meant; without a
        // request it is also redrawn.
        const VRect rect = request && request->rect ? *request->rect : GetWindowBounds();
        gEngine->RedrawArea(kAreaReference, !request || request->redraw, rect.ToMacRect());
        return true;
    }
    if (code == notice::kUpdateNow) {
        gEngine->UpdateArea(kAreaReference);
        return true;
    }
    if (code == notice::kMayTakeFocus || code == notice::kFocusWillChange) return true;
    if (notice::IsForFocusMgr(code) || code == notice::kFrameLeaves || code == notice::kIsActive ||
        code == notice::kGetFrameUnderMouse || code == notice::kDrawSizeBox ||
        (code >= notice::kCaptureMouse && code <= notice::kGetCaptureFrame)) {
        return VDockView::Notify(sender, code, argument);
    }
    notices_.push_back({code, argument.Number()});
    return true;
}

TestWindow::TestWindow(int32_t width, int32_t height) {
    // From the second window on, registering fails because the class is already there. The result
    // is ignored, since the first registration still serves.
    WNDCLASSW window_class = {};
    window_class.lpfnWndProc = Procedure;
    window_class.lpszClassName = kWindowClass;
    ::RegisterClassW(&window_class);
    native_ = ::CreateWindowExW(WS_EX_TOPMOST, kWindowClass, L"", WS_POPUP | WS_VISIBLE, kWindowPosition.x,
                                kWindowPosition.y, width, height, nullptr, nullptr, nullptr, nullptr);
    ::SetForegroundWindow(native_);
    port_ = mac::NewWindowPort(native_);
    // The engine is asked to redraw by this reference, so the host must know which window belongs
    // to it before the first paint.
    devhost::Host::Current().Get<devhost::Areas>().At(kAreaReference).window = native_;

    // The area comes first because the window's constructor takes it. The smart pointer covers the
    // case that this constructor throws; afterwards only a plain pointer is kept here, and the
    // destructor does not delete it.
    auto owner = std::make_unique<TestArea>();
    window_ = std::make_unique<VWindow>(owner.get(), port_);
    area_ = owner.release();
    area_->SetParent(window_.get());
    area_->SetSize(width, height, RedrawMode::kInvalidate);
    window_->GainFocus();
    gTestWindow = this;
    Pump();
}

// Takes down in reverse: the frames go while port and native window still exist, then the host
// forgets the area, then the port and the window go. The last `Pump` clears messages that are
// still waiting.
TestWindow::~TestWindow() {
    gTestWindow = nullptr;
    window_.reset();
    devhost::Host::Current().Get<devhost::Areas>().Forget(kAreaReference);
    mac::DisposePort(port_);
    ::DestroyWindow(native_);
    Pump();
}

void TestWindow::Pump() {
    for (MSG message; ::PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE);) {
        ::TranslateMessage(&message);
        ::DispatchMessageW(&message);
        // Asked again for each message, because the handling may end the window, and because the
        // destructor pumps after clearing the pointer.
        if (gTestWindow) gTestWindow->HandlePostedEvents();
    }
}

void TestWindow::HandlePostedEvents() {
    auto& events = devhost::Host::Current().Get<devhost::NativeEvents>();
    while (const auto posted = events.TakePosted()) {
        // Marks the posted event as the current one while it is translated and handled.
        const devhost::NativeEvents::Current current(events, *posted);
        const EventRecord event = VNativeEvent::TranslateNativeMessage(posted->message, posted->following);
        if (event.what == EventCode::kMouseDown || event.what == EventCode::kMouseUp) {
            Click(VClic(event, port_), event.what == EventCode::kMouseUp, false);
        } else if (event.what == EventCode::kKeyDown || event.what == EventCode::kAutoKey) {
            VKeySwitch key(event, false);
            // The character that Windows made of the key, with layout and dead keys applied,
            // replaces the translated one when a WM_CHAR follows.
            if (key.GetCharacter() != 0 && posted->following.message == WM_CHAR) {
                key.SetCharacter(static_cast<wchar_t>(posted->following.wParam));
            }
            window_->KeyDown(key);
        }
    }
}

LRESULT CALLBACK TestWindow::Procedure(HWND native, UINT message, WPARAM wparam, LPARAM lparam) {
    // WM_SETCURSOR must return TRUE, or Windows goes on to set a cursor of its own; the other
    // handled messages return 0.
    if (gTestWindow && gTestWindow->Handle(message, wparam, lparam)) return message == WM_SETCURSOR;
    return ::DefWindowProcW(native, message, wparam, lparam);
}

bool TestWindow::Handle(UINT message, WPARAM wparam, LPARAM lparam) {
    // Read as signed, since a captured mouse can be left of or above the window: a low word of
    // 0xFFFF is -1, not 65535.
    const VPoint point{static_cast<int16_t>(LOWORD(lparam)), static_cast<int16_t>(HIWORD(lparam))};
    switch (message) {
        case WM_PAINT: Paint(); return true;
        case WM_SETCURSOR:
            ::SetCursor(devhost::Host::Current().Get<devhost::Cursors>().Current());
            return true;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONUP: Click(ClickAt(point), message == WM_LBUTTONUP, false); return true;
        case WM_RBUTTONDOWN:
        case WM_RBUTTONUP: Click(ClickAt(point), message == WM_RBUTTONUP, true); return true;
        case WM_MOUSEMOVE: {
            VClic click = ClickAt(point);
            window_->MouseMoved(click);
            return true;
        }
        case WM_MOUSEWHEEL: {
            // Unlike the button messages, the wheel reports its position in screen coordinates.
            const VPoint local = MapWindowPoint(nullptr, native_, point);
            // Whole notches only: a delta of 240 gives 2, and one of 60 gives 0.
            const auto notches = static_cast<int16_t>(GET_WHEEL_DELTA_WPARAM(wparam) / WHEEL_DELTA);
            VClic click(local.x, local.y, {.keys = KeyModifiers::Current(), .wheel_delta = notches});
            window_->DispatchMouseWheel(click);
            return true;
        }
        case WM_KEYDOWN: {
            VKeySwitch key(0, TranslateVirtualKey(static_cast<uint32_t>(wparam)), KeyModifiers::Current());
            window_->KeyDown(key);
            return true;
        }
    }
    return false;
}

// The flags are set before the count is computed and the click is sent.
void TestWindow::Click(VClic click, bool up, bool context) {
    click.SetMouseUp(up);
    click.SetContextClick(context);
    click.ComputeClickCount();
    window_->DispatchClick(click);
}

void TestWindow::Paint() {
    // The painter's block ends before the update does, so that the painter is gone while the port
    // is still being updated.
    mac::BeginUpdate(port_);
    {
        VScreenPainter painter(mac::GetPortDC(port_));
        window_->DoDraw(painter);
    }
    mac::EndUpdate(port_);
}

ColorRef TestWindow::PixelAt(const VFrame& frame, VPoint point) const {
    // Frame coordinates become window coordinates: point (3, 4) of a frame at (10, 20) is pixel
    // (13, 24).
    const VPoint at = frame.GetWindowOrigin() + point;
    return ::GetPixel(mac::GetPortDC(port_), at.x, at.y);
}

// Asking with FALSE erases nothing and leaves the area invalid. With nothing to paint, the
// rectangle is empty.
VRect TestWindow::InvalidBounds() const {
    RECT edges = {};
    ::GetUpdateRect(native_, &edges, FALSE);
    return VRect(edges);
}

void TestWindow::SaveScreenshot(const std::string& name) const {
    const char* folder = std::getenv("TESSERA_SCREENSHOTS");
    if (!folder) return;
    constexpr DWORD kFlushDelay = 200;
    ::Sleep(kFlushDelay);
    const VRect bounds = window_->GetBounds();
    Canvas canvas(bounds.width, bounds.height);
    // Copied from the screen and not from the window's port, so that whatever lies over the window
    // is in the picture; the bounds serve as screen coordinates here.
    const HDC screen = ::GetDC(nullptr);
    ::BitBlt(canvas.GetDC(), 0, 0, bounds.width, bounds.height, screen, bounds.left, bounds.top, SRCCOPY);
    ::ReleaseDC(nullptr, screen);
    canvas.SaveAsBmp((std::string(folder) + "/" + name + ".bmp").c_str());
}

}  // namespace oldpack
