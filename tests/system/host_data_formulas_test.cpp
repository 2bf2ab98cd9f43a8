/*
 * Runs scripts of host commands on a sheet and checks what formulas make of the host's variables,
 * fields, linked arrays and methods. A script fills cells of $s and changes the host's data, or
 * lets a method act during a calculation, and reads cells back; Run joins what was printed by "|".
 * Cells are given column first, so "2 1" is B1. The order of reads matters, because reading a cell
 * can run a method that reads, writes or refreshes others. Many totals rest on the sample
 * products, whose prices sum to 324.5 and whose second price is 180.
 */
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
        // Positions count from 1, so the size of the selection is also the position of its last
        // record.
        products.Goto(products.SelectionSize());
    }
};

}  // namespace

// A1 gets the empty photo through a formula and A3 through a bound field, so both kinds of cell
// pass through saving and opening. The 12 in A4 tells whether the cells beside them survive that.
TEST_F(FormulasOnHostData, AnEmptyPictureIsReadSavedAndOpened) {
    Run(R"x(SetCellFormula $s 1 1 "=[Products]Photo"
           SetCellFormula $s 1 2 "=TYPE(A1)"
           SetCellField $s 1 3 1 7
           SetCellReal $s 1 4 12
           GetCellText $s 1 2)x");
    // The blob is opened in a new area rather than in $s, so the 12 can come from nothing but the
    // saved document.
    const char* reopen =
        "saved = DocumentToBlob $s\nt = NewOffscreenArea\nBlobToDocument $t $saved\n"
        "print GetCellReal $t 1 4\nDeleteOffscreenArea $t";
    EXPECT_EQ(Run(reopen), "12");
    EXPECT_EQ(Run("print GetCellPicture $s 1 3"), "(picture of 0 bytes)");
    EXPECT_EQ(ErrorOf("number = AddPicture $s $none \"\" 1 7\nx = GetPicture $s $number"),
              kErrorNoPictureData);
    Run("RunAreaCommand $s $ConvertToValues");
    EXPECT_EQ(Run(reopen), "12");
}

TEST_F(FormulasOnHostData, AMethodMayTakeAwayTheCellThatIsBeingMeasured) {
    std::string change;
    DefineMethod(L"M", [&](auto&&...) {
        // std::exchange empties the string before its script runs. If the script makes the sheet
        // evaluate =M once more, the nested call finds nothing to run and just answers.
        if (!change.empty()) Run(std::exchange(change, {}));
        return devhost::Value::Text(L"answer");
    });
    for (const char* script : {"SetCellText $s 1 1 \"x\"", "ClearSelection $s 1 1 1 1", "DeleteRows $s 1 1",
                               "DeleteColumns $s 1 1"}) {
        SCOPED_TRACE(script);
        change = script;
        // The script must be in place before this, since entering the formula is what calls the
        // method. That it is gone afterwards proves that the cell was changed during the call, and
        // not that the call never came.
        Run("SelectCell $s 1 1 0\nSetCellFormula $s 1 1 \"=M\"");
        EXPECT_EQ(change, "");

        // The script is used up by now, so M merely answers while the cells are filled. It is set
        // again below, so that the cell goes away while $FitColumns is at work.
        Run("SelectCell $s 1 1 0\nArrayToCells $s 1 1 1 1 [\"=M\" \"below\"]");
        change = script;
        Run("RunAreaCommand $s $FitColumns");
        EXPECT_EQ(change, "");
    }
}

// Uppercase is a known command and NoSuchCommand is not. Such a list must not open the way for the
// assignment inside EVALUATE, so the variable still holds 1 and not 99.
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
    // With 1 and 51 the mean is 26 and both values lie 25 away from it, so STDEV divides by the
    // count of 2 and gives 25. Were the bound integer left out, MIN would be 51.
    for (const auto& [function, result] : {std::pair{"MIN", "1"}, {"STDEV", "25"}, {"SUM", "52"}}) {
        Run(std::string("SetCellFormula $s 2 1 \"=") + function + "(A1:A2)\"");
        EXPECT_EQ(Run("print GetCellReal $s 2 1"), result) << function;
    }
}

