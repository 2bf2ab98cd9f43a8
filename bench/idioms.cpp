/*
 * Fills sheets with formulas whose results are known beforehand, and compares the cells with
 * values worked out again in C++. Small helpers supply the input: amounts, and for each row a key
 * that points to an earlier row. Where the order of entry is a parameter, Enter runs the steps by
 * rows, by columns or formulas first. The comparison follows the last entry, so formulas entered
 * over cells that were still empty or failing must have caught up by then.
 */
#include "idioms.h"

#include <cmath>
#include <string>

#include "formula_text.h"
#include "sheet.h"

namespace bench {
namespace {

/// Gives all numbers in texts the same length.
constexpr int32_t kFirstNumber = 1'000'000;

// Gives 1 to 250.75 in steps of a quarter. Quarters are exact in a double, so their sums do not
// depend on the order of adding.
double AmountOf(int32_t row) {
    return row % 1000 * 0.25 + 1;
}

/// A row at or above `row`, scattered over them all.
int32_t EarlierRow(int32_t row) {
    // The remainder scales row - 1 by a fraction below one, so from row 2 on the result lies
    // between 1 and row - 1; row 1 gives itself. Row 100 gives 1347 * 99 / 10007 + 1 = 14. The
    // product needs 64 bits from row 271,182 on.
    return static_cast<int32_t>(int64_t{row} * 7919 % 10007 * (row - 1) / 10007) + 1;
}

// Writes the letters from the last to the first, in a count that has no zero, hence the column -
// 1. Column 28 gives B, then 27 / 26 = 1 gives A: "AB". Seven letters are enough for any int32_t.
class ColumnName {
public:
    explicit ColumnName(int32_t column) {
        for (; column > 0; column = (column - 1) / kLetters)
            *--first_ = static_cast<char>('A' + (column - 1) % kLetters);
    }
    [[nodiscard]] std::string_view View() const { return {first_, std::end(letters_)}; }

private:
    static constexpr int32_t kLetters = 26;

