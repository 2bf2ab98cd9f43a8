#pragma once

// What the kinds of resource file share: names as they store them, and the choice of a free id.

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>

#include "values/intl/char_set.h"

namespace oldpack {

/// The text of a counted string; a length that runs past the field is cut.
std::wstring ReadCountedName(std::span<const uint8_t> field, CharSet set = CharSet::kMac);

/// Fills the field with a counted string in Mac Roman, cut to fit.
void WriteCountedName(std::span<uint8_t> field, std::wstring_view name);

/// A random id from `lowest` to 31999 for which `is_taken` is false; kNoResourceID when there is none.
int16_t DrawFreeResourceID(int16_t lowest, const std::function<bool(int16_t)>& is_taken);

}  // namespace oldpack
