// Pages and bands, drawn on a bitmap. Cells are told apart by their back colours.
#include "devhost/services/alerts.h"
#include "graphics/painter/printer_painter.h"
#include "graphics/pictures/image_data.h"
#include "graphics/pictures/picture.h"
#include "model/borders/edge_list.h"
#include "sheet/printing/band_printer.h"
#include "sheet/printing/sheet_pages.h"
#include "sheet/printing/sheet_printing.h"
#include "sheet/view/text_range.h"
#include "support/canvas.h"
#include "support/test_host.h"
#include "support/test_sheet.h"

namespace {

// The ink of one cell that is filled completely, by which the tests count cells.
constexpr int32_t kCellPixels = 100 * 20;
/// Across and down. The printer has to reach the lines before it.
constexpr int32_t kFirstCell = 23 + 3;

/// A sheet whose cells are 100 by 20 pixels. A page is 816 by 1054, of which the printer cannot reach 23 on
/// each side.
class Printed : public testing::Test {
protected:
    Printed() {
        sheet_->ResizeLine(Axis::kColumns, 0, 100);
        sheet_->ResizeLine(Axis::kRows, 0, 20);
        // Grid lines would add ink of their own and spoil the counts.
        settings_.print_grid = false;
    }

    void Paint(std::wstring_view range, ColorRef color) const {
        sheet_->ApplyStyle(Block(range), {.back_color = tsColorPair::Both(color)});
    }

    /// Makes the cell the last used one, without ink.
    void EndAt(std::wstring_view cell) const {
        sheet_.Enter(cell, L" ");
        // The height is set again so that the row has its 20 pixels whatever the entry does to it.
        sheet_->ResizeLine(Axis::kRows, At(cell).row, 20);
    }

    // Lays the pages out anew at each call, so changes to the sheet or its settings count from the
    // next call on.
    tsSheetPages Pages() const { return {*sheet_, *sheet_->Printing().GetPrintSession(), true}; }

    // Returns the shared canvas, which holds this page until the next call. Tests go on reading
    // the same page from canvas_.
    const Canvas& Page(int32_t number) {
        canvas_.Clear();
        Pages().DrawPage(canvas_, number);
        return canvas_;
    }

