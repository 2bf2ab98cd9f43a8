/*
 * Works out where a drop at a point would land and which mark shows it. `FindDropTarget` finds the
 * pane's part under the point and hands it to a `Search`, which holds one cell and one rectangle
 * and changes both step by step. The rectangle first spans what is under the pointer, then the
 * pointer's depth in it and the drop mode choose a side, and last it becomes the mark. The order
 * matters, as later steps read what earlier ones left in `cell_` and `rect_`.
 */
#include "sheet/dragging/drop_target.h"

#include <bit>

#include "abi/drags.h"
#include "sheet/tessera.h"
#include "views/scrolling/axis_geometry.h"

namespace {

using namespace drag_source;

constexpr PerAxis<uint32_t> kLineActions{kColumn | kAdjacentColumns | kSeparateColumns,
                                         kRow | kAdjacentRows | kSeparateRows};
constexpr uint32_t kCellActions = kCell | kBlock | kSeveralBlocks | kForeignDragAction;
constexpr uint32_t kAllActions = kCellActions | kLineActions.horizontal | kLineActions.vertical;

constexpr PerAxis<tsDropPlace> kBeforeCell{tsDropPlace::kLeftOfCell, tsDropPlace::kAboveCell};
constexpr PerAxis<tsDropPlace> kBeforeLine{tsDropPlace::kLeftOfColumn, tsDropPlace::kAboveRow};
constexpr PerAxis<tsDropPlace> kOntoLine{tsDropPlace::kOntoColumn, tsDropPlace::kOntoRow};

/// This near to a cell's edge, a drop falls between two lines.
constexpr int32_t kEdgeZone = 4;
constexpr int32_t kMarkThickness = 4;
/// Stands for the first row of a sheet that has none.
constexpr int32_t kMissingRowHeight = 14;

/// Where the pointer is in a line.
enum class Side { kStart, kInside, kEnd };

// The point is moved into the window before the test, as the parts' bounds are there. Null means
// that no shown part of the three kinds is under it.
const VCellScrolledView* FindPartAt(const tsTessera& sheet, VPoint point) {
    for (const VSplittedPane* pane : sheet.GetPanes()) {
        for (const PanePart part : {PanePart::kCells, PanePart::kColumnHeader, PanePart::kRowHeader}) {
            const VCellScrolledView* view = VCellView::GetPartView(pane, part);
            if (view && view->IsShown() &&
                view->GetWindowBounds().ContainsPoint(point + sheet.GetWindowOrigin()))
                return view;
        }
    }
    return nullptr;
}

// Whatever is not the column header counts as rows, so callers must rule out the cells first.
Axis AxisOfHeader(const VCellScrolledView& header) {
    return header.GetPart() == PanePart::kColumnHeader ? Axis::kColumns : Axis::kRows;
}

/// Starts with the cell under the pointer and its rectangle, and moves both to where the drop falls.
class Search {
public:
    Search(const tsTessera& sheet, const VCellScrolledView& view, VPoint point)
        : sheet_(sheet),
          mode_(sheet.Settings().drop_mode),
          point_(point),
          origin_(view.GetContentOrigin()),
          cell_(sheet.GetCellAtPoint(point)) {}

    tsDropTarget InCells(uint32_t actions) {
        SpanColumn();
        SpanRow();
        // The highest bit wins: of bits 8 and 2, 8 remains. Masking first keeps an unknown higher
        // bit from winning. With no known bit the action is 0, which gives no target.
        const uint32_t action = std::bit_floor(actions & kAllActions);
        for (const Axis axis : kBothAxes) {
            if ((action & kLineActions[axis]) != 0) return ForLines(axis, SideInCells(axis));
        }
        return action != 0 ? ForCells() : tsDropTarget();
    }

