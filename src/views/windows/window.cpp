// A window's life and its dealings with the native window.

#include "views/windows/window.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "abi/mac_layer/windows.h"
#include "graphics/painter/screen_painter.h"
#include "host/engine/engine.h"
#include "host/engine/host_call.h"
#include "host/system/system.h"
#include "values/strings/text.h"
#include "views/frames/focus_mgr.h"
#include "views/windows/native_window.h"
#include "views/windows/task.h"

namespace oldpack {
namespace {

using mac::WindowVariant;

/// Oldest first.
std::vector<VWindow*> gWindows;

// The rectangle ends left of and above the main screen's origin, at -400, so a new window is out
// of sight there until it is placed.
constexpr VRect kOffScreenBounds(-500, -500, 100, 100);
constexpr int32_t kScreenMargin = 10;
constexpr int32_t kTitleBarHeight = 20;

// What the host is told of the next window to be made.
constexpr int16_t kOrdinaryWindowMode = 0;
constexpr int16_t kFloatingWindowMode = 2;
constexpr int16_t kPopUpWindowMode = 8;

// The zoom variants fold into `kDocument`, as the zoom box is kept among the features. A floating
// variant has no case here, so a wrapped floating window becomes `kOther`.
WindowKind KindOf(WindowVariant variant) {
    switch (variant) {
        case WindowVariant::kDocument:
        case WindowVariant::kFixedDocument:
        case WindowVariant::kZoomDocument:
        case WindowVariant::kFixedZoomDocument: return WindowKind::kDocument;
        case WindowVariant::kModalDialog: return WindowKind::kModalDialog;
        case WindowVariant::kMovableDialog: return WindowKind::kMovableDialog;
        case WindowVariant::kPlainBox: return WindowKind::kPlainBox;
        case WindowVariant::kShadowBox: return WindowKind::kShadowBox;
        default: return WindowKind::kOther;
    }
}

// The close box has no variant of its own and is passed to `mac::NewWindow` separately. Pop-ups
// take the default and become plain boxes.
WindowVariant VariantOf(WindowKind kind, VWindowFeatures features) {
    switch (kind) {
        case WindowKind::kDocument:
            if (features.zoom_box) {
                return features.resizable ? WindowVariant::kZoomDocument : WindowVariant::kFixedZoomDocument;
            }
            return features.resizable ? WindowVariant::kDocument : WindowVariant::kFixedDocument;
        case WindowKind::kModalDialog: return WindowVariant::kModalDialog;
        case WindowKind::kMovableDialog: return WindowVariant::kMovableDialog;
        case WindowKind::kShadowBox: return WindowVariant::kShadowBox;
        case WindowKind::kFloating: return WindowVariant::kFloating;
        default: return WindowVariant::kPlainBox;
    }
}

VWindowFeatures PossibleFeatures(WindowKind kind, VWindowFeatures wanted) {
    if (kind == WindowKind::kDocument || kind == WindowKind::kFloating) return wanted;
    return {.close_box = wanted.close_box && kind == WindowKind::kMovableDialog};
}

// The record's fields have 16 bits, so larger numbers are clamped: 40000 becomes 32767, where a
// plain cast would give -25536.
void CallWindowService(Service service, mac::Port window, int32_t first = 0, int32_t second = 0) {
    ServiceRecord record;
    record.table = static_cast<int16_t>(std::clamp<int32_t>(first, INT16_MIN, INT16_MAX));
    record.field = static_cast<int16_t>(std::clamp<int32_t>(second, INT16_MIN, INT16_MAX));
    record.handle = window;
    CallHost(service, record);
}

}  // namespace

VWindow::VWindow(VFrame* owner, mac::Port port)
    : VView(nullptr),
      owner_(owner),
      port_(port),
      native_(mac::GetPortWindow(port)),
      wraps_host_window_(true),
      focus_mgr_(std::make_shared<VFocusMgr>(*this)) {
    const mac::WindowTraits traits = mac::GetWindowTraits(port);
    kind_ = KindOf(traits.variant);
    features_ = {.resizable = (::GetWindowLongPtrW(native_, GWL_STYLE) & WS_THICKFRAME) != 0,
                 .zoom_box = traits.has_zoom_box,
                 .close_box = traits.has_close_box};
    VWindow::UpdateWindowOrigin();
    gWindows.push_back(this);
}

VWindow::VWindow(VFrame* owner, WindowKind kind, VWindowFeatures features)
    : VView(nullptr),
      owner_(owner),
      wraps_host_window_(false),
      kind_(kind),
      features_(PossibleFeatures(kind, features)),
      focus_mgr_(std::make_shared<VFocusMgr>(*this)) {
    CreateNativeWindow();
    gWindows.push_back(this);
}

VWindow::VWindow(VTask& task, WindowKind kind, VWindowFeatures features) : VWindow(nullptr, kind, features) {
    SetTask(&task);
}

void VWindow::SetTask(VTask* task) {
    if (task_) task_->RemoveWindow(*this);
    task_ = task;
    if (task) task->AddWindow(*this);
}

// The derived part is gone by now, so this runs the window's own `Shutdown`. The painter draws
// through the port's device context and therefore goes before the port, which is disposed of only
// if the window made it.
VWindow::~VWindow() {
    VWindow::Shutdown();
    SetTask(nullptr);
    painter_.reset();
    std::erase(gWindows, this);
    if (!wraps_host_window_) mac::DisposePort(port_);
}

void VWindow::CreateNativeWindow() {
    // Relies on the order of `WindowKind`: floating windows and both pop-up kinds come last. The
    // mode has to be set before `mac::NewWindow`, as it applies to the next window made.
    if (kind_ >= WindowKind::kFloating) {
        gEngine->SetWindowKindCode(kind_ == WindowKind::kFloating ? kFloatingWindowMode : kPopUpWindowMode);
    }
    port_ = mac::NewWindow(kOffScreenBounds.ToMacRect(), VariantOf(kind_, features_), true,
                           features_.close_box, this);
    native_ = mac::GetPortWindow(port_);
    gEngine->SetWindowOption(native_, focusable_);
    // Back to the ordinary mode, or the next window would be made as a floating or pop-up one too.
    gEngine->SetWindowKindCode(kOrdinaryWindowMode);
    VWindow::UpdateWindowOrigin();
    CallWindowService(Service::kAnnounceWindow, port_);

    // Overrides the visibility just read from the native window, so that the first
    // `SetVisible(true)` is not dropped as no change.
    shown_ = false;
    mac::SetPort(port_);
    mac::ResetPortClip(port_);
}

void VWindow::Shutdown() {
    // A pop-up never has the keyboard, which stays with the tree that opened it.
    if (kind_ != WindowKind::kPopUp && !borrows_focus_mgr_) focus_mgr_->Deactivate();
    VView::Shutdown();
}

VWindow* VWindow::FindWindowByNative(HWND native) {
    // Searches from the back, so the newest object wins when several wrap one native window. An
    // object without a native window would match a null handle, hence the test below.
    const auto found = std::ranges::find(gWindows.rbegin(), gWindows.rend(), native, &VWindow::native_);
    return native && found != gWindows.rend() ? *found : nullptr;
}

void VWindow::ClearOwner(const VFrame& frame) {
    if (owner_ == &frame) owner_ = nullptr;
}

bool VWindow::HasTitleBar() const {
    return kind_ == WindowKind::kOther || kind_ == WindowKind::kMovableDialog ||
           kind_ == WindowKind::kDocument || kind_ == WindowKind::kFloating;
}

bool VWindow::IsActive() const {
    return mac::GetWindowTraits(port_).highlighted;
}

void VWindow::UpdateWindowOrigin() {
    RECT client = {};
    RECT outer = {};
    ::GetClientRect(native_, &client);
    ::GetWindowRect(native_, &outer);
    const VPoint origin = MapWindowPoint(native_, nullptr, {});

    left_ = origin.x;
    top_ = origin.y;
    width_ = client.right;
    height_ = client.bottom;
    // Needs the position and size set above. With a client area from 100 to 500 and outer edges at
    // 92 and 508, both side borders are 8.
    borders_ = {left_ - outer.left, top_ - outer.top, outer.right - GetRight(), outer.bottom - GetBottom()};
    shown_ = ::IsWindowVisible(native_);
}

void VWindow::SetPosition(int32_t left, int32_t top, RedrawMode mode) {
    if (wraps_host_window_) {
        UpdateWindowOrigin();
        return;
    }
    CallWindowService(Service::kMoveWindow, port_, left, top);
    VView::SetPosition(left, top, mode);
}

void VWindow::SetSize(int32_t width, int32_t height, RedrawMode mode) {
    if (wraps_host_window_) {
        UpdateWindowOrigin();
        return;
    }
    CallWindowService(Service::kSizeWindow, port_, width, height);
    mac::ResetPortClip(port_);
    VView::SetSize(width, height, mode);
    if (GetSubFrames().Count() == 1)
        GetSubFrames().First()->SetBounds(GetLocalBounds(), RedrawMode::kInvalidate);
}

VRect VWindow::GetPositionLimits() const {
    // The insets are negative for a window larger than the margin, so the screen's rectangle
    // grows. For a window 400 wide on a screen 1920 wide the inset is -390, giving -390 to 2310:
    // at either end 10 pixels of the window stay on the screen.
    return VRect(0, 0, VSystem::GetScreenWidth(), VSystem::GetScreenHeight())
        .InsetBy(kScreenMargin - width_, kScreenMargin - height_);
}

void VWindow::ToggleZoom() {
    VRect bounds;
    if (unzoomed_bounds_) {
        bounds = *std::exchange(unzoomed_bounds_, std::nullopt);
    } else {
        unzoomed_bounds_ = GetBounds();
        const int32_t bars = VSystem::GetMenuBarHeight() + (HasTitleBar() ? kTitleBarHeight : 0);
        bounds = gSystem->GetMainClientRect().InsetBy(kScreenMargin, kScreenMargin);
        // Top and height change by the same amount, which keeps the bottom edge: with bars of 40,
        // a top of 10 and a height of 680 become 50 and 640, and the bottom stays at 690.
        bounds.top += bars;
        bounds.height -= bars;
    }
    // Hiding also gives up the focus and showing takes it back. A window that was hidden before
    // the call ends up shown.
    SetVisible(false);
    SetBounds(bounds, RedrawMode::kInvalidate);
    SetVisible(true);
}

void VWindow::DragWindow() {
    if (!VSystem::IsControlKeyDown()) GainFocus();
    if (!VSystem::IsMouseDown()) return;
    const VPoint pointer = GetPointerPosition();
    const HostPoint moved =
        mac::DragWindowOutline(port_, {static_cast<int16_t>(pointer.y), static_cast<int16_t>(pointer.x)});
    if (moved.h != 0 || moved.v != 0) SetPosition(left_ + moved.h, top_ + moved.v, RedrawMode::kInvalidate);
}

void VWindow::SetVisible(bool shown) {
    if (shown == shown_) return;
    VView::SetVisible(shown);
    // The focus goes before the native window is hidden and comes after it is shown, so the frames
    // change their state while the window is on the screen.
    if (!shown) LoseFocus(nullptr);
    mac::SetWindowVisible(port_, shown);
    if (shown) GainFocus();
}

void VWindow::SetTitle(const VStringView& title) {
    SetWindowTitle(native_, title);
}

const VString* VWindow::GetTitle() const {
    // The title belongs to the window and is replaced by the next call, so a caller must not hold
    // on to the pointer.
    native_title_ = std::make_unique<VText>(std::wstring_view(GetWindowTitle(native_)));
    return native_title_.get();
}

void VWindow::SetFocusable(bool focusable) {
    if (focusable == focusable_) return;
    focusable_ = focusable;
    if (native_) gEngine->SetWindowOption(native_, focusable);
}

VPainter* VWindow::BeginDraw() {
    // Null also while a draw is under way. A caller that gets null must not call `EndDraw`, which
    // would end the outer draw.
    if (painter_ || !port_) return nullptr;
    painter_ = std::make_unique<VScreenPainter>(mac::GetPortDC(port_));
    painter_->SetLook(static_cast<LookKind>(gEngine->GetInterfaceLook()));
    painter_->SetLook(GetLook());
    return painter_.get();
}

void VWindow::EndDraw() {
    if (!painter_) return;
    // The painter has to finish before the port is flushed; dropping it then lets `BeginDraw`
    // succeed again.
    painter_->EndDraw();
    mac::FlushPort(port_);
    painter_.reset();
}

}  // namespace oldpack
