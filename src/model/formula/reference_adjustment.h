#pragma once

// How a formula's references follow their cells. References into other areas are never adjusted.

#include <array>
#include <cstdint>
#include <optional>
#include <variant>
#include <vector>

#include "model/formula/code/cell_reference.h"

class tsEncodedFormula;

struct tsInsertion {
    tsLineSpan lines;
};

/// References into the lines die, except that a range's relative first or last row retreats to the rows that
/// are left of the range.
struct tsDeletion {
    tsLineSpan lines;
};

struct tsBlockMove {
    tsRange source;
    tsRange destination;
    tsRange overwritten;  ///< References into it die, as do those that the move carries off the sheet.
    /// Set when cells are inserted or deleted, and the others shift along this axis. A range that also has
    /// lines beside them stays where it is.
    std::optional<Axis> shift = std::nullopt;
};

using tsSheetChange = std::variant<tsInsertion, tsDeletion, tsBlockMove>;

/// A reference to a cell, or the two corners of a range.
struct tsReferenceToken {
    std::array<tsTokenCellRef, 2> corners;
    int32_t count = 1;

    friend bool operator==(const tsReferenceToken&, const tsReferenceToken&) = default;
};

/// A formula's references into its own sheet, in the order of its text.
using tsReferenceList = std::vector<tsReferenceToken>;

[[nodiscard]] tsReferenceList GetReferences(const tsEncodedFormula& formula);
/// `references` must have the shape of the formula's own.
void SetReferences(tsEncodedFormula& formula, const tsReferenceList& references);

/// Where a cell that stands at `position` after the change stood before it.
[[nodiscard]] tsCellPosition PositionBefore(tsCellPosition position, const tsSheetChange& change);

struct tsAdjustedReferences {
    tsReferenceList references;
    bool stale = false;         ///< They may no longer cover the same cells.
    bool irreversible = false;  ///< The reverse change would not give back what they were.
};

/// `position` and `extent` are those after the change.
[[nodiscard]] tsAdjustedReferences AdjustReferences(const tsReferenceList& references,
                                                    tsCellPosition position, const tsSheetChange& change,
                                                    const tsSheetExtent& extent);

/// What undo keeps of a formula whose references a change adjusted irreversibly.
struct tsRevivalList {
    tsSheetChange change;
    tsCellPosition position;  ///< Of the formula, before the change; as are the references.
    tsReferenceList references;
    tsReferenceList adjusted;  ///< What the change made of them.

    /// Whether `later` is the reverse change, and finds the references in `current` as the change left them.
    [[nodiscard]] bool IsUndoneBy(const tsSheetChange& later, tsCellPosition new_position,
                                  const tsReferenceList& current) const;
};