    tsDropTarget InHeader(Axis axis, uint32_t actions) {
        if ((actions & kLineActions[axis]) == 0 || (mode_ == tsDropMode::kOnto && cell_[axis] == 0))
            return {};
        // Past the last line there is none under the pointer, so the last one is used. The pointer
        // then lies beyond its end, and the drop falls after it.
        Span(axis, LineOrLast(axis));
        const int32_t size = SizeOf(rect_, axis);
        // Unless the mode decides, a line of 40 pixels takes a drop at depths 10 to 30 onto
        // itself. Less falls before it, more after it.
        return ForLines(axis, SideByMode(axis, size / 4, 3 * size / 4));
    }

private:
    [[nodiscard]] int32_t LastLine(Axis axis) const { return sheet_.Lines(axis).GetShownCount(); }
    [[nodiscard]] int32_t LineOrLast(Axis axis) const {
        return cell_[axis] != 0 ? cell_[axis] : LastLine(axis);
    }
    [[nodiscard]] int32_t GridEnd(Axis axis) const {
        return AddPixels(Along(origin_, axis), sheet_.Lines(axis).GetExtent(Zoom::kZoomed));
    }
    [[nodiscard]] int32_t LineStart(Axis axis, int32_t line) const {
        // With 20 rows, row 21 has a start too: the end of the grid.
        if (line > LastLine(axis)) return GridEnd(axis);
        return AddPixels(Along(origin_, axis),
                         line == 0 ? 0 : sheet_.Lines(axis).GetStart(line, Zoom::kZoomed));
    }

    // ---- The rectangle under the pointer

    void Span(Axis axis, int32_t line) {
        rect_ = WithSpan(rect_, axis, LineStart(axis, line), sheet_.Lines(axis).GetSize(line, Zoom::kZoomed));
    }

    /// The room beyond the grid counts as one more line when the pane shows the grid `probe` pixels before
    /// it.
    bool SpanBeyondGrid(Axis axis, int32_t probe) {
        const int32_t start = GridEnd(axis);
        rect_ = WithSpan(rect_, axis, start, SizeOf(sheet_.GetLocalBounds(), axis) - start);
        // The cell just before the grid's end tells whether that end shows in this pane. If it
        // does, the room after 20 rows becomes row 21. If not, the line stays 0.
        if (sheet_.GetCellAtPoint(PointAlong(axis, start - probe, Along(point_, Across(axis))))[axis] == 0)
            return false;
        cell_[axis] = LastLine(axis) + 1;
        return true;
    }

    void SpanColumn() {
        if (cell_.column != 0) return Span(Axis::kColumns, cell_.column);
        SpanBeyondGrid(Axis::kColumns, sheet_.GetColumnWidth(LastLine(Axis::kColumns) / 2, Zoom::kUnzoomed));
    }

    void SpanRow() {
        if (cell_.row != 0) return Span(Axis::kRows, cell_.row);
        const int32_t height = sheet_.GetRowHeight(0, Zoom::kUnzoomed);
        // As one more row, the room gets a row's height in place of all the space down to the
        // sheet's edge.
        if (SpanBeyondGrid(Axis::kRows, height / 2)) rect_.height = height;
        if (LastLine(Axis::kRows) == 0) rect_.height = kMissingRowHeight;
    }

    // ---- The pointer within it. Limits count from the rectangle's start.

    [[nodiscard]] int32_t Depth(Axis axis) const { return Along(point_, axis) - StartOf(rect_, axis); }

    // The limits themselves are inside. With 4 and 16 in a line of 20 pixels, depths 0 to 3 are
    // the start, 4 to 16 the inside, and 17 and more the end.
    [[nodiscard]] Side SideByLimits(Axis axis, int32_t low, int32_t high) const {
        if (Depth(axis) < low) return Side::kStart;
        return Depth(axis) > high ? Side::kEnd : Side::kInside;
    }

    [[nodiscard]] Side SideByMode(Axis axis, int32_t low, int32_t high) const {
        switch (mode_) {
            case tsDropMode::kOnto: return Side::kInside;
            case tsDropMode::kBetween:
                // Half of 20 pixels is 10, so depth 10 still falls before the line and 11 after
                // it.
                return Depth(axis) > SizeOf(rect_, axis) / 2 ? Side::kEnd : Side::kStart;
            default: return SideByLimits(axis, low, high);
        }
    }

    [[nodiscard]] Side SideInCells(Axis axis) const {
        // Of 20 rows, a drop over row 20 falls above it whatever the depth, and one over the room
        // counted as row 21 falls above that, which is below row 20.
        const bool is_last_row = axis == Axis::kRows && LineOrLast(axis) >= LastLine(axis);
        if (mode_ == tsDropMode::kBetween && is_last_row) return Side::kStart;
        return SideByMode(axis, kEdgeZone, SizeOf(rect_, axis) - kEdgeZone);
    }

