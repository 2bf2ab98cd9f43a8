#pragma once

#include <cstdint>
#include <span>
#include <vector>

/// The indexes of `ranks` in ascending order of rank.
///
/// The sort is not stable, but its result is defined: equal items end in the order left by a
/// quicksort that takes the last item as its pivot and lets both cursors pass over equal ones.
/// It does without that quicksort's quadratic time on sorted, reversed and equal items.
[[nodiscard]] std::vector<int32_t> QuicksortOrder(std::span<const int32_t> ranks);
