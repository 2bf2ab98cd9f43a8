#pragma once

#include <optional>
#include <set>

#include "model/cells/range.h"
#include "sheet/content_flags.h"

class tsRowRecords;
class tsTessera;

struct tsClearing {
    std::set<tsCellPosition> spared = {};  ///< They keep their contents.
    /// Bound cells lose their binding only. Else the host's values are emptied, as if somebody had typed
    /// nothing there.
    bool keeps_bound_values = false;
    /// Linked columns lose nothing.
    bool keeps_records = false;
    /// In place of the selected cells.
    std::optional<VCellRangeList> cells = std::nullopt;
    /// For a command that goes on to write into the cells. See `StoreInHost`.
    tsRowRecords* records = nullptr;
};

/// False for a person whose selection is locked or has data of the host that cannot be emptied, such as a
/// field's number; the user is told which. A program clears what it can.
[[nodiscard]] bool MayClearCells(tsTessera& sheet, const tsContentFlags& what, const tsClearing& how = {});

/// What Delete and the clear commands do: `ClearCells`, but all or nothing, if `MayClearCells`. A person of
/// whose selection nothing shows only gets to the nearest cell that does.
bool ClearSelection(tsTessera& sheet, const tsContentFlags& what);

/// Clears the selected cells as one undo step. Cell controls count as other contents. Outside a language
/// command, values are not cleared from a locked selection: the user is told, and the answer is false. Data
/// of the host that cannot be emptied stay.
bool ClearCells(tsTessera& sheet, const tsContentFlags& what, const tsClearing& how = {});
