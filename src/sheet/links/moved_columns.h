#pragma once

#include <functional>

class tsTessera;

/// Makes a change of the links, after which formulas follow the columns that show in another place. That is a
/// step of Undo; a change that no formula follows is none.
///
/// Once a column has moved, references to one that has gone die, as they might read another.
void ChangeLinkedColumns(tsTessera& sheet, const std::function<void()>& change);
