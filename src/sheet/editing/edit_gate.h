#pragma once

#include <functional>

#include "model/allowed_names.h"
#include "model/formula/reference_adjustment.h"

class tsTessera;

/// What stands in the way of an edit.
enum class tsObstacle : uint8_t {
    kNone,
    kLinkedCells,  ///< They show the host's data, and have no contents of their own.
    kLinkedRows,   ///< Cells would leave the records beside them, or vanish beneath linked columns.
};

/// What an edit may do to the cells of a sheet. Every operation asks before its first change, and for all of
/// it: an edit is made whole or not at all. Undo, the readers of documents and the rows that come and go with
/// the host's records work below this gate.
///
/// Asking changes nothing, reads no value and never calls the host.
class tsEditGate {
public:
    /// For whoever is at work on the sheet now.
    explicit tsEditGate(const tsTessera& sheet);
    tsEditGate(const tsTessera& sheet, tsAsker asker) : sheet_(sheet), asker_(asker) {}

    /// Cells get contents of their own.
    [[nodiscard]] tsObstacle WhyNotStore(const tsRange& cells) const;
    /// The rows (`Axis::kRows`) or the columns of a block change places.
    [[nodiscard]] tsObstacle WhyNotSort(Axis axis, const tsRange& cells) const;
    [[nodiscard]] tsObstacle WhyNotMove(const tsBlockMove& move) const;
    [[nodiscard]] tsObstacle WhyNotInsert(const tsLineSpan& lines) const;
    [[nodiscard]] tsObstacle WhyNotDelete(const tsLineSpan& lines) const;

private:
    /// Whether a cell that counts has contents of its own, and shows them.
    [[nodiscard]] bool HasUncoveredContent(const tsRange& cells,
                                           const std::function<bool(tsCellPosition)>& counts) const;

    const tsTessera& sheet_;
    tsAsker asker_;
};

/// Who is at work on the sheet now: the host's program while a language command runs, else a person.
[[nodiscard]] tsAsker GetAsker(const tsTessera& sheet);

/// True for no obstacle. Else a person is told of it, and a program's command fails with its error.
[[nodiscard]] bool MayEdit(tsTessera& sheet, tsObstacle obstacle);
/// For what only a program does.
inline void RequireEdit(tsTessera& sheet, tsObstacle obstacle) {
    static_cast<void>(MayEdit(sheet, obstacle));
}
