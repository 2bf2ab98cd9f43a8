// Everyday sheets in which each formula reads a whole column, a name or a failure. Each has every formula
// computed, and checks the results.
#pragma once

#include <cstdint>

namespace bench {

class Sheet;

enum class Order { kByRows, kByColumns, kFormulasFirst };

/// Numbers in A, and `=SUM($A$1:An)` beside them.
void FillRunningTotals(Sheet& sheet, int32_t rows, Order order);
/// Numbers in A, and beside each its share of their sum.
void FillShares(Sheet& sheet, int32_t rows, Order order);
/// A table in A and B, keys in C, and in D what `LOOKUP` answers for each.
void FillLookups(Sheet& sheet, int32_t rows, Order order);
/// Numbers in A, keys in B, and in C what `FIND` answers for each.
void FillSearches(Sheet& sheet, int32_t rows, Order order);

/// The same with texts in place of the table's numbers.
void FillTextLookups(Sheet& sheet, int32_t rows);
/// Texts in A, and in B a `FIND` for each by its first characters.
void FillTextSearches(Sheet& sheet, int32_t rows);
/// Times in A, and `=SUM($A$1:An)` beside them.
void FillTimeTotals(Sheet& sheet, int32_t rows);
/// Numbers in A, and then beside each its distance from their average in standard deviations.
void FillDeviations(Sheet& sheet, int32_t rows);

// In these, each formula reads what no other reads.

/// Numbers in A, and beside each the sum from there down.
void FillRemainders(Sheet& sheet, int32_t rows);
/// Numbers in A and B, and `=SUM(A$1:Bn)` beside them.
void FillTotalsOfTwoColumns(Sheet& sheet, int32_t rows);
/// Numbers in A, and beside each how many digits the next row with the same number has.
void FillNextRows(Sheet& sheet, int32_t rows);
/// Numbers in the first row, and `=SUM($A$1:X1)` below them.
void FillTotalsToTheRight(Sheet& sheet, int32_t columns);

// In these, some cells are of a kind that needs a look of its own.

/// Booleans in A, and beside each how many there are.
void FillBooleanCounts(Sheet& sheet, int32_t rows);
/// The same as `FillSearches`, with a cell above the numbers that is bound to a variable.
void FillSearchesBesideVariable(Sheet& sheet, int32_t rows);
/// The same, with formulas over a missing name in place of every other number.
void FillSearchesAmongFailures(Sheet& sheet, int32_t rows);

/// `=A1+Rate` in all rows below A1.
void FillNamedChain(Sheet& sheet, int32_t rows);
/// `=A1+1` in all rows below a division by zero, which is mended at the end.
void FillFailingChain(Sheet& sheet, int32_t rows);
/// The same two without automatic recalculation.
void FillNamedChainByHand(Sheet& sheet, int32_t rows);
void FillFailingChainByHand(Sheet& sheet, int32_t rows);
/// No formula is like its neighbours.
void FillUnlikeFormulas(Sheet& sheet, int32_t rows);

}  // namespace bench
