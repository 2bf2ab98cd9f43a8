#pragma once

#include <functional>

#include "core/may_run_host.h"
#include "model/cells/sheet_change.h"
#include "sheet/gate/locks.h"
#include "sheet/tessera.h"

/// What stands in the way of an edit.
enum class tsObstacle : uint8_t {
    kNone,
    kLockedCells,  ///< Or hidden contents, or frozen titles. Only a person is kept from them.
    kLinkedCells,  ///< Cells show the host's data, and have no contents of their own.
    kLinkedRows,   ///< Cells would leave the records beside them, or vanish beneath linked columns.
    kFilledCells,  ///< Linked columns would cover them. A program may do that.
    kEndOfList,    ///< What is for its records would run on over the cells below.
};

/// What an edit may do to the cells of a sheet. Each function answers what stands in the way of an edit that
/// does what its comment says. Every operation asks before its first change, and for all of it: an edit is
/// made whole or not at all. Undo, the readers of documents and the rows that come and go with the host's
/// records work below this gate.
///
/// Asking changes nothing, reads no value and never calls the host.
class tsEditGate : tsLocks {
public:
    using tsLocks::tsLocks;

    /// Cells lose or change their contents or their whole style. What is linked stays linked.
    [[nodiscard]] tsObstacle WhyNotChange(const VCellRangeList& cells) const;
    /// Cells get a style sheet in place of all that they were given, also of their lock. Titles at the edge
    /// of a range keep theirs.
    [[nodiscard]] tsObstacle WhyNotGiveStyleSheet(const VCellRangeList& cells) const;
    /// Cells get contents, which linked ones pass on to the host.
    [[nodiscard]] tsObstacle WhyNotEnter(const VCellRangeList& cells) const;
    /// Cells get contents together, of which `cells` has the first and the last.
    [[nodiscard]] tsObstacle WhyNotReachOver(const tsRange& cells) const;
    /// Cells get contents of their own.
    [[nodiscard]] tsObstacle WhyNotStore(const tsRange& cells) const;
    /// Cells up to this one get contents, for which the grid may have to grow. What it lacks is locked if the
    /// default style locks it.
    [[nodiscard]] tsObstacle WhyNotGrowTo(tsCellPosition cell) const;
    /// The rows (`Axis::kRows`) or the columns of a block change places.
    [[nodiscard]] tsObstacle WhyNotSort(const tsRange& cells) const;
    /// The records of the linked range, or the elements of its arrays, change places, and what stands beside
    /// them does not.
    [[nodiscard]] tsObstacle WhyNotSortRecords(bool are_elements) const;
    /// A block goes to another place.
    [[nodiscard]] tsObstacle WhyNotMove(const tsBlockMove& move) const;
    /// Columns or rows come.
    [[nodiscard]] tsObstacle WhyNotInsert(const tsLineSpan& lines) const;
    /// Columns or rows go.
    [[nodiscard]] tsObstacle WhyNotDelete(const tsLineSpan& lines) const;
    /// The cells go with their columns or rows.
    [[nodiscard]] tsObstacle WhyNotTakeAway(Axis axis, const tsRange& cells) const;
    /// The cells become linked.
    [[nodiscard]] tsObstacle WhyNotLink(const tsRange& cells) const;

    /// Whether the cell shows a record of the host, or an element of its arrays.
    [[nodiscard]] bool IsRecord(tsCellPosition cell) const;

private:
    /// Whether a cell of the range that `counts`, or any if that is empty, has contents of its own, and shows
    /// them.
    [[nodiscard]] bool HasShownContent(const tsRange& cells,
                                       const std::function<bool(tsCellPosition)>& counts = nullptr) const;
    /// Whether some records of a list are locked and others are not. The locks stay in their rows when the
    /// host sorts the records, and would guard others.
    [[nodiscard]] bool HasLockedRecords(const tsRange& list) const;
    /// Whether some elements of a list of arrays are locked and others are not. Elements take cells' own
    /// styles along, but no range styles.
    [[nodiscard]] bool HasLockedElements(const tsRange& list) const;
};

/// Whether an edit may go on: true for no obstacle. Else a person is told of it, and a program's command
/// fails with its error.
[[nodiscard]] MAY_RUN_HOST bool MayEdit(tsTessera& sheet, tsObstacle obstacle);
/// Lets a program's edit go on only without an obstacle. Else its command fails with the obstacle's error.
MAY_RUN_HOST inline void RequireEdit(tsTessera& sheet, tsObstacle obstacle) {
    static_cast<void>(MayEdit(sheet, obstacle));
}
