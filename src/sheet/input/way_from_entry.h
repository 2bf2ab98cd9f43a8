#pragma once

#include <cstdint>
#include <optional>

#include "model/cells/range.h"
#include "sheet/links/known_record.h"

class tsTessera;

/// The way to another cell, for which a key or a click ends an entry.
///
/// In a linked list, who goes to another row means the record that they see there, and who stays in the row
/// means the record of the entry. The host may sort the list as it saves the entry, so these may have moved.
class tsWayFromEntry {
public:
    /// Before the entry is stored. `next` is `kNoCell` for a key or a click that leads to no cell.
    tsWayFromEntry(tsTessera& sheet, tsCellPosition entered, tsCellPosition next);

    /// Once it is stored, and its record is in `row_of_entry`, or cannot be found. True when the records have
    /// moved: then the current cell is in the one that was meant, or the person hears that this cannot be
    /// found.
    bool FollowRecords(std::optional<int32_t> row_of_entry);

private:
    tsTessera& sheet_;
    tsCellPosition entered_;
    tsCellPosition next_;
    bool is_bound_;  ///< The entry is in a cell beside the list that shows a field of the current record.
    bool concerns_records_;
    bool leads_to_record_;  ///< Another one than the entry's.
    tsKnownRecord record_;
};
