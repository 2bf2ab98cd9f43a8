#pragma once

#include <memory>

#include "views/dragging/drag_drop_info.h"
#include "views/frames/frame.h"
#include "views/input/click.h"

namespace oldpack {

class VScrolledView;
class VShape;

/// Finds the frame at a point of a native window; null in a window that is not the toolkit's.
class VDropFrameLocator {
public:
    virtual ~VDropFrameLocator() = default;

    [[nodiscard]] virtual VFrame* FindFrame(HWND window, const VPoint& point);
    [[nodiscard]] virtual VFrame* FindDropFrame(VDragDropDragger& drag, HWND window, const VPoint& point);
};

/// The base of everything that follows the mouse while a button is held. One object serves one
/// drag: build it, configure it, call `Track`.
class VDragger : public VObject {
public:
    enum class Coordinates : int32_t { kView, kWindow, kTopLevel, kScreen };

    /// How the scrolling speed grows as the pointer leaves the auto-scroll view: from a line
    /// straight to a page, or through fractions of a page.
    enum class ScrollSpeed : bool { kPlain, kGraded };

    struct ScrollAxes {
        bool horizontal;
        bool vertical;
    };

    /// The click is in the view's coordinates.
    VDragger(VFrame& view, const VClic& click);
    ~VDragger() override;

    /// Polls the mouse until the button is released. No other event is handled meanwhile.
    void Track(ScrollSpeed speed = ScrollSpeed::kPlain);
    [[nodiscard]] bool IsTracking() const { return tracking_; }

    /// Called by a view whose active dragger this is, after it has drawn itself.
    virtual void DrawFeedback(VPainter&) {}
    virtual void ShowFeedback(bool /*shown*/) {}

    void SetCoordinateMode(Coordinates mode) { coordinates_ = mode; }
    [[nodiscard]] Coordinates GetCoordinateMode() const { return coordinates_; }
    /// The view that scrolls when the pointer leaves it, or null.
    void SetAutoScrollView(VScrolledView* view, ScrollAxes axes = {true, true});
    [[nodiscard]] VScrolledView* GetAutoScrollView() const { return auto_scroll_view_; }
    /// A change of one of these keys counts as a move.
    void SetWatchedKeys(KeyModifiers keys) { watched_keys_ = keys; }
    void SetDragCursor(CursorID cursor);
    void SetLocator(std::unique_ptr<VDropFrameLocator> locator);
    [[nodiscard]] VDropFrameLocator& GetLocator() const { return *locator_; }
    void SetFeedbackShape(std::unique_ptr<VShape> shape);
    [[nodiscard]] VShape* GetFeedbackShape() const { return feedback_shape_.get(); }
    void SetFeedbackOn(bool on) { feedback_on_ = on; }
    [[nodiscard]] bool IsFeedbackOn() const { return feedback_on_; }

    /// Where the drag began; null for a drag that the host runs.
    [[nodiscard]] VFrame* GetView() const { return view_; }
    [[nodiscard]] const VClic& GetClick() const { return click_; }
    /// The frame under the pointer, or null, and the pointer in its coordinates.
    [[nodiscard]] VFrame* GetTarget() const { return target_; }
    [[nodiscard]] const VPoint& GetTargetPoint() const { return target_point_; }
    void SetTarget(VFrame* target, const VPoint& point);

    [[nodiscard]] VPoint GetStartPoint(Coordinates mode) const;
    /// `kView` means the target's coordinates here.
    [[nodiscard]] VPoint GetCurrentPoint(Coordinates mode) const;
    [[nodiscard]] const VPoint& GetStartScreenPoint() const { return start_screen_point_; }
    [[nodiscard]] const VPoint& GetLastScreenPoint() const { return last_screen_point_; }
    /// Where the drag has come to, in the view's content coordinates. The pointer may be elsewhere by now.
    [[nodiscard]] VPoint GetPointerIn(const VScrolledView& view) const;
    /// From the start to the last point, in the view's directions.
    [[nodiscard]] VPoint GetTotalOffset() const;

protected:
    /// For a drag that the host runs: it has no view and is tracking from the start.
    VDragger();

    virtual void BeginTracking(DragDropInfo& info) = 0;
    /// Once for each move, with its distance. The targets may be null.
    virtual void TrackMouse(VFrame* old_target, VFrame* new_target, int32_t dx, int32_t dy,
                            DragDropInfo& info) = 0;
    virtual void EndTracking(VFrame* target, DragDropInfo& info) = 0;
    virtual void AutoScroll(int32_t dx, int32_t dy);
    [[nodiscard]] virtual VFrame* Locate(HWND window, const VPoint& point);

    /// One move to a screen point: scrolls, finds the target and calls `TrackMouse`.
    void Step(const VPoint& screen_point, DragDropInfo& info, ScrollSpeed speed);
    /// Finds the target at the last screen point.
    void FindTarget();

    VPoint start_screen_point_;
    VPoint last_screen_point_;

private:
    void FollowMouse(DragDropInfo& info, ScrollSpeed speed);
    void ScrollTowardsPointer(ScrollSpeed speed);
    void RestoreCursor();

    std::unique_ptr<VDropFrameLocator> locator_;
    std::unique_ptr<VShape> feedback_shape_;
    VClic click_;
    VWeakRef<VFrame> view_;
    VWeakRef<VFrame> target_;
    VWeakRef<VScrolledView> auto_scroll_view_;
    ScrollAxes auto_scroll_axes_ = {true, true};
    VPoint target_point_;
    CursorID drag_cursor_;
    CursorID start_cursor_;
    Coordinates coordinates_ = Coordinates::kView;
    KeyModifiers watched_keys_;
    bool tracking_ = true;
    bool feedback_on_ = false;
};

}  // namespace oldpack
