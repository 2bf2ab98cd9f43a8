#pragma once

#include <functional>
#include <memory>

#include "views/scrolling/scroll_bar.h"
#include "views/scrolling/scrolled_view.h"

namespace oldpack {

class VPicture;

struct VScrollerOptions {
    PerAxis<bool> bars = {};
    bool small_bars = false;
    bool vertical_bar_on_left = false;
};

/// Where a band or an area is put while it must not show.
inline constexpr VRect kOutOfSight(-1000, -1000, 0, 0);

/// Shows one scrolled view with up to two scroll bars, keeps them in step, and carries out the scroll
/// requests that come up from them as notices.
class VViewScroller : public VView {
public:
    VViewScroller(VView* parent, const VScrollerOptions& options);
    ~VViewScroller() override;

    [[nodiscard]] virtual VScrolledView* GetScrolledView() const { return scrolled_view_; }
    /// Adopts the view, which may be null, and deletes the one that it replaces.
    void SetScrolledView(VScrolledView* view, Relayout relayout);

    /// Null when there is no such bar.
    [[nodiscard]] VScrollBar* GetScrollBar(Axis axis) const { return bars_[axis]; }
    [[nodiscard]] bool IsScrollBarVisible(Axis axis) const { return bars_[axis] && bars_[axis]->IsVisible(); }
    [[nodiscard]] bool IsScrollBarWanted(Axis axis) const { return bar_wanted_[axis]; }
    /// Makes or deletes a bar.
    virtual void SetScrollBar(Axis axis, bool show, Relayout relayout);
    void EnableScrollBar(Axis axis, bool enabled, RedrawMode mode);

    /// Places the view and the bars, and loads the bars from the view.
    virtual void LayoutScrollBars(RedrawMode mode);
    /// Scrolls as far as the view allows. `kNow` redraws even when that is not at all.
    virtual void ScrollByDelta(VPoint step, RedrawMode mode);
    /// Moves the view's origin, unconstrained and without redrawing.
    virtual void MoveContentOrigin(VPoint step);
    /// How a step that arrives as a notice is redrawn; `kNow` at first.
    void SetScrollMode(RedrawMode mode) { scroll_mode_ = mode; }

    /// On at first: a step is redrawn through the host. When off, the scroller draws by itself, and holds
    /// a painter from the start of a gesture to its end.
    [[nodiscard]] bool RedrawsOnScroll() const { return redraw_on_scroll_; }
    void SetRedrawOnScroll(bool redraw) { redraw_on_scroll_ = redraw; }
    /// Off at first. When on, an immediate step moves the pixels and draws only what it uncovers.
    void SetCopyPixelsOnScroll(bool copy) { copy_pixels_on_scroll_ = copy; }
    void RedrawScrollBarNow(VScrollBar& bar);

    void Shutdown() override;
    void SetSize(int32_t width, int32_t height, RedrawMode mode) override;
    void Draw(VPainter& painter) override;
    bool Notify(VObject* sender, int32_t code, VNoticeArgument argument = {}) override;
    VPainter* BeginDraw() override;
    void EndDraw() override;

protected:
    /// Has the view move its pixels. The painter's origin is the scroller's corner.
    virtual void ScrollContent(VPainter& painter, VPoint step);
    static void ScrollPixelsOf(VScrolledView& view, VPainter& painter, VPoint step);

    /// A picture to lie behind the view while a gesture is tracked with a held painter; none here.
    [[nodiscard]] virtual std::unique_ptr<VPicture> CreateTrackingPicture(VPainter* painter);
    virtual void DrawTrackingPicture(VPainter& painter);
    virtual void TrackingPictureReleased() {}

    /// The thickness of the bar that scrolls along an axis; 0 without one.
    [[nodiscard]] int32_t GetBarThickness(Axis axis) const {
        return bars_[axis] ? bars_[axis]->GetThickness() : 0;
    }
    /// Notes whether the scroller ends on its window's size box; true when the bars must leave room for it.
    bool CheckSizeBox();
    /// Puts a bar on its edge from `start` on, leaving `reserve` pixels free at the end, and loads it.
    void PlaceScrollBar(Axis axis, int32_t start, int32_t reserve, const VScrollRange& range,
                        RedrawMode mode);
    void LayoutIf(Relayout relayout);

    VWeakRef<VScrolledView> scrolled_view_;
    PerAxis<VWeakRef<VScrollBar>> bars_;
    PerAxis<bool> bar_wanted_;
    bool at_size_box_ = false;
    bool copy_pixels_on_scroll_ = false;

private:
    void BeginGesture();
    void EndGesture();
    /// Runs `draw` on the held painter or a new one, and shows the result. False without a painter.
    bool DrawDirectly(const std::function<void(VPainter&)>& draw);
    void DrawBar(VPainter& painter, VScrollBar& bar);
    void ScrollWithRedraw(VPoint step);
    void ScrollWithPixelCopy(VPoint step);

    bool small_bars_;
    bool vertical_bar_on_left_;
    bool redraw_on_scroll_ = true;
    RedrawMode scroll_mode_ = RedrawMode::kNow;
    VPainter* tracking_painter_ = nullptr;
    std::unique_ptr<VPicture> tracking_picture_;
};

}  // namespace oldpack
