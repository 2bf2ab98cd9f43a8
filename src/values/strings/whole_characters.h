// Characters beyond the basic plane take two units of a text. Whatever moves, deletes or cuts by characters
// asks here where it may stop.
#pragma once

#include <string_view>

#include "abi/win32.h"

namespace oldpack {

/// Whether a text position lies next to half a character: between its two units, or where one has gone.
inline bool IsInsideCharacter(std::wstring_view text, size_t position) {
    return (position > 0 && position <= text.size() && IS_HIGH_SURROGATE(text[position - 1])) ||
           (position < text.size() && IS_LOW_SURROGATE(text[position]));
}

}  // namespace oldpack
