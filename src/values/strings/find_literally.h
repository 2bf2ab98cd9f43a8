#pragma once

#include <cstdint>
#include <string_view>

namespace oldpack {

/// `VString::Find`, but a final "@" of the pattern stands for itself. Case is ignored.
[[nodiscard]] int32_t FindLiterally(std::wstring_view text, std::wstring_view pattern, int32_t start = 1);

}  // namespace oldpack
