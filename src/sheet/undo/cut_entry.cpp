/*
 * Watches the cell in which a typed entry was stored, follows it as cells move, and hands the text
 * to NoteLostEntry if a change without a record destroys it.
 */
#include "sheet/undo/cut_entry.h"

#include <utility>

#include "sheet/links/sources/record_choice.h"
#include "sheet/undo/edit_answers.h"

void tsCutEntry::Begin(tsCellPosition cell, std::wstring text) {
    cell_ = cell;
    text_ = std::move(text);
    storing_call_ = StHostCall::GetCurrent();
}

void tsCutEntry::SheetChanges() {
    // Only the first change counts, as the number is zeroed. If the storing call makes it, the
    // watch goes on; a later call ends it.
    const uint64_t call = std::exchange(storing_call_, 0);
    if (call != 0 && call != StHostCall::GetCurrent()) End();
}

void tsCutEntry::CellsChanged(const tsRange& cells) {
    if (IsWatched() && cells.Contains(cell_)) GiveBack();
}

void tsCutEntry::Follow(const tsSheetChange& move, bool is_recorded) {
    if (!IsWatched()) return;
    SheetChanges();
    const std::optional<tsCellPosition> cell = PositionAfter(cell_, move);
    if (!cell && !is_recorded && IsWatched()) return GiveBack();
    cell_ = IsWatched() ? cell.value_or(kNoCell) : kNoCell;
}

void tsCutEntry::GiveBack() {
    // This clears the cell but not the text, which is still needed.
    End();
    NoteLostEntry(text_);
}
