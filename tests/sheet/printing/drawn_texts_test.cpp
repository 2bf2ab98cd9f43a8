// A cell shows the same lines on every device. They are read back from metafiles of the drawings.
#include "core/scope_exit.h"
#include "graphics/graphics.h"
#include "graphics/painter/printer_painter.h"
#include "graphics/print/print_session.h"
#include "graphics/print/printer.h"
#include "model/host_refusals.h"
#include "sheet/printing/band_printer.h"
#include "sheet/printing/printed_cells.h"
#include "sheet/printing/sheet_pages.h"
#include "sheet/printing/sheet_printing.h"
#include "sheet/view/cell_painter.h"
#include "support/drawn_lines.h"
#include "support/printer_defaults.h"
#include "support/shown_sheet.h"
#include "values/numbers.h"

namespace {

using Lines = std::vector<std::wstring>;

// Runs each test with several fonts, whose name is the parameter. The sheet has six numbers in row
// 1 and three wrapped texts in row 2, in cells with no room to spare, so a width measured a little
// differently on one device would change the lines or turn a number into signs.
class DrawnTexts : public testing::TestWithParam<const wchar_t*> {
protected:
    /// Numbers that just fit their columns, and texts that just fit their rows.
    void SetUp() override {
        // Comes first, because the widths and heights below are measured with this font.
        sheet_->Styles().default_cell = sheet_->Styles().MakeDefaultCellStyle(GetParam(), 10);
        int32_t column = 0;
        for (const double number : {74179.0, 4082.1, 264.55, 184774.06, 9018605.0, 35535.78}) {
            const tsCellPosition cell{++column, 1};
            sheet_->SetCellValue(cell, std::make_unique<VReal>(number), tsEntry::kRaw);
            sheet_->ResizeLine(Axis::kColumns, column, sheet_->GetDefaultColumnWidth(column, 1, 1));
        }
        for (const wchar_t* text :
             {L"Oak chair with arms and a woven seat, oiled twice", L"Desk\rwith three drawers and a lock",
              L"Cupboard with glass doors, delivered in parts and put together at your house"}) {
            // The column counter goes on from the numbers, so the texts are in columns 7 to 9. The
            // \r in the second text is a line break of its own, besides those from wrapping.
            const tsCellPosition cell{++column, 2};
            sheet_->ResizeLine(Axis::kColumns, column, 90);
            sheet_->ApplyStyle(tsRange::OfCell(cell), {.wrap = tsFlag::kOn});
            sheet_->SetCellValue(cell, std::make_unique<VText>(text), tsEntry::kRaw);
        }
        // The height depends on how many lines the texts take, so it is measured after their
        // width, wrapping and values are set.
        sheet_->ResizeLine(Axis::kRows, 2, sheet_->GetDefaultRowHeight(2, 1, kEndOfSheet));
    }

    /// `scale` is the device's pixels for one of the window without zoom.
    template <typename Draw>
    Lines LinesOn(HDC reference, double scale, Draw draw) {
        const std::vector<DrawnLine> drawn = LinesDrawn(reference, draw);
        Lines lines;
        for (const DrawnLine& line : drawn) {
            lines.push_back(line.text);
            // Lines come in the order of drawing: the first six are the numbers of columns 1 to 6.
            // Later ones belong to the texts, whose columns are equally wide, so column 7 stands
            // for the three of them.
            const int32_t column = std::min<int32_t>(static_cast<int32_t>(lines.size()), 7);
            const int32_t room = sheet_->GetColumnWidth(column, Zoom::kUnzoomed) - 1;
            EXPECT_LE(line.width, room * scale) << std::string(line.text.begin(), line.text.end());
        }
        return lines;
    }

    // Leaves the sheet at this zoom. The block goes from 0 to 4000 pixels both ways, which takes
    // in the cells that are filled at each zoom used here.
    Lines LinesInWindow(int16_t zoom) {
        sheet_->SetZoom(zoom);
        return LinesOn(ScreenDC().Get(), zoom / 100.0, [&](HDC dc) {
            VPainter painter(dc, true);
            tsCellSpans block;
            for (const Axis axis : kBothAxes) block[axis] = sheet_->Lines(axis).GetSpansAt(0, 4000);
            tsCellPainter(*sheet_, painter, Zoom::kZoomed).DrawCells(block);
        });
    }