// The host's days and counts are numbers like any others: a program reads them, and functions take them.
TEST_F(FormulasOnHostData, AProgramReadsWhatFormulasMakeOfWholeNumbers) {
    // The value is made a Long on purpose, since a real 8 would not show whether whole numbers are
    // divided as such. A1/7*7 has to be 8, where a division that drops the fraction would give
    // 1*7.
    Variable(L"pieces") = devhost::Value::Long(8);
    Run("SetCellVariable $s 1 1 \"pieces\"");
    for (const auto& [formula, result] : {std::pair{"A1*1.19", "9.52"},
                                          {"1.19*A1", "9.52"},
                                          {"A1/7*7", "8"},
                                          {"A1%", "0.08"},
                                          {"A1", "8"},
                                          {"ROUND(A1;0)", "8"},
                                          {"!1/9/2000!-!1/1/2000!", "8"}}) {
        Run(std::string("SetCellFormula $s 2 1 \"=") + formula + '"');
        EXPECT_EQ(Run("print GetCellReal $s 2 1"), result) << formula;
    }
}

// Programs fill arrays one after the other. An element that one lacks is an empty cell.
TEST_F(FormulasOnHostData, TotalsTakeInAnArrayThatIsShorterThanTheOthers) {
    // Both arrays start with three elements, since LinkArrays refuses arrays of different sizes,
    // and qty is shortened afterwards. A3 is then empty rather than 0: the average is 4/2 = 2,
    // where a zero would make it 4/3. Both columns together give 4 + 60 = 64.
    Run(R"x(qty = [1 2 3]
           price = [10 20 30]
           LinkArrays $s ["qty" "price"]
           qty = [1 3]
           RefreshLinkedRange $s)x");
    for (const auto& [formula, result] : {std::pair{"SUM(A1:A3)", "4"},
                                          {"AVERAGE(A1:A3)", "2"},
                                          {"MAX(A1:A3)", "3"},
                                          {"STDEV(A1:A3)", "1"},
                                          {"SUM(A1:B3)", "64"},
                                          {"SUM(A3:A3)", "0"}}) {
        Run(std::string("SetCellFormula $s 4 1 \"=") + formula + '"');
        EXPECT_EQ(Run("print GetCellReal $s 4 1"), result) << formula;
    }
}

// C1 reaches A2 by a name, and C2 reaches its cells by references written as texts. Both must
// notice the refreshed array: C1 becomes 20, and C2 becomes 20 + (10 + 20) = 50.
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
    // While J1 is 2, L1 takes the branch to B2, whose method writes 7 into J1, a cell that K1 and
    // so L1 depend on. Once J1 is 8, K1 exceeds 5 and L1 must be 100, not the 360 of B2.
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

// All methods fill the same array of the host.
TEST_F(FormulasOnHostData, AMethodMayReadTheListOfAnotherSheetWhileItFillsItsOwn) {
    // Twice has filled the array when it refreshes the other sheet, and Thrice then fills the same
    // array. A2 must still be 180*2 = 360 and not Thrice's 540, while the other sheet's total is
    // 324.5*3 = 973.5.
    Run(R"x(method Twice $sheet $column $type $array $first
             FillArray $array "Products" $first "[Products]Price*2"
             RefreshLinkedRange $other
             GetCellReal $other 2 1
           end
           method Thrice $sheet $column $type $array $first
             FillArray $array "Products" $first "[Products]Price*3"
           end
           other = NewOffscreenArea
           LinkFields $other 1 [0] [1] ["Thrice"]
           SetCellFormula $other 2 1 "=SUM(A1:A5)"
           LinkFields $s 1 [0] [1] ["Twice"])x");
    EXPECT_EQ(Run("print GetCellReal $s 1 2\nprint GetCellReal $other 2 1"), "360|973.5");
    Run("DeleteOffscreenArea $other");
}

TEST_F(FormulasOnHostData, AMethodMayReadTheTotalOfAnotherColumn) {
    // The column that needs the total stands to the left of the one that is added up, so filling
    // columns from left to right would not do. Tenfold has to run while WithTotal waits: the total
    // is 3245, and A2 is 180 + 3245 = 3425.
    Run(R"x(method WithTotal $sheet $column $type $array $first
             total = GetCellReal $sheet 3 1
             FillArray $array "Products" $first "[Products]Price+total"
           end
           method Tenfold $sheet $column $type $array $first
             FillArray $array "Products" $first "[Products]Price*10"
           end
           LinkFields $s 1 [0 0] [1 1] ["WithTotal" "Tenfold"]
           SetCellFormula $s 3 1 "=SUM(B1:B5)"
           RefreshLinkedRange $s)x");
    EXPECT_EQ(Run("print GetCellReal $s 1 2\nprint GetCellReal $s 3 1"), "3425|3245");
}

