// Whatever the sheet, the settings and the paper: each cell is on paper once, and whole or as a row of #.

#include <map>

#include "graphics/graphics.h"
#include "graphics/painter/printer_painter.h"
#include "graphics/print/print_session.h"
#include "robustness/cases.h"
#include "sheet/printing/band_printer.h"
#include "sheet/printing/sheet_pages.h"
#include "sheet/printing/sheet_printing.h"
#include "support/drawn_lines.h"
#include "support/printer_defaults.h"
#include "support/test_sheet.h"
#include "values/numbers.h"

namespace {

// 100 is there twice, so that about half of the jobs are printed unscaled.
constexpr std::array kScales{50, 75, 100, 100};
constexpr std::array<VExtent, 3> kPapers{{{794, 1123}, {1123, 1587}, {500, 400}}};

// A random sheet with random settings. The constructor fills the sheet and notes the text of each
// cell to be printed. PrintPages or PrintBands then draws the job and counts those texts. An
// object is good for one printing, as the counts are not reset.
class RandomJob {
public:
    RandomJob(Case& current, bool in_form) : current_(current) {
        session_.SetLandscape(current_.OneIn(3));
        session_.SetScale(current_.OneOf(kScales));
        if (current_.OneIn(2)) session_.SetPaperSizeInPixels(current_.OneOf(kPapers));
        tsPrintSettings& settings = sheet_->Printing().Settings();
        settings.centered = current_.OneIn(2);
        settings.print_grid = current_.OneIn(2);
        if (current_.OneIn(2)) settings.margins.left = static_cast<int16_t>(current_.Below(80));
        FillSheet();
        settings.print_headers = current_.OneIn(3);
        if (in_form) {
            // The job prints all cells, and repeats none.
        } else if (current_.OneIn(3)) {
            // The titles fit every page beside the tallest row.
            settings.titles = {{1, Below(2)}, {1, 1 + Below(2)}};
        } else if (current_.OneIn(2)) {
            // The area starts somewhere in the filled block and goes on to its last column and
            // row, so it has at least one cell. Cells before it are not expected on paper.
            first_ = {1 + Below(columns_), 1 + Below(rows_)};
            settings.print_area = tsRangeList({{first_.column, first_.row, columns_, rows_}});
        }
        for (const auto [cell, content] : sheet_->CellsIn({first_.column, first_.row, columns_, rows_})) {
            const VText text = content->GetDisplayText(*sheet_, cell, sheet_->GetCellStyle(cell));
            // With titles of {{1, 0}, {1, 2}}, no column but rows 1 and 2 are repeated, so the
            // texts of these two rows may be printed more than once.
            const bool is_title =
                cell.column <= settings.titles.horizontal.last || cell.row <= settings.titles.vertical.last;
            expected_[std::wstring(text.View())] = {.may_repeat = is_title};
        }
        current_.Note("scale " + std::to_string(session_.GetScale()) + ", landscape " +
                      std::to_string(session_.IsLandscape()) + ", paper " +
                      std::to_string(session_.GetPaperSize().width) + " by " +
                      std::to_string(session_.GetPaperSize().height));
    }

    void PrintBands() {
        const HDC device = session_.GetInfoDC();
        const double scale = ScaleOf(device);
        tsBandPrinter bands(*sheet_);
        // A narrow band ends within a column, and those beyond it are missing.
        const int32_t width = current_.OneIn(2) ? kLargestPosition : 30 + Below(1000);
        // The last one only has the headers and the margins.
        for (int32_t left = bands.GetPrintHeight(true), last = 0; last < rows_;
             left = bands.GetPrintHeight(false)) {
            // From 120 to 519 high, but no more than what is left.
            const int32_t height = std::min(left, 120 + Below(400));
            const std::vector<DrawnLine> lines = LinesDrawn(device, [&](HDC dc) {
                VPrinterPainter painter(dc, scale, scale);
                // The printer of bands keeps its place between calls and answers the last row it
                // has reached, which ends the loop at `rows_`.
                last = bands.PrintRows(painter, {width, height});
            });
            for (const DrawnLine& line : lines) {
                Count(line.text);
                EXPECT_LE(line.place.y, height * scale) << std::string(line.text.begin(), line.text.end());
                // Headers and shortened numbers are not held to the width. The 1.0 allows for
                // rounding, and makes the sum a double, which does not overflow for
                // kLargestPosition.
                if (expected_.contains(line.text))
                    EXPECT_LE(line.place.x + line.width, (width + 1.0) * scale);
            }
        }
        if (width == kLargestPosition) ExpectAll();
    }

    void PrintPages() {
        const HDC device = session_.GetInfoDC();
        const tsSheetPages pages(*sheet_, session_, false);
        for (int32_t page = 1; page <= pages.GetPageCount(); ++page) {
            const std::vector<DrawnLine> lines =
                LinesDrawn(device, [&](HDC dc) { Draw(pages, page, device, dc); });
            for (const DrawnLine& line : lines) Read(line, device);
        }
        ExpectAll();
    }

private:
    // What is known of a cell's text: how often it was drawn, and whether it belongs to a title.
    struct Printed {
        int32_t count = 0;
        bool may_repeat = false;
    };