    char letters_[8];
    // Points into this very object, so View() holds only while the object lives, and a copied
    // object would still point into the first.
    char* first_ = std::end(letters_);
};

// By rows, both steps run for a row before the next row begins, so a formula over the whole column
// first sees cells that are still empty. The other orders finish one step for all rows before the
// other starts.
void Enter(int32_t rows, Order order, auto enter_values, auto enter_formula) {
    const auto for_each_row = [&](auto... enter) {
        for (int32_t row = 1; row <= rows; ++row) (enter(row), ...);
    };
    if (order == Order::kByRows) return for_each_row(enter_values, enter_formula);
    if (order == Order::kFormulasFirst) for_each_row(enter_formula);
    for_each_row(enter_values);
    if (order == Order::kByColumns) for_each_row(enter_formula);
}

}  // namespace

void FillRunningTotals(Sheet& sheet, int32_t rows, Order order) {
    Enter(
        rows, order, [&](int32_t row) { sheet.SetNumber(1, row, AmountOf(row)); },
        [&](int32_t row) {
            sheet.SetFormula(2, row, {"=SUM($A$1:A", row, ")"});
        });
    double sum = 0;
    for (int32_t row = 1; row <= rows; ++row) sheet.Expect(2, row, sum += AmountOf(row));
}

void FillShares(Sheet& sheet, int32_t rows, Order order) {
    Enter(
        rows, order, [&](int32_t row) { sheet.SetNumber(1, row, AmountOf(row)); },
        [&](int32_t row) {
            sheet.SetFormula(2, row, {"=A", row, "/SUM($A$1:$A$", rows, ")"});
        });
    double sum = 0;
    for (int32_t row = 1; row <= rows; ++row) sum += AmountOf(row);
    for (int32_t row = 1; row <= rows; ++row) sheet.Expect(2, row, AmountOf(row) / sum);
}

void FillLookups(Sheet& sheet, int32_t rows, Order order) {
    const auto enter_values = [&](int32_t row) {
        sheet.SetNumber(1, row, row);
        sheet.SetNumber(2, row, AmountOf(row));
        sheet.SetNumber(3, row, EarlierRow(row));
    };
    Enter(rows, order, enter_values, [&](int32_t row) {
        // In row 100 the key is 14, and the answer is the amount of row 14, 4.5.
        sheet.SetFormula(4, row, {"=LOOKUP(C", row, ";$A$1:$A$", rows, ";$B$1:$B$", rows, ")"});
    });
    for (int32_t row = 1; row <= rows; ++row) sheet.Expect(4, row, AmountOf(EarlierRow(row)));
}

void FillSearches(Sheet& sheet, int32_t rows, Order order) {
    const auto enter_values = [&](int32_t row) {
        sheet.SetNumber(1, row, row);
        sheet.SetNumber(2, row, EarlierRow(row));
    };
    Enter(rows, order, enter_values, [&](int32_t row) {
        sheet.SetFormula(3, row, {"=FIND(B", row, ";$A$1:$A$", rows, ")"});
    });
    for (int32_t row = 1; row <= rows; ++row) sheet.Expect(3, row, EarlierRow(row));
}

void FillTextLookups(Sheet& sheet, int32_t rows) {
    for (int32_t row = 1; row <= rows; ++row) {
        // Texts of equal length are in the order of their numbers. The system has the say on the "\xE9".
        sheet.SetText(1, row, {"Caf\xE9 ", kFirstNumber + row});
        sheet.SetNumber(2, row, AmountOf(row));
        sheet.SetText(3, row, {"Caf\xE9 ", kFirstNumber + EarlierRow(row)});
        sheet.SetFormula(4, row, {"=LOOKUP(C", row, ";$A$1:$A$", rows, ";$B$1:$B$", rows, ")"});
    }
    for (int32_t row = 1; row <= rows; ++row) sheet.Expect(4, row, AmountOf(EarlierRow(row)));
}

void FillTextSearches(Sheet& sheet, int32_t rows) {
    for (int32_t row = 1; row <= rows; ++row) {
        sheet.SetText(1, row, {"No ", kFirstNumber + row, " of them"});
        sheet.SetText(2, row, {"No ", kFirstNumber + EarlierRow(row), "@"});
        // FIND answers with a cell, ROW gives its row and LENGTH the digits of that: "No 1000014@"
        // finds row 14, hence 2. As the numbers are equally long, no key is also the beginning of
        // another row's text.
        sheet.SetFormula(3, row, {"=LENGTH(ROW(FIND(B", row, ";$A$1:$A$", rows, ")))"});
    }
    for (int32_t row = 1; row <= rows; ++row)
        sheet.Expect(3, row, static_cast<double>(std::to_string(EarlierRow(row)).size()));
}

void FillTimeTotals(Sheet& sheet, int32_t rows) {
    for (int32_t row = 1; row <= rows; ++row) {
        sheet.SetTime(1, row, row % 60);
        sheet.SetFormula(2, row, {"=SUM($A$1:A", row, ")"});
    }
    for (int32_t row = 1, sum = 0; row <= rows; ++row) sheet.ExpectTime(2, row, sum += row % 60);
}

void FillDeviations(Sheet& sheet, int32_t rows) {
    for (int32_t row = 1; row <= rows; ++row) sheet.SetNumber(1, row, row % 2);
    for (int32_t row = 1; row <= rows; ++row) {
        // The longest text here: 38 characters and three numbers. Numbers of up to eight digits
        // fit into the 64 units of FormulaText, which throws beyond that.
        sheet.SetFormula(2, row, {"=(A", row, "-AVERAGE($A$1:$A$", rows, "))/STDEV($A$1:$A$", rows, ")"});
    }
    // Odd rows hold 1 and even rows 0, so the mean is the share of odd rows, and the deviation
    // divides by the count, not by one less. Ten rows give 0.5 for both, and results of 1 and -1.
    // One row alone would have a deviation of 0.
    const double mean = static_cast<double>((rows + 1) / 2) / rows;
    const double deviation = std::sqrt(mean * (1 - mean));
    for (int32_t row = 1; row <= rows; ++row) sheet.Expect(2, row, (row % 2 - mean) / deviation);
}

void FillRemainders(Sheet& sheet, int32_t rows) {
    // Cents have no exact sum.
    const auto cents_of = [](int32_t row) { return row % 9973 * 0.01 + 1; };
    for (int32_t row = 1; row <= rows; ++row) sheet.SetNumber(1, row, cents_of(row));
    for (int32_t row = 1; row <= rows; ++row) sheet.SetFormula(2, row, {"=SUM(A", row, ":A$", rows, ")"});
    double sum = 0;
    for (int32_t row = rows; row >= 1; --row) sheet.Expect(2, row, sum += cents_of(row));
}

void FillTotalsOfTwoColumns(Sheet& sheet, int32_t rows) {
    for (int32_t row = 1; row <= rows; ++row) {
        sheet.SetNumber(1, row, AmountOf(row) * 0.1);
        sheet.SetNumber(2, row, AmountOf(row));
    }
    for (int32_t row = 1; row <= rows; ++row) sheet.SetFormula(3, row, {"=SUM(A$1:B", row, ")"});
    double sum = 0;
    // A holds a tenth of B, so a row adds 1.1 times its amount: 0.2 + 2 in row 4.
    for (int32_t row = 1; row <= rows; ++row) sheet.Expect(3, row, sum += AmountOf(row) * 1.1);
}

void FillNextRows(Sheet& sheet, int32_t rows) {
    constexpr int32_t kDistance = 100;
    for (int32_t row = 1; row <= rows; ++row) sheet.SetNumber(1, row, row % kDistance);
    // Values repeat after 100 rows, so A5 is next found in row 105, which has 3 digits. The last
    // 100 rows have no such successor and get no formula.
    for (int32_t row = 1; row <= rows - kDistance; ++row) {
        sheet.SetFormula(2, row, {"=LENGTH(ROW(FIND(A", row, ";A", row + 1, ":A$", rows, ")))"});
    }
    for (int32_t row = 1; row <= rows - kDistance; ++row)
        sheet.Expect(2, row, static_cast<double>(std::to_string(row + kDistance).size()));
}

void FillTotalsToTheRight(Sheet& sheet, int32_t columns) {
    sheet.SetColumnCount(columns);
    for (int32_t column = 1; column <= columns; ++column) sheet.SetNumber(column, 1, AmountOf(column));
    // The temporary ColumnName lives until the whole statement is done, by which time FormulaText
    // has copied its letters.
    for (int32_t column = 1; column <= columns; ++column)
        sheet.SetFormula(column, 2, {"=SUM($A$1:", ColumnName(column).View(), "1)"});
    double sum = 0;
    for (int32_t column = 1; column <= columns; ++column) sheet.Expect(column, 2, sum += AmountOf(column));
}

void FillBooleanCounts(Sheet& sheet, int32_t rows) {
    for (int32_t row = 1; row <= rows; ++row) sheet.SetBoolean(1, row, row % 2 == 0);
    for (int32_t row = 1; row <= rows; ++row) {
        sheet.SetFormula(2, row, {"=COUNT($A$1:$A$", rows, ")+MAX($A$1:$A$", rows, ")"});
    }
    // Holds if COUNT takes in every boolean, true or false, and MAX adds 0 for them.
    for (int32_t row = 1; row <= rows; ++row) sheet.Expect(2, row, rows);
}

void FillSearchesBesideVariable(Sheet& sheet, int32_t rows) {
    sheet.SetVariable(1, 1, L"benchmark");
    for (int32_t row = 1; row <= rows; ++row) {
        // The variable has A1, so each number lies one row below its value, and the range reaches
        // to rows + 1.
        sheet.SetNumber(1, row + 1, row);
        sheet.SetNumber(2, row, EarlierRow(row));
    }
    for (int32_t row = 1; row <= rows; ++row)
        sheet.SetFormula(3, row, {"=FIND(B", row, ";$A$1:$A$", rows + 1, ")"});
    for (int32_t row = 1; row <= rows; ++row) sheet.Expect(3, row, EarlierRow(row));
}

void FillSearchesAmongFailures(Sheet& sheet, int32_t rows) {
    // Makes the key odd, as only odd rows keep a number: 14 becomes 15, 13 stays. A key never
    // exceeds its own row, so it is always among the numbers.
    const auto key_of = [](int32_t row) { return EarlierRow(row) / 2 * 2 + 1; };
    for (int32_t row = 1; row <= rows; ++row)
        sheet.SetFormula(3, row, {"=FIND(B", row, ";$A$1:$A$", rows + 1, ")"});
    for (int32_t row = 1; row <= rows; ++row) sheet.SetNumber(2, row, key_of(row));
    for (int32_t row = 1; row <= rows; row += 2) {
        sheet.SetNumber(1, row, row);
        // The number runs through the odd values below 100, so fifty missing names are shared by
        // all failing cells.
        sheet.SetFormula(1, row + 1, {"=missing_rate", row % 100, "*2"});
    }
    // With an odd number of rows this replaces the last failing formula.
    sheet.SetNumber(1, rows + 1, rows + 1);
    for (int32_t row = 1; row <= rows; ++row) sheet.Expect(3, row, key_of(row));
}

void FillNamedChain(Sheet& sheet, int32_t rows) {
    sheet.SetNumber(3, 1, 1);
    sheet.SetName(3, 1, L"Rate");
    for (int32_t row = 2; row <= rows; ++row) sheet.SetFormula(1, row, {"=A", row - 1, "+Rate"});
    // Changes the rate under the finished chain. For 1000 rows the end must be 1998; 999 would be
    // the result of the old rate.
    sheet.SetNumber(3, 1, 2);
    sheet.Expect(1, rows, 2 * (rows - 1));
}

void FillFailingChain(Sheet& sheet, int32_t rows) {
    sheet.SetFormula(1, 1, {"=1/0"});
    for (int32_t row = 2; row <= rows; ++row) sheet.SetFormula(1, row, {"=A", row - 1, "+1"});
    // Replaces the failing formula, so the whole chain has to recover: row n then holds n.
    sheet.SetNumber(1, 1, 1);
    sheet.Expect(1, rows, rows);
}

void FillNamedChainByHand(Sheet& sheet, int32_t rows) {
    // This switches over rather than off, so it needs a fresh sheet, such as Fill makes for each
    // run.
    sheet.ToggleAutoRecalc();
    FillNamedChain(sheet, rows);
}

void FillFailingChainByHand(Sheet& sheet, int32_t rows) {
    sheet.ToggleAutoRecalc();
    FillFailingChain(sheet, rows);
}

void FillUnlikeFormulas(Sheet& sheet, int32_t rows) {
    // The constant changes with the row, as in =B7+7, so the formulas differ by more than their
    // position. B stays empty and counts as 0.
    for (int32_t row = 1; row <= rows; ++row) sheet.SetFormula(1, row, {"=B", row, "+", row});
    sheet.Expect(1, rows, rows);
}

}  // namespace bench