// The method finds its column blank there.
TEST_F(FormulasOnHostData, AMethodThatReadsTheTotalOfItsOwnColumnLeavesThatRight) {
    // B1 is computed during the method's read, when column A has nothing to add. That early result
    // must be dropped once the column is filled, so that B1 ends as 2*324.5 = 649.
    Run(R"x(method Doubled $sheet $column $type $array $first
             GetCellReal $sheet 2 1
             FillArray $array "Products" $first "[Products]Price*2"
           end
           LinkFields $s 1 [0] [1] ["Doubled"]
           SetCellFormula $s 2 1 "=SUM(A1:A5)"
           RefreshLinkedRange $s)x");
    EXPECT_EQ(Run("print GetCellReal $s 1 2\nprint GetCellReal $s 2 1"), "360|649");
}

// Such methods use cells as a calculator. To allow them only some refreshes kept a window from being busy,
// but all of these formulas came to the result of another one.
TEST_F(FormulasOnHostData, EachMethodReadsCellsThatItHasHadRefreshedOrRecalculated) {
    std::string formulas;
    // Each formula passes its own row number, so the results are 10, 20 and so on up to 300, and
    // their sum is 10*465 = 4650. A single result taken over from another row would change the
    // sum.
    for (int row = 1; row <= 30; ++row) formulas += " \"=Tenfold(" + std::to_string(row) + ")\"";
    for (const char* command : {"RefreshArea $s", "RunAreaCommand $s $Recalculate"}) {
        SCOPED_TRACE(command);
        // The method sets rate, has $s brought up to date by the command under test, and returns
        // A1 of $s, which is rate*10. The formulas that call it stand in another area, $t, so one
        // sheet is refreshed while the other is being calculated.
        Run(std::string("t = NewOffscreenArea\nmethod Tenfold $number\nrate = Evaluate \"number\"\n") +
            command +
            "\nreturn GetCellReal $s 1 1\nend\nSetCellFormula $s 1 1 \"=rate*10\"\nArrayToCells $t 1 1 1 30 "
            "[" +
            formulas + "]\nSetCellFormula $t 2 1 \"=SUM(A1:A30)\"");
        EXPECT_EQ(Run("print GetCellReal $t 2 1"), "4650");
    }
}

// The method finds no value there, and what is made of that must not stay.
TEST_F(FormulasOnHostData, TotalsLackNothingThatAMethodHasReadTooEarly) {
    const std::string column_reads = R"x(method Stock $sheet $column $type $array $first
             GetCellReal $sheet 4 2
             FillArray $array "Products" $first "[Products]Stock"
           end
           LinkFields $s 1 [0] [9] ["Stock"]
           SetCellFormula $s 4 1 "=SUM(A1:A5)")x";
    // Here a formula's method reads D2, which depends on the method's own cell D1. It answers 163,
    // the total of the Stock column in the other script, so one expectation serves both: 163 + 326
    // = 489.
    const std::string formula_reads = R"x(method Pieces
             GetCellReal $s 4 2
             return Evaluate "163"
           end
           SetCellFormula $s 4 1 "=Pieces")x";
    for (const std::string& script : {column_reads, formula_reads}) {
        SCOPED_TRACE(script);
        Run(script + R"x(
           SetCellFormula $s 4 2 "=D1*2"
           SetCellFormula $s 4 3 "=SUM(D1:D2)"
           RunAreaCommand $s $Recalculate)x");
        EXPECT_EQ(Run("print GetCellReal $s 4 3"), "489");
    }
}

// Each would be another number whenever the list is read anew.
TEST_F(FormulasOnHostData, ATotalFailsIfTheColumnIsComputedFromIt) {
    // With a total of 0 the column would add up to 324.5, with that total to 324.5 + 5*324.5 =
    // 1947, and so on without end. No number is right, so B1 must be an error, for which TYPE
    // gives "E".
    Run(R"x(method Share $sheet $column $type $array $first
             total = GetCellReal $sheet 2 1
             FillArray $array "Products" $first "[Products]Price+total"
           end
           LinkFields $s 1 [0] [1] ["Share"]
           SetCellFormula $s 2 1 "=SUM(A1:A5)"
           SetCellFormula $s 2 2 "=TYPE(B1)"
           RefreshLinkedRange $s)x");
    EXPECT_EQ(Run("print GetCellText $s 2 2"), "E");
}

