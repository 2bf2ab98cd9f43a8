#pragma once

#include "model/cells/range.h"
#include "sheet/links/known_record.h"

class tsTessera;

/// The way on from an entry for the host's data, when that is stored.
///
/// In a linked list, who goes to another row means the record that they see there, and who stays in the row
/// means the record of the entry. The host may sort the list as it saves the entry, so these may have moved.
class tsWayFromEntry {
public:
    /// Before the entry is stored. `next` is where a key or a click leads, or `kNoCell`.
    tsWayFromEntry(tsTessera& sheet, tsCellPosition entered, tsCellPosition next);

    /// Afterwards. True when the records that `next` means have moved: then the current cell is in the one
    /// that was meant, or the person hears that this cannot be found.
    bool FollowRecords();

private:
    tsTessera& sheet_;
    tsCellPosition entered_;
    tsCellPosition next_;
    bool is_bound_;         ///< Beside the list, to a field of its current record.
    bool leads_to_record_;  ///< Another one than the entry's.
    tsKnownRecord record_;
};
