#pragma once

#include <algorithm>
#include <deque>
#include <map>

#include "model/cells/range.h"

/// What is remembered of columns, each `Run` from some row downwards. A column keeps its latest few.
/// A `Run` has its first row in `top`, and `Forget(row)`, for a row that has changed.
template <typename Run>
class tsColumnRuns {
public:
    /// A run of the column that `is_wanted`, or null. Valid until the next call.
    template <typename Predicate>
    [[nodiscard]] Run* Find(int32_t column, Predicate is_wanted) {
        const auto runs = columns_.find(column);
        if (runs == columns_.end()) return nullptr;
        const auto found = std::ranges::find_if(runs->second, is_wanted);
        if (found == runs->second.end()) return nullptr;
        std::rotate(found, found + 1, runs->second.end());
        return &runs->second.back();
    }

    Run& Add(int32_t column, Run run) {
        std::deque<Run>& runs = columns_[column];
        if (runs.size() == kMostRuns) runs.erase(runs.begin());
        return runs.emplace_back(std::move(run));
    }

    void Forget(tsCellPosition cell) {
        const auto runs = columns_.find(cell.column);
        if (runs == columns_.end()) return;
        for (Run& run : runs->second) {
            if (run.top <= cell.row) run.Forget(cell.row);
        }
    }

    void Clear() { columns_.clear(); }

private:
    static constexpr size_t kMostRuns = 8;

    std::map<int32_t, std::deque<Run>> columns_;  ///< The run that was used last comes last.
};