    template <typename Draw>
    Lines LinesOnPaper(int16_t scale, Draw draw) {
        VPrinter printer = VPrinter::OpenDefault().value();
        // The scale has to be in the printer's record before the context is made from it.
        printer.Record().dmScale = scale;
        const OwnedDC device = printer.CreateContext();
        // For example, 600 dots per inch on paper and 96 on the screen give 6.25. The cast keeps
        // the fraction, which a division of integers would lose.
        const double pixels = ::GetDeviceCaps(device.get(), LOGPIXELSX) / static_cast<double>(gScreenDpiX);
        return LinesOn(device.get(), pixels, [&](HDC dc) {
            VPrinterPainter painter(dc, pixels, pixels);
            draw(painter);
        });
    }

    PrinterDefaults defaults_;
    TestSheet sheet_;
};

TEST_P(DrawnTexts, HaveTheSameLinesAtAnyZoomAndOnPaperAtAnyScale) {
    const Lines expected = LinesInWindow(100);
    // Names the numbers outright. Comparing devices only with each other would also pass if each
    // of them showed signs in place of digits.
    EXPECT_EQ(Lines(expected.begin(), expected.begin() + 6),
              (Lines{L"74179", L"4082.1", L"264.55", L"184774.06", L"9018605", L"35535.78"}));
    EXPECT_GT(expected.size(), 6u + 9u);
    for (const int16_t zoom : {50, 75, 90, 130, 200}) EXPECT_EQ(LinesInWindow(zoom), expected) << zoom;

    VPrintSession session;
    for (const int16_t scale : {50, 80, 100}) {
        // The session and the printer's context get the same scale, as the page is laid out by one
        // and measured on the other.
        session.SetScale(scale);
        EXPECT_EQ(
            LinesOnPaper(scale,
                         [&](VPainter& page) { tsSheetPages(*sheet_, session, false).DrawPage(page, 1); }),
            expected)
            << scale;
    }
    tsBandPrinter bands(*sheet_);
    // Asked before the rows are printed, as in the other tests that print bands. The frame of 4000
    // by 1000 is large enough for the filled rows to come out in one call.
    EXPECT_GT(bands.GetPrintHeight(true), 0);
    EXPECT_EQ(LinesOnPaper(100, [&](VPainter& form) { bands.PrintRows(form, {4000, 1000}); }), expected);
}

// A font is not larger by as much as its screen has more pixels, but the columns of a document are.
TEST_P(DrawnTexts, HaveTheSameLinesOnAnyScreen) {
    const Lines expected = LinesInWindow(100);
    // The resolution is a global that other tests use too. It is put back at the end of the test,
    // however that is left.
    const ScopeExit restore([dpi = gScreenDpiX] { gScreenDpiX = dpi; });
    // The original sizes are kept, and each resolution is worked out from them. Scaling the sizes
    // of the turn before would add up its rounding.
    PerAxis<std::vector<int32_t>> sizes;
    for (const Axis axis : kBothAxes) {
        for (int32_t line = 1; line <= 9; ++line)
            sizes[axis].push_back(sheet_->Lines(axis).GetSize(line, Zoom::kUnzoomed));
    }
    for (const int32_t dpi : {120, 144, 192}) {
        gScreenDpiX = dpi;
        for (const Axis axis : kBothAxes) {
            // A column of 90 becomes 135 at 144 dots per inch, as 90 * 144 / 96 is 135.
            for (int32_t line = 1; line <= 9; ++line)
                sheet_->ResizeLine(axis, line, ::MulDiv(sizes[axis][line - 1], dpi, USER_DEFAULT_SCREEN_DPI));
        }
        for (const int16_t zoom : {50, 100, 130})
            EXPECT_EQ(LinesInWindow(zoom), expected) << dpi << ' ' << zoom;
        // Fits the number columns again at this resolution, as SetUp does, and then the row. The
        // next turn sets these sizes anew from the kept ones.
        for (int32_t column = 1; column <= 6; ++column)
            sheet_->ResizeLine(Axis::kColumns, column, sheet_->GetDefaultColumnWidth(column, 1, 1));
        sheet_->ResizeLine(Axis::kRows, 2, sheet_->GetDefaultRowHeight(2, 1, kEndOfSheet));
        EXPECT_EQ(LinesInWindow(100), expected) << "fitted at " << dpi;
    }
}

INSTANTIATE_TEST_SUITE_P(WideAndNarrow, DrawnTexts,
                         testing::Values(L"Arial", L"Courier New", L"Tahoma", L"Times New Roman"));

TEST(WrappedText, BreaksAfterAHyphenAndShowsNoHalfLine) {
    TestSheet sheet;
    // Returns the lines drawn for A1 alone. The alignment is applied in each call, so none is left
    // over from the one before, and the height is set last, so that it holds whatever the entry
    // does to the row.
    const auto lines_of = [&](const wchar_t* text, int32_t width, int32_t height,
                              tsVerticalAlignment vertical = tsVerticalAlignment::kTop) {
        sheet->ResizeLine(Axis::kColumns, 1, width);
        sheet->ApplyStyle(Block(L"A1"), {.wrap = tsFlag::kOn, .placement = {.vertical = vertical}});
        sheet.Enter(L"A1", text);
        sheet->ResizeLine(Axis::kRows, 1, height);
        Lines lines;
        for (const DrawnLine& line : LinesDrawn(ScreenDC().Get(), [&](HDC dc) {
                 VPainter painter(dc, true);
                 tsCellPainter(*sheet, painter, Zoom::kUnzoomed)
                     .DrawCells({sheet->Columns().GetSpans(1, 1), sheet->Rows().GetSpans(1, 1)});
             }))
            lines.push_back(line.text);
        return lines;
    };
    EXPECT_EQ(lines_of(L"delivery-note", 60, 99), (Lines{L"delivery-", L"note"}));
    EXPECT_EQ(lines_of(L"a delivery-note", 75, 99), (Lines{L"a delivery-", L"note"}));
    EXPECT_EQ(lines_of(L"one two", 30, 99), (Lines{L"one", L"two"}));
    // At a height of 26 the second line would be cut, so it is left out. At 9 even the first does
    // not fit, and it is shown all the same.
    EXPECT_EQ(lines_of(L"one two", 30, 26), (Lines{L"one"}));
    EXPECT_EQ(lines_of(L"one two", 30, 9), (Lines{L"one"})) << "a cell that holds something shows it";
    // The middle of the text is in the middle of the cell. The first line lies above that.
    EXPECT_EQ(lines_of(L"one two six ten zoo", 30, 46, tsVerticalAlignment::kMiddle),
              (Lines{L"one", L"two", L"six", L"ten"}));
}

// On paper, 1250000.00 would read as 50000.00.
TEST(PrintedPart, HasNoNumberWithoutItsFirstOrLastDigits) {
    // The column is too narrow for the numbers. B1 is aligned to the right and runs out into A,
    // and B2 is aligned to the left and runs out into C, so each needs another neighbour to be
    // whole.
    const ShownSheet sheet;
    const tsRange numbers = Block(L"B1:B2");
    sheet.Enter(L"B1", L"1250000");
    sheet.Enter(L"B2", L"1250000");
    sheet->ApplyStyle(numbers, {.formats = {.numeric = sheet->Styles().custom_formats.GetOrAdd(L"0.00")}});
    sheet->ApplyStyle(Block(L"B2"), {.placement = {.horizontal = tsHorizontalAlignment::kLeft}});
    sheet->ResizeLine(Axis::kColumns, 2, 50);
    const auto texts_of = [&](int32_t first_column, int32_t last_column) {
        const std::vector<DrawnLine> drawn = LinesDrawn(ScreenDC().Get(), [&](HDC dc) {
            VPainter painter(dc, true);
            tsCellPainter(*sheet, painter, Zoom::kUnzoomed)
                .DrawCells(
                    {sheet->Columns().GetSpans(first_column, last_column), sheet->Rows().GetSpans(1, 2)});
        });
        Lines texts;
        // The number of signs depends on the width, so a row of them counts as one.
        for (const DrawnLine& line : drawn) texts.push_back(line.text.starts_with(L'#') ? L"#" : line.text);
        return texts;
    };
    EXPECT_EQ(texts_of(1, 3), (Lines{L"1250000.00", L"1250000.00"}));
    // Without column A there is no room for the first digits of B1, and without column C none for
    // the last ones of B2. Such a number becomes signs. Column A by itself shows nothing of B1.
    EXPECT_EQ(texts_of(2, 3), (Lines{L"#", L"1250000.00"}));
    EXPECT_EQ(texts_of(1, 2), (Lines{L"1250000.00", L"#"}));
    EXPECT_EQ(texts_of(1, 1), Lines());

    for (const int16_t zoom : {100, 150}) {
        sheet->SetZoom(zoom);
        // Puts column B at the left edge of the window, which hides A just as a print area from B
        // on does. The origin is moved back at the same zoom, so the next turn starts from the
        // same place.
        sheet.View().MoveOriginBy({sheet->GetColumnLeft(2, Zoom::kZoomed), 0});
        const std::vector<DrawnLine> drawn = LinesDrawn(ScreenDC().Get(), [&](HDC dc) {
            VPainter painter(dc, true);
            sheet.View().DrawContent(painter, nullptr);
        });
        ASSERT_EQ(drawn.size(), 2u);
        EXPECT_TRUE(drawn[0].text.starts_with(L'#')) << zoom;
        EXPECT_EQ(drawn[1].text, L"1250000.00");
        sheet.View().MoveOriginBy({-sheet->GetColumnLeft(2, Zoom::kZoomed), 0});
    }
}

// 1234.5 was 1234, beside a ROUND that gives 1235.
TEST(DrawnNumber, IsRoundedAsEverywhereInANarrowColumn) {
    const ShownSheet sheet;
    sheet->ResizeLine(Axis::kColumns, 1, 34);
    // Each value is a half at the last digit that fits. Rounding halves to even would give 1234
    // and 0.12, and the binary number nearest to -2.675 is a little closer to zero, so rounding
    // that directly would give -2.67.
    for (const auto& [number, shown] :
         {std::pair{L"1234.5", L"1235"}, {L"-2.675", L"-2.68"}, {L"0.125", L"0.13"}}) {
        sheet.Enter(L"A1", number);
        const std::vector<DrawnLine> drawn = LinesDrawn(ScreenDC().Get(), [&](HDC dc) {
            VPainter painter(dc, true);
            sheet.View().DrawContent(painter, nullptr);
        });
        ASSERT_EQ(drawn.size(), 1u);
        EXPECT_EQ(drawn[0].text, shown) << number;
    }
}

// The paper, or the frame of a form, ends within the column.
TEST(PrintedPart, ShowsANumberWholeOrNotAtAllWhereItsOwnCellIsCut) {
    TestSheet sheet;
    sheet.Enter(L"A1", L"1234567.25");
    sheet->ApplyStyle(Block(L"A1"),
                      {.formats = {.numeric = sheet->Styles().custom_formats.GetOrAdd(L"#,##0.00")}});
    sheet->ResizeLine(Axis::kColumns, 1, 300);
    using enum tsHorizontalAlignment;
    // The column is 300 wide and the paper may end before it. A number at the right loses its end
    // at 295. At the left it needs only its own width, so 100 is enough and 40 is not. In the
    // centre it lies around 150, so it is whole at 200 and cut at 150.
    const std::tuple<tsHorizontalAlignment, int32_t, bool> cases[] = {
        {kByKind, 300, true}, {kByKind, 295, false}, {kLeft, 100, true},
        {kLeft, 40, false},   {kCenter, 200, true},  {kCenter, 150, false}};
    for (const auto& [alignment, width, is_whole] : cases) {
        sheet->ApplyStyle(Block(L"A1"), {.placement = {.horizontal = alignment}});
        const std::vector<DrawnLine> drawn = LinesDrawn(ScreenDC().Get(), [&](HDC dc) {
            VPainter painter(dc, true);
            // A new printer for each case starts again at the first row. The height is asked only
            // because that goes before printing, so its result is dropped.
            tsBandPrinter bands(*sheet);
            std::ignore = bands.GetPrintHeight(true);
            bands.PrintRows(painter, {width + kPageAllowance, 100});
        });
        ASSERT_EQ(drawn.size(), 1u);
        // Nothing between the two is accepted: the cell has either the whole number or signs, and
        // no part of its digits.
        EXPECT_EQ(drawn[0].text == L"1,234,567.25", is_whole) << static_cast<int>(alignment) << ' ' << width;
        EXPECT_EQ(drawn[0].text.starts_with(L"####"), !is_whole);
    }
}

// A formula can make thousands of lines, and each page of a tall row would have all of them.
TEST(PrintedPart, HasOnlyTheLinesOfATallCellThatShowThere) {
    TestSheet sheet;
    std::wstring text;
    for (int line = 1; line <= 100; ++line) text += std::to_wstring(line) + L'\r';
    sheet.Enter(L"A1", text);
    sheet->ResizeLine(Axis::kRows, 1, 3000);
    sheet->ApplyStyle(Block(L"A1"), {.placement = {.vertical = tsVerticalAlignment::kTop}});
    const std::vector<DrawnLine> drawn = LinesDrawn(ScreenDC().Get(), [&](HDC dc) {
        VPainter painter(dc, true);
        tsBandPrinter bands(*sheet);
        std::ignore = bands.GetPrintHeight(true);
        // The first call waits for a larger band.
        for (int band = 0; band < 2; ++band) bands.PrintRows(painter, {200, 100});
    });
    // A band of 100 pixels has room for a handful of the hundred lines. The lower bound shows that
    // it is filled, the upper one that the rest is not in the drawing.
    ASSERT_GT(drawn.size(), 4u);
    EXPECT_EQ(drawn[0].text, L"1");
    EXPECT_LT(drawn.size(), 10u);
}

// Whoever gets the file could read what is only clipped there, such as the salaries beside a print area.
TEST(PrintedPart, HasNoTextOfCellsBesideItButWhatRunsIntoIt) {
    TestSheet sheet;
    sheet.Enter(L"A1", L"5200");
    sheet.Enter(L"A2", L"Salary");
    sheet.Enter(L"A3", L"A text that is too long for its own column");
    sheet.Enter(L"C4", L"Another one that runs the other way, to the right");
    sheet.Enter(L"B9", L"Below");
    sheet.Enter(L"B5", L"Shown");
    const std::vector<DrawnLine> drawn = LinesDrawn(ScreenDC().Get(), [&](HDC dc) {
        VPainter painter(dc, true);
        // The part is column B in rows 1 to 5. Right() and the height already count the first
        // pixel beyond, so without the - 1 the spans would take in column C and row 6.
        const VRect part = sheet->GetCellRect(At(L"B1"), Zoom::kUnzoomed);
        const tsCellSpans block{sheet->Columns().GetSpansAt(part.left, part.Right() - 1),
                                sheet->Rows().GetSpansAt(0, 5 * part.height - 1)};
        tsCellPainter(*sheet, painter, Zoom::kUnzoomed).DrawCells(block);
    });
    Lines texts;
    for (const DrawnLine& line : drawn) texts.push_back(line.text);
    // The cell of the part itself comes first, and then the text from A3 that runs into it. C4
    // runs away from the part, B9 is below it, and the short contents of A1 and A2 end in their
    // own column.
    EXPECT_EQ(texts, (Lines{L"Shown", L"A text that is too long for its own column"}));
}

}  // namespace
