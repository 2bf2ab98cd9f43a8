#include "sheet/content/written_cells.h"

#include <exception>

#include "sheet/content/fit_rows.h"

namespace {

/// Whether the second range goes on where the first one ends, in the same lines.
bool Continues(const tsRange& range, const tsRange& next, Axis along) {
    return next.First(along) - 1 == range.Last(along) &&
           next.First(Across(along)) == range.First(Across(along)) &&
           next.Last(Across(along)) == range.Last(Across(along));
}

}  // namespace

StWrittenCells::~StWrittenCells() {
    if (last_.IsEmpty()) return;
    try {
        Finish();
    } catch (...) {
        // The scope may end because of an exception already, and the host would end with a second one.
    }
}

void StWrittenCells::Add(const tsRange& cells) {
    if (last_.IsEmpty()) {
        last_ = cells;
        return;
    }
    if (cells.IsEmpty() || last_.ContainsRange(cells)) return;
    if (Continues(last_, cells, Axis::kRows) || Continues(last_, cells, Axis::kColumns)) {
        last_ = last_.Union(cells);
        return;
    }
    if (!cells.ContainsRange(last_)) others_.push_back(last_);
    last_ = cells;
}

void StWrittenCells::AddStored(tsCellPosition cell) {
    Add(tsRange::OfCell(cell));
    if (report_ == tsReport::kYes) sheet_.NoteChangedCell(cell);
}

void StWrittenCells::UpdateReaders() {
    for (const tsRange& range : others_) sheet_.ContentChanged(range);
    if (!last_.IsEmpty()) sheet_.ContentChanged(last_);
}

void StWrittenCells::Finish() {
    if (!document_.IsStillOpen()) return;
    // First, since the host's methods and measuring compute formulas, which must not read results that this
    // change makes stale.
    UpdateReaders();
    sheet_.RequestRedraw();
    const bool is_reported = report_ == tsReport::kYes && sheet_.Turn().AreMethodsCalled();
    if (!is_reported && others_.empty() && last_.IsSingleCell()) {
        // A program's single values are many.
        const tsCellData* content = sheet_.GetContent(last_.TopLeft());
        if (fit_rows_ == tsFitRows::kYes && content && !content->IsEmpty())
            sheet_.GrowRowToFit(last_.top, last_.left, last_.left);
        return;
    }
    const StCellMoves moves(sheet_);
    if (is_reported) {
        if (std::uncaught_exceptions() > 0) return;
        // The methods may have changed what these read.
        if (sheet_.SendCellChangedEvents()) sheet_.RecalcVolatileCells();
        if (!moves.IsStillOpen()) return;
    }
    others_.push_back(last_);
    if (fit_rows_ == tsFitRows::kYes) GrowRowsToFit(sheet_, moves.Follow(std::move(others_)));
}
