#pragma once

#include <vector>

#include "views/splitters/multi_split_bar.h"
#include "views/splitters/splitted_pane.h"

namespace oldpack {

struct VSplitOptions {
    bool constrain = false;  ///< Pass the offset through `ConstrainSplitPosition`.
    bool fixed = false;      ///< The new pane keeps its size, and the new bar cannot be dragged.
};

/// A view divided into columns and rows of panes. The panes of a pane column scroll together
/// horizontally, and those of a pane row vertically.
///
/// An axis and an index name a pane column (`Axis::kColumns`) or a pane row (`Axis::kRows`). For an index
/// without panes an operation does nothing and answers 0 or false.
class VPaneSplitter : public VView {
public:
    static constexpr int32_t kMostPanesPerAxis = 32;
    /// Documents store split positions in 16 bits.
    static constexpr int32_t kLastSplitPosition = INT16_MAX;

    /// The owner goes on with `SetFirstPane`.
    explicit VPaneSplitter(VView* parent);
    void SetFirstPane(VSplittedPane& pane, Relayout relayout);
    void AddPane(VSplittedPane& pane);

    // The panes

    /// All panes, in the order in which they were made.
    [[nodiscard]] const VWalkList<VSplittedPane>& GetPanes() const { return panes_; }
    [[nodiscard]] int32_t GetPaneCount(Axis axis) const { return pane_counts_[axis]; }
    [[nodiscard]] bool ContainsPane(const VFrame* frame) const;
    [[nodiscard]] VSplittedPane* FindPane(VPaneIndex index) const;
    [[nodiscard]] VSplittedPane* GetLastPane() const { return FindPane(pane_counts_); }
    /// The panes of one pane column or row, in the order they were made.
    [[nodiscard]] std::vector<VSplittedPane*> GetPanesAt(Axis axis, int32_t index) const;

    [[nodiscard]] VSplittedPane* GetCurrentPane() const { return FindPane(current_pane_); }
    [[nodiscard]] bool IsCurrentPane(const VSplittedPane& pane) const {
        return pane.GetIndex() == current_pane_;
    }
    virtual void SetCurrentPane(VSplittedPane& pane) { current_pane_ = pane.GetIndex(); }
    void SetCurrentPaneAt(VPaneIndex index);

    // Splits

    /// Cuts a pane column or row `offset` pixels from its start. The new panes take the first part and the
    /// index. False when the offset is outside the pane (unless frozen or restoring), the pane is too
    /// small, or a limit of this class would be passed.
    virtual bool CreateSplit(Axis axis, int32_t index, int32_t offset, VSplitOptions options = {});
    /// Removes the split after a pane column or row (before it, for the last) and the panes after that split.
    virtual void RemoveSplit(Axis axis, int32_t index);
    /// The room that a split must leave inside a pane.
    [[nodiscard]] virtual VSplitInsets GetPaneInsets(Axis axis, int32_t index) const;
    [[nodiscard]] VMultiSplitBar& GetSplitBar() const { return split_bar_; }
    [[nodiscard]] int32_t GetSplitBarSize() const { return bar_size_; }
    void SetSplitBarSize(int32_t size);

    /// While frozen, bars cannot be dragged, resizing keeps the splits where they are, and scrolling stays
    /// within the scroll bars' value limits.
    [[nodiscard]] bool IsFrozen() const { return frozen_; }
    void SetFrozen(bool frozen) { frozen_ = frozen; }
    /// Set while saved splits are made again, which may then lie beyond the panes' present extent.
    [[nodiscard]] bool IsRestoring() const { return restoring_; }
    void SetRestoring(bool restoring) { restoring_ = restoring; }
    /// Kept for the owner along with the frozen state; the splitter does not read it.
    [[nodiscard]] bool GetFreezeOption() const { return freeze_option_; }
    void SetFreezeOption(bool option) { freeze_option_ = option; }

    // Sizes

    [[nodiscard]] int32_t GetPaneSize(Axis axis, int32_t index) const;
    /// The next pane column or row gives or takes the difference; for the last, the one before it.
    void SetPaneSize(Axis axis, int32_t index, int32_t size);
    [[nodiscard]] bool IsPaneFixed(Axis axis, int32_t index) const { return split_bar_.IsFixed(axis, index); }
    void SetPaneFixed(Axis axis, int32_t index, bool fixed);
    /// The lower right corner of the last pane.
    [[nodiscard]] VPoint GetPanesExtent() const;
    /// Places the panes between the splits.
    void LayoutPanes();
    /// Shares the change from `old_size` out among the panes that are not fixed. Without an old size it
    /// only lays the panes out again.
    void ResizePanes(VExtent old_size = {});

