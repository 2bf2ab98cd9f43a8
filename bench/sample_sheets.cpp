#include "sample_sheets.h"

#include <algorithm>
#include <string>

#include "sheet.h"

namespace bench {
namespace {

enum LedgerColumn : int32_t { kQuantity = 1, kPrice, kNet, kGross };
constexpr double kGrossFactor = 1.25;
constexpr int32_t kWindowRows = 20;

double QuantityOf(int32_t row) {
    return row % 17 + 1;
}

double PriceOf(int32_t row) {
    return row % 1000 * 0.25 + 1;
}

std::wstring Name(wchar_t column, int32_t row) {
    const std::string digits = std::to_string(row);
    return column + std::wstring(digits.begin(), digits.end());
}

void ReadColumn(Sheet& sheet, int32_t column, int32_t rows) {
    for (int32_t row = 1; row <= rows; ++row) static_cast<void>(sheet.GetNumber(column, row));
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
        sheet.SetFormula(kNet, row, L"=" + Name(L'A', row) + L"*" + Name(L'B', row));
        sheet.SetFormula(kGross, row, L"=" + Name(L'C', row) + L"*1.25");
    }
    sheet.SetFormula(kGross, rows + 1, L"=SUM(D1:" + Name(L'D', rows) + L")");
    CheckLedger(sheet, rows);
}

void FillChain(Sheet& sheet, int32_t rows) {
    sheet.SetNumber(1, 1, 1);
    for (int32_t row = 2; row <= rows; ++row) sheet.SetFormula(1, row, L"=" + Name(L'A', row - 1) + L"+1");
    sheet.Expect(1, rows, rows);
}

void FillWindows(Sheet& sheet, int32_t rows) {
    const auto first_of = [](int32_t row) { return std::max(row - kWindowRows + 1, 1); };
    for (int32_t row = 1; row <= rows; ++row) {
        sheet.SetNumber(1, row, PriceOf(row));
        sheet.SetFormula(2, row, L"=AVERAGE(" + Name(L'A', first_of(row)) + L":" + Name(L'A', row) + L")");
    }
    ReadColumn(sheet, 2, rows);

    double sum = 0;
    for (int32_t row = first_of(rows); row <= rows; ++row) sum += PriceOf(row);
    sheet.Expect(2, rows, sum / (rows - first_of(rows) + 1));
}

void CheckLedger(Sheet& sheet, int32_t rows, int32_t inserted_rows) {
    double sum = 0;
    for (int32_t row = 1; row <= rows; ++row) sum += QuantityOf(row) * PriceOf(row) * kGrossFactor;
    sheet.Expect(kGross, inserted_rows + rows + 1, sum);
}

void ChangeLedgerRow(Sheet& sheet, int32_t row, double quantity) {
    sheet.SetNumber(kQuantity, row, quantity);
    sheet.Expect(kGross, row, quantity * PriceOf(row) * kGrossFactor);
}

}  // namespace bench
