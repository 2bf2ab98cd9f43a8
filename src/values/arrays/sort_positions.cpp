#include "values/arrays/sort_positions.h"

#include <numeric>
#include <utility>

namespace oldpack {
namespace {

/// A span this short takes its last element as the pivot; a longer one, its middle.
constexpr int32_t kShortSpan = 5;

struct Span {
    int32_t first;
    int32_t last;

    [[nodiscard]] int32_t Length() const { return last - first + 1; }
};

/// Splits the span around its last element and answers where that ends up.
int32_t Partition(std::vector<uint32_t>& positions, Span span, const VPositionOrder& compare) {
    const auto against_pivot = [&](int32_t slot) {
        return compare(static_cast<int32_t>(positions[slot]), static_cast<int32_t>(positions[span.last]));
    };
    int32_t left = span.first;
    int32_t right = span.last - 1;
    while (true) {
        while (left <= right && against_pivot(left) <= 0) ++left;
        while (right >= left && against_pivot(right) >= 0) --right;
        if (left >= right) break;
        std::swap(positions[left], positions[right]);
    }
    std::swap(positions[left], positions[span.last]);
    return left;
}

}  // namespace

std::vector<uint32_t> SortPositions(int32_t count, const VPositionOrder& compare) {
    std::vector<uint32_t> positions(count);
    std::iota(positions.begin(), positions.end(), 0);

    std::vector<Span> pending = {{0, count - 1}};
    while (!pending.empty()) {
        Span span = pending.back();
        pending.pop_back();
        if (span.Length() > kShortSpan) {
            std::swap(positions[std::midpoint(span.first, span.last)], positions[span.last]);
        }
        // Going on with the smaller part keeps few spans waiting.
        while (span.Length() > 1) {
            const int32_t pivot = Partition(positions, span, compare);
            Span smaller = {span.first, pivot - 1};
            Span larger = {pivot + 1, span.last};
            if (smaller.Length() > larger.Length()) std::swap(smaller, larger);
            pending.push_back(larger);
            span = smaller;
        }
    }
    return positions;
}

}  // namespace oldpack
