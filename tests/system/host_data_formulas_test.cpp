#include "devhost/database/database.h"
#include "system/command_fixture.h"

namespace {

/// The sample tables; the last product, which has no photo, is current.
class FormulasOnHostData : public CommandTest {
protected:
    FormulasOnHostData() {
        auto& database = host_.Get<devhost::Database>();
        devhost::AddSampleTables(database);
        devhost::Table& products = *database.FindTable(1);
        products.Goto(products.SelectionSize());
    }
};

}  // namespace

TEST_F(FormulasOnHostData, AnEmptyPictureIsReadSavedAndOpened) {
    Run(R"x(SetCellFormula $s 1 1 "=[Products]Photo"
           SetCellFormula $s 1 2 "=TYPE(A1)"
           SetCellField $s 1 3 1 7
           SetCellReal $s 1 4 12
           GetCellText $s 1 2)x");
    const char* reopen =
        "saved = DocumentToBlob $s\nt = NewOffscreenArea\nBlobToDocument $t $saved\n"
        "print GetCellReal $t 1 4\nDeleteOffscreenArea $t";
    EXPECT_EQ(Run(reopen), "12");
    Run("RunAreaCommand $s $ConvertToValues");
    EXPECT_EQ(Run(reopen), "12");
}

TEST_F(FormulasOnHostData, AMethodMayTakeAwayTheCellThatIsBeingMeasured) {
    std::string change;
    DefineMethod(L"M", [&](auto&&...) {
        if (!change.empty()) Run(std::exchange(change, {}));
        return devhost::Value::Text(L"answer");
    });
    for (const char* script : {"SetCellText $s 1 1 \"x\"", "ClearSelection $s 1 1 1 1", "DeleteRows $s 1 1",
                               "DeleteColumns $s 1 1"}) {
        SCOPED_TRACE(script);
        change = script;
        Run("SelectCell $s 1 1 0\nSetCellFormula $s 1 1 \"=M\"");
        EXPECT_EQ(change, "");

        Run("SelectCell $s 1 1 0\nArrayToCells $s 1 1 1 1 [\"=M\" \"below\"]");
        change = script;
        Run("RunAreaCommand $s $FitColumns");
        EXPECT_EQ(change, "");
    }
}

TEST_F(FormulasOnHostData, AnUnknownNameInTheListAllowsNoStatement) {
    Variable(L"secret") = devhost::Value::Real(1);
    EXPECT_EQ(Run(R"x(SetSheetProperty $s $Restricted 1
                     SetAllowedCommands $s ["Uppercase" "NoSuchCommand"]
                     SetCellFormula $s 1 1 "=EVALUATE('secret:=99')"
                     GetCellText $s 1 1
                     print $secret)x"),
              "1");
}

TEST_F(FormulasOnHostData, AggregatesCountACellThatIsBoundToAnInteger) {
    Run("SetCellField $s 1 1 2 1\nSetCellReal $s 1 2 51");
    for (const auto& [function, result] : {std::pair{"MIN", "1"}, {"STDEV", "25"}, {"SUM", "52"}}) {
        Run(std::string("SetCellFormula $s 2 1 \"=") + function + "(A1:A2)\"");
        EXPECT_EQ(Run("print GetCellReal $s 2 1"), result) << function;
    }
}

TEST_F(FormulasOnHostData, NamesAndReferenceTextsFollowALinkedArray) {
    Run(R"x(a = [1 2]
           LinkArrays $s ["a"]
           SetCellName $s 1 2 "second" 0
           SetCellFormula $s 3 1 "=second"
           SetCellFormula $s 3 2 "=CELL('A2')+SUM(RANGE('A1';'A2'))"
           a = [10 20]
           RefreshLinkedRange $s)x");
    EXPECT_EQ(Run("print GetCellReal $s 3 1\nprint GetCellReal $s 3 2"), "20|50");
}

TEST_F(FormulasOnHostData, AMethodThatChangesWhatAFormulaHasReadLeavesNoStaleResult) {
    Run(R"x(method Doubled $sheet $column $type $array $first
             FillArray $array "Products" $first "[Products]Price*2"
             SetCellReal $s 10 1 7
           end
           LinkFields $s 1 [1 0] [1 1] ["" "Doubled"]
           SetCellReal $s 10 1 2
           SetCellFormula $s 11 1 "=J1*1"
           SetCellFormula $s 12 1 "=IF(K1>5;100;B2)"
           GetCellReal $s 12 1
           SetCellReal $s 10 1 8)x");
    EXPECT_EQ(Run("print GetCellReal $s 12 1"), "100");
}