    // Scrolling

    /// Scrolls a pane with the others of its pane column and row. A constrained step is rounded as the
    /// view wishes. An unconstrained one is only held within the content, and vertically not even that.
    virtual void ScrollPanes(VPoint step, VPaneIndex index, RedrawMode mode,
                             PerAxis<bool> constrain = {true, true});
    /// How a step that arrives as a notice is redrawn; `kNow` at first.
    void SetScrollMode(RedrawMode mode) { scroll_mode_ = mode; }
    [[nodiscard]] bool IsPaneScrollLocked(Axis axis, int32_t index) const;
    void LockPaneScrolling(Axis axis, int32_t index, bool lock);

    /// The horizontal bars are those of the last pane row, the vertical ones those of the last pane column.
    void SetScrollBars(Axis axis, bool show, Relayout relayout);
    [[nodiscard]] bool HasScrollBars(Axis axis) const;
    [[nodiscard]] bool IsScrollBarVisible(Axis axis) const;
    /// The thickness of the visible scroll bar that ends the last pane along an axis, or 0.
    [[nodiscard]] int32_t GetScrollBarRoom(Axis axis) const;
    /// Both concern the oldest pane of a pane column or row.
    [[nodiscard]] bool HasSplitArea(Axis axis, int32_t index) const;
    void SetSplitArea(Axis axis, int32_t index, bool show, Relayout relayout);

    void Shutdown() override;
    void SetSize(int32_t width, int32_t height, RedrawMode mode) override;
    bool Notify(VObject* sender, int32_t code, VNoticeArgument argument = {}) override;

protected:
    /// Lets a subclass move a proposed split.
    [[nodiscard]] virtual int32_t ConstrainSplitPosition(Axis, int32_t /*index*/, int32_t position) {
        return position;
    }
    /// Called when the user has dragged a bar.
    virtual void SplitsChanged() {}
    /// The least distance between a split and a pane's edges.
    void SetPaneMargin(int32_t margin) { pane_margin_ = margin; }

private:
    /// What the last resize was worked out from. The next one starts there again, unless something else has
    /// moved the splits since: the rounding of many small steps would add up, and a pane of no size could not
    /// grow back.
    struct SharedResize {
        int32_t size = 0;
        std::vector<int32_t> splits;
        std::vector<int32_t> result;
    };

    [[nodiscard]] VSplittedPane* FindFirstPaneAt(Axis axis, int32_t index) const {
        return FindPane(VPaneIndex::Along(axis, index, 1));
    }
    /// The pane that carries the scroll bar of a pane column or row.
    [[nodiscard]] VSplittedPane* FindBarPane(Axis axis, int32_t index) const {
        return FindPane(VPaneIndex::Along(axis, index, pane_counts_[Across(axis)]));
    }

    [[nodiscard]] bool CanSplit(Axis axis, int32_t index, int32_t offset) const;
    void RenumberPanes(Axis axis, int32_t from, int32_t distance);
    void CutPane(VSplittedPane& pane, Axis axis, int32_t offset);
    void MergePanes(VSplittedPane& kept, VSplittedPane& removed, Axis axis);
    void ShareSizeChange(Axis axis, int32_t old_size);
    [[nodiscard]] int32_t MoveScrollBar(Axis axis, int32_t index, int32_t step);
    void ScrollFor(VObject* sender, VPoint step);
    bool TrackSplitArea(VSplitArea& area, const VClic& click);
    void MoveSplitBar(VMultiSplitBar::Bar bar, int32_t distance);

    VMultiSplitBar& split_bar_;
    VWalkList<VSplittedPane> panes_;
    VPaneIndex pane_counts_;
    VPaneIndex current_pane_;
    PerAxis<SharedResize> last_resize_;
    int32_t bar_size_ = kSplitBarSize;
    int32_t pane_margin_ = 0;
    RedrawMode scroll_mode_ = RedrawMode::kNow;
    bool frozen_ = false;
    bool restoring_ = false;
    bool rebuilding_ = false;  ///< A split is being made or removed, and the panes are not yet in order.
    bool freeze_option_ = false;
};

}  // namespace oldpack
