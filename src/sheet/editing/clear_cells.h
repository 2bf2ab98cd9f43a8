#pragma once

#include <cstdint>
#include <optional>
#include <set>

#include "model/cells/range.h"
#include "sheet/content/written_cells.h"
#include "sheet/content_flags.h"

class tsRecordFinder;
class tsTessera;

/// What becomes of cells that are bound to the host's data. Controls go with `kClear` alone.
enum class tsWhenBound : uint8_t {
    kClear,   ///< The host's values are emptied, and the cells are bound no longer.
    kEmpty,   ///< The same, as if somebody had typed nothing there: they stay bound.
    kUnbind,  ///< The host keeps its values.
};

struct tsClearing {
    std::set<tsCellPosition> spared = {};  ///< They keep their contents.
    tsWhenBound bound = tsWhenBound::kClear;
    /// Linked columns lose nothing.
    bool keeps_records = false;
    /// In place of the selected cells.
    std::optional<VCellRangeList> cells = std::nullopt;
    tsReport report = tsReport::kYes;
};

/// False for cells that are locked, or have data of the host that cannot be emptied, such as a field's
/// number: the person is told which. With `kUnbind`, the others of these are cleared.
[[nodiscard]] bool MayClearCells(tsTessera& sheet, const tsContentFlags& what, const tsClearing& how = {});

/// What the clear commands do: `ClearCells`, but all or nothing, if `MayClearCells`. A person of whose
/// selection nothing shows only gets to the nearest cell that does.
bool ClearSelection(tsTessera& sheet, const tsContentFlags& what, const tsClearing& how = {});
/// What Delete does: the same, for contents alone. What is typed there next is meant for the host, as before.
void EmptySelection(tsTessera& sheet);

/// Clears the selected cells as one undo step. Cell controls count as other contents. A locked selection is
/// not cleared: the person is told, and the answer is false. Data of the host that cannot be emptied stay.
bool ClearCells(tsTessera& sheet, const tsContentFlags& what, const tsClearing& how = {});

// For an edit that has asked `MayClearCells`, and puts something else there.

/// Without undo.
void ClearLooks(tsTessera& sheet, const VCellRangeList& cells, const tsContentFlags& what);
/// Answers the rows that may now be too tall. They are fitted when the edit is complete, as measuring a
/// formula may run a method that moves cells.
[[nodiscard]] std::set<int32_t> ClearContents(StWrittenCells& written, const tsContentFlags& what,
                                              const tsClearing& how, tsRecordFinder& records);
