#pragma once

#include <cstdint>
#include <map>
#include <optional>

#include "model/cells/range.h"
#include "sheet/links/record_finder.h"

/// The records of a linked list that one command writes into. A method of the host may sort the list as it
/// saves one of them, and then the others stand in other rows.
class tsRowRecords {
public:
    /// As they stand before the command changes anything. It writes into no cells but these.
    tsRowRecords(tsTessera& sheet, const VCellRangeList& cells);

    /// Where a cell of the first moment is now. Nothing when its record is in doubt.
    [[nodiscard]] std::optional<tsCellPosition> Find(tsCellPosition cell);
    /// Once a value has been stored for a cell of the first moment.
    void NoteStored(tsCellPosition cell, const tsKnownRecord& record);
    [[nodiscard]] tsRecordFinder& GetFinder() { return finder_; }

private:
    tsTessera& sheet_;
    tsRecordFinder finder_;
    std::map<int32_t, tsKnownRecord> records_;  ///< By the rows of the first moment.
    /// The host has refused to tell of them, so that nobody could find them again.
    bool are_untold_ = false;
};
