/*
 * Shows a list of values as a grid of equal cells that fills each line across the view and scrolls
 * along the other axis. GetGridSize works out the grid from view, cell size and item count, and
 * layout, drawing and hit testing all use it, so they agree. Items are numbered from 1, and 0
 * means none. Clicks and keys go through ChooseItem, which sends the selection code, while
 * SetSelection and SelectItem change the selection without sending it. Whatever alters the grid
 * must call UpdateLayout, or the scroll range no longer fits.
 */
#include "views/scrolling/chooser.h"

#include <algorithm>

#include "graphics/painter/painter_guards.h"
#include "views/input/click.h"
#include "views/input/key_switch.h"

namespace oldpack {
namespace {

// Cell sizes are used as divisors for the grid, for hits and for drawing, so they must not be 0.
VExtent AtLeastOnePixel(VExtent size) {
    return {std::max(size.width, 1), std::max(size.height, 1)};
}

int32_t DivideRoundingUp(int32_t number, int32_t divisor) {
    // 13 items in lines of 5 give (13 + 4) / 5 = 3 lines.
    return (number + divisor - 1) / divisor;
}

}  // namespace

VChooser::VChooser(VView* parent, VExtent cell_size, const ItemList* items, int32_t selection_code,
                   int32_t activation_code)
    : VScrolledView(parent),
      cell_size_(AtLeastOnePixel(cell_size)),
      selection_code_(selection_code),
      activation_code_(activation_code),
      background_(kWhiteRGB) {
    if (parent) SetFocusable(true);
    SetFitsWidth(true, RedrawMode::kInvalidate);
    SetItemList(items);
}

// Items and layout

void VChooser::SetItemList(const ItemList* items) {
    ScrollTo({0, 0}, Relayout::kYes, RedrawMode::kInvalidate);
    // Only the pointer is kept, so the list must outlive its use here. If its length changes, the
    // layout has to be made again.
    items_ = items;
    if (!items) return SetContentSize(0, 0, Relayout::kYes, RedrawMode::kInvalidate);
    UpdateLayout();
    selection_ = 0;
}

void VChooser::SetItemListAndSelect(const ItemList* items) {
    SetItemList(items);
    // Selects the first item without sending the selection code.
    if (!allow_no_selection_) SetSelection(1, true);
}

void VChooser::SetHorizontalScrolling(bool horizontal) {
    scrolling_ = horizontal ? Axis::kHorizontal : Axis::kVertical;
    UpdateLayout();
}

void VChooser::SetCellSize(int32_t width, int32_t height) {
    const VExtent size = AtLeastOnePixel({width, height});
    if (std::exchange(cell_size_, size) != size) UpdateLayout();
}

void VChooser::SetSize(int32_t width, int32_t height, RedrawMode mode) {
    if (width == GetWidth() && height == GetHeight()) return;
    VScrolledView::SetSize(width, height, mode);
    // The number of cells in a line depends on the view's size, so a resize can move items to
    // other lines.
    UpdateLayout();
}

PerAxis<int32_t> VChooser::GetGridSize() const {
    if (!items_) return {1, 1};
    // Across a view 100 wide, cells of 30 go 3 to a line, and 10 items then need 4 lines. A view
    // narrower than one cell still gets 1, which keeps the division below valid.
    const int32_t in_line =
        std::max(GetViewSize(Across(scrolling_)) / Along(cell_size_, Across(scrolling_)), 1);
    return PerAxis<int32_t>::Along(scrolling_, DivideRoundingUp(CountItems(), in_line), in_line);
}

void VChooser::UpdateLayout() {
    // The content always fits the view across the lines, so only the scrolling axis gets a
    // computed size: 4 lines of 20 make 80.
    SetFitsView(Across(scrolling_), true, RedrawMode::kInvalidate);
    SetFitsView(scrolling_, false, RedrawMode::kInvalidate);
    if (!items_) return;
    SetContentSizeAlong(scrolling_, Along(cell_size_, scrolling_) * GetGridSize()[scrolling_], Relayout::kYes,
                        RedrawMode::kInvalidate);
}

int32_t VChooser::ValueOf(int32_t item) const {
    // RedrawHighlights takes a result of 0 as nothing to draw, which covers the case of no
    // selection.
    return item >= 1 && item <= CountItems() ? (*items_)[item - 1] : 0;
}

VRect VChooser::CellOf(int32_t item) const {
    const int32_t in_line = GetGridSize()[Across(scrolling_)];
    // With 3 to a line, item 8 has 7 / 3 = 2 lines before it and 7 % 3 = 1 cell before it in its
    // own line.
    const VPoint place = PointAlong(scrolling_, (item - 1) / in_line, (item - 1) % in_line);
    return {place.x * cell_size_.width, place.y * cell_size_.height, cell_size_.width, cell_size_.height};
}

int32_t VChooser::GetItemIndexAt(VPoint point) const {
    const PerAxis<int32_t> place{point.x / cell_size_.width, point.y / cell_size_.height};
    const int32_t in_line = GetGridSize()[Across(scrolling_)];
    const int32_t item = place[scrolling_] * in_line + place[Across(scrolling_)] + 1;
    // The strip left over beside the last cell belongs to no item. With 3 cells of 30, x = 95
    // gives place 3, which without this test would count as the first item of the next line.
    return place[Across(scrolling_)] < in_line && item >= 1 && item <= CountItems() ? item : 0;
}

int32_t VChooser::GetLineStep(Axis axis, ScrollDirection) const {
    return Along(cell_size_, axis);
}

int32_t VChooser::GetPageStep(Axis axis, ScrollDirection direction) const {
    if (axis == Axis::kHorizontal) return VScrolledView::GetPageStep(axis, direction);
    const int32_t cell = Along(cell_size_, scrolling_);
    // A page is rounded up to whole cells: a view of 50 with cells of 20 steps by 60.
    return cell * DivideRoundingUp(GetViewSize(scrolling_), cell);
}

// The selection

void VChooser::SetSelection(int32_t item, bool scroll_into_view) {
    if (!items_ || item == selection_) return;
    // Scrolling comes first, so the highlights are then redrawn at the cells' new places.
    if (scroll_into_view && item != 0) ScrollToItem(item);
    const int32_t previous = std::exchange(selection_, item);
    if (IsVisible()) RedrawHighlights(previous);
}

void VChooser::SelectItem(int32_t value, bool scroll_into_view) {
    if (!items_) return;
    const auto found = std::ranges::find(*items_, value);
    // Takes the first item with that value. A value that is not in the list clears the selection.
    SetSelection(found == items_->end() ? 0 : static_cast<int32_t>(found - items_->begin()) + 1,
                 scroll_into_view);
}

void VChooser::ScrollToItem(int32_t item) {
    const VRect cell = CellOf(item);
    const int32_t before = StartOf(cell, scrolling_) - StartOf(GetVisibleContent(), scrolling_);
    const int32_t beyond = EndOf(cell, scrolling_) - EndOf(GetVisibleContent(), scrolling_);
    // Moves just far enough to show the cell. If 40 to 90 is visible, a cell from 80 to 100
    // scrolls by 10 and one from 20 to 40 by -20. When the cell sticks out at both ends, its start
    // wins.
    if (before < 0 || beyond > 0) Notify(this, ScrollNotice(scrolling_), before < 0 ? before : beyond);
}

void VChooser::ChooseItem(int32_t item) {
    // Choosing the selected item again sends nothing.
    if (item == selection_) return;
    SetSelection(item, true);
    if (selection_code_ != 0) Notify(this, selection_code_, selection_);
}

bool VChooser::MouseDown(VClic& click) {
    if (!items_) return true;
    // A double click activates the present selection, which the first of its two clicks has
    // normally set. Without an activation code it is treated as a plain click.
    if (activation_code_ != 0 && selection_ != 0 && click.IsDoubleClick()) {
        Notify(this, activation_code_, selection_);
    } else if (const int32_t item = GetItemIndexAt(click); item != 0 || allow_no_selection_) {
        // The item is 0 here only if no selection is allowed, so a click beside the cells then
        // clears it.
        ChooseItem(item);
    }
    return true;
}

KeyResult VChooser::KeyDown(VKeySwitch& key) {
    if (!items_) return KeyResult::kHandled;
    int32_t item = selection_;
    switch (key.GetKey()) {
        case key::kTab: item += key.IsShiftKeyDown() ? -1 : 1; break;
        case key::kPageUp: item = 1; break;
        case key::kPageDown: item = CountItems(); break;
        case key::kLeft: --item; break;
        case key::kRight: ++item; break;
        case key::kUp: item -= GetGridSize().horizontal; break;
        case key::kDown: item += GetGridSize().horizontal; break;
        case key::kReturn:
        case key::kEnter:
            // Left unhandled, so that the key can still serve someone else when there is nothing
            // to activate.
            if (activation_code_ == 0) return KeyResult::kNotHandled;
            if (selection_ != 0) Notify(this, activation_code_, selection_);
            return KeyResult::kHandled;
        default: return KeyResult::kNotHandled;
    }
    // A step past either end changes nothing but still counts as handled, so the keys cannot clear
    // the selection. From no selection, Right or Tab goes to item 1.
    if (item >= 1 && item <= CountItems()) ChooseItem(item);
    return KeyResult::kHandled;
}

// Drawing

void VChooser::SetBackground(bool transparent, uint32_t color) {
    has_background_ = !transparent;
    background_ = color;
}

void VChooser::Draw(VPainter& painter) {
    const VRect visible = GetVisibleContent();
    if (has_background_) {
        painter.SetFillBackColorRGB(background_);
        painter.EraseRect(visible);
    }
    // Lines wholly above or before the visible part are skipped. With lines of 20, 3 items each
    // and a visible start of 50, 2 lines are skipped and drawing starts at item 7.
    const int32_t lines_before = StartOf(visible, scrolling_) / Along(cell_size_, scrolling_);
    for (int32_t item = lines_before * GetGridSize()[Across(scrolling_)] + 1; item <= CountItems(); ++item) {
        const VRect cell = CellOf(item);
        // Cells only move forward along the scrolling axis, so no later item can be visible
        // either.
        if (StartOf(cell, scrolling_) > EndOf(visible, scrolling_)) break;
        const StOrigin origin(painter, cell.Position());
        DrawCell(painter, ValueOf(item), item == selection_, /*highlight_only=*/false);
    }
}

void VChooser::RedrawHighlights(int32_t previous) {
    bool invalidated = false;
    if (const VDrawScope painter(*this); painter) {
        const StClip clip(*painter, GetVisibleContent());
        // selection_ already holds the new item, so the comparison below takes the highlight off
        // the previous one and puts it on the new one.
        for (const int32_t item : {previous, selection_}) {
            if (ValueOf(item) == 0) continue;
            if (has_background_) {
                const StOrigin origin(*painter, CellOf(item).Position());
                DrawCell(*painter, ValueOf(item), item == selection_, /*highlight_only=*/true);
            } else {
                // Without a background of its own, the view cannot paint over the old highlight,
                // so the cell is redrawn along with what lies behind it.
                InvalidateRect(CellOf(item));
                invalidated = true;
            }
        }
    }
    // Sent after the painter's scope has closed, so the update does not run while this drawing is
    // still open.
    if (invalidated) Notify(this, notice::kUpdateNow, 0);
}

}  // namespace oldpack
