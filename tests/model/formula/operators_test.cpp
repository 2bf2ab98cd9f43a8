/*
 * Enters small formulas in a sheet and compares each outcome with a written-out result, which pins
 * down the operators by example: their order, their numbers, the kinds they take, blanks, dates
 * and texts. The fixture supplies four numbers and two failing cells, and the tests add what else
 * they need before evaluating. Lists of formula and result do most of the work; the test of kinds
 * instead joins operands and operators by itself and looks at the letter that TYPE returns. A9 has
 * to stay blank wherever it stands for the empty cell.
 */
#include <gtest/gtest.h>

#include "model/formula/formula_sheet.h"
#include "values/date.h"
#include "values/numbers.h"

namespace {

/// A1 to A4 hold longs, as of the host. A9 is empty, B1 is in error 23 and B2 in error 24.
class FormulaOperators : public FormulaTest {
protected:
    FormulaOperators() {
        sheet_.Put("A1", VLong(7));
        sheet_.Put("A2", VLong(2));
        sheet_.Put("A3", VLong(INT32_MAX));
        sheet_.Put("A4", VLong(-1));
        sheet_.Set("B1", L"=1/0");
        sheet_.Set("B2", L"=SQRT(-1)");
    }
};

// Powers group from the left: 2^3^2 is 8^2 = 64, not 2^9. A leading minus waits for the power, so
// -2^2 is -4, but one that follows another operator belongs to its number: 2*-3^2 is 2*9 = 18.
// Since & comes before the comparisons, 1<2&2<3 tries 2&2 and fails. It also comes before |, else
// TRUE|TRUE&FALSE would be false.
TEST_F(FormulaOperators, Precedence) {
    ExpectValues({
        {L"=1+2*3", "7"},
        {L"=2-3-4", "-5"},
        {L"=2^3^2", "64"},
        {L"=-2^2", "-4"},
        {L"=2*-3^2", "18"},
        {L"=5*2^-1", "2.5"},
        {L"=1+--2", "3"},
        {L"=8/--2*2", "8"},
        {L"=1-+-2", "3"},
        {L"=4^50%", "2"},
        {L"=50%+1-50%", "1"},
        {L"=1<-2+4", "true"},
        {L"=~~TRUE", "true"},
        {L"=1<2&2<3", "#wrong-kind"},
        {L"=(1<2)&(2<3)", "true"},
        {L"=TRUE|TRUE&FALSE", "true"},
    });
}

// A price per piece times the pieces of a record is no whole number, whatever kind of field holds the pieces.
TEST_F(FormulaOperators, WholeNumbersOfTheHostComputeLikeAnyOthers) {
    // Results may leave the range of a long: A3-A4 is 2147483647+1. The whole division ÷ cuts
    // towards zero, so -7÷2 is -3, and the remainder keeps the sign of its left side. The
    // remainder cuts both operands first: 7.9\\2.5 is 7\\2 = 1, and 5\\0.5 divides by zero. The
    // TEXT case makes sure that a remainder of nothing shows no minus sign.
    ExpectValues({
        {L"=A1+A2", "9"},
        {L"=A1+0.5", "7.5"},
        {L"=A3-A4", "2147483648"},
        {L"=A1*0.5", "3.5"},
        {L"=0.5*A1", "3.5"},
        {L"=A3*A2", "4294967294"},
        {L"=A1/A2", "3.5"},
        {L"=-A1\u00F7A2", "-3"},
        {L"=(A3-A4)\u00F7A4", "-2147483648"},
        {L"=A2^0.5", "1.41421356237"},
        {L"=0^0", "1"},
        {L"=A1%", "0.07"},
        {L"=-7.5\u00F72", "-3"},
        {L"=(-7)\\3", "-1"},
        {L"=7.9\\2.5", "1"},
        {L"=100000000000000000000\\97", "73"},
        {L"=TEXT(-6\\3)", "'0'"},
        {L"=5\\0.5", "#division-by-zero"},
        {L"=A1/0", "#division-by-zero"},
        {L"=1\u00F70", "#division-by-zero"},
        {L"=(10^30)\\-1", "0"},
        {L"=1+TRUE", "#wrong-kind"},
        {L"=1+'1'", "#wrong-kind"},
    });
}

// Correct wages did not add up to the total below them, and five days of 8 hours were less than 40.
TEST_F(FormulaOperators, NumbersThatAgreeInFifteenDigitsAreTheSame) {
    sheet_.Set("C1", L"=0.1+0.2");
    // Positions are column first, then row, so this fills D1 to D40 with 0.1 to 4.0. C1 has to
    // find 0.3 in D3, although 0.1+0.2 in binary is slightly more.
    for (int32_t row = 1; row <= 40; ++row) sheet_.Set({4, row}, L"=" + std::to_wstring(row) + L"/10");
    ExpectValues({
        {L"=IF(0.1+0.2=0.3;'ok';'differs')", "'ok'"},
        {L"=7.6+7.8+8.4+8.3+7.9<40", "false"},
        {L"=10000*(1.05^(1/12))^12=10500", "true"},  // A year's interest, by the month.
        {L"=0.3-0.1-0.2", "0"},
        {L"=0.1+0.2+-0.3", "0"},
        {L"=SUM(0.1;0.2;-0.3)", "0"},
        {L"=?3:00?*115%", "time 12420"},
        {L"=0.57*100\u00F71", "57"},
        {L"=0.57*100\\10", "7"},
        {L"=!1/1/2000!+0.57*100", "2000-2-27"},
        {L"=ADDTODATE(!1/1/2000!;0.57*100)", "2000-2-27"},
        {L"=ROUND(10145.3*(1-5%);2)", "9638.04"},
        {L"=ROUND(162.92*37.5;0)", "6110"},
        {L"=LOOKUP(C1;D1:D5;D1:D5)", "0.3"},
        {L"=LOOKUP(C1;D1:D40;D1:D40)", "0.3"},
    });
}

TEST_F(FormulaOperators, OtherNumbersDiffer) {
    // The counterpart of the test above: the tolerance must not swallow real differences.
    // 3.00000000000001 and 3.00000000000002 differ in their fifteenth digit and stay apart. The
    // quarters of an hour rely on a time being whole seconds: 25800/900 is cut from 28.67 to 28,
    // and 28*900 gives 25200, which is 7:00.
    ExpectValues({
        {L"=990000862471854=990000862471853", "false"},  // Two telephones.
        {L"=4111111111111112-4111111111111111", "1"},
        {L"=100000000000.01>100000000000", "true"},
        {L"=5000000000000.01-5000000000000>0", "true"},
        {L"=3.00000000000001=3.00000000000002", "false"},
        {L"=9.99999999999999=9.99999999999998", "false"},
        {L"=ROUND(9999999999999.47;0)-10000000000000", "-1"},
        {L"=0.0000000001=0", "false"},
        {L"=SUM(100000000;-100000000;0.01)", "0.01"},
        {L"=10^308=1.5*10^308", "false"},
        {L"=11.9999999999\u00F71", "11"},
        {L"=?7:10?/900*900", "time 25200"},  // Quarters of an hour.
        {L"=ROUND(2.4999999999;0)", "2"},
    });
}

/// The letters of TYPE for a blank, a boolean, a number, a time, a date, a date with a time and a text.
constexpr std::string_view kKinds = "VBNHDTS";

TEST_F(FormulaOperators, TakeTheseKindsOfOperandsAndNoOthers) {
    sheet_.Set("C1", L"=!1/31/2000!+?12:00?");
    sheet_.Put("C2", VText(L"12"));
    sheet_.Put("C3", VText(L" "));
    static constexpr std::pair<const wchar_t*, char> kOperands[] = {
        {L"A9", 'V'},     {L"TRUE", 'B'},   {L"FALSE", 'B'},       {L"A1", 'N'},  {L"2.5", 'N'},
        {L"?0:00?", 'H'}, {L"?1:30?", 'H'}, {L"!!", 'D'},          {L"C1", 'T'},  {L"''", 'S'},
        {L"'abc'", 'S'},  {L"C2", 'S'},     {L"!1/31/2000!", 'D'}, {L"'@'", 'S'}, {L"C3", 'S'},
        {L"A1:A2", '-'},  {L"B1", 'E'}};
    const struct {
        std::vector<const wchar_t*> operators;
        std::string_view results;  // For each kind on the left, those with each kind on the right.
    } cases[] = {
        {{L"+"}, "V-NHD-S ------- N-NHDT- H-HHTT- D-DTDT- T-TTTT- S-----S"},
        {{L"-"}, "V-NH--- ------- N-NH--- H-HH--- D-DTNT- T-TTTT- S-----S"},
        {{L"*"}, "V-NH--- ------- N-NH--- H-H---- ------- ------- -------"},
        {{L"/"}, "--N---- ------- N-N---- H-H---- ------- ------- -------"},
        {{L"\u00F7", L"^"}, "--N---- ------- N-N---- ------- ------- ------- -------"},
        {{L"\\"}, "--N---- ------- N-N---- ------- ------- ------- ------N"},
        {{L"&", L"|"}, "------- -B----- ------- ------- ------- ------- -------"},
        {{L"=", L"<>", L"<", L"<=", L">", L">="}, "BBBBB-B BB----- B-B---- B--B--- B---B-- B----B- B-----B"},
    };
    // TYPE gives a letter for a value, but the failure of an operation inside its brackets passes
    // through it, so failures are compared by their own names.
    const auto expect = [&](const std::wstring& formula, char kind) {
        const std::string result = kind == 'E'   ? "#division-by-zero"
                                   : kind == '-' ? "#wrong-kind"
                                                 : std::string("'") + kind + "'";
        EXPECT_EQ(sheet_.Eval(L"=TYPE(" + formula + L")"), result) << formula;
    };
    // Errors win over wrong kinds, and both are settled first because neither mark occurs in
    // kKinds. The rest is a lookup in rows of seven letters and a space, eight characters each:
    // for 7+!1/31/2000!, N is 2 and D is 4, so the letter at 2*8+4 = 20 is D, a date.
    const auto result = [](std::string_view results, char left, char right) {
        if (left == 'E' || right == 'E') return 'E';
        if (left == '-' || right == '-') return '-';
        return results[kKinds.find(left) * (kKinds.size() + 1) + kKinds.find(right)];
    };
    // An operator with one operand has a table of one row. Passing 'V' as the left kind selects
    // row 0, so the operand alone picks the letter.
    for (const auto& [left, left_kind] : kOperands) {
        expect(std::wstring(left) + L"%", result("--N----", 'V', left_kind));
        expect(L"-" + std::wstring(left), result("V-N----", 'V', left_kind));
        expect(L"~" + std::wstring(left), result("-B-----", 'V', left_kind));
        for (const auto& [operators, results] : cases) {
            for (const auto& [right, right_kind] : kOperands) {
                for (const wchar_t* sign : operators)
                    expect(left + std::wstring(sign) + right, result(results, left_kind, right_kind));
            }
        }
    }
}

// A blank counts as zero beside a number, yet two blanks stay blank. As divisor or exponent it
// gives 0, so 5/A9 is no division by zero and 5^A9 is not 1. TRUE|A9 fails although its left side
// would decide it: both sides are checked.
TEST_F(FormulaOperators, EmptyCells) {
    ExpectValues({
        {L"=A9", "empty"},
        {L"=A9+A9", "empty"},
        {L"=A9+2", "2"},
        {L"=A9-2", "-2"},
        {L"=A9*A9", "empty"},
        {L"=A1*A9", "0"},
        {L"=5/A9", "0"},
        {L"=A9/A9", "#wrong-kind"},
        {L"=5^A9", "0"},
        {L"=-A9", "empty"},
        {L"=A9%", "#wrong-kind"},
        {L"=A9+'a'", "'a'"},
        {L"=A9-'a'", "#wrong-kind"},
        {L"=A9=0", "true"},
        {L"=''=A9", "true"},
        {L"=A9=FALSE", "true"},
        {L"=A9=!!", "true"},
        {L"=A9=A9", "true"},
        {L"=A9<?0:00?", "true"},
        {L"=TRUE|A9", "#wrong-kind"},
    });
}

// As the manual has it.
TEST_F(FormulaOperators, FormulasMayAskForWhatIsMissing) {
    // IF computes only the branch that it takes, so its condition can guard an operation that
    // would fail, such as C1*2 on a text. SUM passes over the failures in B1 and B2 and returns 7,
    // while + hands on the failure of B1.
    sheet_.Set("C1", L"=''");
    sheet_.Put("C2", VDate(DateRecord{}));
    ExpectValues({
        {L"=IF(ISEMPTY(A9);'';A9*A1)", "''"},
        {L"=IF(TYPE(C1)='N';C1*2;'')", "''"},
        {L"=ROUND(A9*C9+0;2)", "0"},
        {L"=IF(A9=TRUE;1;0)", "0"},
        {L"=SUM(C1:C1)+5", "5"},
        {L"=IF(C2=!0/0/0!;'';C2+30)", "''"},
        {L"=SUM(B1:B2;A1:A1)", "7"},
        {L"=B1+A1", "#division-by-zero"},
        {L"=IF(TYPE(B1)='E';1;0)", "1"},
    });
}

// Numbers count as days beside a date and as seconds beside a time. A plain date drops the
// fraction of 1.9 days, but a date with a time turns half a day into 43200 seconds. C1-C2 is one
// day and six hours, 86400+21600. Two times of 300000 hours make 2160000000 seconds, more than a
// long holds. A blank may stand to the right of a date with a time, but not to its left.
TEST_F(FormulaOperators, DatesAndTimes) {
    sheet_.Set("C1", L"=!1/31/2000!+?12:00?");
    sheet_.Set("C2", L"=!1/30/2000!+?6:00?");
    ExpectValues({
        {L"=!1/31/2000!+1.9", "2000-2-1"},
        {L"=A2+!2/28/2000!", "2000-3-1"},
        {L"=!3/1/2000!-1", "2000-2-29"},
        {L"=!3/1/2000!-!1/1/2000!", "60"},
        {L"=!3/1/2000!+20260301", "#out-of-domain"},
        {L"=?1:00?+60", "time 3660"},
        {L"=?300000:00?+?300000:00?", "#out-of-domain"},
        {L"=?300000:00?*2", "#out-of-domain"},
        {L"=A9-?1:00?", "time -3600"},
        {L"=2*?1:00?/0.5", "time 14400"},
        {L"=?1:00?*?1:00?", "#wrong-kind"},
        {L"=?1:00?-!1/1/2000!", "#wrong-kind"},
        {L"=C1-!1/31/2000!", "long8 43200"},
        {L"=C1-C2", "long8 108000"},
        {L"=C2+(C1-C2)=C1", "true"},
        {L"=C1+0.5-C1", "long8 43200"},
        {L"=C1-0.5-C1", "long8 0"},
        {L"=A9+C1", "#wrong-kind"},
        {L"=C1>A9", "true"},
        {L"=A9<C1", "#wrong-kind"},
        {L"=C1>!1/1/2000!", "#wrong-kind"},
        {L"=!12/31/1999!<!1/1/2000!", "true"},
    });
}

TEST_F(FormulaOperators, TextsAndComparisons) {
    sheet_.Put("C1", VText(L"12"));
    ExpectValues({
        {L"='abc'+'def'", "'abcdef'"},
        {L"='abcabc'-'B'", "'acabc'"},
        {L"='abc'-'x'", "'abc'"},
        {L"='abca@x'-'a@'", "'abcx'"},
        {L"='abca@x'\\'a@'", "4"},
        {L"=''\\''", "0"},
        {L"='abcdef'\\'CD'", "3"},
        {L"='abc'='ABC'", "true"},
        {L"='Smith'='sm@'", "true"},
        {L"='a'<'B'", "true"},
        {L"=C1", "''12'"},
        {L"='1'=1", "#wrong-kind"},
        {L"=A1=7", "true"},
        {L"=A1>=7.5", "false"},
        {L"=TRUE>FALSE", "true"},
        {L"=1<>1", "false"},
        {L"=A1:A2=A1:A2", "#wrong-kind"},
        {L"=~0", "#wrong-kind"},
    });
}

// A small document could otherwise fill all memory, or keep a window waiting for minutes.
TEST_F(FormulaOperators, LongTextsHaveALimit) {
    constexpr int32_t kCopies = 200;
    sheet_->SetRowCount(kCopies);
    // Each cell doubles the one above. Starting from two letters, A20 holds 2*2^19 = 1048576
    // characters, which is still allowed, and A21 would hold twice that and fails.
    for (int32_t row = 2; row <= 21; ++row) sheet_.Set({1, row}, L"=R[-1]C[0]+R[-1]C[0]");
    // Each copy takes 262145 characters when A1 is "aa", about 52 million together. Every one is
    // short enough by itself, so the failures counted below show a limit on the sum.
    for (int32_t row = 1; row <= kCopies; ++row) sheet_.Set({2, row}, L"=$A$18+'b'");
    sheet_.Set("C1", L"=LENGTH(A20)");
    // Looks for 131072 letters a and one b among 262144 letters a. Comparing afresh at each start
    // would take about 17 billion steps before it found nothing.
    sheet_.Set("C2", L"=A18\\(A17+'b')");
    const auto count_failures = [&] {
        int32_t failures = 0;
        for (tsCellPosition cell{2, 1}; cell.row <= kCopies; ++cell.row)
            failures += sheet_.Formula(cell).Evaluate(*sheet_, cell).error == tsFormulaError::kOutOfDomain;
        return failures;
    };
    sheet_.Set("A1", L"aa");
    EXPECT_EQ(sheet_.Values({"C1", "C2", "A21"}), "1048576 0 #out-of-domain");
    const int32_t failures = count_failures();
    EXPECT_GT(failures, 0);
    EXPECT_LT(failures, kCopies);
    EXPECT_EQ(count_failures(), failures) << "reading them again makes no more";
    // Half the length brings all copies to about 26 million characters, which fit. The longer
    // results of before must no longer count by then.
    sheet_.Set("A1", L"a");
    EXPECT_EQ(count_failures(), 0);
}

// The left operand's error wins whatever the operator, and an error goes before a wrong kind:
// TRUE*B2 reports B2, not the boolean.
TEST_F(FormulaOperators, PassOnTheLeftmostError) {
    ExpectValues({{L"=B1+B2", "#division-by-zero"},
                  {L"=B2<B1", "#out-of-domain"},
                  {L"=TRUE*B2", "#out-of-domain"},
                  {L"=-B1", "#division-by-zero"},
                  {L"=B2%", "#out-of-domain"}});
}

}  // namespace