// The total is made of what it answers. Cells that were computed anew afterwards held other numbers than
// those that had been added up.
TEST_F(FormulasOnHostData, AMethodFindsNoValueInTheTotalOverItsOwnCell) {
    // Whichever cell is read first, each method must find 0 in B1, so the three cells are 1, 2 and
    // 3 and the total is 6. Starting at either end or at the total itself shows that the order has
    // no influence.
    for (const char* first_read : {"1 1", "1 3", "2 1"}) {
        SCOPED_TRACE(first_read);
        Run(std::string(R"x(method Share $part
             total = GetCellReal $s 2 1
             return Evaluate "part+total"
           end
           SetCellFormula $s 1 1 "=Share(1)"
           SetCellFormula $s 1 2 "=Share(2)"
           SetCellFormula $s 1 3 "=Share(3)"
           SetCellFormula $s 2 1 "=SUM(A1:A3)"
           RunAreaCommand $s $Recalculate
           GetCellReal $s )x") +
            first_read);
        EXPECT_EQ(Run("print GetCellReal $s 2 1\nprint GetCellReal $s 1 1\nprint GetCellReal $s 1 3"),
                  "6|1|3");
    }
}

// Nor once somebody else's method has looked at the formula meanwhile. It was taken for a circle.
TEST_F(FormulasOnHostData, AMethodFindsNoValueInItsOwnCellWhileAnotherOneReadsThat) {
    for (const char* own : {"1 1", "3 1"}) {
        SCOPED_TRACE(own);
        // First reads its own cell, or C1 that is made of it, and finds 0. It then has Second
        // evaluated but ignores the answer, so there is no circle: A1 is 0 + 8. What Second found
        // meanwhile must not last, since B1 has to be 8 + 1 = 9 in the end.
        Run(std::string(R"x(method First
             own = GetCellReal $s )x") +
            own + R"x(
             GetCellReal $s 2 1
             return Evaluate "own+8"
           end
           method Second
             other = GetCellReal $s 1 1
             return Evaluate "other+1"
           end
           SetCellFormula $s 3 1 "=A1*2"
           SetCellFormula $s 1 1 "=First"
           SetCellFormula $s 2 1 "=Second"
           RunAreaCommand $s $Recalculate)x");
        EXPECT_EQ(Run("print GetCellReal $s 1 1\nprint GetCellReal $s 2 1\nprint GetCellReal $s 3 1"),
                  "8|9|16");
    }
}

// Each would be another number, depending on which one is read first.
TEST_F(FormulasOnHostData, FormulasFailWhoseMethodsComputeThemFromEachOther) {
    // Unlike in the test before, each method returns what it read from the other cell plus 1. No
    // pair of numbers satisfies both, so both cells must be errors, whichever was evaluated first.
    Run(R"x(method First
             other = GetCellReal $s 2 1
             return Evaluate "other+1"
           end
           method Second
             other = GetCellReal $s 1 1
             return Evaluate "other+1"
           end
           SetCellFormula $s 1 1 "=First"
           SetCellFormula $s 2 1 "=Second"
           SetCellFormula $s 1 2 "=TYPE(A1)"
           SetCellFormula $s 2 2 "=TYPE(B1)")x");
    EXPECT_EQ(Run("print GetCellText $s 1 2\nprint GetCellText $s 2 2"), "E|E");
}

// Only the clock or a counter makes the total another one each time then.
TEST_F(FormulasOnHostData, ATotalDoesNotFailIfItsColumnIsNewAtEachReading) {
    // Ages reads the total but makes nothing of it. The column differs at each run because ticks
    // has gone up, so a changed total alone must not be taken for a circle, and TYPE gives "N" for
    // a number.
    Run(R"x(ticks = 0.0
           method Ages $sheet $column $type $array $first
             GetCellReal $sheet 2 1
             ticks = Evaluate "ticks+1"
             FillArray $array "Products" $first "[Products]Price+ticks"
           end
           LinkFields $s 1 [0] [1] ["Ages"]
           SetCellFormula $s 2 1 "=SUM(A1:A5)"
           SetCellFormula $s 2 2 "=TYPE(B1)"
           RefreshLinkedRange $s)x");
    EXPECT_EQ(Run("print GetCellText $s 2 2"), "N");
}

