/*
 * Follows cells, and the views attached to them, through storing, replacing, purging, line changes
 * and shutdown. Cells that write their events to a shared log show the order in which the grid
 * attaches, detaches, disposes of and deletes them. Weak references show whether an attached view
 * is still alive after its cell moves, is replaced or is deleted. Further cases split the grid
 * into panes, count redraw requests and let a subclass place the views.
 */
#include "views/grid/test_grid.h"

namespace oldpack {
namespace {

using Log = std::vector<std::string>;

// Reports its life to a log it holds by reference, so the log has to outlive the cell, including
// its destructor.
class LoggingCell : public VCell {
public:
    LoggingCell(Log& log, std::string name) : log_(log), name_(std::move(name)) {}
    ~LoggingCell() override { log_.push_back(name_ + " deleted"); }

    // Makes PurgeCell leave this cell alone, unlike one made by MakeCell.
    bool IsDisposable() const override { return false; }
    void AttachToView(VCellView&, VCellPosition place) override { Note("attached", place); }
    void DetachFromView(VCellView&, VCellPosition place) override { Note("detached", place); }
    void PrepareDispose(VCellView&, VCellPosition place) override { Note("disposed", place); }

private:
    void Note(const std::string& event, VCellPosition place) {
        log_.push_back(name_ + " " + event + " " + std::to_string(place.column) + "," +
                       std::to_string(place.row));
    }

    Log& log_;
    std::string name_;
};

class CellStore : public GridTest {
protected:
    // Shutting down here, while log_ still exists, lets the remaining cells write their last
    // events; the base class is destroyed after log_ is gone.
    ~CellStore() override { root_.Shutdown(); }

    // Hands back what SetCell returns: with Disposal::kKeep that is the replaced cell, now owned
    // by the caller.
    std::unique_ptr<VCell> Put(VCellPosition place, const char* name,
                               Disposal old_cell = Disposal::kDispose) {
        return grid_.SetCell(place, std::make_unique<LoggingCell>(log_, name), old_cell);
    }
    // Keeps the order of the walk, so comparing the result checks order as well as content.
    Cells Stored(const VCellRange& range = VCellRange::WholeSheet()) const {
        Cells cells;
        for (auto [position, cell] : grid_.CellsIn(range)) cells.push_back(position);
        return cells;
    }
    // The weak reference turns null once the view is deleted, which is how the tests tell deletion
    // from mere detaching.
    VWeakRef<VFrame> Attach(VCellPosition cell, Disposal old_view = Disposal::kDispose) {
        VFrame* view = &grid_.MakeSubFrame<VFrame>();
        grid_.AttachCellView(cell, view, PaneScope::kAll, old_view);
        return view;
    }

