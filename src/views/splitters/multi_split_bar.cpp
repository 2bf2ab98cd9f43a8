/*
 * Keeps the splits of both axes in ascending order of position, and draws, hit-tests and drags
 * their bars. Numbers start at 1: pane n lies before split n, and the pane after the last split
 * has its own fixed flag. `MouseDown` finds the bar, checks that it may move and works out its
 * travel, then reports the outcome as a notice without changing the splits itself. The notice
 * names the bar by a code made from its position, which `DecodeBar` turns back into a number.
 */
#include "views/splitters/multi_split_bar.h"

#include <algorithm>

#include "views/splitters/pane_splitter.h"

namespace oldpack {
namespace {

// `HitBar` searches in this order, so a row bar wins where two bars cross, although `Draw` paints
// the column bars last.
constexpr Axis kRowsThenColumns[] = {Axis::kRows, Axis::kColumns};

}  // namespace

VMultiSplitBar::VMultiSplitBar(VPaneSplitter* splitter) : VFrame(splitter), splitter_(*splitter) {}

std::vector<int32_t> VMultiSplitBar::GetSplits(Axis axis) const {
    std::vector<int32_t> positions;
    for (const Split& split : splits_[axis]) positions.push_back(split.position);
    return positions;
}

// Matches the exact position and answers a number from 1; among equal positions the first is
// found.
std::optional<int32_t> VMultiSplitBar::FindSplit(Axis axis, int32_t position) const {
    const auto split = std::ranges::find(splits_[axis], position, &Split::position);
    if (split == splits_[axis].end()) return std::nullopt;
    return static_cast<int32_t>(split - splits_[axis].begin()) + 1;
}

void VMultiSplitBar::AddSplit(Axis axis, int32_t position, bool fixed) {
    // The upper bound keeps the list sorted and puts a duplicate after its equals.
    splits_[axis].insert(std::ranges::upper_bound(splits_[axis], position, {}, &Split::position),
                         {position, fixed});
}

void VMultiSplitBar::MoveSplit(Axis axis, int32_t from, int32_t to) {
    const std::optional<int32_t> number = FindSplit(axis, from);
    if (!number) return;
    const bool fixed = IsFixed(axis, *number);
    // Taking the split out and inserting it again keeps the order when it passes a neighbour. Its
    // number may change, but its fixed flag goes with it.
    RemoveSplit(axis, *number);
    AddSplit(axis, to, fixed);
}

// The positions must be ascending, as nothing is sorted here. A list shorter than the splits makes
// `at` throw; surplus entries are ignored.
void VMultiSplitBar::SetSplits(Axis axis, const std::vector<int32_t>& positions) {
    for (size_t index = 0; index < splits_[axis].size(); ++index)
        splits_[axis][index].position = positions.at(index);
}

void VMultiSplitBar::RemoveSplit(Axis axis, int32_t number) {
    if (number >= 1 && number <= GetSplitCount(axis)) splits_[axis].erase(splits_[axis].begin() + number - 1);
}

// With two splits, pane 3 is the last one and has no split to hold its flag. Numbers out of range
// count as not fixed.
bool VMultiSplitBar::IsFixed(Axis axis, int32_t pane) const {
    if (pane == GetSplitCount(axis) + 1) return last_pane_fixed_[axis];
    return pane >= 1 && pane <= GetSplitCount(axis) && splits_[axis][pane - 1].fixed;
}

void VMultiSplitBar::SetFixed(Axis axis, int32_t pane, bool fixed) {
    if (pane == GetSplitCount(axis) + 1) last_pane_fixed_[axis] = fixed;
    if (pane >= 1 && pane <= GetSplitCount(axis)) splits_[axis][pane - 1].fixed = fixed;
}

// Keeps a bar between its neighbours. With splits at 100 and 200, bars of 4, a size of 300 and 16
// for the scroll bar, the first may go from 0 to 196 and the second from 104 to 280.
VBandDragger::Travel VMultiSplitBar::GetTravel(Axis axis, int32_t number) const {
    const int32_t bar_size = splitter_.GetSplitBarSize();
    const int32_t end = number < GetSplitCount(axis)
                            ? GetSplit(axis, number + 1)
                            : SizeOf(splitter_.GetBounds(), axis) - splitter_.GetScrollBarRoom(axis);
    return {GetSplit(axis, number), number > 1 ? GetSplit(axis, number - 1) + bar_size : 0, end - bar_size};
}

std::optional<VMultiSplitBar::Bar> VMultiSplitBar::DecodeBar(int32_t code) const {
    const Axis axis = code < 0 ? Axis::kRows : Axis::kColumns;
    // Encoding the code a second time yields the position, so `EncodeBar` must be its own inverse.
    if (const std::optional<int32_t> number = FindSplit(axis, EncodeBar(axis, code)))
        return Bar{axis, *number};
    return std::nullopt;
}

// Points between the bars do not count as part of this frame.
bool VMultiSplitBar::ContainsPoint(const VPoint& point) const {
    return VFrame::ContainsPoint(point) && HitBar(point);
}

bool VMultiSplitBar::ContainsParentPoint(const VPoint& point) const {
    return ContainsPoint(point - GetPosition());
}

VFrame* VMultiSplitBar::FindFrameAt(const VPoint& point, bool) {
    return HitBar(point) ? this : nullptr;
}

CursorID VMultiSplitBar::GetCursorAt(const VPoint& point) {
    if (splitter_.IsFrozen()) return cursor::kCell;
    const std::optional<Bar> bar = HitBar(point);
    return bar && CanDrag(*bar) ? SplitCursor(bar->axis) : cursor::kDefault;
}

void VMultiSplitBar::Draw(VPainter& painter) {
    for (Axis axis : kRowsThenColumns) {
        for (const Split& split : splits_[axis]) {
            DrawSplitBar(painter, axis,
                         WithSpan(GetLocalBounds(), axis, split.position, splitter_.GetSplitBarSize()));
        }
    }
}

bool VMultiSplitBar::MouseDown(VClic& click) {
    // True means the click is used up, here and on a bar that cannot move; a click beside the bars
    // answers false.
    if (splitter_.IsFrozen()) return true;
    const std::optional<Bar> bar = HitBar(click);
    if (!bar) return false;
    if (!CanDrag(*bar)) return true;

    const VBandDragger::Travel travel = GetTravel(bar->axis, bar->number);
    // Made from the position before the drag, by which the split can still be found.
    const int32_t code = EncodeBar(bar->axis, travel.start);
    if (click.IsDoubleClick()) {
        Notify(this, notice::kRemoveSplit, code);
    } else {
        Notify(this, notice::kSplitBarDragged,
               {code, VSplitDragger::Drag(splitter_, *this, click, bar->axis, travel)});
    }
    return true;
}

std::optional<VMultiSplitBar::Bar> VMultiSplitBar::HitBar(VPoint point) const {
    for (Axis axis : kRowsThenColumns) {
        for (int32_t number = 1; number <= GetSplitCount(axis); ++number) {
            const int32_t into_bar = SubtractPixels(Along(point, axis), GetSplit(axis, number));
            // Both ends count, so a bar of size 4 is hit from 0 to 4 pixels past its position.
            if (into_bar >= 0 && into_bar <= splitter_.GetSplitBarSize()) return Bar{axis, number};
        }
    }
    return std::nullopt;
}

// With two splits, bar 1 depends on pane 1 alone, while bar 2 needs both pane 2 and pane 3 to be
// free.
bool VMultiSplitBar::CanDrag(Bar bar) const {
    return !IsFixed(bar.axis, bar.number) &&
           !(bar.number == GetSplitCount(bar.axis) && last_pane_fixed_[bar.axis]);
}

}  // namespace oldpack
