// A pane splitter's panes, their sizes and their shared scrolling.
#include "views/splitters/pane_splitter.h"

#include <numeric>
#include <span>
#include <utility>

#include "graphics/looks/look_handler.h"

namespace oldpack {
namespace {

/// The panes in this room that the splits part.
std::vector<int32_t> SizesBetween(const std::vector<int32_t>& splits, int32_t room, int32_t bar_size) {
    // A split is the leading edge of its bar, so the next pane starts at the split plus the bar
    // size. Splits 100 and 205 in a room of 300 with bars of 5 give the sizes 100, 100 and 90.
    std::vector<int32_t> sizes;
    int32_t start = 0;
    for (const int32_t split : splits) sizes.push_back(split - std::exchange(start, split + bar_size));
    sizes.push_back(room - start);
    return sizes;
}

std::vector<int32_t> SplitsBetween(std::vector<int32_t> sizes, int32_t bar_size) {
    // The inverse of `SizesBetween`: with bars of 5, sizes 100, 100 and 90 add up to 100, 205 and
    // 300. The last sum is the end of the room and not a split, so it is dropped; `sizes` must not
    // be empty.
    std::partial_sum(sizes.begin(), sizes.end(), sizes.begin(),
                     [bar_size](int32_t split, int32_t size) { return split + bar_size + size; });
    sizes.pop_back();
    return sizes;
}

/// What rounding leaves goes to the first one.
void ResizeInProportion(std::span<int32_t* const> sizes, int32_t growth) {
    // Needs at least one size, since the remainder goes to `front`.
    int32_t old_room = 0;
    for (const int32_t* size : sizes) old_room += *size;
    int32_t room = std::max(old_room + growth, 0);
    // Sizes that are all 0 have no proportions, so the factor 0 leaves the whole room to the
    // first. Otherwise 100 and 50 growing by 31 are cut down to 120 and 60, and the pixel left
    // over makes the first 121.
    const double factor = old_room > 0 ? static_cast<double>(room) / old_room : 0;
    for (int32_t* size : sizes) {
        *size = static_cast<int32_t>(*size * factor);
        room -= *size;
    }
    *sizes.front() += room;
}

}  // namespace

// `split_bar_` is the first member, so the bar is constructed before the pane list and the counts.
// Its constructor may keep the splitter, but must not ask it about panes.
VPaneSplitter::VPaneSplitter(VView* parent) : VView(parent), split_bar_(*new VMultiSplitBar(this)) {}

void VPaneSplitter::Shutdown() {
    // The list is emptied first, so that pane lookups during the base shutdown find nothing.
    panes_.Clear();
    VView::Shutdown();
}

// The panes

void VPaneSplitter::SetFirstPane(VSplittedPane& pane, Relayout relayout) {
    // One value serves as counts and as index because both start at 1. The last pane is therefore
    // the one whose index equals the counts.
    pane_counts_ = current_pane_ = pane.index_ = kFirstPane;
    AddPane(pane);
    if (relayout == Relayout::kYes) ResizePanes();
}

// Only lists the pane; its index and the counts are up to the caller.
void VPaneSplitter::AddPane(VSplittedPane& pane) {
    panes_.Append(&pane);
}

bool VPaneSplitter::ContainsPane(const VFrame* frame) const {
    return panes_.Contains(dynamic_cast<const VSplittedPane*>(frame));
}

VSplittedPane* VPaneSplitter::FindPane(VPaneIndex index) const {
    for (VSplittedPane* pane : panes_) {
        if (pane->index_ == index) return pane;
    }
    return nullptr;
}

std::vector<VSplittedPane*> VPaneSplitter::GetPanesAt(Axis axis, int32_t index) const {
    // A separate list of pointers, so `RemoveSplit` can delete panes while it walks through them.
    std::vector<VSplittedPane*> panes;
    for (VSplittedPane* pane : panes_) {
        if (pane->index_[axis] == index) panes.push_back(pane);
    }
    return panes;
}

void VPaneSplitter::SetCurrentPaneAt(VPaneIndex index) {
    if (VSplittedPane* pane = FindPane(index)) SetCurrentPane(*pane);
}

// Sizes

void VPaneSplitter::SetSize(int32_t width, int32_t height, RedrawMode mode) {
    // Read before the base class changes the bounds, because `ShareSizeChange` measures the growth
    // from it.
    const VExtent old_size = GetBounds().Size();
    VView::SetSize(width, height, mode);
    if (old_size != GetBounds().Size()) ResizePanes(old_size);
}

void VPaneSplitter::SetSplitBarSize(int32_t size) {
    if (size == bar_size_) return;
    bar_size_ = size;
    // The splits stay where they are and the panes after them give way: with a split at 100, a bar
    // that goes from 5 to 8 moves the next pane's start from 105 to 108.
    LayoutPanes();
}

void VPaneSplitter::SetPaneFixed(Axis axis, int32_t index, bool fixed) {
    split_bar_.SetFixed(axis, index, fixed);
    // The stored resize was shared out under the old flags. Without it, the next one starts from
    // the present splits.
    last_resize_[axis] = {};
}

int32_t VPaneSplitter::GetPaneSize(Axis axis, int32_t index) const {
    const VSplittedPane* pane = FindFirstPaneAt(axis, index);
    return pane ? SizeOf(pane->GetBounds(), axis) : 0;
}

void VPaneSplitter::SetPaneSize(Axis axis, int32_t index, int32_t size) {
    const int32_t count = pane_counts_[axis];
    if (count < 2 || index < 1 || index > count) return;
    const int32_t split = std::min(index, count - 1);
    const int32_t both = GetPaneSize(axis, split) + GetPaneSize(axis, split + 1);
    // Only the split between the two panes moves, so their sum stays the same. If the last two are
    // 100 and 90, asking 40 for the last gives the other 150 and moves the split by 50.
    const int32_t first = index == count ? SubtractPixels(both, size) : size;
    if (first < 0 || first > both + bar_size_) return;
    const int32_t position = split_bar_.GetSplit(axis, split);
    split_bar_.MoveSplit(axis, position, position + first - GetPaneSize(axis, split));
    LayoutPanes();
}

VPoint VPaneSplitter::GetPanesExtent() const {
    const VSplittedPane* last = GetLastPane();
    return last ? VPoint{last->GetRight(), last->GetBottom()} : VPoint{};
}

void VPaneSplitter::LayoutPanes() {
    for (VSplittedPane* pane : panes_) {
        VRect bounds;
        for (Axis axis : kBothAxes) {
            const int32_t index = pane->index_[axis];
            // With a split at 100, a bar of 5 and a width of 300, the first pane column spans 0 to
            // 100 and the second 105 to 300. Pane indexes must match the split numbers by now.
            const int32_t start = index == 1 ? 0 : split_bar_.GetSplit(axis, index - 1) + bar_size_;
            const int32_t end =
                index == pane_counts_[axis] ? SizeOf(GetBounds(), axis) : split_bar_.GetSplit(axis, index);
            bounds = WithSpan(bounds, axis, start, end - start);
        }
        pane->SetBounds(bounds, RedrawMode::kInvalidate);
    }
    Invalidate();
}

void VPaneSplitter::ResizePanes(VExtent old_size) {
    // While a split is made or removed, indexes and splits do not match. Both operations end with
    // `LayoutPanes`, so a request that arrives in between can be dropped.
    if (panes_.IsEmpty() || rebuilding_) return;
    split_bar_.SetSize(GetWidth(), GetHeight(), RedrawMode::kInvalidate);
    if (panes_.Count() == 1) return panes_.First()->SetSize(GetWidth(), GetHeight(), RedrawMode::kNone);
    // Without an old size this moves no split: either the stored resize is worked out again with
    // the same result, or the splits do not fit into a size of 0 and are left alone.
    for (Axis axis : kBothAxes) ShareSizeChange(axis, Along(old_size, axis));
    LayoutPanes();
}

void VPaneSplitter::ShareSizeChange(Axis axis, int32_t old_size) {
    const int32_t count = pane_counts_[axis];
    const int32_t new_size = SizeOf(GetBounds(), axis);
    SharedResize& last = last_resize_[axis];
    // Forgetting the stored resize here makes the first one after thawing start from the splits as
    // they are then.
    if (frozen_ || count < 2) {
        last = {};
        return;
    }
    if (new_size == old_size) return;
    // Splits that differ from the last result were moved by something else, so they become the new
    // starting point. Otherwise the old one stays: a split at 98 in 200 with a bar of 4 goes to 0
    // when the size shrinks to 4, and returns to 98 at 200.
    if (std::vector<int32_t> splits = split_bar_.GetSplits(axis); splits != last.result) {
        last = {old_size, std::move(splits), {}};
    }
    // Splits that the old size did not hold have no proportions to keep.
    if (last.splits.back() + bar_size_ > last.size) return;

    std::vector<int32_t> sizes = SizesBetween(last.splits, last.size, bar_size_);
    // These point into `sizes`, which must not grow or shrink until the resize has written through
    // them.
    std::vector<int32_t*> flexible;
    for (int32_t index = 1; index <= count; ++index) {
        if (!IsPaneFixed(axis, index)) flexible.push_back(&sizes[index - 1]);
    }
    // When all panes are fixed the splits stay, and `LayoutPanes` lets the last pane take the
    // whole change.
    if (flexible.empty()) return;
    ResizeInProportion(flexible, new_size - last.size);
    std::vector<int32_t> splits = SplitsBetween(sizes, bar_size_);
    split_bar_.SetSplits(axis, splits);
    // Kept for the comparison at the next resize, which shows whether the splits are still the
    // ones set here.
    last.result = std::move(splits);
}

// Scrolling

void VPaneSplitter::ScrollPanes(VPoint step, VPaneIndex index, RedrawMode mode, PerAxis<bool> constrain) {
    const auto allow = [constrain](const VSplittedPane& pane, Axis axis, int32_t wanted) {
        const VScrolledView* view = pane.GetScrolledView();
        if (!view) return 0;
        if (constrain[axis]) return view->ConstrainScrollDelta(axis, wanted);
        return axis == Axis::kHorizontal ? view->ClampScrollDelta(axis, wanted) : wanted;
    };
    const VSplittedPane* leader = FindPane(index);
    if (!leader) return;
    // The leader's step also passes the scroll bars, which may shorten it while frozen, before the
    // other panes follow.
    PerAxis<int32_t> shared;
    for (Axis axis : kBothAxes)
        shared[axis] = MoveScrollBar(axis, index[axis], allow(*leader, axis, Along(step, axis)));

    for (VSplittedPane* pane : panes_) {
        PerAxis<int32_t> own;
        // A pane follows only along the axis on which it shares the leader's index. If the leader
        // is in column 1 and row 2, the pane in column 2 and row 1 does not move at all.
        for (Axis axis : kBothAxes) own[axis] = pane->index_[axis] == index[axis] ? shared[axis] : 0;
        if (own == PerAxis<int32_t>{}) continue;
        // Each pane checks the shared step against its own view, so it may move less than the
        // leader.
        pane->MoveContentOrigin(
            {allow(*pane, Axis::kHorizontal, own.horizontal), allow(*pane, Axis::kVertical, own.vertical)});
        pane->Invalidate();
    }
    if (mode == RedrawMode::kNow) Invalidate(mode);
}

/// Moves the scroll bar of a pane column or row, and answers the step that it allows.
int32_t VPaneSplitter::MoveScrollBar(Axis axis, int32_t index, int32_t step) {
    const VSplittedPane* pane = FindBarPane(axis, index);
    VScrollBar* bar = pane ? pane->GetScrollBar(axis) : nullptr;
    if (!bar || step == 0) return step;
    int32_t value = AddPixels(bar->GetValue(), step);
    if (frozen_) {
        const auto [minimum, maximum] = bar->Limits();
        // The minimum is the last pixel of the frozen lines; the first that scrolls comes after it.
        value = value < minimum ? AddPixels(minimum, 1) : std::min(value, maximum);
        // The panes must move as far as the bar does. With a minimum of 40 and a value of 50, a
        // step of -30 stops at 41 and becomes -9.
        step = SubtractPixels(value, bar->GetValue());
    }
    bar->SetValue(value, RedrawMode::kInvalidate);
    return step;
}

bool VPaneSplitter::IsPaneScrollLocked(Axis axis, int32_t index) const {
    const VSplittedPane* pane = FindFirstPaneAt(axis, index);
    return pane && pane->IsScrollLocked(axis);
}

void VPaneSplitter::LockPaneScrolling(Axis axis, int32_t index, bool lock) {
    for (VSplittedPane* pane : GetPanesAt(axis, index)) pane->LockScrolling(axis, lock);
}

void VPaneSplitter::SetScrollBars(Axis axis, bool show, Relayout relayout) {
    for (VSplittedPane* pane : GetPanesAt(Across(axis), pane_counts_[Across(axis)])) {
        pane->SetScrollBar(axis, show, relayout);
    }
}

bool VPaneSplitter::HasScrollBars(Axis axis) const {
    const VSplittedPane* pane = FindBarPane(axis, 1);
    return pane && pane->IsScrollBarWanted(axis);
}

bool VPaneSplitter::IsScrollBarVisible(Axis axis) const {
    const VSplittedPane* pane = FindBarPane(axis, 1);
    return pane && pane->IsScrollBarVisible(axis);
}

int32_t VPaneSplitter::GetScrollBarRoom(Axis axis) const {
    // A bar takes room across its own direction: the vertical one narrows the last pane column.
    return IsScrollBarVisible(Across(axis)) ? GetLookHandler().GetMetric(LookMetric::kScrollBarWidth) : 0;
}

bool VPaneSplitter::HasSplitArea(Axis axis, int32_t index) const {
    const std::vector<VSplittedPane*> panes = GetPanesAt(axis, index);
    return !panes.empty() && panes.front()->HasSplitArea(axis);
}

void VPaneSplitter::SetSplitArea(Axis axis, int32_t index, bool show, Relayout relayout) {
    const std::vector<VSplittedPane*> panes = GetPanesAt(axis, index);
    if (!panes.empty()) panes.front()->SetSplitArea(axis, show, relayout);
}

// Notices

bool VPaneSplitter::Notify(VObject* sender, int32_t code, VNoticeArgument argument) {
    if (!GetParent()) return false;
    switch (code) {
        case notice::kScrollHorizontally: ScrollFor(sender, {argument.Number(), 0}); break;
        case notice::kScrollVertically: ScrollFor(sender, {0, argument.Number()}); break;
        case notice::kScrollBoth: ScrollFor(sender, {argument.Number(), argument.Second()}); break;
        case notice::kScrollBegins:
        case notice::kScrollEnds: break;
        // Passes no old size, so the panes are placed again but the splits stay.
        case notice::kContentSizeChanged: ResizePanes(); break;
        case notice::kSplitAreaPressed:
            // Both casts are unchecked: this notice must come from a `VSplitArea` and carry a
            // `VClic`.
            return TrackSplitArea(static_cast<VSplitArea&>(*sender), *argument.As<VClic>());
        case notice::kSplitBarDragged:
            // A negative number names a bar between pane rows, so -120 is the one at 120. If no
            // bar is there, the notice has no effect but still counts as handled.
            if (const auto bar = split_bar_.DecodeBar(argument.Number()))
                MoveSplitBar(*bar, argument.Second());
            break;
        case notice::kRemoveSplit:
            if (const auto bar = split_bar_.DecodeBar(argument.Number())) RemoveSplit(bar->axis, bar->number);
            break;
        case notice::kGetFocusedPane:
            for (VSplittedPane* pane : panes_) pane->Notify(this, code, argument);
            break;
        default: return VView::Notify(sender, code, argument);
    }
    return true;
}

/// A request that no pane sent, from the wheel over a split bar for instance, goes to the current pane.
void VPaneSplitter::ScrollFor(VObject* sender, VPoint step) {
    if (const auto* pane = dynamic_cast<const VSplittedPane*>(sender)) {
        ScrollPanes(step, pane->index_, scroll_mode_);
    } else if (VSplittedPane* current = GetCurrentPane()) {
        current->Notify(current, notice::kScrollBoth, {step.x, step.y});
    }
}

}  // namespace oldpack
