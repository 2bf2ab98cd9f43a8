/*
 * Fills sheets with inputs that follow from the row number alone, and checks the formulas against
 * the same arithmetic done here. Because nothing is stored, a ledger can be checked later from its
 * number of rows, provided that its inputs are still those of FillLedger.
 */
#include "sample_sheets.h"

#include <algorithm>

#include "formula_text.h"
#include "sheet.h"

namespace bench {
namespace {

// The formulas name these columns by the letters A to D, and the factor below appears in them as
// 1.25. A change here has to be made there too.
enum LedgerColumn : int32_t { kQuantity = 1, kPrice, kNet, kGross };
constexpr double kGrossFactor = 1.25;
constexpr int32_t kWindowRows = 20;

double QuantityOf(int32_t row) {
    return row % 17 + 1;
}

// Prices run from 1 to 250.75 in steps of 0.25. Binary fractions hold these exactly, so the sums
// gather no rounding errors.
double PriceOf(int32_t row) {
    return row % 1000 * 0.25 + 1;
}

double GrossOf(int32_t row) {
    return QuantityOf(row) * PriceOf(row) * kGrossFactor;
}

void CheckLedgerSum(Sheet& sheet, int32_t rows, int32_t inserted_rows, double difference) {
    double sum = difference;
    for (int32_t row = 1; row <= rows; ++row) sum += GrossOf(row);
    sheet.Expect(kGross, inserted_rows + rows + 1, sum);
}

}  // namespace

void FillNumbers(Sheet& sheet, int32_t rows) {
    for (int32_t row = 1; row <= rows; ++row) sheet.SetNumber(1, row, PriceOf(row));
    sheet.Expect(1, rows, PriceOf(rows));
}

void FillLedger(Sheet& sheet, int32_t rows) {
    for (int32_t row = 1; row <= rows; ++row) {
        sheet.SetNumber(kQuantity, row, QuantityOf(row));
        sheet.SetNumber(kPrice, row, PriceOf(row));
        sheet.SetFormula(kNet, row, {"=A", row, "*B", row});
        sheet.SetFormula(kGross, row, {"=C", row, "*1.25"});
    }
    sheet.SetFormula(kGross, rows + 1, {"=SUM(D1:D", rows, ")"});
    CheckLedgerSum(sheet, rows, 0, 0);
}

void FillChain(Sheet& sheet, int32_t rows) {
    sheet.SetNumber(1, 1, 1);
    for (int32_t row = 2; row <= rows; ++row) sheet.SetFormula(1, row, {"=A", row - 1, "+1"});
    sheet.Expect(1, rows, rows);
}

void FillWindows(Sheet& sheet, int32_t rows) {
    // Windows are shorter at the top: rows 1 to 20 begin at row 1, and row 21 begins at row 2.
    const auto first_of = [](int32_t row) { return std::max(row - kWindowRows + 1, 1); };
    for (int32_t row = 1; row <= rows; ++row) {
        sheet.SetNumber(1, row, PriceOf(row));
        sheet.SetFormula(2, row, {"=AVERAGE(A", first_of(row), ":A", row, ")"});
    }
    double sum = 0;
    for (int32_t row = 1; row <= rows; ++row) {
        // Moves the sum on by one row instead of adding up each window. At row 21, the price of
        // row 21 comes in and that of row 1 goes out.
        sum += PriceOf(row) - (row > kWindowRows ? PriceOf(row - kWindowRows) : 0);
        sheet.Expect(2, row, sum / (row - first_of(row) + 1));
    }
}

void CheckLedger(Sheet& sheet, int32_t rows, int32_t inserted_rows) {
    CheckLedgerSum(sheet, rows, inserted_rows, 0);
    // Results outlast saving and inserting, so only a change shows that the formulas read the right cells.
    for (const int32_t row : {1, rows / 2 + 1, rows}) {
        sheet.SetNumber(kQuantity, inserted_rows + row, 0);
        CheckLedgerSum(sheet, rows, inserted_rows, -GrossOf(row));
        // Puts the quantity back, since the next check expects only its own row to be missing from
        // the sum.
        sheet.SetNumber(kQuantity, inserted_rows + row, QuantityOf(row));
    }
}

// The new quantity stays, so CheckLedger no longer fits the sheet unless it equals the old one.
// The price follows from the row, which therefore must not have been pushed down.
void ChangeLedgerRow(Sheet& sheet, int32_t row, double quantity) {
    sheet.SetNumber(kQuantity, row, quantity);
    sheet.Expect(kGross, row, quantity * PriceOf(row) * kGrossFactor);
}

}  // namespace bench
