// The grid's life, its cells, and the insertion, deletion and sizing of its lines.
#include "views/grid/cell_view.h"

#include <algorithm>

#include "views/grid/line_fitting.h"

namespace oldpack {
namespace {

constexpr int32_t kPaneMargin = 16;
constexpr int32_t kColumnBandHeight = 20;
constexpr int32_t kRowHeaderWidth = 50;

/// One less than `kEndOfSheet`, so that there is always a line after the last.
constexpr int32_t kLastPossibleLine = kEndOfSheet - 1;

/// 0 when nothing would be deleted.
int32_t LastDeletedLine(const VGridLines& lines, int32_t first, int32_t count) {
    if (first < 1 || first > lines.GetCount() || count < 1) return 0;
    return first + std::min(count - 1, lines.GetCount() - first);
}

/// Panes that cannot scroll, such as frozen titles, go on starting with the same line while others before it
/// come, go or change their size. Nobody could scroll back to those that had left the pane.
class StLockedPanes {
public:
    StLockedPanes(const VCellView& grid, Axis axis) : grid_(grid), axis_(axis) {
        const VGridLines& lines = grid.Lines(axis);
        for (const VSplittedPane* pane : grid.GetPanes()) {
            const int32_t position = pane->IsScrollLocked(axis) ? PositionOf(pane) : 0;
            const int32_t line = position > 0 ? lines.LineAt(position, Zoom::kZoomed) : 0;
            if (line > 0)
                starts_.push_back({pane->GetIndex(), line, position - lines.GetStart(line, Zoom::kZoomed)});
        }
    }
    StLockedPanes(const StLockedPanes&) = delete;
    StLockedPanes& operator=(const StLockedPanes&) = delete;
    // Runs when the caller's scope ends, after the new sizes have been carried to the panes. The
    // pane is looked up again by its index, and one that is no longer found is skipped.
    ~StLockedPanes() {
        for (const Start& start : starts_) {
            VSplittedPane* pane = grid_.FindPane(start.pane);
            const int32_t position = grid_.Lines(axis_).GetStart(start.line, Zoom::kZoomed) + start.offset;
            if (!pane || position == PositionOf(pane)) continue;
            pane->MoveContentOrigin(PointAlong(axis_, position - PositionOf(pane)));
            pane->LayoutScrollBars(RedrawMode::kInvalidate);
        }
    }

    void LinesInserted(int32_t before, int32_t count) {
        // Lines inserted right at the starting line appear at the top of the pane, so its number
        // stays. With a start of 4, two lines before 3 make it 6, while two before 4 leave it at
        // 4.
        for (Start& start : starts_) {
            if (before < start.line) start.line += count;
        }
    }
    void LinesDeleted(int32_t first, int32_t count) {
        for (Start& start : starts_) {
            if (start.line < first) continue;
            if (start.line < first + count) start.offset = 0;
            start.line = std::max(first, start.line - count);
        }
    }

private:
    struct Start {
        VPaneIndex pane;
        int32_t line;
        int32_t offset;
    };

    [[nodiscard]] int32_t PositionOf(const VSplittedPane* pane) const {
        const VCellScrolledView* view = VCellView::GetPartView(pane);
        return view ? view->GetScrollPosition(axis_) : 0;
    }

