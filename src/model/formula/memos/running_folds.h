#pragma once

#include <limits>
#include <optional>
#include <vector>

#include "model/formula/memos/column_runs.h"
#include "model/formula/memos/total.h"

class tsTessera;

/// What the stored cells of a column come to, from some row down to `last_row`.
struct tsRunningFold {
    int32_t last_row = 0;
    int32_t filled = 0;  ///< The cells that are not empty.
    int32_t numbers = 0;
    int32_t others = 0;  ///< The times and dates.
    tsTotal total;
    double least = std::numeric_limits<double>::infinity();
    double most = -std::numeric_limits<double>::infinity();
};

/// Remembers running folds, so that many formulas over one long column need not each read all of it.
///
/// A fold grows in stretches of `kStretch` cells, and only over those whose value is at hand and can be
/// summed; it computes nothing and calls nobody. It adds in the order of the rows, so its total is the very
/// one that reading the cells would give. Every change of a cell or of its result must be told to `Forget`.
class tsRunningFolds {
public:
    static constexpr int32_t kStretch = 32;

    explicit tsRunningFolds(tsTessera& sheet) : sheet_(sheet) {}

    /// The longest fold from the top of `cells`, which lie in one column, that ends inside them, if there is
    /// any. It goes on from `total_so_far`.
    [[nodiscard]] std::optional<tsRunningFold> Fold(const tsRange& cells, const tsTotal& total_so_far);

    void Forget(tsCellPosition cell) { runs_.Forget(cell); }
    void Clear() { runs_.Clear(); }

private:
    struct Run {
        int32_t top;
        tsTotal first_total;
        std::vector<tsRunningFold> folds = {};  ///< One for each stretch.

        void ForgetFrom(int32_t row);
    };

    [[nodiscard]] std::optional<tsRunningFold> AddStretch(tsRunningFold fold, const tsRange& cells) const;

    tsTessera& sheet_;
    tsColumnRuns<Run> runs_;
};