    // ---- The answer

    void MarkEdge(Axis axis, Side side) {
        // The mark straddles the edge: at 100 it covers 98 to 102.
        const int32_t edge = side == Side::kEnd ? EndOf(rect_, axis) : StartOf(rect_, axis);
        rect_ = WithSpan(rect_, axis, edge - kMarkThickness / 2, kMarkThickness);
    }

    void MoveToEdge(Axis axis, Side side) {
        MarkEdge(axis, side);
        // There are places before a line but none after it, so the end of column 3 becomes the
        // start of column 4.
        if (side == Side::kEnd) cell_[axis] = AddPixels(LineOrLast(axis), 1);
    }

    // Called last, since the corner is computed from the cell after it has moved past an edge.
    [[nodiscard]] tsDropTarget At(tsDropPlace place) const {
        return {place,
                cell_,
                rect_,
                {LineStart(Axis::kColumns, cell_.column), LineStart(Axis::kRows, cell_.row)}};
    }

    tsDropTarget ForLines(Axis axis, Side side) {
        if (mode_ == tsDropMode::kOnto && axis == Axis::kColumns && cell_.column == 0) return {};
        if (side != Side::kInside) MoveToEdge(axis, side);
        const Axis across = Across(axis);
        // The mark for whole lines runs across the sheet from 0 to the scroll bar, not just over
        // one cell.
        rect_ = WithSpan(rect_, across, 0,
                         SizeOf(sheet_.GetLocalBounds(), across) - sheet_.GetScrollBarRoom(across));
        return At(side == Side::kInside ? kOntoLine[axis] : kBeforeLine[axis]);
    }

    tsDropTarget ForCells() {
        if (mode_ == tsDropMode::kOnto) return cell_.IsCell() ? At(tsDropPlace::kOntoCell) : tsDropTarget();
        if (cell_ == kNoCell) return {};
        for (const Axis axis : kBothAxes) {
            if (cell_[axis] != 0) continue;
            MarkEdge(axis, Side::kEnd);
            return At(kBeforeCell[axis]);
        }
        for (const Axis axis : kBothAxes) {
            // The first axis with the pointer near an edge decides, so a cell's corner gives one
            // place and not two.
            const Side side = SideByLimits(axis, kEdgeZone, SizeOf(rect_, axis) - kEdgeZone);
            if (side == Side::kInside) continue;
            MoveToEdge(axis, side);
            return At(kBeforeCell[axis]);
        }
        if (mode_ != tsDropMode::kBetween) return At(tsDropPlace::kOntoCell);
        // No edge is near, yet the drop must fall between cells, so the nearer side is taken: in a
        // column of 60 pixels, depth 29 goes left and 30 right.
        MoveToEdge(Axis::kColumns, Depth(Axis::kColumns) < rect_.width / 2 ? Side::kStart : Side::kEnd);
        return At(tsDropPlace::kLeftOfCell);
    }

    const tsTessera& sheet_;
    tsDropMode mode_;
    VPoint point_;
    /// The top left corner of the content of the part under the pointer.
    VPoint origin_;
    tsCellPosition cell_;
    VRect rect_;
};

}  // namespace

bool tsDropTarget::TakesDrop() const {
    for (const Axis axis : kBothAxes) {
        // A place for lines needs just its own line, as the other is 0 over a header: left of
        // column 3 takes a drop at 3, 0.
        if (place == kBeforeLine[axis] || place == kOntoLine[axis]) return cell[axis] > 0;
    }
    return place != tsDropPlace::kNone && cell.IsCell();
}

bool IsOverDropZone(const tsTessera& sheet, VPoint point, uint32_t actions) {
    const VCellScrolledView* view = FindPartAt(sheet, point);
    return view &&
           (view->GetPart() == PanePart::kCells || (actions & kLineActions[AxisOfHeader(*view)]) != 0);
}

tsDropTarget FindDropTarget(const tsTessera& sheet, VPoint point, uint32_t actions) {
    const VCellScrolledView* view = FindPartAt(sheet, point);
    if (!view) return {};
    Search search(sheet, *view, point);
    return view->GetPart() == PanePart::kCells ? search.InCells(actions)
                                               : search.InHeader(AxisOfHeader(*view), actions);
}