    TestSheet sheet_;
    tsPrintSettings& settings_ = sheet_->Printing().Settings();
    Canvas canvas_{816, 1054};
};

TEST_F(Printed, PagesShowEachCellOnceAndTheTitlesEveryTime) {
    settings_.titles = {{1, 1}, {1, 2}};
    Paint(L"A1:A2", kRedRGB);
    Paint(L"B1:J2", kGreenRGB);
    Paint(L"B3:J60", kBlueRGB);
    EndAt(L"J60");
    ASSERT_EQ(Pages().GetPageCount(), 4);

    int32_t cells = 0;
    for (int32_t page = 1; page <= 4; ++page) {
        SCOPED_TRACE(page);
        EXPECT_EQ(Page(page).Count(kRedRGB, {kFirstCell, kFirstCell, 100, 40}), 2 * kCellPixels);
        // Beside the title column, six of the nine other columns fit on the odd pages and three
        // are left for the even ones. With two title rows that makes 12 and 6 cells.
        EXPECT_EQ(canvas_.Count(kGreenRGB), (page % 2 == 1 ? 12 : 6) * kCellPixels);
        cells += canvas_.Count(kBlueRGB);
    }
    // Nine columns by the 58 rows below the titles: no cell is missing or repeated where pages
    // meet.
    EXPECT_EQ(cells, 9 * 58 * kCellPixels);
    // The pages are drawn without a grid, but the sheet's own setting must not change with them.
    EXPECT_TRUE(sheet_->Settings().grid_lines_shown);
    EXPECT_EQ(Pages().MakePicture(4)->GetData()->GetSize(), (VExtent{816, 1054}));
    EXPECT_FALSE(Pages().MakePicture(5));
}

TEST_F(Printed, WithoutItsCellsAPageHasWhatLiesAroundThem) {
    Paint(L"A1:B2", kBlueRGB);
    EndAt(L"B2");
    settings_.print_headers = true;
    Pages().DrawPage(canvas_, 1, false);
    EXPECT_EQ(canvas_.Count(kBlueRGB), 0);
    // The headers remain, and they reach over both columns of 100 pixels.
    EXPECT_GT(canvas_.Ink().width, 200);
}

// A program may choose others while the print dialog is open.
TEST_F(Printed, PagesThatAreLaidOutAgainHaveTheTitlesOfNow) {
    settings_.titles[Axis::kRows] = {1, 1};
    Paint(L"A1", kBlueRGB);
    Paint(L"A2", kRedRGB);
    EndAt(L"A60");
    // Kept across the change, so that only FitTo can bring in the new titles. Page 2 must then
    // repeat the red row 2.
    tsSheetPages pages = Pages();
    settings_.titles[Axis::kRows] = {2, 2};
    pages.FitTo(*sheet_->Printing().GetPrintSession());
    pages.DrawPage(canvas_, 2);
    EXPECT_EQ(canvas_.Count(kRedRGB), kCellPixels);
}

TEST_F(Printed, CellsStayInsideTheMarginsWhenCentredOrTooLarge) {
    settings_.centered = true;
    settings_.titles[Axis::kColumns] = {1, 1};
    Paint(L"A1:G2", kBlueRGB);
    EndAt(L"G2");
    // Centred on the whole paper: (816 - 700) / 2 is 58, or 26 + 32, and (1054 - 40) / 2 is 507,
    // or 26 + 481.
    EXPECT_EQ(Page(1).Ink(), VRect(kFirstCell + 32, kFirstCell + 481, 700, 40));
    sheet_->ResizeLine(Axis::kRows, 1, 3000);
    // Rows that are too tall start at the top margin and are cut at the bottom one, which leaves
    // 1054 - 2 * 26 = 1002 pixels.
    EXPECT_EQ(Page(1).Ink(), VRect(kFirstCell + 32, kFirstCell, 700, 1002));
}

// Repeated rows may have been kept from a document whose rows were lower.
TEST_F(Printed, TitlesThatLeaveNoRoomForOtherLinesAreNotRepeated) {
    settings_.titles = {{1, 1}, {1, 2}};
    Paint(L"A1", kRedRGB);
    Paint(L"A3", kBlueRGB);
    EndAt(L"A60");
    ASSERT_EQ(Pages().GetPageCount(), 2);
    EXPECT_EQ(Page(2).Count(kRedRGB), kCellPixels);
    // The title rows now take 1000 of the 1002 pixels, so no other row would fit below them.
    // Without repetition, rows 3 to 52 fill page 2 and the rest goes to page 3.
    sheet_->ResizeLine(Axis::kRows, 2, 980);
    ASSERT_EQ(Pages().GetPageCount(), 3);
    EXPECT_EQ(Page(2).Count(kRedRGB), 0);
    EXPECT_EQ(canvas_.Count(kBlueRGB), kCellPixels);
}

TEST_F(Printed, OnPaperAColourEndsUnderTheLinesOfItsFrame) {
    Paint(L"B2", kBlueRGB);
    // An edge is set on the cell below it or to its right, so the frame around B2 also needs those
    // of B3 and C2.
    for (const wchar_t* cell : {L"B2", L"B3"})
        sheet_->Edges().SetEdges(Axis::kRows, Block(cell), {kBorderThinnest});
    for (const wchar_t* cell : {L"B2", L"C2"})
        sheet_->Edges().SetEdges(Axis::kColumns, Block(cell), {kBorderThinnest});
    EndAt(L"B2");
    Canvas paper(1400, 500);
    VPrinterPainter painter(paper.GetDC(), 5, 5);
    Pages().DrawPage(painter, 1);
    const VRect frame = paper.Ink();
    EXPECT_EQ(paper.Count(kWhiteRGB, frame.InsetBy(2, 2)), 0) << "a gap";
    // In the middle of each side, the outermost pixel has to belong to the line. Blue there would
    // mean that the colour sticks out.
    const VPoint middle = frame.Position() + VPoint{frame.width / 2, frame.height / 2};
    for (const VPoint edge : {VPoint{frame.left, middle.y}, VPoint{frame.Right() - 1, middle.y},
                              VPoint{middle.x, frame.top}, VPoint{middle.x, frame.Bottom() - 1}})
        EXPECT_NE(paper.At(edge.x, edge.y), kBlueRGB) << edge.x << ' ' << edge.y;
}

TEST_F(Printed, AHeaderAndAFooterLieAtTheEndsOfThePaper) {
    Paint(L"A1", kBlueRGB);
    EndAt(L"A1");
    settings_.style.back_color = tsColorPair::Both(kGreenRGB);
    // A blank is enough to get a header, and it adds no ink to the count of the back colour.
    settings_.SetText(tsPageTextPosition::kTopLeft, VText(L" "));
    settings_.SetText(tsPageTextPosition::kBottomRight, VText(L"#p"));
    const int32_t line = settings_.GetHeaderHeight(sheet_->Styles().fonts, canvas_);
    // The band spans the 770 pixels that the printer reaches. It is one pixel lower than the
    // height reported, and the cells start below that pixel.
    EXPECT_EQ(Page(1).Count(kGreenRGB, {0, 0, 816, 500}), 770 * (line - 1));
    EXPECT_EQ(canvas_.Count(kBlueRGB, {kFirstCell, 23 + line, 100, 20}), kCellPixels);
    const VRect footer(23, 1031 - line + 1, 770, line - 1);
    // The number stands in the last 20 pixels at the right, so the 750 before them are all green.
    EXPECT_EQ(canvas_.Count(kGreenRGB, {23, footer.top, 750, footer.height}), 750 * footer.height);
    EXPECT_LT(canvas_.Count(kGreenRGB, footer), 770 * footer.height) << "the page's number";
}

TEST_F(Printed, ACentredHeaderHasEqualRoomOnBothSides) {
    EndAt(L"A1");
    settings_.SetText(tsPageTextPosition::kTopCenter, VText(L"HHHH"));
    const VRect text = Page(1).Ink({0, 0, 816, 40});
    ASSERT_FALSE(text.IsEmpty());
    EXPECT_NEAR(text.left, 816 - text.Right(), 3);
}

TEST_F(Printed, EmptyRangesAreAskedAboutOnceAndCompactTrimsTheOthers) {
    EndAt(L"B2");
    settings_.print_area = tsRangeList({Block(L"K1:K9"), Block(L"A1:J100"), Block(L"A200")});
    devhost::Alerts& alerts = TestHost().Get<devhost::Alerts>();
    alerts.TakeShown();
    // These are the pages of A1:J100 alone, two across and two down. The two empty ranges share
    // one question and get no page.
    EXPECT_EQ(Pages().GetPageCount(), 4);
    EXPECT_EQ(alerts.TakeShown().size(), 1u);
    settings_.compact = true;
    // With false nobody is asked, and the empty ranges keep a page each. The third page is
    // A1:J100, trimmed to the used cells.
    EXPECT_EQ(tsSheetPages(*sheet_, *sheet_->Printing().GetPrintSession(), false).GetPageCount(), 3);
}

TEST_F(Printed, PaperReachesAsFarAsTheTexts) {
    EndAt(L"B2");
    sheet_.Enter(L"A1", L"Notes: delivery only on working days, and only before noon");
    const int32_t length = sheet_->GetDefaultColumnWidth(1, 1, 1) - 3;
    ASSERT_GT(length, 200);
    EXPECT_NEAR(Page(1).Ink().width, length, 8);
    // The column in which the text ends, rounded up: a length of 330 gives 431 / 100, so column 4.
    // Row 2 comes from the used cell B2.
    EXPECT_EQ(GetDrawnExtent(*sheet_), (tsCellPosition{(length + 101) / 100, 2}));
    const tsRange left_columns = Block(L"A1:C9");
    // A given range limits the extent, here to column C, though the text runs on beyond it.
    EXPECT_EQ(GetDrawnExtent(*sheet_, &left_columns), At(L"C2"));
    sheet_->ShowLine(Axis::kRows, 1, false);
    EXPECT_EQ(GetDrawnExtent(*sheet_), At(L"B2"));
    sheet_->ShowLine(Axis::kRows, 1, true);
    sheet_.Enter(L"B2", L"padded" + std::wstring(300, L' '));
    EXPECT_EQ(GetDrawnExtent(*sheet_), (tsCellPosition{(length + 101) / 100, 2})) << "spaces need no paper";
    EndAt(L"B2");

    canvas_.Clear();
    tsBandPrinter bands(*sheet_);
    // Two rows of 20 and three pixels above and below them.
    EXPECT_EQ(bands.GetPrintHeight(true), 46);
    EXPECT_EQ(bands.PrintRows(canvas_, {816, 46}), 2);
    EXPECT_NEAR(canvas_.Ink().width, length, 8);

    sheet_->ApplyStyle(Block(L"A1"), {.placement = {.horizontal = tsHorizontalAlignment::kRight}});
    EXPECT_EQ(GetDrawnExtent(*sheet_), At(L"B2")) << "it would run to the left";
    sheet_->ApplyStyle(Block(L"A1"), {.placement = {.vertical = tsVerticalAlignment::kTop,
                                                    .rotation = tsRotation::kDownwards}});
    // Turned, the text takes up rows instead of columns: a length of 330 gives 351 / 20, so row
    // 17.
    EXPECT_EQ(GetDrawnExtent(*sheet_), (tsCellPosition{2, (length + 21) / 20}));
    sheet_.Enter(L"B2", L"=ABS(\"x\")");
    EXPECT_EQ(GetDrawnExtent(*sheet_)->column, 3) << "the formula's message needs paper as well";
}

TEST_F(Printed, BandsContinueEachOtherAndEndWithTheUsedRows) {
    Paint(L"A1:B25", kBlueRGB);
    Paint(L"A11:B11", kRedRGB);
    EndAt(L"B25");
    tsBandPrinter printer(*sheet_);
    // With true, the height is that of all rows and printing starts over at the first; with false,
    // it is that of the rows still to come.
    EXPECT_EQ(printer.GetPrintHeight(true), 506);
    // The result is the last row printed so far, so it stays the same when a band takes no row.
    EXPECT_EQ(printer.PrintRows(canvas_, {816, 206}), 10);
    EXPECT_EQ(canvas_.Ink(), VRect(3, 3, 200, 200));
    EXPECT_EQ(printer.GetPrintHeight(false), 306);

    canvas_.Clear();
    EXPECT_EQ(printer.PrintRows(canvas_, {816, 16}), 10) << "a row that does not fit waits for the next band";
    EXPECT_TRUE(canvas_.Ink().IsEmpty());
    EXPECT_EQ(printer.PrintRows(canvas_, {816, 16}), 11) << "and is cut off if it does not fit there either";
    EXPECT_EQ(canvas_.Ink(), VRect(3, 3, 200, 10));
    EXPECT_EQ(canvas_.Count(kRedRGB), 200 * 10);

    sheet_->ResizeLine(Axis::kRows, 13, 100);
    // Of the 100 usable pixels row 12 takes 20, and row 13 would need all of them.
    EXPECT_EQ(printer.PrintRows(canvas_, {816, 106}), 12)
        << "and waits for the next band unless it is the first";
    EXPECT_EQ(printer.PrintRows(canvas_, {816, 1000}), 25);
    EXPECT_EQ(printer.GetPrintHeight(false), 6);

    settings_.print_headers = true;
    const int32_t header = sheet_->GetColumnHeaderHeight(Zoom::kUnzoomed);
    EXPECT_EQ(printer.GetPrintHeight(true), 586 + header);
    canvas_.Clear();
    EXPECT_EQ(printer.PrintRows(canvas_, {816, 46 + header}), 2);
    EXPECT_EQ(canvas_.Ink(), VRect(3, 3, sheet_->GetRowHeaderWidth(Zoom::kUnzoomed) + 200, header + 40));
}

// A report of the host may change the sheet as each of its pages ends.
TEST_F(Printed, NoRowIsLeftOutOrPrintedTwiceThoughRowsComeAndGoBetweenBands) {
    Paint(L"A1:B25", kBlueRGB);
    Paint(L"A11:B11", kRedRGB);
    EndAt(L"B25");
    tsBandPrinter printer(*sheet_);
    // Called for its effect alone, which is to begin at the first row.
    std::ignore = printer.GetPrintHeight(true);
    EXPECT_EQ(printer.PrintRows(canvas_, {816, 206}), 10);

    sheet_->DeleteLines(Axis::kRows, 3, 2, AdjustSelection::kYes);
    // Two printed rows have gone, so the next row is now number 9, but the same 15 rows are left.
    EXPECT_EQ(printer.GetPrintHeight(false), 306);
    sheet_->InsertLines(Axis::kRows, 1, 5, AdjustSelection::kYes);
    canvas_.Clear();
    // Five rows above move it on to 14. It is still the red one, which shows that the printer
    // follows the row and not its number.
    EXPECT_EQ(printer.PrintRows(canvas_, {816, 26}), 14);
    EXPECT_EQ(canvas_.Count(kRedRGB), 200 * 20);

    sheet_->InsertLines(Axis::kRows, 15, 1, AdjustSelection::kYes);
    EXPECT_EQ(printer.GetPrintHeight(false), 306) << "with the row that comes next now";
    sheet_->DeleteLines(Axis::kRows, 1, 14, AdjustSelection::kYes);
    sheet_.Enter(L"B3", L"This text runs on over the next column.");
    canvas_.Clear();
    // All printed rows are gone, so printing goes on at row 1 and takes the 15 that remain.
    EXPECT_EQ(printer.PrintRows(canvas_, {816, 1000}), 15);
    // The text was entered after the first bands, and the width has to take it in: the two columns
    // alone are 200 pixels.
    EXPECT_GT(canvas_.Ink().width, 220);
}

}  // namespace
