#pragma once

#include <optional>
#include <span>
#include <vector>

#include "model/formula/memos/column_runs.h"

class tsTessera;

/// Of the whole population; 0 without numbers. `sum` is that of the numbers, added one after the other.
[[nodiscard]] double VarianceOf(std::span<const double> numbers, double sum);

/// Remembers the numbers of a column from some row down, and the variances of blocks, which many formulas may
/// ask for.
///
/// A variance adds up distances from the mean, which every further number moves. So that of a longer block
/// cannot continue a shorter one's to the same last bit; but it takes one pass over numbers that lie side by
/// side. This computes no cell and calls nobody. Every change of a cell or of its result must be told to
/// `Forget`.
class tsColumnVariances {
public:
    explicit tsColumnVariances(tsTessera& sheet) : sheet_(sheet) {}

    /// The variance of `cells`, which lie in one column; none unless all their values are at hand.
    [[nodiscard]] std::optional<double> Find(const tsRange& cells);

    void Forget(tsCellPosition cell) {
        numbers_.Forget(cell);
        blocks_.Forget(cell);
    }
    void Clear() {
        numbers_.Clear();
        blocks_.Clear();
    }

private:
    struct Numbers {
        int32_t top;
        int32_t last_row;
        std::vector<double> numbers = {};
        std::vector<double> sums = {};  ///< From the first number to each.
        std::vector<int32_t> rows = {};

        void ForgetFrom(int32_t row);
        void Add(double number, int32_t row);
        [[nodiscard]] double VarianceIn(const tsRange& cells) const;
    };
    struct Block {
        int32_t top;
        int32_t bottom;  ///< Above the top once a cell has changed.
        double variance;

        void ForgetFrom(int32_t row) {
            if (row <= bottom) bottom = top - 1;
        }
    };

    /// False when a cell down to the bottom of `cells` has to be read by itself.
    [[nodiscard]] bool Extend(Numbers& run, const tsRange& cells) const;

    tsTessera& sheet_;
    tsColumnRuns<Numbers> numbers_;
    tsColumnRuns<Block> blocks_;
};
