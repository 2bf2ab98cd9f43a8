/*
 * Times lookups over linked host data, a cell with many readers, and formulas in a circle.
 * SearchRecords and SearchArray put the same numbers and doubles into the host, link them as
 * columns A and B, and leave the rest to Search. The work also checks results, so a wrong one ends
 * the benchmark with an exception.
 */
#include "recalculation.h"

#include <utility>

#include "devhost/database/database.h"
#include "devhost/host.h"
#include "devhost/services/variables.h"
#include "formula_text.h"
#include "meters.h"
#include "sheet.h"

namespace bench {
namespace {

constexpr int32_t kRecalculate = 120;

/// In no order, though each is above all those before it.
int32_t RowOfKey(int32_t row, int32_t rows) {
    // The remainder keeps keys within 1 to `rows`. Of 400,000 rows, row 50 gets 395951 and row 51
    // wraps round to 3870. The product needs 64 bits, as 400,000 * 7919 is above the range of
    // int32_t.
    return static_cast<int32_t>(int64_t{row} * 7919 % rows) + 1;
}

/// Columns A and B show the host's data: the number of each record, and its double.
void Search(Sheet& sheet, int32_t rows, Stopwatch& stopwatch) {
    // Without a key there is nothing to search for yet.
    for (int32_t row = 1; row <= rows; ++row)
        sheet.SetFormula(4, row, {"=LOOKUP(C", row, ";$A$1:$A$", rows, ";$B$1:$B$", rows, ")"});
    for (int32_t row = 1; row <= rows; ++row) sheet.SetNumber(3, row, RowOfKey(row, rows));
    stopwatch.TimeRepeatedly([&] { sheet.RunAreaCommand(kRecalculate); });
    for (int32_t row = 1; row <= rows; ++row) sheet.Expect(4, row, 2 * RowOfKey(row, rows));
}

}  // namespace

void SearchRecords(devhost::Host& host, int32_t rows, Stopwatch& stopwatch) {
    using devhost::Value;
    devhost::Table& table = host.Get<devhost::Database>().AddTable(
        L"Records", {{L"Number", HostKind::kLong}, {L"Double", HostKind::kReal}});
    for (int32_t row = 1; row <= rows; ++row) table.AddRecord({Value::Long(row), Value::Real(2 * row)});
    Sheet sheet(host, 0);
    // The order matters: Search looks keys up in column A and takes results from column B.
    sheet.LinkFields({1, 2});
    Search(sheet, rows, stopwatch);
}

void SearchArray(devhost::Host& host, int32_t rows, Stopwatch& stopwatch) {
    std::vector<double> numbers;
    std::vector<double> doubles;
    for (int32_t row = 1; row <= rows; ++row) {
        numbers.push_back(row);
        doubles.push_back(2 * row);
    }
    auto& variables = host.Get<devhost::Variables>();
    variables.Set(L"numbers", devhost::Value::RealArray(numbers));
    variables.Set(L"doubles", devhost::Value::RealArray(doubles));
    Sheet sheet(host, 0);
    sheet.LinkArrays({L"numbers", L"doubles"});
    Search(sheet, rows, stopwatch);
}

void ChangeUnderManyReaders(devhost::Host& host, int32_t rows, Stopwatch& stopwatch) {
    Sheet sheet(host, rows);
    for (int32_t row = 1; row <= rows; ++row) sheet.SetFormula(2, row, {"=$A$1+C", row});
    while (stopwatch.WantsMore()) {
        stopwatch.Time([&] {
            // The last write leaves `rows` in A1. Column C is empty, so each formula must then
            // give `rows`.
            for (int32_t number = 1; number <= rows; ++number) sheet.SetNumber(1, 1, number);
            for (int32_t row = 1; row <= rows; ++row) sheet.Expect(2, row, rows);
        });
    }
}

void ReadCircle(devhost::Host& host, int32_t rows, Stopwatch& stopwatch) {
    Sheet sheet(host, rows);
    for (int32_t row = 1; row < rows; ++row) sheet.SetFormula(1, row, {"=A", row + 1, "+1"});
    while (stopwatch.WantsMore()) {
        // Closes the circle: each cell above reads the one below it, and the last now reads A1.
        // This is done anew for each run, outside the measured time.
        sheet.SetFormula(1, rows, {"=A1+1"});
        stopwatch.Time([&] {
            for (int32_t row = 1; row <= rows; ++row) std::ignore = sheet.GetNumber(1, row);
        });
        // A number in the last cell opens the circle again. With 3 rows, A3 is 1, A2 is 2 and A1
        // is 3, which shows that the formulas recover.
        sheet.SetNumber(1, rows, 1);
        sheet.Expect(1, 1, rows);
    }
}

}  // namespace bench
