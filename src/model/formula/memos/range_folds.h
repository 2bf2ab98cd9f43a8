#pragma once

#include <functional>
#include <map>
#include <optional>
#include <vector>

#include "model/formula/memos/cell_strip.h"

/// Adds the squares of the numbers' distances from `mean`, one after the other.
[[nodiscard]] double AddSquares(double total, std::span<const double> numbers, double mean);

/// Remembers what ranges of stored cells come to, so that many formulas over one long column, or over wide
/// rows, need not each read all of it. See `tsCellStrip`.
class tsRangeFolds {
public:
    /// A shorter range is read faster than remembered.
    static constexpr int32_t kShortest = 32;

    explicit tsRangeFolds(tsTessera& sheet) : sheet_(sheet) {}

    // These take in the cells of `block` that follow each other from `first` on, and answer the last one that
    // they have taken, or none. They may end anywhere.

    std::optional<tsCellPosition> Sum(const tsRange& block, tsCellPosition first, tsTotal& total);
    std::optional<tsCellPosition> Count(const tsRange& block, tsCellPosition first, tsTally& tally);

    /// None unless all values of the cells are at hand.
    [[nodiscard]] std::optional<double> FindVariance(const tsRange& cells);

    void Forget(tsCellPosition cell);
    void Clear();

private:
    struct Variance {
        tsRange cells;
        double variance;
    };
    /// How to take in the cells of a block from some cell on, or at first some of them.
    struct Way {
        tsCellStrip* strip = nullptr;
        tsCellPosition last_stored;  ///< Where to stop reading.
        tsCellPosition last;         ///< Up to this one, no other is stored.

        [[nodiscard]] std::optional<tsCellPosition> LastTaken(std::optional<tsCellPosition> last_read) const {
            return last_read == last_stored ? last : last_read;
        }
    };

    [[nodiscard]] Way FindWay(const tsRange& block, tsCellPosition first);
    [[nodiscard]] tsCellStrip& FindColumn(int32_t column);
    [[nodiscard]] tsCellStrip& FindRows(int32_t top, int32_t bottom);
    /// False when a cell has to be read by itself.
    [[nodiscard]] bool VisitNumbers(const tsRange& cells,
                                    const std::function<void(std::span<const double>)>& visit);

    tsTessera& sheet_;
    std::map<int32_t, tsCellStrip> columns_;
    // In these two, the one that was used last comes last.
    std::vector<tsCellStrip> rows_;
    std::vector<Variance> variances_;
};