    void ExpectAll() const {
        int32_t missing = 0;
        bool has_titles = false;
        for (const auto& [text, printed] : expected_) {
            EXPECT_TRUE(printed.count <= 1 || printed.may_repeat) << std::string(text.begin(), text.end());
            missing += printed.count == 0;
            has_titles |= printed.may_repeat;
        }
        // A missing text must have been replaced by a shortened one. Titles are shortened again on
        // each page: two narrow cells in a title row on three pages make 2 missing and 6
        // shortened. Without titles both numbers have to agree.
        EXPECT_LE(missing, shortened_);
        if (!has_titles) EXPECT_EQ(missing, shortened_);
    }

    int32_t Below(int32_t limit) { return static_cast<int32_t>(current_.Below(limit)); }

    void FillSheet() {
        // Columns are 30 to 149 wide, so the narrow ones may have no room for seven digits.
        for (int32_t column = 1; column <= columns_; ++column)
            sheet_->ResizeLine(Axis::kColumns, column, 30 + Below(120));
        for (int32_t row = 1; row <= rows_; ++row) sheet_->ResizeLine(Axis::kRows, row, 17 + Below(60));
        for (int32_t row = 1; row <= rows_; ++row) {
            for (int32_t column = 1; column <= columns_; ++column) {
                // Cells are left out at random, but not in the last row, so the content reaches
                // `columns_` and `rows_` in every job.
                if (row < rows_ && current_.OneIn(3)) continue;
                // The number tells its cell, so no two texts are the same: 3,012,005 stands in row
                // 12 and column 5. This holds as long as there are fewer than 1000 rows and
                // columns.
                const int32_t number = 1'000'000 * (1 + Below(9)) + 1000 * row + column;
                sheet_->SetCellValue({column, row}, std::make_unique<VReal>(number), tsEntry::kRaw);
                if (current_.OneIn(4)) {
                    sheet_->ApplyStyle(tsRange::OfCell({column, row}),
                                       {.placement = {.horizontal = tsHorizontalAlignment::kLeft}});
                }
            }
        }
    }

    // Device pixels for each pixel of the screen: 600 dpi on paper and 96 on the screen give 6.25.
    static double ScaleOf(HDC device) {
        return ::GetDeviceCaps(device, LOGPIXELSX) / static_cast<double>(gScreenDpiX);
    }

    static void Draw(const tsSheetPages& pages, int32_t page, HDC device, HDC dc) {
        const double scale = ScaleOf(device);
        VPrinterPainter painter(dc, scale, scale);
        // A printer's context starts at the corner of the printable area, while the page is laid
        // out from the edge of the paper. With an offset of 100 device pixels and a scale of 6.25,
        // the origin moves back by 16.
        painter.PushOrigin(-TruncateToPixel(::GetDeviceCaps(device, PHYSICALOFFSETX) / scale),
                           -TruncateToPixel(::GetDeviceCaps(device, PHYSICALOFFSETY) / scale));
        pages.DrawPage(painter, page);
    }

    void Read(const DrawnLine& line, HDC device) {
        // In device pixels from the corner of the printable area, whose size HORZRES and VERTRES
        // give.
        const bool is_on_paper = line.place.x >= 0 && line.place.y >= 0 &&
                                 line.place.x + line.width <= ::GetDeviceCaps(device, HORZRES) &&
                                 line.place.y <= ::GetDeviceCaps(device, VERTRES);
        EXPECT_TRUE(is_on_paper) << std::string(line.text.begin(), line.text.end());
        Count(line.text);
    }

    void Count(const std::wstring& text) {
        // Looked up with `find`, since `[]` would add the headers to the expected texts. A number
        // without room is drawn with # or +, which the full texts, being plain positive numbers,
        // do not have.
        const auto found = expected_.find(text);
        if (found != expected_.end()) {
            ++found->second.count;
        } else if (text.find_first_of(L"#+") != text.npos) {
            ++shortened_;  // The others are headers.
        }
    }

    // Has to stay the first member: members are initialised in the order of their declaration, and
    // `columns_` and `rows_` draw their numbers from it through Below.
    Case& current_;
    // Stands before the session, so that it is there when the session is made and outlasts it.
    PrinterDefaults defaults_;
    VPrintSession session_;
    TestSheet sheet_;
    int32_t columns_ = 1 + Below(14);
    int32_t rows_ = 1 + Below(60);
    tsCellPosition first_{1, 1};
    // By the text of the cell, which is unique in the sheet.
    std::map<std::wstring, Printed> expected_;
    // Drawn texts that stand for a number without room, counted anew on each page that repeats
    // them.
    int32_t shortened_ = 0;
};

TEST(PrintJobs, HaveEachCellOnceAndWhole) {
    RunCases(20, [](Case& current) { RandomJob(current, false).PrintPages(); });
}

TEST(PrintJobs, HaveEachCellOfAFormOnceAndWhole) {
    RunCases(20, [](Case& current) { RandomJob(current, true).PrintBands(); });
}

}  // namespace
