#pragma once

#include "model/formula/memos/running_folds.h"
#include "model/formula/memos/shown_texts.h"

/// All that formulas remember of a sheet's columns.
struct tsColumnMemos {
    explicit tsColumnMemos(tsTessera& sheet) : folds(sheet), texts(sheet) {}

    /// The cell, its result or its own style has changed, whether recalculation is automatic or not.
    void Forget(tsCellPosition cell) {
        folds.Forget(cell);
        texts.Forget(cell);
    }
    void Clear() {
        folds.Clear();
        texts.Clear();
    }

    tsRunningFolds folds;
    tsShownTexts texts;
};
