#pragma once

#include <string>
#include <string_view>

#include "values/intl/intl_manager.h"

namespace oldpack {

/// Between the Mac and the ANSI set of the manager's language. For the main Western languages nearly every
/// byte survives the way there and back, even one whose character the other set lacks.
[[nodiscard]] std::string ConvertMacToAnsi(std::string_view text,
                                           const VIntlMgr& manager = GetDefaultIntlMgr());
[[nodiscard]] std::string ConvertAnsiToMac(std::string_view text,
                                           const VIntlMgr& manager = GetDefaultIntlMgr());

}  // namespace oldpack
