#pragma once

#include <array>

namespace oldpack {

/// One of the two directions of a grid or a view. Columns, widths and x positions run along the
/// horizontal axis; rows, heights and y positions along the vertical one.
enum class Axis : unsigned char {
    kHorizontal,
    kVertical,
    kColumns = kHorizontal,
    kRows = kVertical,
};

inline constexpr std::array kBothAxes{Axis::kHorizontal, Axis::kVertical};

/// The axis that runs across the given one.
[[nodiscard]] constexpr Axis Across(Axis axis) {
    return axis == Axis::kHorizontal ? Axis::kVertical : Axis::kHorizontal;
}

/// One value for each axis.
template <typename T>
struct PerAxis {
    T horizontal{};
    T vertical{};

    /// The pair that has `along` on `axis` and `across` on the other.
    [[nodiscard]] static constexpr PerAxis Along(Axis axis, T along, T across = {}) {
        return axis == Axis::kHorizontal ? PerAxis{along, across} : PerAxis{across, along};
    }

    constexpr T& operator[](Axis axis) { return axis == Axis::kHorizontal ? horizontal : vertical; }
    constexpr const T& operator[](Axis axis) const {
        return axis == Axis::kHorizontal ? horizontal : vertical;
    }

    friend constexpr bool operator==(const PerAxis&, const PerAxis&) = default;
};

}  // namespace oldpack
