// The sheets that are measured. Each is entered row by row, one command a cell.
#pragma once

#include <cstdint>

namespace bench {

class Sheet;

/// Numbers in column A.
void FillNumbers(Sheet& sheet, int32_t rows);

// These also have every formula computed, and check a result that each of them goes into, or each result.

/// Quantity and price in A and B, `=A1*B1` and `=C1*1.25` beside them, and the sum of D below the last row.
void FillLedger(Sheet& sheet, int32_t rows);
/// 1 in A1, and `=A1+1` in all rows below.
void FillChain(Sheet& sheet, int32_t rows);
/// Numbers in A, and in B the `AVERAGE` of the last 20.
void FillWindows(Sheet& sheet, int32_t rows);

/// Checks the sum, and that it follows the inputs, of a ledger that has been pushed down by `inserted_rows`.
void CheckLedger(Sheet& sheet, int32_t rows, int32_t inserted_rows = 0);
/// Gives a row of a ledger a new quantity, and reads its last formula.
void ChangeLedgerRow(Sheet& sheet, int32_t row, double quantity);

}  // namespace bench