    Log log_;
};

TEST_F(CellStore, TellsCellsAsTheyComeAndGo) {
    Put({2, 3}, "a");
    Put({2, 3}, "b");
    const std::unique_ptr<VCell> kept = Put({2, 3}, "c", Disposal::kKeep);
    // A replaced cell is detached, disposed of and deleted before its successor is attached. With
    // kKeep, b is detached and nothing more, and comes back to the caller.
    EXPECT_EQ(log_, (Log{"a attached 2,3", "a detached 2,3", "a disposed 2,3", "a deleted", "b attached 2,3",
                         "b detached 2,3", "c attached 2,3"}));
    EXPECT_NE(kept, nullptr);
}

TEST_F(CellStore, PurgesOnlyWhatIsDisposable) {
    Put({2, 3}, "a");
    grid_.MakeCell({2, 4});
    grid_.PurgeCell({2, 3});
    grid_.PurgeCell({2, 4});
    EXPECT_EQ(Stored(), (Cells{{2, 3}}));

    grid_.SetCell({2, 3}, nullptr);
    // Removing the last cell of a column leaves the column's record in place until it is purged
    // separately.
    EXPECT_NE(grid_.GetColumnRecord(2), nullptr);
    grid_.PurgeColumnRecord(2);
    EXPECT_EQ(grid_.GetColumnRecord(2), nullptr);
}

TEST_F(CellStore, WalksARangeByColumnsThenRows) {
    for (VCellPosition cell : Cells{{3, 1}, {1, 2}, {2, 9}, {2, 2}, {5, 2}, {2, kEndOfSheet}})
        grid_.MakeCell(cell);
    // Both corners belong to the range. Cell 3,1 lies above it and 1,2 to its left, so neither
    // appears.
    EXPECT_EQ(Stored({2, 2, 5, kEndOfSheet}), (Cells{{2, 2}, {2, 9}, {2, kEndOfSheet}, {5, 2}}));
    // The columns run backwards, from 3 to 2, which makes the range empty.
    EXPECT_EQ(Stored({3, 1, 2, kEndOfSheet}), Cells{});
    // Columns 3 and 4 are passed over because they have no cell in row 2.
    EXPECT_EQ(grid_.FindCellLeftInRow({5, 2}).position, (VCellPosition{2, 2}));
    EXPECT_EQ(grid_.FindCellRightInRow({2, 2}).position, (VCellPosition{5, 2}));
    EXPECT_EQ(grid_.FindCellRightInRow({5, 2}).cell, nullptr);
}

TEST_F(CellStore, ShutdownDisposesOfCellsThenFootersThenData) {
    Put({kHeaderMark, 4}, "row");
    Put({2, kHeaderMark}, "column");
    Put({2, kFooterMark}, "footer");
    Put({2, 3}, "cell");
    log_.clear();
    grid_.Shutdown();
    // Detaching and deleting are logged as well, so the other events are dropped to leave the
    // order of disposal.
    std::erase_if(log_, [](const std::string& event) { return event.find("disposed") == std::string::npos; });
    EXPECT_EQ(log_, (Log{"cell disposed 2,3", "footer disposed 2,-2", "column disposed 2,-1",
                         "row disposed -1,4"}));
}

TEST_F(CellStore, InsertingAndDeletingLinesMovesCellsSizesAndTheSelection) {
    for (Axis axis : kBothAxes) {
        SCOPED_TRACE(static_cast<int>(axis));
        const auto at = [axis](int32_t line) { return VCellPosition::Along(axis, line, 1); };
        const int32_t count = grid_.Lines(axis).GetCount();
        Put(at(2), "a");
        Put(at(8), "b");
        grid_.SetLineSize(axis, 8, 33);
        grid_.Select(VCellRange::Between(at(5), at(9)), SelectionChange::kReplace, at(8));

        // Two lines inserted at 3 push b and the current cell from 8 to 10 and the selection from
        // 5 to 9 on to 7 to 11, while a stays at 2.
        grid_.InsertLines(axis, 3, 2, AdjustSelection::kYes);
        EXPECT_EQ(Stored(), (Cells{at(2), at(10)}));
        EXPECT_EQ(grid_.GetCurrentCell(), at(10));
        grid_.DeleteLines(axis, 2, 7, AdjustSelection::kYes);
        EXPECT_EQ(Stored(), Cells{at(3)});
        EXPECT_EQ(log_.back(), "a deleted");
        EXPECT_EQ(grid_.Lines(axis).GetSize(3, Zoom::kUnzoomed), 33);
        EXPECT_EQ(grid_.GetSelection(), VCellRangeList{VCellRange::Between(at(2), at(4))});
        EXPECT_EQ(grid_.Lines(axis).GetCount(), count - 5);

        grid_.DeleteLines(axis, 2, kEndOfSheet, AdjustSelection::kYes);
        EXPECT_EQ(grid_.Lines(axis).GetCount(), 1);
        EXPECT_EQ(grid_.Part().GetContentSize(axis), grid_.Lines(axis).GetSize(0, Zoom::kZoomed));
        EXPECT_FALSE(grid_.HasSelection() || grid_.HasCurrentCell());
    }
}

TEST_F(CellStore, ACellAtTheEndOfTheSheetMakesWayForInsertedRows) {
    Put({1, kEndOfSheet}, "a");
    // No row lies beyond kEndOfSheet, so the cell cannot move down and is deleted.
    grid_.InsertLines(Axis::kRows, 1, 1, AdjustSelection::kNo);
    EXPECT_EQ(Stored(), Cells{});
    EXPECT_EQ(log_.back(), "a deleted");
}

TEST_F(CellStore, AttachedViewsFollowTheirCellsAndGoWithThem) {
    const VWeakRef<VFrame> view = Attach({2, 3});
    // Column 1 is 80 wide and the two rows above are 20 high each, giving a corner at 80, 40.
    // Later four rows lie above and column 1 is 30 wide, giving 30, 80.
    EXPECT_EQ(view->GetBounds(), VRect(80, 40, 80, 20));
    grid_.InsertLines(Axis::kRows, 1, 2, AdjustSelection::kNo);
    grid_.SetLineSize(Axis::kColumns, 1, 30);
    EXPECT_EQ(view->GetBounds(), VRect(30, 80, 80, 20));
    EXPECT_EQ(grid_.FindCellOfAttachedView(view), (VCellPosition{2, 5}));

    grid_.DeleteLines(Axis::kRows, 5, 1, AdjustSelection::kNo);
    EXPECT_EQ(view.Get(), nullptr);
}

TEST_F(CellStore, AReplacedViewIsDeletedOrLetGoAndAnUnusedCellIsPurged) {
    const VWeakRef<VFrame> first = Attach({2, 3});
    // The view replaced with kKeep is hidden and left without a parent, so the test takes
    // ownership of it.
    const VOwnedFrame<VFrame> second(Attach({2, 3}));
    const VWeakRef<VFrame> third = Attach({2, 3}, Disposal::kKeep);
    EXPECT_EQ(first.Get(), nullptr);
    EXPECT_FALSE(second->GetParent() || second->IsShown());
    EXPECT_EQ(grid_.GetAttachedView({2, 3}), third.Get());

    // The cell was made just to carry the view, so deleting the view also clears away the cell and
    // its column record.
    DeleteFrame(third);
    EXPECT_EQ(grid_.GetColumnRecord(2), nullptr);
}

TEST_F(CellStore, EveryPaneGetsItsOwnCloneOfAnAttachedView) {
    Attach({2, 3});
    // Splitting between the two attachments covers both ways to a clone: a new pane copies the
    // view already there, and a later attachment reaches both panes.
    grid_.CreateSplit(Axis::kColumns, 1, 200);
    Attach({4, 4});
    for (VSplittedPane* pane : grid_.GetPanes()) {
        EXPECT_EQ(VCellView::GetPartView(pane)->GetSubFrames().Count(), 2u);
    }
    grid_.RemoveSplit(Axis::kColumns, 1);
    EXPECT_EQ(grid_.GetAttachedView({2, 3})->GetBounds(), VRect(80, 40, 80, 20));
    // Attaching null takes the view away and lets its unused cell go; 4,4 still has its view and
    // stays.
    grid_.AttachCellView({2, 3}, nullptr, PaneScope::kAll, Disposal::kDispose);
    EXPECT_EQ(Stored(), (Cells{{4, 4}}));
}

TEST_F(CellStore, DeletedColumnsLoseTheirViewsEitherWay) {
    for (const ViewRemoval removal : {ViewRemoval::kWithCells, ViewRemoval::kThroughPanes}) {
        SCOPED_TRACE(static_cast<int>(removal));
        const VWeakRef<VFrame> gone = Attach({2, 3});
        const VWeakRef<VFrame> moved = Attach({3, 3});
        // A deletion starting at column 0 is refused as a whole, so columns 1 and 2 stay, and the
        // view with them.
        grid_.DeleteColumns(0, 3, removal, AdjustSelection::kYes);
        EXPECT_NE(gone.Get(), nullptr);
        grid_.DeleteColumns(2, 1, removal, AdjustSelection::kYes);
        EXPECT_EQ(gone.Get(), nullptr);
        EXPECT_EQ(grid_.FindCellOfAttachedView(moved), (VCellPosition{2, 3}));
    }
}

TEST_F(CellStore, TheViewOverADeletedRowsTitleMayBeKept) {
    grid_.ShowBand(PanePart::kRowHeader, true);
    VCellScrolledView& header = *VCellView::GetPartView(grid_.GetCurrentPane(), PanePart::kRowHeader);
    for (const Disposal disposal : {Disposal::kKeep, Disposal::kDispose}) {
        SCOPED_TRACE(static_cast<int>(disposal));
        const VWeakRef<VFrame> view = &grid_.MakeSubFrame<VFrame>();
        grid_.AttachViewInPart(header, {kHeaderMark, 2}, view, Disposal::kDispose);
        grid_.DeleteRows(2, 1, disposal, AdjustSelection::kYes);
        EXPECT_EQ(view.Get() != nullptr, disposal == Disposal::kKeep);
        EXPECT_EQ(grid_.GetRowRecord(2), nullptr);
    }
}

class RedrawnFrame : public VFrame {
public:
    using VFrame::VFrame;
    // Counts requests without passing them to the base class.
    void InvalidateRect(const VRect&, RedrawMode mode) override {
        requests += mode == RedrawMode::kNone ? 0 : 1;
    }

