// A tool bar's sizes and the places of its items.

#include <algorithm>
#include <cmath>
#include <utility>

#include "views/bars/space.h"
#include "views/bars/tool_bar.h"
#include "views/controls/control.h"

namespace oldpack {
namespace {

constexpr int32_t kMargin = 2;
constexpr int32_t kMargins = 2 * kMargin;
constexpr int32_t kGripThickness = 8;
constexpr int32_t kGripRoom = 10;
constexpr int32_t kMinColumnWidth = 24;
constexpr int32_t kMinRowHeight = 16;
constexpr int32_t kMinWrappedHeight = 24;
constexpr VExtent kWrappedSpace = {VSpace::kThickness, 22};
/// Where a wrapped row after the first starts in a bar with a grip.
constexpr int32_t kIndentBehindGrip = 14;
constexpr int32_t kTrialWidthStep = 5;
constexpr double kFloatingRatio = 1.33;
/// Outside the bar, for what must not show.
constexpr VPoint kParked = {1000, 1000};

using Frames = std::vector<VFrame*>;

bool IsSpace(const VFrame* frame) {
    return frame->GetKind() == VSpace::kKind;
}

/// A space has no size of its own: it counts as `space`.
VExtent SizeOf(const VFrame* item, VExtent space = {VSpace::kThickness, VSpace::kThickness}) {
    return IsSpace(item) ? space : item->GetBounds().Size();
}

int32_t Total(const Frames& items, int32_t VExtent::*dimension) {
    int32_t total = 0;
    for (const VFrame* item : items) total = AddPixels(total, SizeOf(item).*dimension);
    return total;
}

int32_t Largest(const Frames& items, int32_t VExtent::*dimension) {
    int32_t largest = 0;
    // Spaces count as 0 by 0 here, so they never decide how thick a row or column is. The layout
    // stretches them to fit afterwards.
    for (const VFrame* item : items) largest = std::max(largest, SizeOf(item, {}).*dimension);
    return largest;
}

void MoveTo(VFrame& frame, VPoint position) {
    frame.SetPosition(position.x, position.y, RedrawMode::kInvalidate);
}

/// Places the frames side by side from the left margin, centred in a row.
void PlaceRow(const Frames& frames, int32_t top, int32_t height) {
    int32_t x = kMargin;
    for (VFrame* frame : frames) {
        // Must precede the centring, which reads the frame's height. A stretched space then starts
        // exactly at `top`.
        if (IsSpace(frame)) frame->SetSize(VSpace::kThickness, height, RedrawMode::kInvalidate);
        // In a row of height 22 that starts at 2, an item 16 high gets the top 2 + (22 - 16) / 2 =
        // 5.
        MoveTo(*frame, {x, top + (height - frame->GetHeight()) / 2});
        x = frame->GetRight();
    }
}

}  // namespace

Frames VToolBar::Items() const {
    Frames items;
    for (VFrame* frame : GetSubFrames()) {
        if (frame != grip_) items.push_back(frame);
    }
    return items;
}

Frames VToolBar::CountedItems(const VFrame* skipped) const {
    Frames items = Items();
    std::erase(items, skipped);
    // Runs after `skipped` has gone, so a separator that followed a skipped first item counts as a
    // leading one too.
    items.erase(items.begin(), std::ranges::find_if_not(items, IsSpace));
    return items;
}

int32_t VToolBar::GetRowWidth() const {
    // A movable bar with two buttons of 24 and a space of 8 between them needs 4 + 10 + 56 = 70.
    return kMargins + (movable_ ? kGripRoom : 0) + Total(CountedItems(nullptr), &VExtent::width);
}

int32_t VToolBar::GetColumnHeight() const {
    return kMargins + (movable_ ? kGripRoom : 0) + Total(CountedItems(GetMenuButton()), &VExtent::height);
}

int32_t VToolBar::GetColumnWidth() const {
    // Takes in the menu button as well, although GetColumnHeight leaves it out. A widest item of
    // 18 gives 22, which the minimum raises to 24.
    return std::max(Largest(Items(), &VExtent::width) + kMargins, kMinColumnWidth);
}

int32_t VToolBar::GetRowHeight() const {
    return std::max(Largest(CountedItems(GetMenuButton()), &VExtent::height) + kMargins, kMinRowHeight);
}

int32_t VToolBar::GetHeightForWidth(int32_t width) const {
    return WrappedHeight(width, movable_);
}

// Goes through the wrapping without moving anything. For a width of 60, no grip and three items of
// 24 by 22, the third would need 50 + 4 + 24 = 78, so it starts a second row. The height is then 4
// + 2 + 22 for the first row and 22 for the second, 50 in all.
int32_t VToolBar::WrappedHeight(int32_t width, bool with_grip) const {
    int32_t height = kMargins;
    int32_t row_height = 0;
    int32_t x = kMargin + (with_grip ? kGripRoom : 0);
    for (const VFrame* item : CountedItems(GetMenuButton())) {
        const VExtent size = SizeOf(item, kWrappedSpace);
        if (width < x + kMargins + size.width) {
            x = with_grip ? kIndentBehindGrip : kMargin;
            // The finished row's height is added and reset in one step. If the very first item is
            // too wide, the row is still empty and only the margin is added.
            height += kMargin + std::exchange(row_height, 0);
        }
        row_height = std::max(row_height, size.height);
        x += size.width;
    }
    return std::max(height + row_height, kMinWrappedHeight);
}

VExtent VToolBar::MeasureForWidth(int32_t trial_width) const {
    return MeasureWrapped(trial_width, movable_);
}

VExtent VToolBar::MeasureWrapped(int32_t trial_width, bool with_grip) const {
    // No result is narrower than a column, so the widest item has room whatever the trial width.
    int32_t widest = GetColumnWidth();
    int32_t row_width = kMargins;
    bool row_is_empty = true;
    for (const VFrame* item : Items()) {
        // A separator at the start of a row takes no width, as LayOutWrapped parks it.
        if (row_is_empty && IsSpace(item)) continue;
        const int32_t item_width = SizeOf(item).width;
        row_is_empty = row_width + item_width > trial_width;
        if (row_is_empty) {
            widest = std::max(widest, std::exchange(row_width, kMargins));
        } else {
            row_width += item_width;
        }
    }
    // The height belongs to the width that was found, which may differ from the trial width.
    return {widest, WrappedHeight(widest, with_grip)};
}

VExtent VToolBar::GetFloatingSize() const {
    // The search starts from a single row. The grip is parked while a bar floats, so its room is
    // taken off. A menu tool bar floats as a column and skips the search.
    int32_t width = IsMenuToolBar() ? GetColumnWidth() : GetRowWidth() - (movable_ ? kGripRoom : 0);
    VExtent best = {width, WrappedHeight(width, false)};
    if (IsMenuToolBar()) return best;

    const auto misfit = [](VExtent size) {
        // The factor 1.0 makes this a floating-point division: 120 by 90 gives 1.333, a misfit of
        // about 0.003. The height is never 0, since WrappedHeight has a minimum.
        return std::abs(1.0 * size.width / size.height - kFloatingRatio);
    };
    // Tries ever narrower widths. After a size 52 wide has been accepted, the next trial is 47.
    for (int32_t trial = width - kTrialWidthStep; trial > 0; trial -= kTrialWidthStep) {
        const VExtent size = MeasureWrapped(trial, false);
        // A trial that gives nothing narrower is passed over and the next is 5 less. As `width`
        // shrinks with every accepted size, the loop ends.
        if (size.width >= width) continue;
        if (misfit(size) < misfit(best)) best = size;
        trial = width = size.width;
    }
    return best;
}

VExtent VToolBar::SizeForSide(VExtent asked) const {
    if (HoldsColumns(side_)) return {GetColumnWidth(), GetColumnHeight()};
    if (HoldsRows(side_)) return {own_row_ ? GetParent()->GetWidth() : GetRowWidth(), GetRowHeight()};
    if (asked == VExtent{}) return GetFloatingSize();
    // A menu tool bar may be made wider than a column but not narrower.
    if (IsMenuToolBar()) asked.width = std::max(asked.width, GetColumnWidth());
    return asked;
}

void VToolBar::SetSize(int32_t width, int32_t height, RedrawMode mode) {
    // SizeForSide reads the parent's width for a bar with its own row, so a bar without a parent
    // keeps its size.
    if (!GetParent()) return;
    const VExtent size = SizeForSide({width, height});
    if (size == GetBounds().Size()) return;
    VView::SetSize(size.width, size.height, RedrawMode::kNone);
    LayoutItems();
    Invalidate(mode);
}

void VToolBar::SetPosition(int32_t left, int32_t top, RedrawMode mode) {
    if (own_row_ && HoldsRows(side_) && GetParent()) {
        left = 0;
        // The height passed here has no effect, since SizeForSide computes it for a bar on a row
        // side.
        SetSize(GetParent()->GetWidth(), GetHeight(), RedrawMode::kNone);
    }
    VView::SetPosition(left, top, mode);
    for (VFrame* item : GetSubFrames()) {
        // Told only after the bar has moved. The search stops at the first entry bar, so a second
        // one would hear nothing.
        if (item->GetKind() == kEntryBarKind) return static_cast<VControl*>(item)->ParentMoved();
    }
}

void VToolBar::LayoutItems() {
    // The grip comes first because LayOutColumn starts at its bottom edge.
    PlaceGrip();
    // Rows and columns are built from CountedItems, which omits these spaces, so they would
    // otherwise stay visible at their old places.
    ParkLeadingSpaces();
    if (HoldsRows(side_)) {
        LayOutRow();
    } else if (HoldsColumns(side_)) {
        LayOutColumn();
    } else {
        LayOutWrapped();
    }
}

void VToolBar::PlaceGrip() {
    if (!grip_) return;
    if (side_ == DockSide::kFloating) return MoveTo(*grip_, kParked);
    // In a row bar 28 high, the grip becomes 8 wide and 24 high at (2, 2). In a column bar 28
    // wide, it is 24 wide and 8 high.
    VRect bounds = GetLocalBounds().InsetBy(kMargin, kMargin);
    (HoldsRows(side_) ? bounds.width : bounds.height) = kGripThickness;
    grip_->SetBounds(bounds, RedrawMode::kInvalidate);
}

void VToolBar::ParkLeadingSpaces() {
    for (VFrame* item : Items()) {
        if (!IsSpace(item)) return;
        MoveTo(*item, kParked);
    }
}

void VToolBar::LayOutRow() {
    Frames frames = CountedItems(nullptr);
    // Measured before the grip joins the row, so the grip cannot make the row higher.
    const int32_t height = Largest(frames, &VExtent::height);
    if (movable_ && grip_) frames.insert(frames.begin(), grip_);
    PlaceRow(frames, kMargin, height);
}

void VToolBar::LayOutColumn() {
    // Below a grip the items start at 2 + 8 = 10, and without one at the margin, 2.
    int32_t y = movable_ && grip_ ? grip_->GetBottom() : kMargin;
    const int32_t space_width = GetColumnWidth() - kMargins;
    for (VFrame* item : CountedItems(nullptr)) {
        if (IsSpace(item)) item->SetSize(space_width, VSpace::kThickness, RedrawMode::kInvalidate);
        MoveTo(*item, {kMargin, y});
        y = item->GetBottom();
    }
}

// Collects items until the next would cross the right margin, then places them as one row. With a
// width of 60 and three items of 24, the third would end at 50 + 24 + 2 = 76. The first two are
// placed at y 2, and with a height of 22 the next row starts at 2 + 22 + 2 = 26.
void VToolBar::LayOutWrapped() {
    Frames row;
    int32_t x = kMargin;
    int32_t y = kMargin;
    const auto finish_row = [&] {
        const int32_t height = Largest(row, &VExtent::height);
        PlaceRow(std::exchange(row, {}), y, height);
        x = kMargin;
        y += height + kMargin;
    };
    for (VFrame* item : Items()) {
        const int32_t width = SizeOf(item).width;
        if (x + width + kMargin > GetWidth()) finish_row();
        // Tested after the break, so a separator that falls at the start of a new row is parked
        // too. It leaves `x` alone, and the next item takes its place.
        if (row.empty() && IsSpace(item)) {
            MoveTo(*item, kParked);
        } else {
            row.push_back(item);
            x += width;
        }
    }
    // The last row has no following item to finish it, so it is placed here.
    finish_row();
}

}  // namespace oldpack
