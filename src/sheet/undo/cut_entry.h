#pragma once

#include <cstdint>
#include <string>

#include "model/formula/reference_adjustment.h"

/// What somebody was typing when a program's command ended that. If the program goes on to overwrite or
/// delete it without a record, no Undo brings it back. So the person is given it back at the end of the
/// area's event.
class tsCutEntry {
public:
    /// The present command has just stored it.
    void Begin(tsCellPosition cell, std::wstring text);
    /// The person has had their turn since.
    void End() { cell_ = kNoCell; }
    [[nodiscard]] bool IsWatched() const { return cell_.IsCell(); }

    /// Contents change or move, recorded or not. A command that does neither stores the entry because the
    /// program wants to have it, and then knows what becomes of it.
    void SheetChanges();
    /// These have changed without a record.
    void CellsChanged(const tsRange& cells);
    void Follow(const tsSheetChange& move, bool is_recorded);

private:
    void GiveBack();

    tsCellPosition cell_;
    std::wstring text_;
    uint64_t storing_call_ = 0;  ///< Until its command changes something.
};
