#pragma once

#include <array>
#include <vector>

#include "views/scrolling/view_scroller.h"
#include "views/splitters/split_bars.h"

namespace oldpack {

/// The places for views around a splitter's scrolled view.
enum class Band : uint8_t {
    kTop,
    kLeft,
    kBottom,
    kRight,
    kTopLeft,
    kTopRight,
    kBottomLeft,
    kBottomRight,
    kHorizontalBar,    ///< Left of the horizontal scroll bar.
    kVerticalBar,      ///< Above the vertical scroll bar.
    kScrollBarCorner,  ///< Between the two scroll bars.
};
inline constexpr size_t kBandCount = 11;

/// When a corner band shows, by the side band (left or right) and the end band (top or bottom) that meet
/// there. With only one of them it is a square.
enum class CornerMode : uint8_t {
    kWithEndBand = 0,
    kWithSideBand = 1,
    kWithEndBandAlone = 2,
    kWithSideBandAlone = 3,
    kWithEitherBand = 4,
    kWithBothBands = 5,
};

/// The room that a split must leave at the start and at the end of a pane, along one axis.
struct VSplitInsets {
    int32_t start = 0;
    int32_t end = 0;
};

/// A scroller with bands around its view that scroll along with it, and split areas on its scroll bars.
///
/// It can split itself into two halves, each a splitter again. While it is split, the halves hold the
/// views, bars and bands, and bands cannot be set.
class VViewSplitter : public VViewScroller {
public:
    /// In place of a minimum pane size: there is none.
    static constexpr int32_t kNoMinimum = -1;

    explicit VViewSplitter(VView* parent, PerAxis<bool> bars = {}, PerAxis<bool> split_areas = {});

    // Bands

    [[nodiscard]] VFrame* GetBand(Band band) const { return parts_.bands[static_cast<size_t>(band)]; }
    [[nodiscard]] VFrame* GetTopView() const { return GetBand(Band::kTop); }
    [[nodiscard]] VFrame* GetLeftView() const { return GetBand(Band::kLeft); }
    [[nodiscard]] VFrame* GetBottomView() const { return GetBand(Band::kBottom); }
    /// Adopts the view, which may be null, and deletes the one that it replaces.
    void SetBand(Band band, VFrame* view, Relayout relayout);
    /// Takes a band off without deleting it. It stays a sub-frame until another splitter adopts it.
    VFrame* TakeBand(Band band, Relayout relayout);
    void ShowBand(Band band, bool show, Relayout relayout);
    /// Whether the band exists and takes room.
    [[nodiscard]] bool IsBandShown(Band band) const {
        return GetBand(band) && GetBand(band)->IsUserVisible();
    }
    [[nodiscard]] bool IsBandVisible(Band band) const { return GetBand(band) && GetBand(band)->IsVisible(); }
    [[nodiscard]] CornerMode GetCornerMode(Band corner) const;
    void SetCornerMode(Band corner, CornerMode mode);

    // Split areas. One exists while it is wanted and its scroll bar exists.

    [[nodiscard]] bool HasSplitArea(Axis axis) const { return parts_.area_wanted[axis]; }
    [[nodiscard]] VSplitArea* GetSplitArea(Axis axis) const { return parts_.areas[axis]; }
    virtual void SetSplitArea(Axis axis, bool show, Relayout relayout);

    [[nodiscard]] int32_t GetMinimumPaneSize(Axis axis) const { return parts_.minimum_size[axis]; }
    void SetMinimumPaneSize(int32_t width, int32_t height) { parts_.minimum_size = {width, height}; }
    /// Whether two panes of the minimum size and a bar fit along the axis.
    [[nodiscard]] bool HasRoomForSplit(Axis axis, int32_t bar_size) const;

    // Splitting into halves

