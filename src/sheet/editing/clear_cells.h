#pragma once

#include <cstdint>
#include <optional>
#include <set>

#include "core/may_run_host.h"
#include "model/cells/range.h"
#include "sheet/content/written_cells.h"
#include "sheet/content_flags.h"

class tsRecordFinder;
class tsTessera;

/// What becomes of cells that are bound to the host's data. Controls go with `kClear` alone.
enum class tsWhenBound : uint8_t {
    kClear,   ///< The host's values are emptied, and the cells are bound no longer.
    kEmpty,   ///< The host's values are emptied, as if by typing, and the cells stay bound.
    kUnbind,  ///< The host keeps its values, and the cells are bound no longer.
};

struct tsClearing {
    std::set<tsCellPosition> spared = {};  ///< Cells that keep their contents.
    tsWhenBound bound = tsWhenBound::kClear;
    bool keeps_records = false;  ///< Whether linked columns lose nothing.
    /// The cells to clear; without a list, the selected ones.
    std::optional<VCellRangeList> cells = std::nullopt;
    tsReport report = tsReport::kYes;
};

/// Whether the cells may be cleared. Not if some are locked, or have data of the host that cannot be emptied,
/// such as a field's number: the person is told which. With `kUnbind`, data of the host are in nobody's way.
[[nodiscard]] MAY_RUN_HOST bool MayClearCells(tsTessera& sheet, const tsContentFlags& what,
                                              const tsClearing& how = {});

/// What the clear commands do: `ClearCells` if `MayClearCells`, else nothing and false. A person of whose
/// selection nothing shows only gets to the nearest cell that does.
MAY_RUN_HOST bool ClearSelection(tsTessera& sheet, const tsContentFlags& what, const tsClearing& how = {});
/// What the Delete key does: `ClearSelection` for contents alone, where bound cells stay bound.
MAY_RUN_HOST void EmptySelection(tsTessera& sheet);

/// Clears the selected cells as one undo step. Cell controls count as other contents. A locked selection is
/// not cleared: the person is told, and the answer is false. Data of the host that cannot be emptied stay.
MAY_RUN_HOST bool ClearCells(tsTessera& sheet, const tsContentFlags& what, const tsClearing& how = {});

// For an edit that has asked `MayClearCells`, and puts something else there.

/// Clears the styles and borders that the flags name, without a record for Undo.
void ClearLooks(tsTessera& sheet, const VCellRangeList& cells, const tsContentFlags& what);
/// Clears the contents that the flags name, and answers the rows that may now be too tall. The caller fits
/// these when the edit is complete, as measuring a formula may run a method that moves cells.
[[nodiscard]] MAY_RUN_HOST std::set<int32_t> ClearContents(StWrittenCells& written,
                                                           const tsContentFlags& what, const tsClearing& how,
                                                           tsRecordFinder& records);
