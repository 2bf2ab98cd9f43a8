/*
 * Keeps a pane from scrolling on its own: scroll requests and presses on a split area go up to the
 * parent, the requests stripped of whatever axis is locked. Notices, scroll bars and split areas
 * all depend on the lock state, so a change to it must reach all three. A copy joins the list of
 * the splitter it is cloned into, taking over index and locks before its views are cloned.
 */
#include "views/splitters/splitted_pane.h"

#include "views/splitters/pane_splitter.h"

namespace oldpack {

VSplittedPane::VSplittedPane(VPaneSplitter* splitter) : VViewSplitter(splitter), splitter_(*splitter) {}

VFrame* VSplittedPane::Clone(VView* parent) const {
    auto* copy = new VSplittedPane(static_cast<VPaneSplitter*>(parent));
    copy->CopyFrom(*this);
    return copy;
}

void VSplittedPane::CopyFrom(const VFrame& model) {
    const auto& pane = static_cast<const VSplittedPane&>(model);
    index_ = pane.index_;
    locked_ = pane.locked_;
    split_area_before_lock_ = pane.split_area_before_lock_;
    splitter_.AddPane(*this);
    VViewSplitter::CopyFrom(model);
}

bool VSplittedPane::IsCurrent() const {
    return splitter_.IsCurrentPane(*this);
}

void VSplittedPane::LockScrolling(Axis axis, bool lock) {
    // Without this return a second lock would record the split area as absent, and the unlock
    // would not bring it back.
    if (lock == locked_[axis]) return;
    locked_[axis] = lock;
    if (bars_[axis]) bars_[axis]->SetLocked(lock);
    if (lock) {
        split_area_before_lock_[axis] = HasSplitArea(axis);
        SetSplitArea(axis, false, Relayout::kYes);
    } else if (split_area_before_lock_[axis]) {
        SetSplitArea(axis, true, Relayout::kYes);
    }
}

void VSplittedPane::SetHorizontalScrollBarColor(ColorRef color) {
    if (bars_.horizontal) bars_.horizontal->SetColor(color);
}

void VSplittedPane::SetScrollBar(Axis axis, bool show, Relayout relayout) {
    VViewSplitter::SetScrollBar(axis, show, relayout);
    // A bar that appears while the axis is locked has to be told so here.
    if (bars_[axis]) bars_[axis]->SetLocked(locked_[axis]);
}

bool VSplittedPane::Notify(VObject* sender, int32_t code, VNoticeArgument argument) {
    VView* parent = GetParent();
    if (!parent) return false;
    switch (code) {
        case notice::kScrollHorizontally: return !locked_.horizontal && parent->Notify(this, code, argument);
        case notice::kScrollVertically: return !locked_.vertical && parent->Notify(this, code, argument);
        case notice::kScrollBoth:
        case notice::kScrollBegins:
        case notice::kScrollEnds:
            // A locked axis travels as 0: with the horizontal one locked, (30, 12) goes up as (0,
            // 12).
            if (locked_.horizontal && locked_.vertical) return false;
            return parent->Notify(
                this, code,
                {locked_.horizontal ? 0 : argument.Number(), locked_.vertical ? 0 : argument.Second()});
        case notice::kContentSizeChanged:
            // From the parent the notice is on its way down, so the base class spreads it through
            // this pane.
            if (sender == parent) break;
            parent->Notify(sender, code, argument);
            return true;
        case notice::kSplitAreaPressed: return parent->Notify(sender, code, argument);
        default: break;
    }
    return VViewSplitter::Notify(sender, code, argument);
}

}  // namespace oldpack