    int requests = 0;
};

// Beside a column of check boxes, an Undo that made hundreds of rows taller kept the window busy for minutes.
TEST_F(CellStore, AttachedViewsAreRedrawnWithTheWholeGridWhenRowsAreSized) {
    auto& view = grid_.MakeSubFrame<RedrawnFrame>();
    grid_.AttachCellView({2, 3}, &view, PaneScope::kCurrent, Disposal::kDispose);
    // Attaching may already have asked for a redraw, and that must not count.
    view.requests = 0;
    grid_.SetLineSize(Axis::kRows, 1, 50, RedrawMode::kInvalidate);
    EXPECT_EQ(view.GetBounds().top, 70);
    // The grid's own redraw covers the moved view. With kNone the grid does not redraw, so the
    // view has to ask for itself.
    EXPECT_EQ(view.requests, 0);
    grid_.SetLineSize(Axis::kRows, 1, 20, RedrawMode::kNone);
    EXPECT_GT(view.requests, 0);
}

class IndentedGrid : public VCellView {
public:
    using VCellView::VCellView;
    // The left edge depends on the row: 10 * 3 = 30 for the cell in row 3.
    int32_t GetColumnPosition(VCellPosition cell, Zoom) const override { return 10 * cell.row; }
    int32_t GetColumnSize(VCellPosition, Zoom) const override { return 33; }
};

TEST_F(CellStore, ASubclassPlacesTheViewsOverItsCells) {
    auto& grid = root_.MakeSubFrame<IndentedGrid>();
    for (const Axis axis : kBothAxes) grid.SetLineCount(axis, 5);
    auto& view = grid.MakeSubFrame<VFrame>();
    grid.AttachCellView({2, 3}, &view, PaneScope::kCurrent, Disposal::kDispose);
    EXPECT_EQ(view.GetBounds(), VRect(30, 40, 33, 20));
}

}  // namespace
}  // namespace oldpack
