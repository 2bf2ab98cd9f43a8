// Where a dock view puts its bars and its content.

#include <algorithm>

#include "views/bars/dock_view.h"
#include "views/bars/tool_bar.h"
#include "views/windows/window.h"

namespace oldpack {
namespace {

constexpr int32_t kBarGap = 1;
constexpr int32_t kSizeBoxMargin = 17;
/// How much of a bar on the left or right side stays above the bottom bars.
constexpr int32_t kMinShownLength = 30;
/// A bar that overlaps an earlier one of its column by less than this slides below it.
constexpr int32_t kSlideOverlap = 16;
/// The look's frame around the content view.
constexpr int32_t kContentFrameWidth = 2;

/// Moves `bar` clear of the bars placed before it. Lefts are measured from the side's outer edge.
void AvoidBars(VRect& bar, const std::vector<VRect>& placed) {
    for (const VRect& earlier : placed) {
        if (!bar.Overlaps(earlier)) continue;
        if (earlier.Bottom() - bar.top < kSlideOverlap) {
            bar.top = earlier.Bottom() + kBarGap;
        } else {
            bar.left = earlier.Right();
        }
    }
}

}  // namespace

void VDockView::LayoutDockedViews() {
    layout_deferred_ = !IsVisible();
    if (layout_deferred_) return;

    PlaceStatusBar();
    insets_.top = LayOutRows(DockSide::kTop, 0);
    insets_.bottom = LayOutRows(DockSide::kBottom, status_bar_height_);
    insets_.left = LayOutColumns(DockSide::kLeft);
    insets_.right = LayOutColumns(DockSide::kRight);
    RaiseBars();
    layout_pending_ = false;
    PlaceContentView();
    Invalidate();
}

std::vector<VToolBar*> VDockView::VisibleBars(DockSide side) const {
    std::vector<VToolBar*> bars = GetBars(side);
    std::erase_if(bars, [](const VToolBar* bar) { return !bar->IsVisible(); });
    return bars;
}

void VDockView::PlaceStatusBar() {
    status_bar_height_ = 0;
    if (!status_bar_ || !status_bar_->IsVisible()) return;
    status_bar_height_ = status_bar_->GetHeight();
    status_bar_->SetBounds({0, GetHeight() - status_bar_height_, GetWidth(), status_bar_height_},
                           RedrawMode::kInvalidate);
}

// Depths are measured from the side's outer edge.
int32_t VDockView::LayOutRows(DockSide side, int32_t start) {
    int32_t row_depth = start;
    int32_t deepest = start;
    int32_t x = 0;
    for (VToolBar* bar : VisibleBars(side)) {
        if (bar->HasOwnRow() || AddPixels(x, bar->GetWidth()) >= GetWidth()) {
            row_depth = deepest;
            x = 0;
        }
        const int32_t far_edge = AddPixels(row_depth, bar->GetHeight());
        bar->SetPosition(x, side == DockSide::kTop ? row_depth : GetHeight() - far_edge,
                         RedrawMode::kInvalidate);
        deepest = std::max(deepest, far_edge);
        // No bar fits behind one that has a row of its own, since that is as wide as the dock view.
        x = bar->GetRight() + kBarGap;
    }
    return deepest;
}

int32_t VDockView::LayOutColumns(DockSide side) {
    const VWindow* window = GetWindow();
    const bool meets_size_box =
        side == DockSide::kRight && insets_.bottom == 0 && window && window->IsResizable();

    std::vector<VRect> placed;
    int32_t column_depth = 0;
    int32_t deepest = 0;
    for (VToolBar* bar : VisibleBars(side)) {
        VRect place(column_depth, bar->GetTop(), bar->GetWidth(), bar->GetHeight());
        if (meets_size_box) place.top = std::min(place.top, GetHeight() - kSizeBoxMargin - place.height);
        place.top =
            std::max(std::min(place.top, GetHeight() - insets_.bottom - kMinShownLength), insets_.top);
        AvoidBars(place, placed);
        placed.push_back(place);

        const int32_t left = side == DockSide::kLeft ? place.left : GetWidth() - place.Right();
        bar->SetPosition(left, place.top, RedrawMode::kInvalidate);
        column_depth = place.left;
        deepest = std::max(deepest, place.Right());
    }
    return deepest;
}

void VDockView::RaiseBars() {
    using enum DockSide;
    for (const DockSide side : {kLeft, kRight, kTop, kBottom}) {
        for (VToolBar* bar : GetBars(side)) RaiseSubFrame(*bar);
    }
    if (status_bar_) RaiseSubFrame(*status_bar_);
}

VRect VDockView::GetContentRect() const {
    const auto remainder = [](int32_t whole, int32_t before, int32_t after) {
        return std::max(SubtractPixels(whole, AddPixels(before, after)), 0);
    };
    return {insets_.left, insets_.top, remainder(GetWidth(), insets_.left, insets_.right),
            remainder(GetHeight(), insets_.top, insets_.bottom)};
}

void VDockView::PlaceContentView() {
    if (!content_view_) return;
    if (CountBars() == 0) {
        content_view_->SetBounds(GetLocalBounds(), RedrawMode::kInvalidate);
        return;
    }
    const auto invalidate_with_frame = [this] {
        InvalidateRect(content_view_->GetBounds().InsetBy(-kContentFrameWidth, -kContentFrameWidth));
    };
    invalidate_with_frame();
    content_view_->SetBounds(GetContentRect(), RedrawMode::kInvalidate);
    invalidate_with_frame();
}

}  // namespace oldpack
