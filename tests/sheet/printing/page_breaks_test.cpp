#include "sheet/printing/page_breaks.h"

#include "sheet/printing/sheet_printing.h"
#include "support/canvas.h"
#include "support/test_sheet.h"

namespace {

using Lines = std::vector<int32_t>;

/// Its columns are 100 pixels wide.
class PageBreaks : public testing::Test {
protected:
    PageBreaks() { sheet_->ResizeLine(Axis::kColumns, 0, 100); }

    Lines ColumnBreaks(int32_t room) const { return FindPageBreaks(*sheet_, Axis::kColumns, room, 10); }

    TestSheet sheet_;
};

TEST_F(PageBreaks, FallWhereTheNextLineNoLongerFits) {
    EXPECT_EQ(ColumnBreaks(300), (Lines{4, 7, 10}));
    EXPECT_EQ(ColumnBreaks(299), (Lines{3, 5, 7, 9}));
    EXPECT_EQ(ColumnBreaks(-5), (Lines{1, 2, 3, 4, 5, 6, 7, 8, 9, 10}));
    sheet_->ResizeLine(Axis::kColumns, 2, 500);
    sheet_->ShowLine(Axis::kColumns, 4, false);
    EXPECT_EQ(ColumnBreaks(300), (Lines{2, 3, 7, 10}));
}

TEST_F(PageBreaks, LeaveRoomForTitlesAndCanBeForced) {
    sheet_->Printing().Settings().titles[Axis::kColumns] = {1, 2};
    EXPECT_EQ(ColumnBreaks(400), (Lines{5, 7, 9}));
    TogglePageBreak(*sheet_, Axis::kColumns, 2);
    TogglePageBreak(*sheet_, Axis::kColumns, 0);
    EXPECT_EQ(ColumnBreaks(400), (Lines{1, 2, 6, 8, 10}));
    EXPECT_EQ(sheet_->MeasurePrintBlock({0, 0, 400, 50}).width, 100);
    sheet_->UndoMgr().Undo();
    sheet_->UndoMgr().Undo();
    EXPECT_EQ(ColumnBreaks(400), (Lines{5, 7, 9}));
    EXPECT_EQ(sheet_->MeasurePrintBlock({0, 0, 400, 50}).width, 400);
}

TEST_F(PageBreaks, AreDrawnForThePrintersPage) {
    // Letter paper, with the session's margins of 10 mm, which are wider than the settings' on three sides.
    sheet_->Printing().Settings().margins.left = 100;
    EXPECT_EQ(GetPageSize(*sheet_), (VExtent{816, 1054}));
    EXPECT_EQ(GetPrintableSize(*sheet_), (VExtent{816 - 6 - 100 - 38, 1054 - 6 - 2 * 38}));

    Canvas canvas(800, 50);
    DrawPageBreaks(*sheet_, canvas, {0, 0, 800, 50}, Zoom::kZoomed);
    EXPECT_TRUE(canvas.Ink().IsEmpty());
    TogglePageBreakDisplay(*sheet_);
    DrawPageBreaks(*sheet_, canvas, {0, 0, 800, 50}, Zoom::kZoomed);
    EXPECT_EQ(canvas.Ink(), VRect(599, 0, 3, 50));
}

TEST_F(PageBreaks, AreDrawnWhereverAPartOfThemIs) {
    TogglePageBreakDisplay(*sheet_);
    TogglePageBreak(*sheet_, Axis::kColumns, 3);
    sheet_->ShowLine(Axis::kColumns, 3, false);
    for (const VRect& area : {VRect(100, 0, 100, 50), VRect(200, 0, 100, 50), VRect(201, 0, 100, 50)}) {
        Canvas canvas(800, 50);
        DrawPageBreaks(*sheet_, canvas, area, Zoom::kZoomed);
        EXPECT_EQ(canvas.Ink(), VRect(199, 0, 3, 50)) << area.left;
    }
}

}  // namespace
