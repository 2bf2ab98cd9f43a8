#include "views/dragging/dragger.h"

#include "abi/mac_layer/windows.h"
#include "graphics/shapes/shape.h"
#include "views/controls/press_tracking.h"
#include "views/frames/screen_places.h"
#include "views/scrolling/scrolled_view.h"
#include "views/windows/cursor.h"
#include "views/windows/native_window.h"
#include "views/windows/window.h"

namespace oldpack {
namespace {

using Coordinates = VDragger::Coordinates;

constexpr VPoint kNowhere = {-32000, -32000};
constexpr VPoint kNoTargetPoint = {-1, -1};

/// Up to this far beyond the auto-scroll view's edge, a step is a line.
constexpr int32_t kLineZone = 32;
/// In a graded drag the step doubles with each such zone beyond, from an eighth of a page to a page.
constexpr int32_t kGradeZone = 24;
constexpr int32_t kGradeCount = 3;

VPoint OriginOf(const VFrame& frame, Coordinates mode) {
    switch (mode) {
        case Coordinates::kWindow: return frame.GetWindowOrigin();
        case Coordinates::kTopLevel: return frame.GetTopLevelOrigin();
        case Coordinates::kScreen: return frame.GetScreenOrigin();
        default: return {};
    }
}

/// The step for a pointer at `position` along the axis, in the view's frame coordinates.
int32_t AutoScrollStep(const VScrolledView& view, Axis axis, int32_t position, VDragger::ScrollSpeed speed) {
    const bool backward = position < 0;
    const int32_t beyond = backward ? -position : position - view.GetViewSize(axis);
    const int32_t origin = view.GetScrollPosition(axis);
    const bool at_end =
        backward ? origin == 0 : AddPixels(origin, view.GetViewSize(axis)) >= view.GetContentSize(axis);
    if (beyond <= 0 || at_end) return 0;

    const ScrollDirection direction = backward ? ScrollDirection::kBackward : ScrollDirection::kForward;
    int32_t step =
        beyond <= kLineZone ? view.GetLineStep(axis, direction) : view.GetPageStep(axis, direction);
    if (beyond > kLineZone && speed == VDragger::ScrollSpeed::kGraded) {
        const int32_t grade = std::min((beyond - kLineZone - 1) / kGradeZone, kGradeCount);
        step /= 1 << (kGradeCount - grade);
    }
    return backward ? -step : step;
}

KeyModifiers HeldAmong(KeyModifiers held, KeyModifiers watched) {
    return {held.control && watched.control, held.alt && watched.alt, held.shift && watched.shift};
}

}  // namespace

VFrame* VDropFrameLocator::FindFrame(HWND native, const VPoint& point) {
    VWindow* window = VWindow::FindWindowByNative(native);
    return window ? window->HitTest(point) : nullptr;
}

VFrame* VDropFrameLocator::FindDropFrame(VDragDropDragger& drag, HWND native, const VPoint& point) {
    VWindow* window = VWindow::FindWindowByNative(native);
    return window ? window->FindDropFrame(drag, point) : nullptr;
}

VDragger::VDragger()
    : start_screen_point_(kNowhere),
      last_screen_point_(kNowhere),
      locator_(std::make_unique<VDropFrameLocator>()),
      click_(kNowhere.x, kNowhere.y),
      target_point_(kNowhere),
      drag_cursor_(gCursor->GetCursorId()),
      start_cursor_(drag_cursor_) {}

VDragger::VDragger(VFrame& view, const VClic& click) : VDragger() {
    view_ = &view;
    click_ = click;
    tracking_ = false;
    feedback_on_ = true;
}

VDragger::~VDragger() = default;

void VDragger::SetAutoScrollView(VScrolledView* view, ScrollAxes axes) {
    auto_scroll_view_ = view;
    auto_scroll_axes_ = axes;
}

void VDragger::SetDragCursor(CursorID cursor) {
    drag_cursor_ = cursor;
    if (tracking_) gCursor->SetCursor(cursor);
}

void VDragger::SetLocator(std::unique_ptr<VDropFrameLocator> locator) {
    locator_ = locator ? std::move(locator) : std::make_unique<VDropFrameLocator>();
}

void VDragger::SetFeedbackShape(std::unique_ptr<VShape> shape) {
    feedback_shape_ = std::move(shape);
}

void VDragger::SetTarget(VFrame* target, const VPoint& point) {
    target_ = target;
    target_point_ = point;
}

VPoint VDragger::GetStartPoint(Coordinates mode) const {
    return click_ + (view_ ? OriginOf(*view_, mode) : VPoint{});
}

VPoint VDragger::GetCurrentPoint(Coordinates mode) const {
    if (target_) return target_point_ + OriginOf(*target_, mode);
    if (mode == Coordinates::kScreen || !view_) return last_screen_point_;
    const HWND top_level = GetTopLevelWindow(view_->GetNativeWindow());
    return MapWindowPoint(nullptr, top_level, last_screen_point_) +
           VPoint{0, ::GetSystemMetrics(SM_CYCAPTION)};
}

VPoint VDragger::GetPointerIn(const VScrolledView& view) const {
    return FromScreen(view, last_screen_point_) + view.GetScrollOrigin();
}

VPoint VDragger::GetTotalOffset() const {
    const VPoint offset = last_screen_point_ - start_screen_point_;
    return {view_ && IsRightToLeft(view_->GetNativeWindow()) ? -offset.x : offset.x, offset.y};
}

void VDragger::Track(ScrollSpeed speed) {
    if (!view_) return;
    tracking_ = true;
    const mac::Port port = view_->GetPort();
    start_screen_point_ = ToScreen(*view_, click_);
    last_screen_point_ = start_screen_point_;
    FindTarget();
    gCursor->SetCursor(drag_cursor_);

    DragDropInfo info;
    BeginTracking(info);
    FollowMouse(info, speed);
    EndTracking(target_, info);

    mac::FlushPort(port);
    RestoreCursor();
    tracking_ = false;
}

void VDragger::FollowMouse(DragDropInfo& info, ScrollSpeed speed) {
    KeyModifiers known_keys = click_.GetModifiers();
    PollWhileMouseDown([&] {
        const VPoint pointer = GetPointerPosition();
        if (pointer == last_screen_point_) {
            if (watched_keys_ == KeyModifiers{}) return;
            const KeyModifiers keys = KeyModifiers::Current();
            if (HeldAmong(keys, watched_keys_) == HeldAmong(known_keys, watched_keys_)) return;
            known_keys = keys;
        }
        Step(pointer, info, speed);
    });
    // On a busy machine the pointer has gone on since.
    if (const std::optional<VPoint> end = FindRelease(); end && *end != last_screen_point_)
        Step(*end, info, speed);
}

void VDragger::Step(const VPoint& screen_point, DragDropInfo& info, ScrollSpeed speed) {
    VPoint moved = screen_point - last_screen_point_;
    if (view_ && IsRightToLeft(view_->GetNativeWindow())) moved.x = -moved.x;
    last_screen_point_ = screen_point;
    if (auto_scroll_view_) ScrollTowardsPointer(speed);

    VFrame* const old_target = target_;
    SetTarget(nullptr, kNoTargetPoint);
    FindTarget();
    TrackMouse(old_target, target_, moved.x, moved.y, info);
}

void VDragger::ScrollTowardsPointer(ScrollSpeed speed) {
    const VScrolledView& view = *auto_scroll_view_;
    const VPoint pointer = FromScreen(view, last_screen_point_);
    const int32_t dx =
        auto_scroll_axes_.horizontal ? AutoScrollStep(view, Axis::kHorizontal, pointer.x, speed) : 0;
    const int32_t dy =
        auto_scroll_axes_.vertical ? AutoScrollStep(view, Axis::kVertical, pointer.y, speed) : 0;
    if (dx != 0 || dy != 0) AutoScroll(dx, dy);
}

void VDragger::AutoScroll(int32_t dx, int32_t dy) {
    if (!auto_scroll_view_) return;
    auto_scroll_view_->Notify(this, notice::kScrollBoth, {dx, dy});
    if (feedback_on_ && auto_scroll_view_) auto_scroll_view_->Invalidate(RedrawMode::kNow);
}

void VDragger::FindTarget() {
    const HWND window = mac::GetPortWindow(GetPortAt(last_screen_point_));
    target_ = window ? Locate(window, MapWindowPoint(nullptr, window, last_screen_point_)) : nullptr;
    if (target_) target_point_ = FromScreen(*target_, last_screen_point_);
}

VFrame* VDragger::Locate(HWND window, const VPoint& point) {
    return locator_->FindFrame(window, point);
}

void VDragger::RestoreCursor() {
    if (!target_) {
        gCursor->SetCursor(start_cursor_);
        return;
    }
    VClic click;
    click.SetPoint(target_point_);
    target_->DispatchMouseMoved(click, true);
}

}  // namespace oldpack
