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

/// Puts the reference in place of the active editor's selection, with what the formula needs to stay one.
void InsertPointedReference(tsTessera& sheet, tsCellPosition from, tsCellPosition to);
