#pragma once

#include "core/may_run_host.h"
#include "sheet/content/open_document.h"
#include "sheet/sheet_types.h"

/// The cells into which an edit writes: see `StoreInSheet`. At the end of the scope the formulas that read
/// them lose their results, the host's methods hear of them, and their rows grow to fit, once each.
///
/// A method may do anything. So the scope begins before that of the undo step, and ends after it.
/// A single value, and what only a program or a document brings, needs no more. Any other edit is an
/// `StEdit`.
class StWrittenCells {
public:
    explicit StWrittenCells(tsTessera& sheet, tsReport report = tsReport::kYes,
                            tsFitRows fit_rows = tsFitRows::kYes)
        : sheet_(sheet), document_(sheet), report_(report), fit_rows_(fit_rows) {}
    StWrittenCells(const StWrittenCells&) = delete;
    StWrittenCells& operator=(const StWrittenCells&) = delete;
    ~StWrittenCells();

    [[nodiscard]] tsTessera& GetSheet() const { return sheet_; }

    /// Adds cells that change without a new content: they show the host's data, or get another style. Whoever
    /// fills a block adds it first, which saves a list of its cells.
    void Add(const tsRange& cells);
    /// Adds a cell that has got a new content, of which the host's methods hear.
    void AddStored(tsCellPosition cell);
    /// Drops the results of the formulas that read the cells now, for an edit that goes on to read them.
    void UpdateReaders();

private:
    MAY_RUN_HOST void Finish();

    tsTessera& sheet_;
    const tsOpenDocument document_;
    const tsReport report_;
    const tsFitRows fit_rows_;
    tsRange last_;  ///< Most edits have no other.
    VCellRangeList others_;
};
