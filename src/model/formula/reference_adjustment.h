#pragma once

// How a formula's references follow their cells. Those into other areas do not: they keep their addresses
// there, wherever the formula goes. Only a sort shifts them, like all others.

#include <array>
#include <cstdint>
#include <vector>

#include "model/cells/sheet_change.h"
#include "model/formula/code/cell_reference.h"

class tsEncodedFormula;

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

struct tsAdjustedReferences {
    tsReferenceList references;
    bool stale = false;    ///< They may no longer cover the same cells.
    bool damaged = false;  ///< The reverse change would not give back what they were.
};

/// For a formula that the change takes from one cell to another. `extent` is that after the change.
[[nodiscard]] tsAdjustedReferences AdjustReferences(tsReferenceList references, tsCellPosition from,
                                                    tsCellPosition to, const tsSheetChange& change,
                                                    const tsSheetExtent& extent);
