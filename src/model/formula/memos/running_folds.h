#pragma once

#include <limits>
#include <optional>
#include <vector>

#include "model/formula/memos/column_runs.h"

class tsTessera;

/// What the stored cells of a column come to, from some row down to `last_row`.
struct tsRunningFold {
    int32_t last_row = 0;
    int32_t filled = 0;   ///< The cells that are not empty.
    int32_t numbers = 0;  ///< Those that hold a real. The rest hold texts.
    bool only_numbers = true;
    double sum = 0;
    double least = std::numeric_limits<double>::infinity();
    double most = -std::numeric_limits<double>::infinity();
};

/// Remembers running folds, so that many formulas over one long column need not each read all of it.
///
/// A fold grows in stretches of `kStretch` cells, and only over those whose real or text is at hand; it
/// computes nothing and calls nobody. It adds in the order of the rows, so its sum is the very one that
/// reading the cells would give. Every change of a cell or of its result must be told to `Forget`.
class tsRunningFolds {
public:
    static constexpr int32_t kStretch = 32;

    explicit tsRunningFolds(tsTessera& sheet) : sheet_(sheet) {}

    // `cells` lie in one column. Both answer a fold from its top row that ends inside it, if there is any.

    /// The longest, with a sum that continues `sum_so_far`.
    [[nodiscard]] std::optional<tsRunningFold> Fold(const tsRange& cells, double sum_so_far);
    /// The longest that holds nothing but numbers below `limit`.
    [[nodiscard]] std::optional<tsRunningFold> FoldBelow(const tsRange& cells, double limit);

    void Forget(tsCellPosition cell) { runs_.Forget(cell); }
    void Clear() { runs_.Clear(); }

private:
    struct Run {
        int32_t top;
        double first_sum;
        std::vector<tsRunningFold> folds;  ///< One for each stretch.

        void ForgetFrom(int32_t row);
    };

    template <typename Predicate>
    std::optional<tsRunningFold> Longest(const tsRange& cells, double first_sum, Predicate suits);
    [[nodiscard]] std::optional<tsRunningFold> AddStretch(tsRunningFold fold, const tsRange& cells) const;

    tsTessera& sheet_;
    tsColumnRuns<Run> runs_;
};
