// Edits with undo on, whose cost should be that of what they touch.
#pragma once

#include <cstdint>

namespace devhost {
class Host;
}

namespace bench {

class Stopwatch;

/// Pastes a styled row with borders into every tenth row, one by one.
void PasteStyledRows(devhost::Host& host, int32_t rows, Stopwatch& stopwatch);
void UndoColumnDeletion(devhost::Host& host, int32_t rows, Stopwatch& stopwatch);
void UndoClearing(devhost::Host& host, int32_t rows, Stopwatch& stopwatch);
/// In a window, which must not scroll to each cell in turn.
void UndoTextPaste(devhost::Host& host, int32_t rows, Stopwatch& stopwatch);
/// Takes every tenth cell of a selected column out of the selection.
void RemoveManyRanges(devhost::Host& host, int32_t rows, Stopwatch& stopwatch);

// These work in the middle of a ledger.
void StyleOneCell(devhost::Host& host, int32_t rows, Stopwatch& stopwatch);
void PasteOneCell(devhost::Host& host, int32_t rows, Stopwatch& stopwatch);
/// Makes room for a cell within a row, and closes it again.
void ShiftOneRow(devhost::Host& host, int32_t rows, Stopwatch& stopwatch);

}  // namespace bench
