#pragma once

// How a formula's references follow their cells. Those into other areas do not: they keep their addresses
// there, wherever the formula goes. Only a sort shifts them, like all others.

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <variant>
#include <vector>

#include "model/formula/code/cell_reference.h"

class tsEncodedFormula;

struct tsInsertion {
    tsLineSpan lines;
    /// The first row of a list that has grown at its end, if that is what happens. A range over all of the
    /// list grows with it, unless it ends in the formula's own row, as that of a running total does.
    int32_t list_start = 0;
};

/// References into the lines die, except that a range's relative first or last row retreats to the rows that
/// are left of the range.
struct tsDeletion {
    tsLineSpan lines;
    /// The same for a list that has lost its last rows. A range over all of it becomes shorter.
    int32_t list_start = 0;
};

struct tsBlockMove {
    tsRange source;
    tsRange destination;
    tsRange overwritten;  ///< References into it die, as do those that the move carries off the sheet.
    /// Set when cells are inserted or deleted, and the others shift along this axis. A range that also has
    /// lines beside them stays where it is.
    std::optional<Axis> shift = std::nullopt;
    /// The linked cells among these. Their records stay where they are, and so does all that refers to them.
    VCellRangeList linked = {};
    /// The other parts of a block that has been parted. They go one after the other, and none runs over a
    /// later one. A range with both ends in the block goes along, whatever has come between the parts.
    std::vector<tsBlockMove> others = {};
    /// Set where lines that come or go have done so further on in some of the cells, which this puts right.
    /// Each end of a range goes by itself then, as it does with the lines.
    bool is_of_lines = false;

    /// Whether references leave the cell where it is: it is linked, or would go beneath a linked one.
    [[nodiscard]] bool Spares(tsCellPosition cell) const;
    [[nodiscard]] std::vector<tsRange*> GetRanges();
    /// Calls `visit(part)` for the block or each part of it, in turn.
    template <typename Visitor>
    void ForEachPart(Visitor visit) const {
        visit(*this);
        for (const tsBlockMove& part : others) visit(part);
    }
};

/// The lines of a range have changed places, as by a sort. References stay, and read other cells.
struct tsReordering {
    Axis axis = Axis::kRows;
    tsRange range;
    /// For each line its new place, both from 0; negative for one that has gone.
    std::shared_ptr<const std::vector<int32_t>> places;
};

using tsSheetChange = std::variant<tsInsertion, tsDeletion, tsBlockMove, tsReordering>;

/// A reference to a cell, or the two corners of a range.
struct tsReferenceToken {
    std::array<tsTokenCellRef, 2> corners;
    int32_t count = 1;

    friend bool operator==(const tsReferenceToken&, const tsReferenceToken&) = default;
};

/// Whether they are the same, or both dead. What is left of a dead one depends on the way on which it has
/// died.
[[nodiscard]] bool AreAlike(const tsReferenceToken& one, const tsReferenceToken& other);

/// A formula's references into its own sheet, in the order of its text.
using tsReferenceList = std::vector<tsReferenceToken>;

[[nodiscard]] tsReferenceList GetReferences(const tsEncodedFormula& formula);
/// `references` must have the shape of the formula's own.
void SetReferences(tsEncodedFormula& formula, const tsReferenceList& references);

/// Where a cell that stands at `position` after the change stood before it.
[[nodiscard]] tsCellPosition PositionBefore(tsCellPosition position, const tsSheetChange& change);
/// Where a cell goes that stands at `position` before the change. Nothing when it does not survive that.
[[nodiscard]] std::optional<tsCellPosition> PositionAfter(tsCellPosition position,
                                                          const tsSheetChange& change);

struct tsAdjustedReferences {
    tsReferenceList references;
    bool stale = false;         ///< They may no longer cover the same cells.
    bool irreversible = false;  ///< The reverse change would not give back what they were.
    bool damaged = false;       ///< Nor would a list that has become shorter, when it grows again.
};

/// What tells the reverse of a change from others.
struct tsChangeMark {
    enum class Kind : uint8_t { kInsertion, kDeletion, kMove, kReordering };

    Kind kind = Kind::kReordering;
    tsLineSpan lines = {};  ///< Those that have come or gone.

    [[nodiscard]] static tsChangeMark Of(const tsSheetChange& change);
    [[nodiscard]] bool IsReversedBy(const tsSheetChange& later) const;
};

/// What undo keeps of a formula whose references a change adjusted irreversibly. There may be thousands of
/// them in each step.
struct tsRevivalList {
    tsChangeMark change;
    tsCellPosition position;  ///< Of the formula, before the change; as are the references.
    tsReferenceList references;
    tsReferenceList adjusted;  ///< What the change made of them.

    /// Whether `later` is the reverse change, and brings the formula back to its place.
    [[nodiscard]] bool IsUndoneBy(const tsSheetChange& later, tsCellPosition new_position) const;
};

/// For a formula that the change takes from one cell to another. `extent` is that after the change. Where the
/// change undoes the one of `revivals`, the references that this has left as they are now become what they
/// were.
[[nodiscard]] tsAdjustedReferences AdjustReferences(tsReferenceList references, tsCellPosition from,
                                                    tsCellPosition to, const tsSheetChange& change,
                                                    const tsSheetExtent& extent,
                                                    const tsRevivalList* revivals = nullptr);
