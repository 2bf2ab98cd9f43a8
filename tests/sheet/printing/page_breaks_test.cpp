/*
 * Checks at which columns pages break, and that the breaks drawn on the sheet lie where printed
 * pages end. A break is given as the number of the first line after it. Some tests compare lists
 * of such numbers. The drawing tests instead read a break's place from the ink on a canvas and
 * hold it against the page count of a print area that ends there.
 */
#include "sheet/printing/page_breaks.h"

#include "graphics/print/print_session.h"
#include "sheet/editing/line_looks.h"
#include "sheet/printing/sheet_pages.h"
#include "sheet/printing/sheet_printing.h"
#include "support/canvas.h"
#include "support/test_sheet.h"

namespace {

using Lines = std::vector<int32_t>;

/// A sheet whose columns are 100 pixels wide.
class PageBreaks : public testing::Test {
protected:
    PageBreaks() { sheet_->ResizeLine(Axis::kColumns, 0, 100); }

    Lines ColumnBreaks(int32_t room) const { return FindPageBreaks(*sheet_, Axis::kColumns, room, 10); }

    TestSheet sheet_;
};

TEST_F(PageBreaks, FallWhereTheNextLineNoLongerFits) {
    // Three columns fit exactly into 300 pixels, so the second page starts with column 4; one
    // pixel less leaves room for two.
    EXPECT_EQ(ColumnBreaks(300), (Lines{4, 7, 10}));
    EXPECT_EQ(ColumnBreaks(299), (Lines{3, 5, 7, 9}));
    // Where not even column 1 fits, there is a break before it as well.
    EXPECT_EQ(ColumnBreaks(-5), (Lines{1, 2, 3, 4, 5, 6, 7, 8, 9, 10}));
    sheet_->ResizeLine(Axis::kColumns, 2, 500);
    sheet_->ShowLine(Axis::kColumns, 4, false);
    // Column 2 is too wide and gets a page to itself. Hidden column 4 takes no room, so columns 3,
    // 5 and 6 share the next page.
    EXPECT_EQ(ColumnBreaks(300), (Lines{2, 3, 7, 10}));
}

TEST_F(PageBreaks, LeaveRoomForTitlesAndCanBeForced) {
    sheet_->Printing().Settings().titles[Axis::kColumns] = {1, 2};
    // Columns 1 to 4 fill the first page. On later ones the two titles take 200 of the 400 pixels,
    // which leaves room for two columns.
    EXPECT_EQ(ColumnBreaks(400), (Lines{5, 7, 9}));
    TogglePageBreak(*sheet_, Axis::kColumns, 2);
    TogglePageBreak(*sheet_, Axis::kColumns, 0);
    EXPECT_EQ(ColumnBreaks(400), (Lines{1, 2, 6, 8, 10}));
    sheet_->UndoMgr().Undo();
    sheet_->UndoMgr().Undo();
    EXPECT_EQ(ColumnBreaks(400), (Lines{5, 7, 9}));
}

TEST_F(PageBreaks, AreDrawnWhereThePrintedPagesEnd) {
    tsTessera& sheet = *sheet_;
    for (const Axis axis : kBothAxes) {
        sheet.SetLineCount(axis, 3000);
        // With lines of one pixel, the distance of a break from the edge is also the number of the
        // last line before it.
        sheet.ResizeLine(axis, 0, 1);
    }
    tsPrintSettings& settings = sheet.Printing().Settings();
    // Each canvas is too narrow in one direction for the other axis's breaks to leave ink on it.
    Canvas across(1000, 50);
    Canvas down(50, 1500);
    const auto draw = [&] {
        for (Canvas* canvas : {&across, &down}) {
            canvas->Clear();
            DrawPageBreaks(sheet, *canvas, {0, 0, 1500, 1500}, Zoom::kZoomed);
        }
    };
    const auto pages_to = [&](int32_t column, int32_t row) {
        settings.print_area = tsRangeList({{1, 1, column, row}});
        return tsSheetPages(sheet, *sheet.Printing().GetPrintSession(), false).GetPageCount();
    };
    const auto expect_breaks_of_pages = [&] {
        draw();
        // The lines reach a pixel to both sides of the border.
        const int32_t last_column = across.Ink().left + 1;
        const int32_t last_row = down.Ink().top + 1;
        // One page up to the break and two with one more line, on either axis, prove that the
        // break is neither early nor late.
        EXPECT_EQ(pages_to(last_column, last_row), 1);
        EXPECT_EQ(pages_to(last_column + 1, last_row), 2);
        EXPECT_EQ(pages_to(last_column, last_row + 1), 2);
    };

    draw();
    EXPECT_TRUE(across.Ink().IsEmpty());
    TogglePageBreakDisplay(sheet);
    expect_breaks_of_pages();
    settings.margins.left = 100;
    settings.print_headers = true;
    settings.SetText(tsPageTextPosition::kTopLeft, VText(L"Title"));
    expect_breaks_of_pages();
    sheet.Printing().GetPrintSession()->SetScale(70);
    expect_breaks_of_pages();
}

TEST_F(PageBreaks, AreDrawnWhereverAPartOfThemIs) {
    TogglePageBreakDisplay(*sheet_);
    TogglePageBreak(*sheet_, Axis::kColumns, 3);
    sheet_->ShowLine(Axis::kColumns, 3, false);
    // The line covers pixels 199 to 201. The first area holds just its left pixel and the last one
    // just its right, yet it has to be drawn whole.
    for (const VRect& area : {VRect(100, 0, 100, 50), VRect(200, 0, 100, 50), VRect(201, 0, 100, 50)}) {
        Canvas canvas(800, 50);
        DrawPageBreaks(*sheet_, canvas, area, Zoom::kZoomed);
        EXPECT_EQ(canvas.Ink(), VRect(199, 0, 3, 50)) << area.left;
    }
}

}  // namespace
