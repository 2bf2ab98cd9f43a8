#include <gtest/gtest.h>

#include "model/formula/formula_sheet.h"
#include "values/date.h"
#include "values/hour.h"
#include "values/numbers.h"

namespace {

/// A1 to A4 hold 10 to 40 and B1 to B4 the texts a to d. C1 is the long 9, C2 is in error 23, C9 is empty.
class FormulaFunctions : public FormulaTest {
protected:
    FormulaFunctions() {
        for (int32_t row = 1; row <= 4; ++row) {
            sheet_.Set({1, row}, L"=10*" + std::to_wstring(row));
            sheet_.Set({2, row}, std::wstring(1, static_cast<wchar_t>(L'a' + row - 1)));
        }
        sheet_.Put("C1", VLong(9));
        sheet_.Set("C2", L"=1/0");
    }
};

TEST_F(FormulaFunctions, Logic) {
    sheet_.Set("E1", L"=A1<A2");
    sheet_.Set("E2", L"=A1>A2");
    ExpectValues({
        {L"=IF(A1>5;'y';1/0)", "'y'"},
        {L"=1+IF(FALSE;1/0;IF(TRUE;2;3)*2)*3", "13"},
        {L"=SUM(IF(TRUE;A1:A2;A3:A4))", "30"},
        {L"=IF(1;2;3)", "#wrong-kind"},
        {L"=IF(C2;1;2)", "#division-by-zero"},
        {L"=AND(FALSE;1)", "false"},
        {L"=AND(1;FALSE)", "#wrong-kind"},
        {L"=OR(TRUE;1)", "#wrong-kind"},
        {L"=OR(FALSE;NOT(FALSE))", "true"},
        {L"=AND(TRUE)", "#too-few-values"},
        {L"=OR(E1;E2)&~AND(E1;E2;C2)", "true"},
        {L"=AND(E1;C2)", "#division-by-zero"},
        {L"=OR(E1;C9)", "#wrong-kind"},
        {L"=NOW(1)", "#too-many-values"},
        {L"=ISEMPTY(C9)&~ISEMPTY('')", "true"},
        {L"=ISEMPTY(C2)", "#division-by-zero"},
        {L"=TYPE(C2)+TYPE(C9)+TYPE(C1)+TYPE(B1)+TYPE(TRUE)+TYPE(A1:A2)", "'EVNSBU'"},
        {L"=TYPE(NOW)+TYPE(CURRENTTIME)+TYPE(NOW+CURRENTTIME)", "'DHT'"},
    });
}

TEST_F(FormulaFunctions, Aggregates) {
    sheet_.Set("D1", L"=?1:00?");
    sheet_.Set("E1", L"=TRUE");
    sheet_.Set("F1", L"=!1/3/2000!-!1/1/2000!");
    // Together, these are more than a time can hold.
    for (const char* cell : {"D2", "D3"}) sheet_.Put(cell, VHour(2'000'000'000));
    ExpectValues({
        {L"=SUM(A1:C9;1;C9)", "110"},
        {L"=AVERAGE(B4:A1;C9)", "25"},
        {L"=MIN(A1:F9)", "2"},
        {L"=MAX(C1:F9;-5)", "9"},
        {L"=MAX(B1:B4)", "0"},
        {L"=MIN(AVERAGE(B1:B4);3;AVERAGE(B1:B4))", "3"},
        {L"=MIN(AVERAGE(B1:B4))", "nan"},
        {L"=MIN(3;B1)", "#wrong-kind"},
        {L"=SUM(1;C2)", "#division-by-zero"},
        {L"=SUM(B1;C2)", "#wrong-kind"},
        {L"=SUM(!1/31/2000!;D1;C2)", "#wrong-kind"},
        {L"=SUM(E1:E2)", "#wrong-kind"},
        {L"=SUM(C1:D1)", "time 3609"},
        {L"=SUM(!1/31/2000!;1)", "2000-2-1"},
        {L"=SUM(!1/31/2000!;D1)", "#wrong-kind"},
        {L"=AVERAGE(!1/31/2000!;!2/2/2000!)", "2000-2-1"},
        {L"=AVERAGE(D1;?3:00?)", "time 7200"},
        {L"=AVERAGE(D2:D3)", "time 2000000000"},
        {L"=SUM(D2:D3)", "#out-of-domain"},
        {L"=SUM(?8:00?-?8:00?)>?0:00?", "false"},
        {L"=SUM(C8:C9)>?0:00?", "false"},  // No overtime in that week.
        {L"=SUM(D1:D1)=0", "false"},
        {L"=SUM(D1:D1)>1", "#wrong-kind"},
        {L"=COUNT(A1:C9;B1:B1)", "11"},
        {L"=COUNT(A1)", "#wrong-kind"},
        {L"=VARIANCE(2;4;4;4;5;5;7;C1:C9)", "4"},
        {L"=STDEV(2;4;4;4;5;5;7;9)", "2"},
        {L"=VARIANCE(B1:B4)", "0"},
        {L"=VARIANCE(3;AVERAGE(B1:B4))", "nan"},
        {L"=STDEV(3;AVERAGE(B1:B4))", "nan"},
    });
}

// The first day of a project was 0.
TEST_F(FormulaFunctions, ExtremesOfDatesAndTimesAreDatesAndTimes) {
    for (int32_t row = 1; row <= 100; ++row) {
        const VDate day({.day = static_cast<int16_t>(row % 28 + 1), .month = 3, .year = 2024});
        sheet_.Put({7, row}, row % 10 == 0 ? VDate() : day);  // Each tenth is missing.
        sheet_.Put({8, row}, VHour(60 * row));
        sheet_.Put({9, row}, VLong8(day.GetSeconds() + row));
    }
    ExpectValues({
        {L"=MIN(G1:G100)", "2024-3-1"},
        {L"=MAX(G1:G10)", "2024-3-10"},
        {L"=AVERAGE(G9:G11)", "2024-3-11"},
        {L"=MIN(H2:H100;?0:01?)", "time 60"},
        {L"=MAX(H1:H100)", "time 6000"},
        {L"=MAX(0;H1;!1/31/2000!+?1:00?)", "#wrong-kind"},
        {L"=MIN(8;H1)", "#wrong-kind"},  // Not 8 hours, whatever somebody has worked.
        {L"=MAX(I1:I100)-!3/28/2024!", "long8 83"},
        {L"=MAX(G1:I1;5)", "5"},
        {L"=MAX(0;H1-H2)", "time 0"},  // Overtime, when there is none.
        {L"=MAX(0;H1:H100)", "time 6000"},
        {L"=MAX(0;I2-I1)", "long8 86401"},  // The same over midnight.
        {L"=MAX(G1:H1)", "#wrong-kind"},
    });
}

TEST_F(FormulaFunctions, AggregatesTakeEachCellOfALongMixedRangeOnce) {
    for (int32_t row = 1; row <= 400; ++row) {
        for (const int32_t column : {5, 6}) sheet_.Put({column, row}, VReal(row));
    }
    sheet_.Set("E129", L"words");
    sheet_.Set("E130", L"");
    sheet_.Set("F200", L"=G1*2");
    sheet_.Set("G1", L"100");  // F200 has to be computed again, in the middle of the walk.
    ExpectValues({{L"=SUM(E2:F399)", "159339"}, {L"=MAX(E1:F300)", "300"}, {L"=AVERAGE(F1:F400)", "200.5"}});
}

// A year of 19.99 a day came to 7296.3499999999: half of it lacked a cent, and a bonus from 7296.35 on was
// not paid.
TEST_F(FormulaFunctions, TotalsDoNotDrift) {
    for (int32_t row = 1; row <= 365; ++row) {
        sheet_.Put({5, row}, VReal(19.99));
        sheet_.Put({6, row}, VReal(8.4));
        sheet_.Set({7, row},
                   row == 1 ? L"=E1" : L"=G" + std::to_wstring(row - 1) + L"+E" + std::to_wstring(row));
    }
    // What the first formulas have read is remembered.
    for (int time = 0; time < 3; ++time) {
        ExpectValues({
            {L"=TEXT(SUM(E1:E365))+' '+TEXT(G365)", "'7296.35 7296.35'"},
            {L"=ROUND(SUM(E1:E365)/2;2)", "3648.18"},
            {L"=SUM(E1:E365)>=7296.35", "true"},
            {L"=(SUM(F1:F250)=2100)&(AVERAGE(F1:F250)=8.4)", "true"},
            {L"=STDEV(F1:F250)", "0"},
            {L"=TEXT(SUM(1000000.01;-1000000))+' '+TEXT(1000000.01-1000000)", "'0.01 0.01'"},
        });
    }
}

// The squares of such readings have no room for what tells these apart. Their spread was 0.89, and that of
// 20,000 linked ones 60 times too large.
TEST_F(FormulaFunctions, ASeriesOfNearlyEqualNumbersHasItsOwnSpread) {
    for (int32_t row = 1; row <= 2000; ++row) {
        sheet_.Put({5, row}, VReal(900'000'000'000'000 + row % 2 * 2));
        sheet_.Set({6, row}, L"=E" + std::to_wstring(row));  // Computed as the total reads it.
    }
    ExpectValues({{L"=STDEV(E1:E2000)", "1"}, {L"=VARIANCE(F1:F2000)", "1"}});
}

// Seven of ten ledgers whose entries cancel each other out did not come to 0.
TEST_F(FormulaFunctions, ALedgerThatAddsUpToNothingIsZero) {
    for (int32_t row = 1; row <= 200; ++row) {
        sheet_.Put({5, row}, VReal(row / 10.0));
        sheet_.Put({5, 200 + row}, VReal(row / -10.0));
    }
    // What the first formulas have read is remembered.
    for (int time = 0; time < 3; ++time)
        ExpectValues({{L"=SUM(E1:E400)", "0"}, {L"=AVERAGE(E1:E400)=0", "true"}});
}

// What formulas make of long texts has a limit. A total of their lengths would silently lack some.
TEST_F(FormulaFunctions, LongTextsAreReadWithoutLimit) {
    constexpr int32_t kRows = 14'000;
    sheet_->SetRowCount(kRows);
    sheet_.Set("A1", std::wstring(5'000, L'x'));
    for (int32_t row = 1; row <= kRows; ++row)
        sheet_.Set({5, row}, L"=LENGTH(A$1)+LENGTH(SUBSTRING(A$1;1;1))");
    ExpectValues({{L"=SUM(E1:E14000)", "70014000"}});
}

TEST_F(FormulaFunctions, Numbers) {
    ExpectValues({
        {L"=ABS(-3)", "3"},
        {L"=ABS(C9)", "empty"},
        {L"=COS(C9)", "empty"},
        {L"=SQRT(C1+C1)", "4.24264068712"},
        {L"=SQRT(C9)", "#wrong-kind"},
        {L"=ROUND(SIN(C1);2)", "0.41"},
        {L"=ROUND(C1;0)", "9"},
        {L"=SUBSTRING('abcdef';'abcdef'\\'d')", "'def'"},
        {L"=SQRT(-1)", "#out-of-domain"},
        {L"=LN(0)", "#out-of-domain"},
        {L"=ACOS(1.5)", "#out-of-domain"},
        {L"=LN(EXP(2))", "2"},
        {L"=ASIN(1)/PI", "0.5"},
        {L"=TAN(ATAN(2))+SIN(PI/2)", "3"},
        {L"=ROUND(2.5;0)", "3"},
        {L"=ROUND(-2.5;0)", "-3"},
        {L"=ROUND(1234.5678;2.9)", "1234.57"},
        {L"=ROUND(35.855;2)", "35.86"},  // A cent more than a real, which is just below, would make it.
        {L"=ROUND(123456789012345;3)-123456789012345", "0"},
        {L"=ROUND(2251799813685249;0)-2251799813685249", "0"},
        {L"=ROUND(22517998136852.49;2)-22517998136852.49", "0"},
        {L"=ROUND(-124.99999999999999;-1)", "-130"},  // Shown as 125.
        {L"=ROUND(1250;-2)", "1300"},
        {L"=ROUND(1.5;400)", "1.5"},
        {L"=ROUND(C2;0)", "#wrong-kind"},
        {L"=(RANDOM>=0)&(RANDOM<1)", "true"},
    });
}

TEST_F(FormulaFunctions, Finance) {
    sheet_.Set("D1", L"=PAYMENT(0.1;2;100)");
    ExpectValues({
        {L"=D1", "57.619047619"},
        {L"=FUTUREVALUE(0.1;2;100)", "121"},
        {L"=PRESENTVALUE(0.1;2;121)", "100"},
        {L"=ANNUITYPRESENT(0.1;2;D1)", "100"},
        {L"=ANNUITYFUTURE(0.1;2;100)", "210"},
        {L"=ANNUITYPERIODS(0.1;D1;100)", "2"},
        {L"=GROWTHPERIODS(0.1;121;100)", "2"},
        {L"=GROWTHRATE(2;121;100)", "0.1"},
        {L"=ROUND(ANNUITYRATE(2;D1;100);4)", "0.0943"},
        {L"=ANNUITYRATE(24;0.5;10)", "#no-solution"},
        {L"=ANNUITYPERIODS(0.1;10;100)", "#no-solution"},
        {L"=PAYMENT(0.1;C1;100)", "17.3640539074"},
    });
}

TEST_F(FormulaFunctions, TextsAndDates) {
    ExpectValues({
        {L"=LENGTH('abc')", "3"},
        {L"=LENGTH(3)", "#wrong-kind"},
        {L"=SUBSTRING('abcdef';3.9;2)+SUBSTRING('abcdef';5)+SUBSTRING('abcdef';0;1)", "'cdefa'"},
        {L"=SUBSTRING('abcdef';3;9999999999)", "'cdef'"},
        {L"=SUBSTRING('abc';7)+SUBSTRING('abc';9999999999)", "''"},
        {L"=SUBSTRING('abc';1;-1)", "#out-of-domain"},
        {L"=TEXT(0.5)+TEXT(0.5;3)+TEXT(0.5;40)", "'0.50.500.5'"},
        {L"=TEXT(ROUND(-0.3;0))", "'0'"},
        {L"=TEXT(C1;'000')+TEXT('ab';'#-#')", "'009a-b'"},
        // A device's number is to stay one, and a sum needs no traces of how it was computed.
        {L"=TEXT(490154203237518)+TEXT(100.1-90.12)", "'4901542032375189.98'"},
        {L"=TEXT(!3/5/2024!;23)", "'March 5, 2024'"},
        {L"=TEXT(!3/5/2024!+?9:05?)", "'03/05/2024 9:05:00'"},
        {L"=TEXT(C9)", "#wrong-kind"},
        {L"=TEXT(1;TRUE)", "#wrong-kind"},
        {L"=ADDTODATE(!1/31/2001!;0;1)", "2001-3-3"},
        {L"=ADDTODATE(!1/15/2001!;-15;-2;C1)", "2009-10-31"},
        {L"=ADDTODATE(!1/1/2001!;-40000)=!1/1/2001!-40000", "true"},
        {L"=ADDTODATE(!1/1/2001!+?12:00?;1)-!1/2/2001!", "long8 43200"},
        {L"=ADDTODATE(!1/1/2001!;'1')", "#wrong-kind"},
    });
}

TEST_F(FormulaFunctions, References) {
    sheet_.Set("D1", L"25");
    sheet_.Set("D2", L"50");
    sheet_.Set("D3", L"'30");
    sheet_.Set("D4", L"word");
    sheet_.Set("AB7", L"=COLUMN+ROW");
    ExpectValues({
        {L"=AB7", "'AB7'"},
        {L"=COLUMN(C5:C9)+ROW(A4:C4)", "'C4'"},
        {L"=COLUMN(A1:B1)", "#out-of-domain"},
        {L"=CELL('$b3:C9')", "'c'"},
        {L"=CELL('B')", "#outside-sheet"},
        {L"=CELL('A{x}')", "#outside-sheet"},
        {L"=CELL('ZZZZ1')", "#outside-sheet"},
        {L"=SUM(RANGE('A3';'A2'))", "50"},
        {L"=SUM(RANGE('A1';'**'))", "#wrong-kind"},
        {L"=LOOKUP(D1;A1:A4;B1:B4)", "'c'"},
        {L"=LOOKUP(B2;B1:B4;A1:A4)", "20"},
        {L"=LOOKUP(D4;A1:A4;B1:B4)", "'a'"},
        {L"=LOOKUP(D1;A2:A3;C1:C2)", "#division-by-zero"},
        {L"=LOOKUP(D2;A1:A4;B1:B4)", "#out-of-domain"},
        {L"=LOOKUP(D1;A1:A4;B1:B3)", "#out-of-domain"},
        {L"=LOOKUP(25;A1:A4;B1:B4)", "#wrong-kind"},
        {L"=COLUMN(FIND(D3;A1:D9))+ROW(FIND(D3;A1:D9))", "'A3'"},
        {L"=FIND(D1;A1:B4)", "#out-of-domain"},
        {L"=A1:A2", "#wrong-kind"},
        {L"=$A$70000", "#outside-sheet"},
        {L"=SUM(A{1}:A{N})", "#outside-sheet"},
    });
}

}  // namespace
