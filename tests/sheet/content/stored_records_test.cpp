/*
 * Checks the listing of formulas and the showing of hidden rows on the sheet of the input fixture,
 * where the formulas are typed with keys.
 */
#include "sheet/content/stored_records.h"

#include "sheet/input/input_fixture.h"

namespace {

using StoredRecords = InputTest;

TEST_F(StoredRecords, FormulasAreListedByColumns) {
    for (const wchar_t* cell : {L"B1", L"A3"}) {
        Select(cell);
        Type(L"=1+2");
        Press(key::kEnter);
    }
    Put(L"A1", L"text");
    // A3 comes before B1 because column A is finished first; the text in A1 is left out.
    EXPECT_EQ(ListFormulaCells(sheet_), (std::vector{At(L"A3"), At(L"B1")}));
}

TEST_F(StoredRecords, HiddenLinesAreShownFromOneOnAndUnusedRecordsGo) {
    sheet_.SetLineSize(Axis::kRows, 9, 33);
    for (const int32_t row : {2, 5, 9}) sheet_.SetLineShown(Axis::kRows, row, false);
    ShowHiddenRecords(sheet_, Axis::kRows, 5);
    // Row 2 lies before the starting row 5 and stays hidden.
    EXPECT_FALSE(sheet_.Rows().IsShown(2));
    EXPECT_EQ(sheet_.GetRowRecord(5), nullptr);
    EXPECT_EQ(sheet_.GetRowHeight(9, Zoom::kUnzoomed), 33);
}

}  // namespace
