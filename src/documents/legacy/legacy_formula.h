#pragma once

#include <string>
#include <string_view>

#include "core/byte_order.h"
#include "core/framework.h"
#include "model/cells/range.h"

namespace legacy {

/// The text, in the local syntax, of the postfix code that older documents keep for a formula in that cell.
/// Code that is cut short or does not add up gives a text that shows what there is, and does not compile.
[[nodiscard]] std::wstring ConvertLegacyFormula(std::string_view code, ByteOrder order, tsCellPosition cell);

}  // namespace legacy