TEST_F(FormulasOnHostData, EachColumnMayBeComputedFromTheOneBesideIt) {
    // Each method reads the column to its left, so a read of column 6 goes back step by step to
    // the price in column 1. Every step adds 1, which makes 180 + 5 = 185 in the second row.
    Run(R"x(method Beside $sheet $column $type $array $first
             left = Evaluate "column-1"
             value = GetCellReal $sheet $left $first
             FillArray $array "Products" $first "value+1"
           end
           LinkFields $s 1 [1 0 0 0 0 0] [2 1 1 1 1 1] ["" "Beside" "Beside" "Beside" "Beside" "Beside"])x");
    EXPECT_EQ(Run("print GetCellReal $s 1 2\nprint GetCellReal $s 6 2"), "180|185");
}

// In every order, these would run some 10,000 times for a single cell.
TEST_F(FormulasOnHostData, ColumnsThatAllReadEachOtherRunTheirMethodsOnlySoOften) {
    // Each of the eight columns reads the first row of all eight, its own included. The results do
    // not matter here; runs counts the calls, and the bound below is what keeps such a sheet
    // usable.
    Run(R"x(runs = 0.0
           method Others $sheet
             runs = Evaluate "runs+1"
             GetCellReal $sheet 1 1
             GetCellReal $sheet 2 1
             GetCellReal $sheet 3 1
             GetCellReal $sheet 4 1
             GetCellReal $sheet 5 1
             GetCellReal $sheet 6 1
             GetCellReal $sheet 7 1
             GetCellReal $sheet 8 1
           end
           LinkFields $s 1 [0 0 0 0 0 0 0 0] [1 1 1 1 1 1 1 1] )x"
        R"x(["Others" "Others" "Others" "Others" "Others" "Others" "Others" "Others"]
           GetCellReal $s 1 1)x");
    EXPECT_LT(std::stoi(Run("print $runs")), 200);
}

// For two seconds, each reader of such a column had it run again and again.
TEST_F(FormulasOnHostData, AColumnsMethodThatWritesWhatItsReadersReadComesToRest) {
    // C2 reads both the column and C1, and each run of the method puts a new number into C1. So
    // filling A2 outdates C2 again, and the sheet has to stop after a few rounds.
    Run(R"x(runs = 0.0
           method CountRuns $sheet $column $type $array $first
             runs = Evaluate "runs+1"
             SetCellReal $sheet 3 1 $runs
             FillArray $array "Products" $first "[Products]Price"
           end
           LinkFields $s 1 [0] [1] ["CountRuns"]
           SetCellFormula $s 3 2 "=A2+C1"
           GetCellReal $s 3 2)x");
    EXPECT_LT(std::stoi(Run("print $runs")), 20);
}

// A template would give every record the total of the first one.
TEST_F(FormulasOnHostData, AnOpenedDocumentComputesWhatDependsOnTheHostsData) {
    // The blob is saved after the formulas were computed with a rate of 2, and before rate and
    // tax_rate change. After opening, B2 is 3*10 + 1 = 31, C2 is 5*2 = 10 and D2 is 3 + 30 = 33.
    // D2 would stay at 22 if the saved results were kept.
    Run(R"x(rate = 2.0
           SetCellVariable $s 1 1 "rate"
           SetCellFormula $s 2 1 "=A1*10"
           SetCellFormula $s 2 2 "=B1+1"
           SetCellFormula $s 3 1 "=tax_rate*2"
           SetCellFormula $s 3 2 "=SUM(C1:C1)"
           SetCellName $s 1 1 "tariff" 0
           SetCellFormula $s 4 1 "=tariff*10"
           SetCellFormula $s 4 2 "=CELL('A1')+D1"
           GetCellReal $s 2 2
           GetCellReal $s 3 2
           GetCellReal $s 4 2
           saved = DocumentToBlob $s
           rate = 3.0
           tax_rate = 5.0
           BlobToDocument $s $saved)x");
    EXPECT_EQ(Run("print GetCellReal $s 2 2\nprint GetCellReal $s 3 2\nprint GetCellReal $s 4 2"),
              "31|10|33");
}

