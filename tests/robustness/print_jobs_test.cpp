// Whatever the sheet, the settings and the paper: each cell is on paper once, and whole or as a row of #.

#include <map>

#include "graphics/graphics.h"
#include "graphics/painter/printer_painter.h"
#include "graphics/print/print_session.h"
#include "robustness/cases.h"
#include "sheet/printing/sheet_pages.h"
#include "sheet/printing/sheet_printing.h"
#include "support/drawn_lines.h"
#include "support/printer_defaults.h"
#include "support/test_sheet.h"
#include "values/numbers.h"

namespace {

constexpr std::array kScales{50, 75, 100, 100};
constexpr std::array<VExtent, 3> kPapers{{{794, 1123}, {1123, 1587}, {500, 400}}};

class RandomJob {
public:
    explicit RandomJob(Case& current) : current_(current) {
        session_.SetLandscape(current_.OneIn(3));
        session_.SetScale(current_.OneOf(kScales));
        if (current_.OneIn(2)) session_.SetPaperSizeInPixels(current_.OneOf(kPapers));
        tsPrintSettings& settings = sheet_->Printing().Settings();
        settings.centered = current_.OneIn(2);
        settings.print_grid = current_.OneIn(2);
        if (current_.OneIn(2)) settings.margins.left = static_cast<int16_t>(current_.Below(80));
        FillSheet();
        if (current_.OneIn(2)) {
            first_ = {1 + Below(columns_), 1 + Below(rows_)};
            settings.print_area = tsRangeList({{first_.column, first_.row, columns_, rows_}});
        }
        for (const auto [cell, content] : sheet_->CellsIn({first_.column, first_.row, columns_, rows_}))
            expected_[std::wstring(
                content->GetDisplayText(*sheet_, cell, sheet_->GetCellStyle(cell)).View())];
        current_.Note("scale " + std::to_string(session_.GetScale()) + ", landscape " +
                      std::to_string(session_.IsLandscape()) + ", paper " +
                      std::to_string(session_.GetPaperSize().width) + " by " +
                      std::to_string(session_.GetPaperSize().height));
    }

    void Print() {
        const HDC device = session_.GetInfoDC();
        const tsSheetPages pages(*sheet_, session_, false);
        for (int32_t page = 1; page <= pages.GetPageCount(); ++page) {
            for (const DrawnLine& line : LinesDrawn(device, [&](HDC dc) { Draw(pages, page, device, dc); }))
                Read(line, device);
        }
        int32_t missing = 0;
        for (const auto& [text, count] : expected_) {
            EXPECT_LE(count, 1) << std::string(text.begin(), text.end());
            missing += count == 0;
        }
        EXPECT_EQ(missing, shortened_);
    }

private:
    int32_t Below(int32_t limit) { return static_cast<int32_t>(current_.Below(limit)); }

    void FillSheet() {
        for (int32_t column = 1; column <= columns_; ++column)
            sheet_->ResizeLine(Axis::kColumns, column, 30 + Below(120));
        for (int32_t row = 1; row <= rows_; ++row) sheet_->ResizeLine(Axis::kRows, row, 17 + Below(60));
        for (int32_t row = 1; row <= rows_; ++row) {
            for (int32_t column = 1; column <= columns_; ++column) {
                if (row < rows_ && current_.OneIn(3)) continue;
                const int32_t number = 1'000'000 * (1 + Below(9)) + 1000 * row + column;
                sheet_->SetCellValue({column, row}, std::make_unique<VReal>(number), tsEntry::kRaw);
            }
        }
    }

    static void Draw(const tsSheetPages& pages, int32_t page, HDC device, HDC dc) {
        const double scale = ::GetDeviceCaps(device, LOGPIXELSX) / static_cast<double>(gScreenDpiX);
        VPrinterPainter painter(dc, scale, scale);
        painter.PushOrigin(-TruncateToPixel(::GetDeviceCaps(device, PHYSICALOFFSETX) / scale),
                           -TruncateToPixel(::GetDeviceCaps(device, PHYSICALOFFSETY) / scale));
        pages.DrawPage(painter, page);
    }

    void Read(const DrawnLine& line, HDC device) {
        const bool is_on_paper = line.place.x >= 0 && line.place.y >= 0 &&
                                 line.place.x + line.width <= ::GetDeviceCaps(device, HORZRES) &&
                                 line.place.y <= ::GetDeviceCaps(device, VERTRES);
        EXPECT_TRUE(is_on_paper) << std::string(line.text.begin(), line.text.end());
        const auto found = expected_.find(line.text);
        found == expected_.end() ? ++shortened_ : ++found->second;
    }

    Case& current_;
    PrinterDefaults defaults_;
    VPrintSession session_;
    TestSheet sheet_;
    int32_t columns_ = 1 + Below(14);
    int32_t rows_ = 1 + Below(60);
    tsCellPosition first_{1, 1};
    std::map<std::wstring, int32_t> expected_;  ///< How often each number was printed.
    int32_t shortened_ = 0;
};

TEST(PrintJobs, HaveEachCellOnceAndWhole) {
    RunCases(20, [](Case& current) { RandomJob(current).Print(); });
}

}  // namespace
