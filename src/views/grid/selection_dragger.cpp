/*
 * Turns a mouse press in a pane or header into a selection change, and the drag that follows into
 * further changes. The constructor narrows the grid's selection mode to what the pressed part
 * allows, fixes the anchor and applies the press at once. Tracking then feeds points to `DragTo`,
 * which recomputes the selection from a fixed end and the cell under the mouse. Selection calls
 * pass `RedrawMode::kNone`, and one `Invalidate` afterwards shows the result.
 */
#include "views/grid/selection_dragger.h"

#include <cstdlib>

#include "host/system/system.h"
#include "views/grid/cell_view.h"

namespace oldpack {
namespace {

constexpr int32_t kOutlineThickness = 2;

/// What is left of the grid's selection mode for a press in a part.
SelectionKind NarrowMode(SelectionKind mode, PanePart part) {
    using enum SelectionKind;
    if (part == PanePart::kCells) return mode;
    const bool columns = part == PanePart::kColumnHeader;
    if (mode == kBlock) return columns ? kColumnBlock : kRowBlock;
    if (mode == kBlocks || mode == kWholeSheet) return columns ? kColumnBlocks : kRowBlocks;
    // A mode bound to one axis survives only in that axis's header; elsewhere the press selects
    // nothing.
    return LineAxisOf(mode) == (columns ? Axis::kColumns : Axis::kRows) ? mode : kNothing;
}

VClic InGrid(const VCellScrolledView& view, VClic click) {
    const VPoint offset = view.GetContentOrigin();
    click.MoveBy(offset.x, offset.y);
    return click;
}

}  // namespace

// The initialisers depend on the order of the fields: `grid_` is read for `mode_` and
// `last_cell_`, and `mode_` for `reach_`.
VCellSelectionDragger::VCellSelectionDragger(VCellScrolledView& view, const VClic& click,
                                             VCellPosition pressed)
    : VDragger(view.GetGrid(), InGrid(view, click)),
      grid_(view.GetGrid()),
      part_(&view),
      mode_(NarrowMode(grid_.Options().selection_mode, view.GetPart())),
      reach_(ReachOf(mode_)),
      last_cell_(grid_.GetCellAtClamped(click.x, click.y, Zoom::kZoomed)) {
    // A coordinate of 0 in `pressed` names no line, so the clicked cell supplies it.
    for (const Axis axis : kBothAxes) anchor_[axis] = pressed[axis] != 0 ? pressed[axis] : last_cell_[axis];
    SetAutoScrollView(&view,
                      {ShowsLines(view.GetPart(), Axis::kColumns), ShowsLines(view.GetPart(), Axis::kRows)});
    Press(click.GetModifiers());
    grid_.Invalidate(RedrawMode::kNow);
}

VCellSelectionDragger::Reach VCellSelectionDragger::ReachOf(SelectionKind mode) {
    switch (mode) {
        using enum SelectionKind;
        case kOneRow:
        case kOneColumn:
        case kOneCell: return Reach::kOne;
        case kRowBlock:
        case kColumnBlock:
        case kBlock: return Reach::kBlock;
        case kRowBlocks:
        case kColumnBlocks:
        case kBlocks:
        case kWholeSheet: return Reach::kBlocks;
        default: return Reach::kNothing;
    }
}

void VCellSelectionDragger::Press(KeyModifiers keys) {
    if (reach_ == Reach::kNothing) return;
    // With both keys down the press counts as a plain one and replaces the selection.
    if (reach_ == Reach::kBlocks && keys.shift && keys.control) keys = {};
    const VCellRange pressed = RangeBetween(anchor_, anchor_);
    const bool selected = grid_.IsRangeSelected(pressed);

    if (reach_ != Reach::kOne && keys.shift) {
        ExtendFromCurrentCell(anchor_);
    } else if (reach_ == Reach::kBlocks && keys.control) {
        // In `kBlocks` mode a control press on selected cells adds them again instead of removing
        // them.
        removing_ = selected && mode_ != SelectionKind::kBlocks;
        ToggleRange(pressed, removing_);
        // Taken after the toggle, so the pressed range is already changed in it.
        saved_selection_ = grid_.GetSelection();
    } else if (reach_ == Reach::kBlock && selected) {
        grid_.SetCurrentCell(anchor_, ScrollIntoView::kNo, RedrawMode::kNone);
    } else if (mode_ == SelectionKind::kOneRow && keys.control && selected &&
               grid_.Options().row_header_click_toggles) {
        ToggleRange(pressed, true);
    } else {
        grid_.SetSelection(pressed, SelectionChange::kReplace, anchor_, RedrawMode::kNone);
    }
}

void VCellSelectionDragger::ToggleRange(const VCellRange& range, bool remove) {
    grid_.SetSelection(range, remove ? SelectionChange::kRemove : SelectionChange::kAdd,
                       remove ? grid_.GetCurrentCell() : anchor_, RedrawMode::kNone);
}

// In a mode that selects rows, cells in rows 3 and 7 give rows 3 to 7 whatever their columns.
VCellRange VCellSelectionDragger::RangeBetween(VCellPosition one, VCellPosition other) const {
    const VCellRange block = VCellRange::Between(one, other);
    const std::optional<Axis> axis = LineAxisOf(mode_);
    return axis ? VCellRange::OfLines(*axis, block.First(*axis), block.Last(*axis)) : block;
}

// The current cell stays the fixed end, so repeated calls pivot around it; the anchor stands in
// when there is none.
void VCellSelectionDragger::ExtendFromCurrentCell(VCellPosition to) {
    const VCellPosition current = grid_.HasCurrentCell() ? grid_.GetCurrentCell() : anchor_;
    grid_.SetSelection(RangeBetween(current, to), SelectionChange::kReplace, current, RedrawMode::kNone);
}

void VCellSelectionDragger::DragTo(VPoint point) {
    // Relies on the order of `Reach`: `kNothing` and `kOne` do not drag.
    if (!part_ || reach_ < Reach::kBlock) return;
    for (Axis axis : kBothAxes) {
        const int32_t end =
            ShowsLines(part_->GetPart(), axis) ? part_->GetContentSize(axis) : part_->GetViewSize(axis);
        if (Along(point, axis) < 0 || Along(point, axis) > end) return;
    }
    const VCellPosition cell = grid_.GetCellAtClamped(point.x, point.y, Zoom::kZoomed);
    // Compares ranges, not cells: when selecting rows, moving sideways within a row changes
    // nothing.
    if (RangeBetween(cell, cell) == RangeBetween(last_cell_, last_cell_)) return;
    last_cell_ = cell;

    // Each step starts from the saved selection, so a shrinking drag gives cells back. Dragging
    // from column 2 to 6 and back to 4 leaves 5 and 6 as they were after the press.
    if (saved_selection_) {
        VCellRangeList ranges = *saved_selection_;
        const VCellRange dragged = RangeBetween(anchor_, cell);
        if (removing_) {
            dragged.RemoveFromRangeList(ranges);
        } else {
            dragged.AddToRangeList(ranges);
        }
        grid_.SetSelectionList(std::move(ranges), SelectionChange::kReplace,
                               removing_ ? grid_.GetCurrentCell() : anchor_, RedrawMode::kNone);
    } else {
        ExtendFromCurrentCell(cell);
    }
    grid_.Invalidate(RedrawMode::kNow);
}

void VCellSelectionDragger::DrawFeedback(VPainter& painter) {
    if (removing_ && grid_.Options().outline_removed_block) {
        grid_.InvertRangeFrame(painter, RangeBetween(anchor_, last_cell_), kOutlineThickness);
    }
}

void VCellSelectionDragger::BeginTracking(DragDropInfo&) {
    grid_.SetActiveDragger(this);
    // The constructor's redraw came before the grid knew this dragger.
    if (removing_) grid_.Invalidate(RedrawMode::kNow);
}

void VCellSelectionDragger::TrackMouse(VFrame*, VFrame*, int32_t, int32_t, DragDropInfo&) {
    if (part_) DragTo(part_->FollowDrag(GetPointerIn(*part_)));
}

void VCellSelectionDragger::EndTracking(VFrame*, DragDropInfo&) {
    // `grid_` is a plain reference, so it is used only while the dragger still has its view.
    if (!GetView()) return;
    grid_.SetActiveDragger(nullptr);
    grid_.Invalidate(RedrawMode::kNow);
}

void VCellSelectionDragger::AutoScroll(int32_t dx, int32_t dy) {
    constexpr int32_t kFullSpeedDistance = 50;
    constexpr int32_t kPixelsPerTick = 10;
    VDragger::AutoScroll(dx, dy);
    if (std::abs(dx) >= kFullSpeedDistance || std::abs(dy) >= kFullSpeedDistance) return;
    // A distance of 10 on one axis waits (100 - 10) / 10 = 9 ticks, 49 on both waits none.
    const auto ticks =
        static_cast<uint32_t>((2 * kFullSpeedDistance - std::abs(dx) - std::abs(dy)) / kPixelsPerTick);
    // The unsigned difference stays right when the tick counter wraps.
    for (const uint32_t start = VSystem::GetTicks(); VSystem::GetTicks() - start < ticks;) ::Sleep(1);
}

}  // namespace oldpack
