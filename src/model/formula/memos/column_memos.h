#pragma once

#include "model/formula/memos/column_peaks.h"
#include "model/formula/memos/range_folds.h"
#include "model/formula/memos/shown_texts.h"

/// All that formulas remember of a sheet's columns. Of formulas, that is what the Settled have come to: see
/// `tsFormulaState`.
struct tsColumnMemos {
    explicit tsColumnMemos(tsTessera& sheet) : folds(sheet), peaks(sheet), texts(sheet) {}

    /// The cell, its result or its own style has changed, whether recalculation is automatic or not.
    void Forget(tsCellPosition cell) {
        folds.Forget(cell);
        peaks.Forget(cell);
        texts.Forget(cell);
    }
    void Clear() {
        folds.Clear();
        peaks.Clear();
        texts.Clear();
    }

    tsRangeFolds folds;
    tsColumnPeaks peaks;
    tsShownTexts texts;
};
