#pragma once

#include <string_view>

#include "devhost/value.h"

namespace devhost {

/// A picture of 48 by 48 pixels, kept by the current host. Undefined for a product that has none.
[[nodiscard]] Value SamplePhoto(std::wstring_view product);

}  // namespace devhost
