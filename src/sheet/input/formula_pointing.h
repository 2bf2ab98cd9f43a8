#pragma once

#include "model/cells/range.h"

// Writing references into a formula by pointing at cells.

namespace oldpack {
class VCellScrolledView;
class VClic;
}  // namespace oldpack
class tsTessera;

/// Follows a press in a pane's cells or headers until it is released, and inserts the reference of what was
/// picked. The click is in the view's content coordinates.
void PickFormulaReference(tsTessera& sheet, VCellScrolledView& view, const VClic& click);

/// Puts a reference to the cells in place of the active editor's selection, with what keeps that a formula.
void InsertPointedReference(tsTessera& sheet, tsCellPosition from, tsCellPosition to);
