#include "sheet/editing/sort_order.h"

#include <algorithm>
#include <bit>
#include <limits>
#include <numeric>

namespace {

/// A row of numbers in which the next one above a limit is found without looking at those in between.
class MaximumTree {
public:
    /// `number_at(i)` gives the row.
    template <typename Function>
    MaximumTree(size_t count, Function number_at)
        : leaves_(std::bit_ceil(count + 1)), nodes_(2 * leaves_, std::numeric_limits<int32_t>::max()) {
        for (size_t i = 0; i < count; ++i) nodes_[leaves_ + i] = number_at(i);
        for (size_t node = leaves_ - 1; node > 0; --node) nodes_[node] = LargerChild(node);
    }

    [[nodiscard]] int32_t Get(size_t index) const { return nodes_[leaves_ + index]; }

    void Swap(size_t a, size_t b) {
        const int32_t number = Get(a);
        Set(a, Get(b));
        Set(b, number);
    }

    /// The first index from `index` on whose number is above `limit`; the count when there is none.
    [[nodiscard]] size_t FindAbove(size_t index, int32_t limit) const {
        size_t node = leaves_ + index;
        while (nodes_[node] <= limit) {
            ++node;
            node >>= std::countr_zero(node);
        }
        while (node < leaves_) node = nodes_[2 * node] > limit ? 2 * node : 2 * node + 1;
        return node - leaves_;
    }

private:
    [[nodiscard]] int32_t LargerChild(size_t node) const {
        return std::max(nodes_[2 * node], nodes_[2 * node + 1]);
    }

    void Set(size_t index, int32_t number) {
        size_t node = leaves_ + index;
        nodes_[node] = number;
        for (node /= 2; node > 0 && nodes_[node] != LargerChild(node); node /= 2)
            nodes_[node] = LargerChild(node);
    }

    size_t leaves_;  ///< Those past the row hold the largest number, which ends every search.
    std::vector<int32_t> nodes_;
};

/// The quicksort, with cursors that leap. Its exchanges are few whatever the input; only its scans are not.
class Quicksort {
public:
    explicit Quicksort(std::span<const int32_t> ranks)
        : last_(static_cast<int32_t>(ranks.size()) - 1),
          order_(ranks.size()),
          forwards_(ranks.size(), [&](size_t i) { return ranks[i]; }),
          backwards_(ranks.size(), [&](size_t i) { return -ranks[last_ - i]; }) {
        std::iota(order_.begin(), order_.end(), 0);
    }

    std::vector<int32_t> Run() && {
        for (std::vector<std::pair<int32_t, int32_t>> parts{{0, last_}}; !parts.empty();) {
            const auto [low, high] = parts.back();
            parts.pop_back();
            if (low >= high) continue;
            const int32_t middle = Partition(low, high);
            parts.emplace_back(middle + 1, high);
            parts.emplace_back(low, middle - 1);
        }
        return std::move(order_);
    }

private:
    /// Answers where the pivot ends.
    int32_t Partition(int32_t low, int32_t high) {
        const int32_t pivot = forwards_.Get(high);
        int32_t left = low;
        for (int32_t right = high - 1;; Exchange(left, right)) {
            left = std::min(static_cast<int32_t>(forwards_.FindAbove(left, pivot)), right + 1);
            right = last_ - static_cast<int32_t>(backwards_.FindAbove(last_ - right, -pivot));
            if (left >= right) break;
        }
        Exchange(left, high);
        return left;
    }

    void Exchange(int32_t a, int32_t b) {
        std::swap(order_[a], order_[b]);
        forwards_.Swap(a, b);
        backwards_.Swap(last_ - a, last_ - b);
    }

    int32_t last_;
    std::vector<int32_t> order_;
    MaximumTree forwards_;
    MaximumTree backwards_;  ///< The ranks mirrored and negated, to find the previous smaller one.
};

}  // namespace

std::vector<int32_t> QuicksortOrder(std::span<const int32_t> ranks) {
    return Quicksort(ranks).Run();
}
