/*
 * Checks on a bare test sheet how formula cells are listed, when a range counts as empty, and
 * which rows come back when hidden ones are shown.
 */
#include "sheet/content/stored_cells.h"

#include "support/test_sheet.h"

namespace {

TEST(StoredCells, TellWhereFormulasAndValuesAre) {
    const TestSheet sheet;
    sheet.Enter(L"B1", L"=1+2");
    sheet.Enter(L"A3", L"=B1");
    sheet.Enter(L"A1", L"text");
    sheet->ApplyStyle(Block(L"C5"), {.wrap = tsFlag::kOn});
    // The order goes by columns: A3 precedes B1 although B1 was entered first.
    EXPECT_EQ(ListFormulaCells(*sheet), (std::vector{At(L"A3"), At(L"B1")}));
    EXPECT_FALSE(IsRangeEmpty(*sheet, Block(L"B1:C9")));
    // C5 lies in this range with only a style, which does not count as content.
    EXPECT_TRUE(IsRangeEmpty(*sheet, Block(L"B2:C9")));
}

TEST(StoredCells, HiddenLinesAreShownFromOneOnAndUnusedOnesGo) {
    const TestSheet sheet;
    sheet->ResizeLine(Axis::kRows, 9, 33);
    for (const int32_t row : {2, 5, 9}) sheet->ShowLine(Axis::kRows, row, false);
    ShowHiddenLines(*sheet, Axis::kRows, 5);
    EXPECT_FALSE(sheet->IsRowShown(2));
    // Row 5 was only hidden, so its record goes once it is shown, while row 9 keeps its height.
    EXPECT_EQ(sheet->GetRowRecord(5), nullptr);
    EXPECT_EQ(sheet->GetRowHeight(9, Zoom::kUnzoomed), 33);
}

}  // namespace
