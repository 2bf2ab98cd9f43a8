/*
 * Changes cells in different orders and checks which formulas lose their results, which keep them
 * and what they come to when read again. Setting a cell drops the results of its readers, and
 * asking for a value computes whatever is missing on the way. The tests therefore depend on when a
 * value is read: an extra read between two changes can alter what is being tested. Several run the
 * same cells from different starting points, because a circle must give the same failures wherever
 * it is entered. Others switch automatic recalculation off, which keeps good results but not
 * failures.
 */
#include <gtest/gtest.h>

#include <optional>

#include "model/formula/dependencies/dependency_manager.h"
#include "model/formula/formula_sheet.h"
#include "model/formula/under_way.h"

namespace {

using Recalculation = FormulaTest;

// C1 starts as (1+2)+1 = 4 and ends as (10+20+5)+10 = 45. It reads A1 both by itself and within a
// range, and B2 while that is still empty, so a range has to watch its blank cells too.
TEST_F(Recalculation, DropsOnlyWhatDependsOnTheChange) {
    sheet_.Set("A1", L"1");
    sheet_.Set("B1", L"=A1*2");
    sheet_.Set("C1", L"=SUM(A1:B2)+A1");
    sheet_.Set("D1", L"=A2+1");
    EXPECT_EQ(sheet_.Values({"C1", "D1"}), "4 1");

    sheet_.Set("A1", L"10");
    EXPECT_FALSE(sheet_.HasResult("C1"));
    EXPECT_TRUE(sheet_.HasResult("D1"));
    sheet_.Set("B2", L"5");
    EXPECT_EQ(sheet_.Value("C1"), "45");

    // A new formula must also give up what the old one read, or changes of A1 would go on dropping
    // C1 for nothing.
    sheet_.Set("C1", L"=D1");
    EXPECT_EQ(sheet_.Value("C1"), "1");
    sheet_.Set("A1", L"20");
    EXPECT_TRUE(sheet_.HasResult("C1")) << "it no longer reads A1";
}

TEST_F(Recalculation, AFormulaIsInOneStateAtATime) {
    using enum tsFormulaState;
    constexpr int32_t kReaders = 40;
    // The counts below hold only if nothing else asks for these results, so the rows are kept from
    // fitting their heights to the contents.
    sheet_->LineOptions(Axis::kRows).auto_fit = false;
    for (int32_t row = 1; row <= kReaders; ++row) sheet_.Set({2, row}, L"=$A$1+1");
    const auto count = [&](tsFormulaState state) {
        int32_t formulas = 0;
        for (int32_t row = 1; row <= kReaders; ++row)
            formulas += sheet_.Formula({2, row}).GetState() == state;
        return formulas;
    };
    EXPECT_EQ(count(kFresh), kReaders);
    for (int32_t row = 1; row <= kReaders; ++row) EXPECT_EQ(sheet_.Value({2, row}), "1");
    EXPECT_EQ(count(kSettled), kReaders);
    sheet_.Set("A1", L"1");
    EXPECT_EQ(count(kDropped), kReaders);
    // No reader has been computed since the last change, so there is no result left to drop. Some
    // of the readers then rest, and the two states together must still account for all 40.
    sheet_.Set("A1", L"2");
    EXPECT_GT(count(kResting), 0);
    EXPECT_EQ(count(kResting) + count(kDropped), kReaders);

    sheet_.Set("C1", L"=tax_rate+1");
    EXPECT_TRUE(sheet_.Value("C1").starts_with("#"));
    EXPECT_EQ(sheet_.Formula("C1").GetState(), kFailing) << "the host may get such a variable";
}

// Only what a formula needs the value of can close a circle. COUNT in D1 counts its own cell
// without its value, and IF in E1 never gets to the branch that names E1, so both give 1. TYPE
// does need the value and fails.
TEST_F(Recalculation, CyclesFailUntilTheyAreBroken) {
    sheet_.Set("A1", L"=B1+1");
    sheet_.Set("B1", L"=A1+1");
    sheet_.Set("C1", L"=SUM(C1:C2)");
    sheet_.Set("D1", L"=COUNT(D1:D2)");
    sheet_.Set("E1", L"=IF(TRUE;1;E1)");
    sheet_.Set("F1", L"=TYPE(F1)");
    EXPECT_EQ(sheet_.Values({"A1", "B1", "C1", "D1", "E1", "F1"}),
              "#circular #circular #circular 1 1 #circular");
    sheet_.Set("B1", L"5");
    EXPECT_EQ(sheet_.Value("A1"), "6");
}

// SUM reads its range in order and stops at a boolean. A2 fails at A1 before it gets to A3, so it
// closes no circle, while B1 meets itself before the boolean in B2. Once A1 is a number, A2 reads
// on to A3 and the circle is there. Either cell may be asked first without changing this.
TEST_F(Recalculation, ATotalReadsNoFurtherThanTheFirstValueThatItCannotTake) {
    for (const char* first : {"A2", "A3"}) {
        sheet_.Set("A1", L"=TRUE");
        sheet_.Set("A2", L"=SUM(A1:A3)");
        sheet_.Set("A3", L"=A2+1");
        sheet_.Set("B1", L"=SUM(B1:B2)");
        sheet_.Set("B2", L"=TRUE");
        std::ignore = sheet_.Value(first);
        EXPECT_EQ(sheet_.Values({"A2", "A3", "B1"}), "#wrong-kind #wrong-kind #circular") << first;
        sheet_.Set("A1", L"5");
        EXPECT_EQ(sheet_.Values({"A2", "A3"}), "#circular #circular") << first;
    }
}

// D1 only reads the circle and is not part of it, yet its failure must last as well; otherwise
// each look at it would search the circle again.
TEST_F(Recalculation, ACircleIsFoundOnceUntilItChanges) {
    sheet_->LineOptions(Axis::kRows).auto_fit = false;
    for (const bool automatic : {true, false}) {
        SCOPED_TRACE(automatic);
        sheet_->SetAutoRecalc(automatic);
        sheet_.Set("A1", L"=B1+1");
        sheet_.Set("B1", L"=C1+1");
        sheet_.Set("C1", L"=A1+1");
        sheet_.Set("D1", L"=B1+1");
        EXPECT_EQ(sheet_.Value("D1"), "#circular");
        for (const char* cell : {"A1", "B1", "C1", "D1"})
            EXPECT_TRUE(sheet_.Formula(cell).HasLastingOutcome()) << cell;
        // Breaking the circle reaches all readers even while recalculation is not automatic: B1 is
        // 5+1, and A1 and D1 are each one more. A good result would have waited.
        sheet_.Set("C1", L"5");
        EXPECT_EQ(sheet_.Values({"A1", "B1", "D1"}), "7 6 7");
    }
}

// A sum passes over failures. Of two totals that read each other, each showed what the other one had come to
// without it, and with the next recalculation something else.
TEST_F(Recalculation, ATotalOfItselfFailsWhereverTheCircleIsEntered) {
    // There are two circles, C1 with D5 and E1 with F1, the second of them volatile because of
    // RANDOM. Each is entered from both ends.
    const std::vector<const char*> cells = {"C1", "D5", "E1", "F1"};
    for (const bool is_reversed : {false, true}) {
        sheet_.Set("A1", L"5");
        sheet_.Set("C1", L"=SUM(D5:D6)");
        sheet_.Set("D5", L"=SUM(A1:C3)");
        sheet_.Set("E1", L"=SUM(F1:F2)+1");
        sheet_.Set("F1", L"=E1+RANDOM");
        // The range covers C1 but not D5, which lies in row 5. G1 thus passes over the failure of
        // C1 and shows the 5 of A1; when the circle is broken, C1 adds another 5.
        sheet_.Set("G1", L"=SUM(A1:D3)");
        std::vector<const char*> order = cells;
        if (is_reversed) std::ranges::reverse(order);
        for (const char* cell : order) EXPECT_EQ(sheet_.Value(cell), "#circular") << cell;
        EXPECT_EQ(sheet_.Value("G1"), "5") << "it is in no circle";
        sheet_.Set("D5", L"=SUM(A1:B3)");
        EXPECT_EQ(sheet_.Values({"C1", "G1"}), "5 10");
    }
}

// Else those that are read after the first has failed would pass over it, and show a total without it.
TEST_F(Recalculation, TotalsThatReadEachOtherFailHoweverManyTheyAre) {
    // Every cell of A reads all 300 of B and the other way round, so each of the 600 cells is in a
    // circle with each total of the other column.
    constexpr int32_t kRows = 300;
    sheet_->LineOptions(Axis::kRows).auto_fit = false;
    sheet_->SetAutoRecalc(false);
    for (int32_t row = 1; row <= kRows; ++row) {
        sheet_.Set({1, row}, L"=SUM($B$1:$B$300)");
        sheet_.Set({2, row}, L"=SUM($A$1:$A$300)");
    }
    for (int32_t row = 1; row <= kRows; ++row) {
        ASSERT_EQ(sheet_.Value({1, row}), "#circular") << row;
        ASSERT_EQ(sheet_.Value({2, row}), "#circular") << row;
    }
}

// A1 and A2 form one circle and C2 another by itself. B2 lies between them: A1 reads it, but it
// reads only column C, so it passes over C2 and gives 5. Asking for B2 first or meeting it from
// within the circle of A1 must make no difference.
TEST_F(Recalculation, ATotalBesideTwoCirclesIsInNeither) {
    for (const char* first : {"A1", "B2"}) {
        sheet_.Set("A1", L"=SUM(A2:B2)");
        sheet_.Set("A2", L"=SUM(A1:A1)");
        sheet_.Set("B2", L"=SUM(C1:C3)");
        sheet_.Set("C1", L"5");
        sheet_.Set("C2", L"=SUM(C2:C3)");
        sheet_->Recalculate(tsRecalculation::kAll);
        std::ignore = sheet_.Value(first);
        EXPECT_EQ(sheet_.Values({"A1", "A2", "B2", "C2"}), "#circular #circular 5 #circular") << first;
    }
}

// B2 was read first: C5 met it, failed, and never got to B4, which then showed 8.
TEST_F(Recalculation, CirclesThatShareACellAreOne) {
    // C5 reads B2 and B4, and both read C5. All three must fail, whichever is asked first.
    for (const char* first : {"B2", "B4", "C5"}) {
        sheet_.Set("B2", L"=SUM(C4:C5)+1");
        sheet_.Set("B4", L"=SUM(C5:C5)+8");
        sheet_.Set("C5", L"=SUM(B1:B5)+8");
        sheet_->Recalculate(tsRecalculation::kAll);
        std::ignore = sheet_.Value(first);
        EXPECT_EQ(sheet_.Values({"B2", "B4", "C5"}), "#circular #circular #circular") << first;
    }
}

TEST_F(Recalculation, ReadersThatWereToldInVainHearOfTheNextChange) {
    constexpr int32_t kReaders = 40;
    const auto check = [&](const char* a1) {
        for (int32_t row = 1; row <= kReaders; ++row) {
            SCOPED_TRACE(row);
            EXPECT_EQ(sheet_.Value({2, row}), a1);
            EXPECT_EQ(sheet_.Value({3, row}), a1);
        }
    };
    sheet_->LineOptions(Axis::kRows).auto_fit = false;
    // Column B has the same formula in every row, column C a different one in each, so both
    // readers that can share their code and readers that cannot are covered.
    for (int32_t row = 1; row <= kReaders; ++row) {
        sheet_.Set({2, row}, L"=$A$1");
        sheet_.Set({3, row}, L"=$A$1+0*" + std::to_wstring(row));
    }
    // Three changes without a read in between: after the first, the readers have nothing left to
    // drop, but they still have to hear of later ones.
    for (const wchar_t* value : {L"1", L"2", L"3"}) sheet_.Set("A1", value);
    // Moves the readers from row 20 on down by one and back again, while they are still without a
    // result. They must stay registered with A1 at their final places.
    sheet_.Insert({Axis::kRows, kReaders / 2, 1});
    sheet_.Delete({Axis::kRows, kReaders / 2, 1});
    check("3");
    sheet_.Set("A1", L"4");
    check("4");
}

TEST_F(Recalculation, AReaderRecoversWithTheCellThatItReads) {
    sheet_.Set("A1", L"=1+");
    sheet_.Set("B1", L"=A1");
    sheet_.Set("C1", L"=x_y+1");
    sheet_.Set("D1", L"=_x");
    EXPECT_EQ(sheet_.Values({"B1", "C1", "D1"}), "#incomplete #incomplete #underscore-name");
    EXPECT_EQ(sheet_.Shown(L"B1"), L"Error: a value is missing, or a name is unknown");
    // The message has to name the unknown function itself, not ABS, which exists, nor the a(
    // inside the quoted text.
    sheet_.Set("E1", L"=IF(ABS(1)=1;\"a(\";SUMM(1;2))");
    sheet_.Set("F1", L"=2 (3)");
    EXPECT_EQ(sheet_.Shown(L"E1"), L"Error: there is no function SUMM");
    EXPECT_EQ(sheet_.Shown(L"F1"), L"Error: an operator is missing between two values");
    // B1 shows the reason of A1, so it must follow when one failure is replaced by another, not
    // only when the failure ends.
    sheet_.Set("A1", L"=1/0");
    EXPECT_EQ(sheet_.Shown(L"B1"), L"Error: division by zero");
    sheet_.Set("A1", L"=1+2");
    EXPECT_EQ(sheet_.Value("B1"), "3");
}

TEST_F(Recalculation, NamesAreFoundWhenTheyAreGivenLater) {
    sheet_.Set("B1", L"=Total*2");
    EXPECT_EQ(sheet_.Value("B1"), "#outside-sheet");
    sheet_.Set("A1", L"4");
    // The name differs from the formula in its case and is still found. The failure of B1 has to
    // end although its text has not been touched.
    sheet_->AddCellName({1, 1}, VText(L"total"));
    // The second value shows that B1 now reads A1 as any other reader does, and was not just
    // computed once more.
    for (int32_t value : {5, 6}) {
        sheet_.Set("A1", std::to_wstring(value));
        EXPECT_EQ(sheet_.Value("B1"), std::to_string(2 * value));
    }
}

// While recalculation is off, a change leaves C1 at 3 and is only noted as pending. Recalculating
// what is pending carries it through B1 to C1; recalculating all does so as well.
TEST_F(Recalculation, WaitsWhileItIsNotAutomatic) {
    sheet_.Set("A1", L"1");
    sheet_.Set("B1", L"=A1+1");
    sheet_.Set("C1", L"=B1+1");
    EXPECT_EQ(sheet_.Value("C1"), "3");

    sheet_->SetAutoRecalc(false);
    EXPECT_FALSE(sheet_->Dependencies().NeedsRecalculation());
    sheet_.Set("A1", L"2");
    EXPECT_EQ(sheet_.Value("C1"), "3");
    EXPECT_TRUE(sheet_->Dependencies().NeedsRecalculation());
    sheet_->Recalculate(tsRecalculation::kPending);
    EXPECT_EQ(sheet_.Value("C1"), "4");
    EXPECT_FALSE(sheet_->Dependencies().NeedsRecalculation());

    sheet_.Set("A1", L"3");
    sheet_->Recalculate(tsRecalculation::kAll);
    EXPECT_EQ(sheet_.Value("C1"), "5");
}

TEST_F(Recalculation, AFailureThatMovesFollowsItsCauseWhileItIsNotAutomatic) {
    sheet_.Set("D5", L"=Z1");
    sheet_.Delete({Axis::kColumns, 26, 1});
    sheet_->SetAutoRecalc(false);
    sheet_.Set("A5", L"=D5*2");
    sheet_.Set("A6", L"=D6*2");
    EXPECT_EQ(sheet_.Value("A5"), "#invalid-reference");
    // The new row moves the failing D5 to D6 and its reader A5 to A6. The link between them has to
    // move along, or setting D6 would not reach the failure that A6 still keeps.
    sheet_.Insert({Axis::kRows, 3, 1});
    sheet_.Set("D6", L"2");
    EXPECT_EQ(sheet_.Value("A6"), "4");
}

// Whether the name is still missing, nobody can tell at the moment when it is switched off.
TEST_F(Recalculation, AMissingNameIsNoReasonToKeepAFailureOnceItIsNotAutomatic) {
    sheet_.Set("A1", L"=Unknown");
    sheet_.Set("B1", L"=A1*2");
    std::ignore = sheet_.Value("B1");
    sheet_->SetAutoRecalc(false);
    sheet_.Set("A1", L"2");
    const StCalcRequest request;
    EXPECT_EQ(sheet_.Value("B1"), "4");
}

TEST_F(Recalculation, ReachesEachOfManyFilledColumns) {
    constexpr int32_t kRowCount = 10;
    constexpr int32_t kLastColumn = 50;
    const auto fill = [&](int32_t column, const std::wstring& factor) {
        for (int32_t row = 1; row <= kRowCount; ++row)
            sheet_.Set({column, row}, L"=$A" + std::to_wstring(row) + L'*' + factor);
    };
    for (int32_t column = 2; column <= kLastColumn; ++column) fill(column, std::to_wstring(column));
    for (int32_t round = 1; round <= 3; ++round) {
        // One cell of column A has 49 readers in its row, and a change must reach each of them.
        // The formulas put in later give the same values: column 5 gets A3*(5+2)-2*A2, which is
        // 700-200 = 500 in round 3. That holds only because the rows of earlier rounds already
        // contain 100.
        sheet_.Set({1, round}, L"100");
        for (int32_t column = 2; column <= kLastColumn; ++column)
            ASSERT_EQ(sheet_.Value({column, round}), std::to_string(100 * column)) << round;
        // Every second column makes way for another formula with the same results.
        for (int32_t column = 1 + round; column <= kLastColumn; column += 2)
            fill(column, std::to_wstring(column + round) + L'-' + std::to_wstring(round) + L"*$A$" +
                             std::to_wstring(round));
    }
}

TEST_F(Recalculation, AStoredResultIsShownUntilItsInputChanges) {
    sheet_.Set("B1", L"=A1+1");
    sheet_.Set("C1", L"=B1+1");
    EXPECT_EQ(sheet_.Value("C1"), "2");
    // SetCell hands back the former contents, so C1 leaves the sheet together with its result 2
    // and misses the next change of A1.
    std::unique_ptr<tsCellData> computed = sheet_->SetCell({3, 1}, nullptr);
    sheet_.Set("A1", L"1");
    sheet_->SetCell({3, 1}, std::move(computed));
    EXPECT_EQ(sheet_.Value("C1"), "2");
    // C1 returned with its stored result, and B1 has not been computed since the last change. The
    // new one must pass through B1 all the same: 2+1+1 = 4.
    sheet_.Set("A1", L"2");
    EXPECT_EQ(sheet_.Value("C1"), "4");
}

TEST_F(Recalculation, ACellPassesEachStampOnOnce) {
    sheet_.Set("A1", L"=1+1");
    sheet_.Set("B1", L"=A1+1");
    EXPECT_EQ(sheet_.Value("B1"), "3");
    // A stamp marks one recalculation. The first call with it drops B1; the second comes with the
    // same stamp and must leave the new result of B1 alone, or cells reached by several ways would
    // be computed again and again.
    const tsCalcStamp stamp = NextCalcStamp();
    sheet_.Formula("A1").Recalculate(*sheet_, {1, 1}, stamp);
    EXPECT_FALSE(sheet_.HasResult("B1"));
    EXPECT_EQ(sheet_.Value("B1"), "3");
    sheet_.Formula("A1").Recalculate(*sheet_, {1, 1}, stamp);
    EXPECT_TRUE(sheet_.HasResult("B1"));
}

TEST_F(Recalculation, LongChainsNeedNoStackFromEitherEnd) {
    constexpr int32_t kLength = 20'000;
    sheet_->LineOptions(Axis::kRows).auto_fit = false;
    // Column A counts up from its top and column B from its bottom, through ranges of a single
    // cell. Each is read at the far end, 19999 steps from its start, so nested calls would need
    // that depth. The row tests leave A1 and the last cell of B free for the starting values.
    for (int32_t row = 1; row <= kLength; ++row) {
        if (row > 1) sheet_.Set({1, row}, L"=R[-1]C[0]+1");
        if (row < kLength) sheet_.Set({2, row}, L"=SUM(R[1]C[0]:R[1]C[0];1)");
    }
    for (const int32_t start : {1, 2}) {
        SCOPED_TRACE(start);
        sheet_.Set({1, 1}, std::to_wstring(start));
        sheet_.Set({2, kLength}, std::to_wstring(start));
        EXPECT_EQ(sheet_.Value({1, kLength}), std::to_string(kLength + start - 1));
        EXPECT_EQ(sheet_.Value({2, 1}), std::to_string(kLength + start - 1));
    }
    // Joins the ends of column A, so that a circle of 20000 cells must be found without deep
    // nesting too.
    sheet_.Set({1, 1}, L"=A" + std::to_wstring(kLength));
    EXPECT_EQ(sheet_.Value({1, kLength}), "#circular");
}

TEST_F(Recalculation, AFailingCellIsComputedOnceForAllItsReaders) {
    // Each row reads both cells of the row above: computing them for each reader would take 2^100 steps.
    sheet_.Set("A1", L"=1/0");
    sheet_.Set("B1", L"=1/0");
    for (int32_t row = 2; row <= 100; ++row) {
        const std::wstring above = std::to_wstring(row - 1);
        for (const int32_t column : {1, 2})
            sheet_.Set({column, row}, L"=1/SUM(A" + above + L":B" + above + L")");
    }
    EXPECT_EQ(sheet_.Value("A100"), "#division-by-zero");
}

TEST_F(Recalculation, DumpsItsDependencies) {
    // The corners of this range are given in reverse and appear in the dump as A1:B2. C1 is listed
    // first though it is set later, so the order is by position.
    sheet_.Set("B3", L"=SUM(B2:A1)");
    sheet_.Set("C1", L"=SUM(A1:B2)+A1+RANDOM");
    VText dump;
    sheet_->Dependencies().DumpDependencies(dump);
    EXPECT_EQ(dump.ToWide(),
              L"Cells dependencies:\n"
              L"________________________\nC1\n\tA1\n\tA1:B2\n"
              L"________________________\nB3\n\tA1:B2\n"
              L"\nVolatile cells: 1\n\tC1\n");
}

// The host's processes take turns, each on a stack of its own.
TEST(UnderWay, OneMayEndBeforeANewerOneOfAnotherProcess) {
    // Optionals let the test end the two in any order, here the older first, which plain variables
    // in one scope could not do.
    std::optional<tsUnderWay> older(std::in_place);
    std::optional<tsUnderWay> newer(std::in_place);
    older->Begin();
    newer->Begin();
    older->NoteReading();
    // The older one has been read while under way, so what the newer one makes rests on something
    // unfinished. That is good enough only as long as the older one is still there.
    const tsUnderWay::Numbers read = newer->HangsOn();
    EXPECT_TRUE(tsUnderWay::IsGoodEnough(read));
    older.reset();
    EXPECT_FALSE(tsUnderWay::IsGoodEnough(read)) << "what was made of it is made again";
    newer.reset();
    // Neither of the two exists by now, so this call has to manage with numbers that refer to
    // nothing under way.
    tsUnderWay::NoteReading(read);
}

// Otherwise each that searches a column of such failures would have all of them computed again.
TEST_F(Recalculation, ASearchInVainLastsUntilACellChanges) {
    sheet_.Set("A1", L"x");
    // FIND fails, but its range is known, so the failure settles like a result. The x in A5 lies
    // within A2:A9 and must drop it.
    sheet_.Set("B1", L"=ROW(FIND(A1;A2:A9))");
    EXPECT_EQ(sheet_.Value("B1"), "#out-of-domain");
    EXPECT_EQ(sheet_.Formula("B1").GetState(), tsFormulaState::kSettled);
    sheet_.Set("A5", L"x");
    EXPECT_EQ(sheet_.Value("B1"), "'5'");
}

}  // namespace
