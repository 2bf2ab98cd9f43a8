#pragma once

#include "views/grid/cell_position.h"
#include "views/splitters/view_splitter.h"

namespace oldpack {

class VPaneSplitter;

/// A pane's place among the panes: its pane column and pane row, from 1.
using VPaneIndex = VCellPosition;
inline constexpr VPaneIndex kFirstPane{1, 1};

/// One pane of a `VPaneSplitter`. It never scrolls or splits by itself, but passes those requests up.
class VSplittedPane : public VViewSplitter {
public:
    /// Without scroll bars or split areas.
    explicit VSplittedPane(VPaneSplitter* splitter);

    [[nodiscard]] VPaneIndex GetIndex() const { return index_; }
    [[nodiscard]] bool IsCurrent() const;

    /// A lock disables the scroll bar and takes the split area away for as long as it lasts.
    [[nodiscard]] bool IsScrollLocked(Axis axis) const { return locked_[axis]; }
    void LockScrolling(Axis axis, bool lock);
    void SetHorizontalScrollBarColor(ColorRef color);

    /// `parent` is a pane splitter, whose list of panes the copy joins.
    VFrame* Clone(VView* parent) const override;
    void CopyFrom(const VFrame& model) override;
    void SetScrollBar(Axis axis, bool show, Relayout relayout) override;
    bool Notify(VObject* sender, int32_t code, VNoticeArgument argument = {}) override;

private:
    friend class VPaneSplitter;

    VPaneSplitter& splitter_;
    VPaneIndex index_ = kFirstPane;
    PerAxis<bool> locked_;
    PerAxis<bool> split_area_before_lock_;
};

}  // namespace oldpack