    const VCellView& grid_;
    Axis axis_;
    std::vector<Start> starts_;
};

}  // namespace

VCellView::VCellView(VView* parent, const VGridSetup& setup) : VPaneSplitter(parent) {
    StateOf(PanePart::kColumnHeader).size = StateOf(PanePart::kColumnFooter).size = kColumnBandHeight;
    StateOf(PanePart::kRowHeader).size = kRowHeaderWidth;
    SetPaneMargin(kPaneMargin);

    auto* pane = new VSplittedPane(this);
    pane->SetScrolledView(&pane->MakeSubFrame<VCellScrolledView>(*this, PanePart::kCells), Relayout::kYes);
    SetFirstPane(*pane, Relayout::kNo);
    for (Axis axis : kBothAxes) {
        pane->SetScrollBar(axis, setup.scroll_bars[axis], Relayout::kYes);
        pane->SetSplitArea(axis, setup.split_areas[axis], Relayout::kYes);
    }
    // Virtual calls made during construction stop at this class, so a subclass's overrides of
    // `InsertLines` or `TracksBandView` do not take part in the lines of the setup.
    AppendLines(Axis::kColumns, setup.columns, AdjustSelection::kNo);
    AppendLines(Axis::kRows, setup.rows, AdjustSelection::kNo);
    ShowBand(PanePart::kColumnHeader, setup.column_headers);
    ShowBand(PanePart::kRowHeader, setup.row_headers);
    ShowBand(PanePart::kColumnFooter, setup.column_footers);
}

VCellView::~VCellView() {
    // By now the subclass part is gone, so the calls that this makes on the grid reach this
    // class's versions of its hooks.
    VCellView::Shutdown();
}

void VCellView::Shutdown() {
    // The records of attached views go first, then the objects, and the panes last. Disposing up
    // to `kEndOfSheet` also reaches what is stored beyond the line count.
    attached_views_.Clear();
    for (Axis axis : kBothAxes) DisposeLines(axis, 1, kEndOfSheet);
    selection_.clear();
    VPaneSplitter::Shutdown();
}

// Cells and data objects

std::unique_ptr<VCell> VCellView::SetCell(VCellPosition position, std::unique_ptr<VCell> cell,
                                          Disposal old_cell) {
    VCell* const leaving = GetObjectAt(position);
    VCell* const arriving = cell.get();
    // Going on with nothing on either side would make an empty column just to store null in it.
    if (!leaving && !arriving) return nullptr;

    // The old object is told while it is still stored. The new one is told last, when it is in
    // place and its views have been moved over it, so its hook finds the grid complete.
    ReleaseObject(leaving, position, old_cell);
    std::unique_ptr<VCell> replaced = PutObjectAt(position, std::move(cell));
    if (old_cell == Disposal::kDispose) replaced.reset();
    if (arriving) {
        attached_views_.SetPlace(*arriving, position);
        if (arriving->HasAttachedViews()) {
            for (VFrame* view : arriving->GetAttachedViews())
                view->SetBounds(GetPlaceRect(position), RedrawMode::kInvalidate);
        }
        arriving->AttachToView(*this, position);
    }
    return replaced;
}

VCell& VCellView::MakeObjectAt(VCellPosition place) {
    if (VCell* object = GetObjectAt(place)) return *object;
    // The column's mark is tested first, as in `OwningAxis`, so that the kind of object made
    // matches the slot where it is stored.
    std::unique_ptr<VCell> object = place.column == kHeaderMark ? CreateRowData()
                                    : place.row == kHeaderMark  ? CreateColumnData()
                                    : place.row == kFooterMark  ? CreateColumnFooterData()
                                                                : CreateCell();
    VCell& made = *object;
    PutObjectAt(place, std::move(object));
    return made;
}

/// Tells an object, if there is one, that it is about to leave the grid.
void VCellView::ReleaseObject(VCell* object, VCellPosition place, Disposal disposal) {
    if (!object) return;
    // The object's views lose their place before its hooks run. This does not take the object out
    // of the store: the caller must do that afterwards.
    attached_views_.SetPlace(*object, kNoCell);
    object->DetachFromView(*this, place);
    if (disposal == Disposal::kDispose) object->PrepareDispose(*this, place);
}

// Inserting and deleting lines

void VCellView::InsertLines(Axis axis, int32_t before, int32_t count, AdjustSelection adjust) {
    const int32_t old_count = Lines(axis).GetCount();
    // The count is cut to the room left below `kLastPossibleLine`. In a full grid that leaves 0,
    // and nothing happens.
    count = std::min(count, kLastPossibleLine - old_count);
    if (count < 1 || before < 1) return;
    before = std::min(before, old_count + 1);
    // Declared before any change, so that it is destroyed after `LineSizesChanged` and can compare
    // old and new positions.
    StLockedPanes locked_panes(*this, axis);
    locked_panes.LinesInserted(before, count);

    // An append moves nothing: what was already stored beyond the last line now belongs to the new
    // lines. Otherwise, inserting 3 lines first disposes of the last 3 possible ones.
    if (before <= old_count) {
        // Whatever was stored beyond the grid has no room to move into.
        DisposeLines(axis, kEndOfSheet - count + 1, count);
        // The store and the records of attached views must shift by the same amount, or views
        // would end up over the wrong cells.
        InsertStored(axis, before, count);
        attached_views_.Shift(axis, before, count);
    }
    if (adjust == AdjustSelection::kYes) {
        for (VCellRange& range : selection_) range.AdjustForInserted(axis, before, count);
        // The current cell moves with its line, but no further than `kEndOfSheet`. The limit is
        // applied to the step, so the sum cannot overflow.
        if (current_cell_[axis] >= before)
            current_cell_[axis] += std::min(count, kEndOfSheet - current_cell_[axis]);
    }
    // The count grows only after the stored lines have moved, so `UpdateBandView` finds data
    // objects at their new places.
    GrowLineCount(axis, count);
    LineSizesChanged(axis);
}

void VCellView::GrowLineCount(Axis axis, int32_t count) {
    std::vector<PanePart> bands{HeaderOf(axis)};
    if (axis == Axis::kColumns) bands.push_back(PanePart::kColumnFooter);
    VGridLines& lines = MutableLines(axis);
    // With no tracked band the count is set in one go. Otherwise it rises line by line, from 10
    // through 11 and 12 to 13 for three lines, and the views of all the listed bands are updated
    // at each step, even if just one is tracked.
    if (std::ranges::none_of(bands, [this](PanePart band) { return TracksBandView(band); })) {
        return lines.SetCount(lines.GetCount() + count);
    }
    for (; count > 0; --count) {
        lines.SetCount(lines.GetCount() + 1);
        for (const VSplittedPane* pane : GetPanes()) {
            for (PanePart band : bands) {
                if (VCellScrolledView* view = GetPartView(pane, band)) UpdateBandView(*view);
            }
        }
    }
}

void VCellView::DeleteLines(Axis axis, int32_t first, int32_t count, AdjustSelection adjust) {
    const int32_t old_count = Lines(axis).GetCount();
    if (first < 1 || first > old_count || count < 1) return;
    if (adjust == AdjustSelection::kYes && current_cell_[axis] >= first) {
        if (current_cell_[axis] - first >= count) {
            current_cell_[axis] -= count;
        } else {
            SetCurrentCell(kNoCell, ScrollIntoView::kNo, RedrawMode::kNone);
        }
    }

    count = std::min(count, old_count - first + 1);
    StLockedPanes locked_panes(*this, axis);
    locked_panes.LinesDeleted(first, count);
    // Objects are disposed of while the old count still holds. This also moves down what is stored
    // beyond the grid.
    DisposeLines(axis, first, count);
    MutableLines(axis).SetCount(old_count - count);
    if (adjust == AdjustSelection::kYes) {
        // Ranges that lay apart can meet once the lines between them are gone, so the list is
        // merged again.
        for (VCellRange& range : selection_) range.AdjustForDeleted(axis, first, count);
        MergeSelection();
    }
    LineSizesChanged(axis);
}

void VCellView::DeleteColumns(int32_t first, int32_t count, ViewRemoval cell_views, AdjustSelection adjust) {
    if (cell_views == ViewRemoval::kThroughPanes) {
        // When nothing would be deleted, `last` is 0 and the range is empty, as its right edge
        // lies before its left. The rows run to the end of the sheet to include cells stored below
        // the last row.
        const int32_t last = LastDeletedLine(Columns(), first, count);
        for (auto [position, cell] : CellsIn({first, 1, last, kEndOfSheet})) {
            // Taking the views away may purge the cell. The walk allows that because it searches
            // again from the position, but `cell` must not be used afterwards.
            if (cell->HasAttachedViews())
                AttachCellView(position, nullptr, PaneScope::kAll, Disposal::kDispose);
        }
    }
    DeleteLines(Axis::kColumns, first, count, adjust);
}

void VCellView::DeleteRows(int32_t first, int32_t count, Disposal title_views, AdjustSelection adjust) {
    if (title_views == Disposal::kKeep) {
        for (auto [row, stored] :
             Rows().GetStoredLines().Between(first, LastDeletedLine(Rows(), first, count))) {
            const VCell* title = stored->GetData();
            // `Remove` shortens the list being read, so the front is fetched anew each time until
            // none is left. This must come before `DeleteLines`, which disposes of the views still
            // on record.
            while (title && title->HasAttachedViews())
                attached_views_.Remove(*title->GetAttachedViews().front());
        }
    }
    DeleteLines(Axis::kRows, first, count, adjust);
}

/// Tells and deletes everything that is stored in some lines, and moves what follows down.
void VCellView::DisposeLines(Axis axis, int32_t first, int32_t count) {
    // One is taken off first, so that 1 and `kEndOfSheet` give exactly `kEndOfSheet` without
    // passing it.
    const int32_t last = first + (count - 1);
    const auto release = [this](VCellPosition place) {
        ReleaseObject(GetObjectAt(place), place, Disposal::kDispose);
    };
    const auto release_cells = [this](const VCellRange& range) {
        for (auto [position, cell] : CellsIn(range)) ReleaseObject(cell, position, Disposal::kDispose);
    };

    // The cells of rows are kept in the columns, so they are released in one walk across them. The
    // loop below then has just the row titles left, whereas for columns it releases cells, footer
    // and title together.
    if (axis == Axis::kRows) release_cells(VCellRange::OfLines(axis, first, last));
    for (auto [line, stored] : Lines(axis).GetStoredLines().Between(first, last)) {
        if (axis == Axis::kColumns) {
            release_cells(VCellRange::OfLines(axis, line, line));
            release({line, kFooterMark});
        }
        release(VCellPosition::Along(axis, line, kHeaderMark));
    }
    // Deleting comes after every object has been told, so a hook can still find the others in the
    // store.
    DeleteStored(axis, first, count);
    attached_views_.Shift(axis, first, -count);
}

void VCellView::SetLineCount(Axis axis, int32_t count) {
    count = std::clamp(count, 0, kLastPossibleLine);
    const int32_t old_count = Lines(axis).GetCount();
    if (count < old_count) DeleteLines(axis, count + 1, old_count - count, AdjustSelection::kYes);
    if (count > old_count) AppendLines(axis, count - old_count, AdjustSelection::kYes);
}

// Sizes

void VCellView::SetLineSize(Axis axis, int32_t line, int32_t size, RedrawMode mode) {
    const StLockedPanes locked_panes(*this, axis);
    // The old size must be read before the change, since `LineResized` needs the difference.
    const int32_t old_size = Lines(axis).GetSize(line, Zoom::kUnzoomed);
    if (MutableLines(axis).SetSize(line, size)) LineResized(axis, line, old_size, mode);
}

void VCellView::SetLineShown(Axis axis, int32_t line, bool shown, RedrawMode mode) {
    const StLockedPanes locked_panes(*this, axis);
    const int32_t old_size = Lines(axis).GetSize(line, Zoom::kUnzoomed);
    MutableLines(axis).SetShown(line, shown);
    LineResized(axis, line, old_size, mode);
}

void VCellView::LineResized(Axis axis, int32_t line, int32_t old_size, RedrawMode mode) {
    if (line_options_[axis].fit_to_view && line > 0) {
        DistributeAfter(MutableLines(axis), line, old_size - Lines(axis).GetSize(line, Zoom::kUnzoomed));
    }
    if (!IsRefreshSuspended()) LineSizesChanged(axis, mode);
}

void VCellView::CellAreaResized(Axis axis, int32_t change) {
    const VLineOptions& options = line_options_[axis];
    if (options.fit_to_view) DistributeAfter(MutableLines(axis), 0, change);
    // Scrolling by lines needs this even when no line changed size, because the scroll extent
    // depends on the height or width of the view.
    if (options.fit_to_view || options.scroll_by_lines) LineSizesChanged(axis);
}

void VCellView::LineSizesChanged(Axis axis, RedrawMode mode) {
    const int32_t extent = GetScrollExtent(axis);
    bool extent_changed = false;
    for (const VSplittedPane* pane : GetPanes()) {
        VCellScrolledView* view = GetPartView(pane);
        if (!view || view->GetContentSize(axis) == extent) continue;
        view->SetContentSizeAlong(axis, extent, Relayout::kNo, mode);
        extent_changed = true;
    }
    // The panes took their new extents without a layout, so one pass here serves them all.
    if (extent_changed) ResizePanes();
    // Whatever redraws the whole grid redraws the attached views too. Thousands of them would ask for it one
    // by one.
    const bool redraw_alone = mode == RedrawMode::kNone && axis == Axis::kRows;
    // With `kNone` nothing redraws the whole grid, so when rows change the attached views ask for
    // it themselves.
    MoveAttachedViews(axis, redraw_alone ? RedrawMode::kInvalidate : RedrawMode::kNone);
    Invalidate(mode);
}

int32_t VCellView::GetScrollExtent(Axis axis) const {
    const VGridLines& lines = Lines(axis);
    const int32_t extent = lines.GetExtent(Zoom::kZoomed);
    const VCellScrolledView* view = GetPartView(GetPanes().First());
    if (!line_options_[axis].scroll_by_lines || !view) return extent;

    // Leave room after the last line, so that the last page starts on a border.
    const int32_t last_page = extent - view->GetViewSize(axis);
    const int32_t cut_line = lines.LineAt(last_page, Zoom::kZoomed);
    if (cut_line == 0 || lines.GetStart(cut_line, Zoom::kZoomed) == last_page) return extent;
    return lines.GetEnd(cut_line, Zoom::kZoomed) + view->GetViewSize(axis);
}

int32_t VCellView::GetDefaultColumnWidth(int32_t, int32_t, int32_t) {
    return GetColumnWidth(0, Zoom::kUnzoomed);
}

int32_t VCellView::GetDefaultRowHeight(int32_t, int32_t, int32_t) {
    return GetRowHeight(0, Zoom::kUnzoomed);
}

VRect VCellView::GetCellRect(VCellPosition cell, Zoom zoom) const {
    // This uses the column's own edge and width, not `GetColumnPosition` and `GetColumnSize`, so
    // overriding those does not change this rectangle.
    return {GetColumnLeft(cell.column, zoom), GetRowTop(cell.row, zoom), GetColumnWidth(cell.column, zoom),
            GetRowHeight(cell.row, zoom)};
}

}  // namespace oldpack
