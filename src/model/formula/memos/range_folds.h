#pragma once

#include <map>
#include <optional>
#include <vector>

#include "model/formula/memos/cell_strip.h"

/// Remembers what ranges of stored cells come to, so that many formulas over one long column, or over wide
/// rows, need not each read all of it. See `tsCellStrip`.
class tsRangeFolds {
public:
    /// A shorter range is read faster than remembered.
    static constexpr int32_t kShortest = 32;

    explicit tsRangeFolds(tsTessera& sheet) : sheet_(sheet) {}

    /// Adds the cells of `block` that follow each other from `first` on, and answers the last one that it has
    /// added, or none. It may end anywhere.
    std::optional<tsCellPosition> Count(const tsRange& block, tsCellPosition first, tsTally& tally);

    void Forget(tsCellPosition cell);
    void Clear();

private:
    [[nodiscard]] tsCellStrip& FindColumn(int32_t column);
    [[nodiscard]] tsCellStrip& FindRows(int32_t top, int32_t bottom);

    tsTessera& sheet_;
    std::map<int32_t, tsCellStrip> columns_;
    std::vector<tsCellStrip> rows_;  ///< The one that was used last comes last.
};
