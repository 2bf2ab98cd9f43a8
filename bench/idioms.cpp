#include "idioms.h"

#include "formula_text.h"
#include "sheet.h"

namespace bench {
namespace {

double AmountOf(int32_t row) {
    return row % 1000 * 0.25 + 1;
}

/// A row at or above `row`, scattered over them all.
int32_t EarlierRow(int32_t row) {
    return static_cast<int32_t>(int64_t{row} * 7919 % 10007 * (row - 1) / 10007) + 1;
}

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

void FillNamedChain(Sheet& sheet, int32_t rows) {
    sheet.SetNumber(3, 1, 1);
    sheet.SetName(3, 1, L"Rate");
    for (int32_t row = 2; row <= rows; ++row) sheet.SetFormula(1, row, {"=A", row - 1, "+Rate"});
    sheet.SetNumber(3, 1, 2);
    sheet.Expect(1, rows, 2 * (rows - 1));
}

void FillFailingChain(Sheet& sheet, int32_t rows) {
    sheet.SetFormula(1, 1, {"=1/0"});
    for (int32_t row = 2; row <= rows; ++row) sheet.SetFormula(1, row, {"=A", row - 1, "+1"});
    sheet.SetNumber(1, 1, 1);
    sheet.Expect(1, rows, rows);
}

void FillUnlikeFormulas(Sheet& sheet, int32_t rows) {
    for (int32_t row = 1; row <= rows; ++row) sheet.SetFormula(1, row, {"=B", row, "+", row});
    sheet.Expect(1, rows, rows);
}

}  // namespace bench
