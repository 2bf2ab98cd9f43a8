/*
 * Keeps marks sorted by `end`, with the start always first, so that `FarthestBy` can use a binary
 * search and the loop in `Forget` has an end.
 */
#include "model/formula/memos/running_total.h"

#include <algorithm>

namespace {

/// So many cells are added again faster than they are remembered.
constexpr int64_t kLeastDistance = 64;

}  // namespace

const tsRunningTotal::Mark& tsRunningTotal::FarthestBy(int64_t end) const {
    if (marks_.back().end <= end) return marks_.back();
    return std::ranges::upper_bound(marks_, end, {}, &Mark::end)[-1];
}

void tsRunningTotal::Note(const Mark& mark) {
    if (mark.end <= marks_.back().end) return;
    // With marks at 0, 100 and 130, noting 200 replaces 130, which is only 30 past 100.
    if (marks_.size() > 1 && marks_.back().end - marks_.end()[-2].end < kLeastDistance) marks_.pop_back();
    marks_.push_back(mark);
}

void tsRunningTotal::Forget(int64_t changed_cell) {
    if (changed_cell < GetStart().end) return;
    while (marks_.back().end > changed_cell) marks_.pop_back();
}
