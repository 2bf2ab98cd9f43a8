#include "devhost/person/editors.h"

#include "devhost/database/reports.h"
#include "support/dialog_test.h"
#include "support/sample_database.h"

namespace {

class HostEditors : public DialogTest {
protected:
    std::wstring SelectedNames() const {
        std::wstring names;
        for (int32_t i = 1; i <= products_.SelectionSize(); ++i)
            names += products_.Selected(i)[0].AsText() + L" ";
        return names;
    }

    SampleDatabase database_;
    devhost::Table& products_ = *TestHost().Get<devhost::Database>().FindTable(1);
};

TEST_F(HostEditors, QueryAndSortChangeTheSelectionUnlessCancelled) {
    Expect(L"HostQuery")
        .Choose(L"vField", 2)
        .Choose(L"vComparison", 4)
        .Type(L"vValue", L"True")
        .Click(L"bOK")
        .Screenshot()
        .Type(L"vValue", L"40")
        .Click(L"bOK");
    devhost::EditQuery(TestHost(), products_);
    EXPECT_EQ(SelectedNames(), L"Desk Chair Shelf ");
    for (const auto& [button, names] :
         {std::pair(L"bCancel", L"Desk Chair Shelf "), {L"bOK", L"Shelf Desk Chair "}}) {
        Expect(L"HostSort").Click(L"vDescending").Screenshot().Click(button);
        devhost::EditSort(TestHost(), products_);
        EXPECT_EQ(SelectedNames(), names);
    }
}

TEST_F(HostEditors, AReportNeedsAColumn) {
    Expect(L"HostReport")
        .Click(L"bOK")
        .Click(L"bAdd")
        .Choose(L"vFields", 3)
        .Click(L"bAdd")
        .Click(L"vSum")
        .Screenshot()
        .Click(L"bOK");
    devhost::Report report = {.table = 1};
    ASSERT_TRUE(devhost::EditReport(TestHost(), report));
    ASSERT_EQ(report.columns.size(), 2u);
    EXPECT_EQ(report.columns[0].statistics, 0);
    EXPECT_EQ(report.columns[1].field, (HostField{1, 3}));
    EXPECT_EQ(report.columns[1].statistics, 1);
}

TEST_F(HostEditors, AFormulaHasToBeReadable) {
    Expect(L"HostFormula").Click(L"bOK").Screenshot().Type(L"vFormula", L"1+2").Click(L"bOK");
    EXPECT_EQ(devhost::EditFormula(TestHost(), L"1+"), L"1+2");
}

}  // namespace