    [[nodiscard]] bool IsSplit() const { return split_bar_ != nullptr; }
    /// False when it is split already, has no view or is too small.
    virtual bool Split(Axis axis, int32_t position);
    enum class Half { kFirst, kSecond };
    virtual void Unsplit(Half kept);
    virtual void MoveSplit(int32_t distance);
    /// One of the halves; null unless the splitter is split.
    [[nodiscard]] VViewSplitter* GetHalf(Half half) const {
        return half == Half::kFirst ? first_half_ : second_half_;
    }
    [[nodiscard]] const VViewSplitter& GetRootSplitter() const;
    /// Appends the splitters of this tree that are not split.
    void CollectLeaves(std::vector<VViewSplitter*>& leaves);
    /// Whether this splitter is not split, and lies on the root's left or top edge, or on its right or bottom
    /// edge.
    [[nodiscard]] bool IsAtStart(Axis axis) const;
    [[nodiscard]] bool IsAtEnd(Axis axis) const;

    /// The scrolled view in this tree that has the focus, or null.
    [[nodiscard]] VScrolledView* GetFocusedView();
    /// The scrolled view; that of the first half while the splitter is split.
    [[nodiscard]] VScrolledView* GetScrolledView() const override;
    void SetScrollBar(Axis axis, bool show, Relayout relayout) override;
    void LayoutScrollBars(RedrawMode mode) override;
    void MoveContentOrigin(VPoint step) override;
    VFrame* Clone(VView* parent) const override;
    void CopyFrom(const VFrame& model) override;
    void UpdateWindowOrigin() override;
    bool Notify(VObject* sender, int32_t code, VNoticeArgument argument = {}) override;

protected:
    void ScrollContent(VPainter& painter, VPoint step) override;
    /// A bar dragged into this room removes its split.
    [[nodiscard]] virtual VSplitInsets GetSplitLimits(Axis axis) const;

private:
    static constexpr size_t kCornerCount = 4;

    /// What passes to the first half at a split, and back from the half that is kept.
    struct Parts {
        std::array<VWeakRef<VFrame>, kBandCount> bands;
        PerAxis<VWeakRef<VSplitArea>> areas;
        PerAxis<bool> area_wanted;
        PerAxis<int32_t> minimum_size{kNoMinimum, kNoMinimum};
        std::array<CornerMode, kCornerCount> corner_modes{
            CornerMode::kWithBothBands, CornerMode::kWithBothBands, CornerMode::kWithBothBands,
            CornerMode::kWithBothBands};
    };

    void UpdateSplitArea(Axis axis);
    /// The bands that scroll with the view along an axis; either may be null.
    [[nodiscard]] std::array<VScrolledView*, 2> GetScrollingBands(Axis axis) const;

    [[nodiscard]] int32_t GetBandSize(Band band, Axis axis) const;
    [[nodiscard]] VExtent GetCornerSize(Band corner) const;
    [[nodiscard]] int32_t GetRoomAtEnd(Axis axis, Band crossing, Band corner) const;
    void LayoutScrolledView(RedrawMode mode);
    void LayoutScrollBar(Axis axis, int32_t reserve, RedrawMode mode);
    void LayoutCorners(RedrawMode mode);
    void LayoutSideBands(Axis axis, RedrawMode mode);

    void CreateHalves();
    void TakeContentsOf(VViewSplitter& other);
    void PlaceHalves(int32_t position, RedrawMode mode);
    void LayoutHalves(RedrawMode mode);
    bool TrackSplitArea(VSplitArea& area, const VClic& click);
    void TrackSplitBar(const VClic& click);
    void SpreadNotice(VObject* sender, int32_t code, VNoticeArgument argument);

    Parts parts_;
    VViewSplitter* owner_ = nullptr;
    VWeakRef<VViewSplitter> first_half_;
    VWeakRef<VViewSplitter> second_half_;
    VWeakRef<VSplitBar> split_bar_;
};

/// Gives the focus back to the frame that had it, if rebuilding a view tree moved it.
class StKeepFocus {
public:
    explicit StKeepFocus(VFrame& frame) : frame_(frame), focus_(frame.GetFocusFrame()) {}
    StKeepFocus(const StKeepFocus&) = delete;
    StKeepFocus& operator=(const StKeepFocus&) = delete;
    ~StKeepFocus() {
        if (focus_ && frame_.GetFocusFrame() != focus_) focus_->GainFocus();
    }

private:
    VFrame& frame_;
    VWeakRef<VFrame> focus_;
};

}  // namespace oldpack
