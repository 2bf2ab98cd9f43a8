/*
 * Ends a program's call with a language error when a line, cell or range lies outside the grid.
 * The checks go through RaiseError, which notes the error in the sheet and the area in the shared
 * state before it throws.
 */
#include "sheet/shared_state.h"
#include "sheet/tessera.h"

void tsTessera::RaiseError(TSLanguageErrorKind error) {
    last_error_ = error;
    tsSharedState::Get().GetLastError().area = GetAreaReference();
    throw tsLanguageError(error);
}

void tsTessera::SetError(TSLanguageErrorKind error) {
    if (error != kErrorNone) RaiseError(error);
    last_error_ = error;
}

void tsTessera::CheckLine(Axis axis, int32_t line) {
    if (line != kEndOfSheet && (line < 1 || line > Lines(axis).GetCount())) RaiseError(OutsideErrorOf(axis));
}

void tsTessera::CheckCellBounds(tsCellPosition cell) {
    for (const Axis axis : kBothAxes) {
        if (cell[axis] < 1 || cell[axis] > Lines(axis).GetCount()) RaiseError(OutsideErrorOf(axis));
    }
}

void tsTessera::CheckRangeBounds(const tsRange& range) {
    if (range.IsWholeSheet()) return;
    for (const Axis axis : kBothAxes) {
        const int32_t first = range.First(axis);
        // With 10 rows, rows 5 to 3 fail here, as 5 > min(3, 10).
        if (first < 1 || first > std::min(range.Last(axis), Lines(axis).GetCount()))
            RaiseError(OutsideErrorOf(axis));
        CheckLine(axis, range.Last(axis));
    }
}