// The host reports changes only to bound cells and linked columns.
TEST_F(FormulasOnHostData, AProgramTellsOfChangedVariablesByRefreshing) {
    Run("rate = 2.0\nSetCellFormula $s 1 1 \"=rate*2\"\nSetCellFormula $s 1 2 \"=A1+1\"");
    EXPECT_EQ(Run("print GetCellReal $s 1 2"), "5");
    EXPECT_EQ(Run("rate = 3.0\nRefreshArea $s\nprint GetCellReal $s 1 2"), "7");
    EXPECT_EQ(Run("rate = 4.0\nRefreshLinkedRange $s\nprint GetCellReal $s 1 2"), "9");
}

// Until a method of the program has ended, the host reports nothing. A cell would show 3 beside ten times
// it, 20.
TEST_F(FormulasOnHostData, RefreshingCoversBoundCellsAndLinkedColumnsWithinAMethod) {
    // C1 starts as 2*10 + 3 = 23. The method changes the variable and the array, and its one
    // RefreshArea must bring in both before the read: 3*10 + 7 = 37.
    Run(R"x(list = [1 2]
           LinkArrays $s ["list"]
           rate = 2.0
           SetCellVariable $s 2 1 "rate"
           SetCellFormula $s 3 1 "=B1*10+SUM(A1:A2)"
           GetCellReal $s 3 1
           method Change
             rate = 3.0
             list = [3 4]
             RefreshArea $s
             total = GetCellReal $s 3 1
             return $total
           end)x");
    EXPECT_EQ(Run("print Evaluate \"Change\""), "37");
}

// What a sheet has written itself, it need not wait for, whatever the case of the name.
TEST_F(FormulasOnHostData, AMethodReadsTotalsOfWhatItHasWrittenInAnotherArea) {
    // No refresh is called in either method. Writing 3 through the cell bound to "Rate" must reach
    // the other area's cell bound to "rate", giving 30 + 3 = 33. Pasting 5 over the first element
    // of list then gives 30 + (5 + 2) = 37.
    Run(R"x(list = [1 2]
           rate = 2.0
           other = NewOffscreenArea
           LinkArrays $other ["list"]
           SetCellVariable $other 2 1 "rate"
           SetCellFormula $other 3 1 "=B1*10+SUM(A1:A2)"
           GetCellReal $other 3 1
           SetCellVariable $s 1 1 "Rate"
           method Change
             SetCellReal $s 1 1 3
             total = GetCellReal $other 3 1
             return $total
           end)x");
    EXPECT_EQ(Run("print Evaluate \"Change\""), "33");
    Run(R"x(LinkArrays $s ["list"]
           SetClipboardText "5"
           method Paste
             SelectCell $s 1 1 0
             RunAreaCommand $s $Paste
             total = GetCellReal $other 3 1
             return $total
           end)x");
    EXPECT_EQ(Run("print Evaluate \"Paste\""), "37");
    Run("DeleteOffscreenArea $other");
}

TEST_F(FormulasOnHostData, ARestrictionTakesBackWhatFormulasHaveRead) {
    // B1 reads the variable by name and B2 through a bound cell. Both were computed before the
    // restriction, so results already stored have to go as well. Each change of the list must take
    // effect at once, in either direction.
    Run(R"x(secret = 7.0
           SetCellVariable $s 1 1 "secret"
           SetCellFormula $s 2 1 "=secret*2"
           SetCellFormula $s 2 2 "=A1*2"
           GetCellReal $s 2 1
           GetCellReal $s 2 2)x");
    const char* read = "print GetCellReal $s 2 1\nprint GetCellReal $s 2 2";
    Run("SetSheetProperty $s $Restricted 1");
    EXPECT_EQ(Run(read), "0|0");
    Run("SetAllowedVariables $s [\"secret\"]");
    EXPECT_EQ(Run(read), "14|14");
    Run("SetAllowedVariables $s [\"other\"]");
    EXPECT_EQ(Run(read), "0|0");
}

