#pragma once

// The built-in functions. evaluation/routine_table.cpp says how many arguments each takes and whether it sees
// references or their values. A routine tests its arguments first to last, and answers a value, a reference
// or a failure.

#include "model/formula/evaluation/call.h"

// logical_functions.cpp

/// Only checks the condition, and answers it: the evaluator takes the branch.
tsOperand EvalIf(tsCall& call);
/// Looks no further than the first false argument.
tsOperand EvalAnd(tsCall& call);
tsOperand EvalOr(tsCall& call);
tsOperand EvalTrue(tsCall& call);
tsOperand EvalFalse(tsCall& call);
tsOperand EvalIsEmpty(tsCall& call);
/// A letter for the argument's kind; "E" for a cell in error.
tsOperand EvalValueType(tsCall& call);

// aggregate_functions.cpp. Inside a range, texts and cells in error are passed over.

tsOperand EvalMin(tsCall& call);
tsOperand EvalMax(tsCall& call);
/// With times among the numbers a time, with dates a date.
tsOperand EvalSum(tsCall& call);
tsOperand EvalAverage(tsCall& call);
/// The number of cells that hold anything. Computes none of them.
tsOperand EvalCount(tsCall& call);
/// The variance of the whole population.
tsOperand EvalVariance(tsCall& call);
tsOperand EvalStandardDeviation(tsCall& call);

// numeric_functions.cpp. Angles are in radians.

tsOperand EvalRandom(tsCall& call);
tsOperand EvalPi(tsCall& call);
tsOperand EvalAbs(tsCall& call);
/// Rounds half away from zero.
tsOperand EvalRound(tsCall& call);
tsOperand EvalSqrt(tsCall& call);
tsOperand EvalLn(tsCall& call);
tsOperand EvalExp(tsCall& call);
tsOperand EvalSin(tsCall& call);
tsOperand EvalCos(tsCall& call);
tsOperand EvalTan(tsCall& call);
tsOperand EvalAsin(tsCall& call);
tsOperand EvalAcos(tsCall& call);
tsOperand EvalAtan(tsCall& call);

// financial_functions.cpp. A rate is per period, 0.05 for five percent; payments fall at a period's end.

tsOperand EvalAnnuityPresentValue(tsCall& call);
tsOperand EvalPresentValue(tsCall& call);
tsOperand EvalAnnuityFutureValue(tsCall& call);
tsOperand EvalFutureValue(tsCall& call);
tsOperand EvalAnnuityPeriods(tsCall& call);
tsOperand EvalGrowthPeriods(tsCall& call);
tsOperand EvalAnnuityRate(tsCall& call);
tsOperand EvalGrowthRate(tsCall& call);
tsOperand EvalPayment(tsCall& call);

// date_functions.cpp

/// Today, without a time of day.
tsOperand EvalNow(tsCall& call);
tsOperand EvalCurrentTime(tsCall& call);
/// Days, then months, then years. A day that the month lacks runs on into the next.
tsOperand EvalAddToDate(tsCall& call);

// text_functions.cpp

/// The format is a format's text, or the number of a built-in one.
tsOperand EvalToText(tsCall& call);
tsOperand EvalSubstring(tsCall& call);
tsOperand EvalLength(tsCall& call);

// reference_functions.cpp

tsOperand EvalAreaReference(tsCall& call);
/// The cell of the third argument that lies where the second has its first value not below the key.
tsOperand EvalLookup(tsCall& call);
/// A reference to the first stored cell that shows the same text as the key.
tsOperand EvalFindText(tsCall& call);
// COLUMN and ROW answer texts, so that they can be joined for CELL and RANGE.
tsOperand EvalColumnName(tsCall& call);
tsOperand EvalRowText(tsCall& call);
tsOperand EvalCellFromText(tsCall& call);
tsOperand EvalRangeFromText(tsCall& call);
