#pragma once

#include "core/framework.h"

namespace oldpack {
class VString;
}
class tsTessera;

/// Removes every space from `name`, and answers whether the rest may name a cell of the sheet: it holds no
/// control character or punctuation, and no digit so early that it could be read as a reference.
[[nodiscard]] bool IsValidCellName(VString& name, tsTessera& sheet);
