#include "sheet/printing/pagination.h"

#include "sheet/editing/line_looks.h"
#include "sheet/printing/page_breaks.h"
#include "support/test_sheet.h"

namespace {

using Ranges = std::vector<tsRange>;

/// A sheet whose cells are 100 by 20 pixels.
class Pagination : public testing::Test {
protected:
    Pagination() {
        sheet_->ResizeLine(Axis::kColumns, 0, 100);
        sheet_->ResizeLine(Axis::kRows, 0, 20);
    }

    Ranges PagesOf(const Ranges& ranges, PerAxis<int32_t> room, tsTitleSpan title_rows = {}) const {
        const tsPagination pagination(*sheet_, ranges, {{}, title_rows}, room);
        Ranges pages;
        for (int32_t page = 1; page <= pagination.GetPageCount(); ++page)
            pages.push_back(pagination.GetPage(page));
        return pages;
    }

    /// The first and last row of each page, when four rows fit.
    std::string RowsOf(int32_t top, int32_t bottom, tsTitleSpan titles = {}) const {
        std::string rows;
        for (const tsRange& page : PagesOf({{1, top, 1, bottom}}, {500, 81}, titles))
            rows += std::to_string(page.top) + '-' + std::to_string(page.bottom) + ' ';
        return rows;
    }

    TestSheet sheet_;
};

TEST_F(Pagination, ABlockEndsBeforeTheNextPageBreak) {
    TogglePageBreak(*sheet_, Axis::kRows, 4);
    EXPECT_EQ(MeasurePrintBlock(*sheet_, {150, 30, 100, 500}), (PerAxis<int32_t>{200, 40}));
    EXPECT_EQ(MeasurePrintBlock(*sheet_, {0, 60, 100, 20}), (PerAxis<int32_t>{100, 20}));
}

TEST_F(Pagination, RunsAcrossThenDownAndNeverFillsTheLastPixel) {
    EXPECT_EQ(PagesOf({Block(L"A1:C3"), Block(L"E9")}, {201, 60}),
              (Ranges{Block(L"A1:B2"), Block(L"C1:C2"), Block(L"A3:B3"), Block(L"C3"), Block(L"E9")}));
}

// However tall it is: a single large cell would otherwise fill a thousand pages, and the numbers of those
// behind it, by which programs and people ask for pages, would depend on it.
TEST_F(Pagination, FollowsBreaksAndGivesATallRowItsOwnPage) {
    for (const int32_t row : {2, 4}) TogglePageBreak(*sheet_, Axis::kRows, row);
    sheet_->ResizeLine(Axis::kRows, 6, 500);
    EXPECT_EQ(RowsOf(2, 12), "2-3 4-5 6-6 7-10 11-12 ");
    for (const int32_t row : {4, 5, 7}) sheet_->ShowLine(Axis::kRows, row, false);
    EXPECT_EQ(RowsOf(4, 7), "6-6 ") << "hidden rows make no page";
}

TEST_F(Pagination, TitlesTakeNoneOfTheRoom) {
    EXPECT_EQ(RowsOf(1, 11, {1, 2}), "3-6 7-10 11-11 ");
    TogglePageBreak(*sheet_, Axis::kRows, 3);
    EXPECT_EQ(RowsOf(1, 11, {3, 4}), "1-6 7-10 11-11 ");
    EXPECT_EQ(RowsOf(1, 2, {1, 2}), "1-0 ") << "a page for the titles alone";
    EXPECT_EQ(RowsOf(1, 7, {7, 8}), "1-2 3-8 ") << "whole titles, though the range ends among them";
}

TEST_F(Pagination, RefusesAPageForEveryCellOfTheGrid) {
    EXPECT_THROW(PagesOf({sheet_->ClipToGrid(tsRange::WholeSheet())}, {1, 1}), tsLanguageError);
}

}  // namespace
