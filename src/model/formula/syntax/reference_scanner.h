#pragma once

// Each scanner answers none, and leaves the cursor alone, when no reference starts there. It throws
// `tsEncodeError` for one that starts but is not completed.

#include <optional>

#include "model/formula/code/cell_reference.h"
#include "model/formula/syntax/formula_cursor.h"
#include "model/formula/syntax/syntax.h"

/// How to read references for one formula.
struct tsReferenceNotation {
    tsSyntax syntax = tsSyntax::kLocal;
    tsCellPosition origin;  ///< The formula's own cell.
    tsReferenceShift shift;
};

struct tsScannedRange {
    tsTokenCellRef first;
    std::optional<tsTokenCellRef> second;  ///< None for a single cell.
};

/// Local: `A1`, `$A$1`, `A{N}`, `C[-1]R[2]`, `C[0]{1}`, `R[2]C[-1]`. English: `R1C1`, `R[2]C[-1]`, `RC`.
[[nodiscard]] std::optional<tsTokenCellRef> ScanCellReference(tsFormulaCursor& cursor,
                                                              const tsReferenceNotation& notation);

/// A reference, or two with ":" between them.
[[nodiscard]] std::optional<tsScannedRange> ScanCellRange(tsFormulaCursor& cursor,
                                                          const tsReferenceNotation& notation);
