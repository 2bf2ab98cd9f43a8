#pragma once

#include <optional>

#include "model/formula/memos/column_runs.h"

/// Remembers the variances of blocks of one column, which many formulas may ask for. Every change of a cell
/// or of its result must be told to `Forget`.
class tsColumnVariances {
public:
    [[nodiscard]] std::optional<double> Find(const tsRange& cells) {
        const Block* known = blocks_.Find(cells.left, [&](const Block& block) {
            return block.top == cells.top && block.bottom == cells.bottom;
        });
        return known ? std::optional(known->variance) : std::nullopt;
    }
    void Remember(const tsRange& cells, double variance) {
        blocks_.Add(cells.left, {cells.top, cells.bottom, variance});
    }

    void Forget(tsCellPosition cell) { blocks_.Forget(cell); }
    void Clear() { blocks_.Clear(); }

private:
    struct Block {
        int32_t top;
        int32_t bottom;  ///< Above the top once a cell has changed.
        double variance;

        void ForgetFrom(int32_t row) {
            if (row <= bottom) bottom = top - 1;
        }
    };

    tsColumnRuns<Block> blocks_;
};
