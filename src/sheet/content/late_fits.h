#pragma once

#include <cstdint>

#include "sheet/content/pending_cells.h"

/// For an edit that puts many cells into the sheet one by one: has rows wait for the formulas among them
/// until all cells are there. To measure a formula is to compute it. At once, it would be computed from what
/// is there by chance, and beside a linked list each total would fetch all records again.
class StLateFits : public StListed<StLateFits> {
public:
    explicit StLateFits(tsTessera& sheet);

    /// While the sheet fits its rows to their contents: makes the cell's row as tall as the cell needs, now
    /// or when the edit that is under way ends.
    static void FitRowOf(tsTessera& sheet, tsCellPosition cell);
    /// For an edit that sizes these rows itself.
    void LeaveOut(const tsRange& rows) { formulas_.LeaveOut(rows); }
    /// Fits those that wait, wherever they are by now. Comes at the end of the edit.
    void FitRows();

private:
    [[nodiscard]] bool TakesFormulaOf(const tsTessera& sheet) const;

    tsTessera& sheet_;
    uint64_t call_;  ///< What the host's methods do meanwhile is no part of the edit.
    StPendingCells formulas_;
};
