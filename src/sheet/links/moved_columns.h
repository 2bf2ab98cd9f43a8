#pragma once

#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "model/cells/range.h"
#include "sheet/links/sources/linked_column.h"

class tsCellData;

/// As they were before they followed linked columns.
using tsFormerFormulas = std::vector<std::pair<tsCellPosition, std::unique_ptr<tsCellData>>>;

/// Makes a change of the links, after which formulas follow the columns that show in another place. That is a
/// step of Undo; a change that no formula follows is none.
void ChangeLinkedColumns(tsTessera& sheet, const std::function<void()>& change);

/// After the sheet has got other links than these, which stood in the rows `list`. Once a column has moved,
/// references to one that has gone die, as they might read another.
tsFormerFormulas FollowLinkedColumns(tsTessera& sheet, const tsLinkedColumns& former, const tsLineSpan& list);

/// Answers the former one. Who has entered it stays the same.
std::unique_ptr<tsCellData> ExchangeFormula(tsTessera& sheet, tsCellPosition cell,
                                            std::unique_ptr<tsCellData> formula);