TEST_F(FormulasOnHostData, ATextIsReadAnewWhenItsCellBeginsToKeepTexts) {
    // The text has four characters with its apostrophe. While the attribute is set, LENGTH must
    // see just 007, so setting and clearing it has to outdate B1 although the text was not entered
    // again.
    Run("SetCellText $s 1 1 \"'007\"\nSetCellFormula $s 2 1 \"=LENGTH(A1)\"");
    EXPECT_EQ(Run("print GetCellReal $s 2 1"), "4");
    Run("SetCellAttribute $s 1 1 32 1");
    EXPECT_EQ(Run("print GetCellReal $s 2 1"), "3");
    Run("SetCellAttribute $s 1 1 32 0");
    EXPECT_EQ(Run("print GetCellReal $s 2 1"), "4");
}

// Nobody could get past such a step, and Redo would be gone with the next drawing.
TEST_F(FormulasOnHostData, WhatAFormulasMethodWritesIsNoStepOfUndo) {
    Run(R"x(method Put $x
             SetCellReal $s 2 5 $x
             return $x
           end
           SetCellReal $s 1 1 3
           SetCellFormula $s 5 1 "=Put(A1)"
           GetCellReal $s 5 1
           SetCellReal $s 1 1 4
           GetCellReal $s 5 1)x");
    // The first read runs Put again, so that B5 is up to date when it is printed. One Undo must
    // take back the 4 in A1, and B5 follows by way of the formula.
    const char* read = "GetCellReal $s 5 1\nprint GetCellReal $s 1 1\nprint GetCellReal $s 2 5";
    EXPECT_EQ(Run(std::string("RunAreaCommand $s $Undo\n") + read), "3|3");
    EXPECT_EQ(Run(std::string("RunAreaCommand $s $Redo\n") + read), "4|4");
}

// The method writes B5 again after every change. No step that has changed B5 is forgotten for that.
TEST_F(FormulasOnHostData, AStepOutlastsWhatAFormulasMethodWritesAfterIt) {
    // The cleared range holds B5, which the method writes, and B6, which it does not. The first
    // Undo takes back the 4 in A1 and the second one the clearing, although B5 has been written
    // twice since then.
    Run(R"x(method Put $x
             SetCellReal $s 2 5 $x
             return $x
           end
           SetCellText $s 2 6 "note"
           SetCellReal $s 1 1 3
           SetCellFormula $s 5 1 "=Put(A1)"
           GetCellReal $s 5 1
           SelectRange $s 2 5 2 6 0
           ClearSelection $s 1 1 1 1
           SetCellReal $s 1 1 4
           GetCellReal $s 5 1
           RunAreaCommand $s $Undo
           GetCellReal $s 5 1
           RunAreaCommand $s $Undo)x");
    EXPECT_EQ(Run("print GetCellText $s 2 6"), "note");
}

TEST_F(FormulasOnHostData, HostCommandsAndFormatsKeepEveryCharacter) {
    // 300 letters show whether a long text is cut on its way through the command. The Cyrillic
    // text and the Polish letter in the format show whether characters outside a Western code page
    // get lost.
    Run("SetCellText $s 1 1 \"" + std::string(300, 'a') + "\"\nSetCellText $s 1 2 \"цена\"");
    Run("SetCellFormula $s 2 1 \"=LENGTH(Uppercase(A1))\"\nSetCellFormula $s 2 2 \"=Uppercase(A2)\"");
    EXPECT_EQ(Run("print GetCellReal $s 2 1\nprint GetCellText $s 2 2"), "300|ЦЕНА");
    Run("SetCellFormula $s 2 3 \"=TEXT(2.5;'0.00 zł')\"");
    EXPECT_EQ(Run("print GetCellText $s 2 3"), "2.50 zł");
}

TEST_F(FormulasOnHostData, AChangeThatWaitsForRecalculationIsNotLostWithTheDocument) {
    // The first $AutoRecalc stops recalculation, so B1 still shows 2 after A1 has become 5. The
    // opened document must show the old result and yet know that it is outdated, so that switching
    // back gives 5*2 = 10.
    Run(R"x(SetCellReal $s 1 1 1
           SetCellFormula $s 2 1 "=A1*2"
           GetCellReal $s 2 1
           RunAreaCommand $s $AutoRecalc
           SetCellReal $s 1 1 5
           saved = DocumentToBlob $s
           BlobToDocument $s $saved)x");
    EXPECT_EQ(Run("print GetCellReal $s 2 1"), "2");
    EXPECT_EQ(Run("RunAreaCommand $s $AutoRecalc\nprint GetCellReal $s 2 1"), "10");
}
