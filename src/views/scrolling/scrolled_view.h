#pragma once

#include "views/frames/view.h"
#include "views/scrolling/axis_geometry.h"

namespace oldpack {

class VViewScroller;

/// Backward is toward the start of the content: up or left.
enum class ScrollDirection : bool { kForward, kBackward };

/// Whether a change makes the scroller lay itself out again at once.
enum class Relayout : bool { kNo, kYes };

/// What a scroll bar shows.
struct VScrollRange {
    int32_t value = 0;
    int32_t maximum = 0;
    int32_t page = 0;

    friend bool operator==(const VScrollRange&, const VScrollRange&) = default;
};

/// The notice that asks for a scroll step along an axis.
[[nodiscard]] constexpr int32_t ScrollNotice(Axis axis) {
    return axis == Axis::kHorizontal ? notice::kScrollHorizontally : notice::kScrollVertically;
}

/// A view onto a plane of content that may be larger than itself. Its parent is a `VViewScroller`.
///
/// Drawing, sub-frames, clicks and invalidated rectangles are in content coordinates: frame coordinates
/// plus the scroll origin. The origin never lies below the scroll minimum.
class VScrolledView : public VView {
public:
    /// In place of a content size: follow the view's own size, so that nothing scrolls that way.
    static constexpr int32_t kFitView = -1;

    explicit VScrolledView(VView* parent) : VView(parent) {}

    [[nodiscard]] VPoint GetScrollOrigin() const override { return {origin_.horizontal, origin_.vertical}; }
    [[nodiscard]] int32_t GetScrollPosition(Axis axis) const { return origin_[axis]; }
    [[nodiscard]] int32_t GetViewSize(Axis axis) const { return SizeOf(GetBounds(), axis); }
    /// The part of the content that the view shows.
    [[nodiscard]] VRect GetVisibleContent() const { return GetLocalBounds().MovedBy(GetScrollOrigin()); }

    // The content's size

    [[nodiscard]] int32_t GetContentSize(Axis axis) const { return content_size_[axis]; }
    [[nodiscard]] int32_t GetContentWidth() const { return content_size_.horizontal; }
    [[nodiscard]] int32_t GetContentHeight() const { return content_size_.vertical; }
    /// Only a call that lays out again changes which sizes follow the view.
    virtual void SetContentSize(int32_t width, int32_t height, Relayout relayout, RedrawMode mode);
    void SetContentSizeAlong(Axis axis, int32_t size, Relayout relayout, RedrawMode mode);
    void SetContentWidth(int32_t width, Relayout relayout, RedrawMode mode) {
        SetContentSizeAlong(Axis::kHorizontal, width, relayout, mode);
    }
    void SetContentHeight(int32_t height, Relayout relayout, RedrawMode mode) {
        SetContentSizeAlong(Axis::kVertical, height, relayout, mode);
    }
    [[nodiscard]] bool FitsView(Axis axis) const { return fits_view_[axis]; }
    void SetFitsView(Axis axis, bool fits, RedrawMode mode);
    void SetFitsWidth(bool fits, RedrawMode mode) { SetFitsView(Axis::kHorizontal, fits, mode); }
    void SetFitsHeight(bool fits, RedrawMode mode) { SetFitsView(Axis::kVertical, fits, mode); }

    // Moving the origin. Without a new layout nothing is redrawn and the bars are not told.

    /// Stops at the content's size; the next layout pulls the origin back to the last page.
    virtual void ScrollTo(VPoint origin, Relayout relayout, RedrawMode mode);
    void ScrollAlongTo(Axis axis, int32_t position, Relayout relayout, RedrawMode mode);
    /// Moves the origin by the whole step. There is no upper limit: constrain the step first.
    virtual void MoveOriginBy(VPoint step);
    /// Moves the origin as `MoveOriginBy` does, and draws everything anew. The painter is in the new content
    /// coordinates.
    virtual void ScrollBy(VPainter& painter, VPoint step);
    [[nodiscard]] int32_t GetScrollMinimum(Axis axis) const { return minimum_origin_[axis]; }
    void SetScrollMinimum(Axis axis, int32_t minimum);

    // Steps, which the scroller carries out

    /// Asks the scroller for the step of a navigation key; false for any other key.
    virtual bool HandleScrollCommand(const VKeySwitch& key);
    [[nodiscard]] virtual int32_t GetLineStep(Axis axis, ScrollDirection direction) const;
    [[nodiscard]] virtual int32_t GetPageStep(Axis axis, ScrollDirection direction) const;
    /// Lets a subclass round a step, to end on a cell border for instance.
    [[nodiscard]] virtual int32_t AdjustScrollDelta(Axis, int32_t step) const { return step; }
    /// The adjusted step, shortened to stay within the content.
    [[nodiscard]] int32_t ConstrainScrollDelta(Axis axis, int32_t step) const;
    /// The step as it is, shortened to stay within the content.
    [[nodiscard]] int32_t ClampScrollDelta(Axis axis, int32_t step) const;
    /// Brings the origin within the content and answers what the bar should show.
    virtual VScrollRange UpdateScrollBar(Axis axis);

    VFrame* Clone(VView* parent) const override;
    void CopyFrom(const VFrame& model) override;
    [[nodiscard]] bool HasScrolledContent() const override { return true; }
    void SetSize(int32_t width, int32_t height, RedrawMode mode) override;
    void DoDraw(VPainter& painter) override;
    VPainter* BeginDraw() override;
    void ScrollPixels(int32_t dx, int32_t dy, VRegion& uncovered) override;
    void Invalidate(RedrawMode mode = RedrawMode::kInvalidate) override;
    void InvalidateRect(const VRect& rect, RedrawMode mode = RedrawMode::kInvalidate) override;
    bool DispatchClick(VClic& click) override;
    void DispatchMouseWheel(VClic& click) override;
    void DispatchMouseMoved(VClic& click, bool entered) override;
    void DispatchMouseDrag(VClic& click) override;
    [[nodiscard]] VPoint GetMousePosition() const override;
    [[nodiscard]] VFrame* HitTest(const VPoint& point) override;
    [[nodiscard]] VFrame* FindFrameAt(const VPoint& point, bool mouse_enabled_only) override;
    [[nodiscard]] VFrame* FindDropFrame(VDragDropDragger& drag, const VPoint& point) override;
    void PopUpMenu(VResourceFile_base* file, int16_t menu_id, const VPoint& point, bool small_font) override;

protected:
    /// Called after every move of the origin.
    virtual void OriginChanged() {}
    /// Moves the origin and leaves the sub-frames' window origins to the caller.
    void ShiftOrigin(VPoint step);
    /// The part of `CopyFrom` that is this class's own. The scroll minimum is not copied.
    void CopyScrollState(const VScrolledView& model);
    [[nodiscard]] VViewScroller* GetScroller() const;
    void MoveIntoContent(VClic& click) const;

private:
    [[nodiscard]] int32_t GetLastPosition(Axis axis) const { return content_size_[axis] - GetViewSize(axis); }
    [[nodiscard]] int32_t LimitStep(Axis axis, int32_t step) const;
    [[nodiscard]] int32_t StopAtEnds(Axis axis, int32_t step) const;
    [[nodiscard]] PerAxis<int32_t> GetRequestedContentSize() const;
    void AddToOrigin(VPoint step);
    bool DrawRectNow(const VRect& window_rect, const VRegion& visible);

    PerAxis<int32_t> origin_;
    PerAxis<int32_t> minimum_origin_;
    PerAxis<int32_t> content_size_;
    PerAxis<bool> fits_view_;
};

}  // namespace oldpack
