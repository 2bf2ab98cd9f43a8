#pragma once

#include <cstdint>

namespace oldpack {

/// Where a tool bar is. The numbers are stored in resources.
enum class DockSide : uint8_t { kFloating = 0, kLeft = 1, kTop = 2, kRight = 3, kBottom = 4 };

inline constexpr int kDockSideCount = 5;

constexpr bool HoldsRows(DockSide side) {
    return side == DockSide::kTop || side == DockSide::kBottom;
}

constexpr bool HoldsColumns(DockSide side) {
    return side == DockSide::kLeft || side == DockSide::kRight;
}

}  // namespace oldpack
