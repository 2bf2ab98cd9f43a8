#include "model/formula/memos/running_folds.h"

#include <bit>
#include <cmath>

#include "model/formula/formula_cell.h"
#include "model/sheet_access.h"

namespace {

bool HasTextAtHand(tsTessera& sheet, const sheet_access::StoredCell& stored) {
    return HasValueAtHand(*stored.cell) &&
           stored.cell->GetValueKind(sheet, stored.position) == ValueKind::kString;
}

}  // namespace

void tsRunningFolds::Run::ForgetFrom(int32_t row) {
    while (!folds.empty() && folds.back().last_row >= row) folds.pop_back();
}

/// Where `suits` holds for a fold, it holds for the shorter ones.
template <typename Predicate>
std::optional<tsRunningFold> tsRunningFolds::Longest(const tsRange& cells, double first_sum,
                                                     Predicate suits) {
    const auto fits = [&](const tsRunningFold& fold) { return fold.last_row <= cells.bottom && suits(fold); };
    Run* run = runs_.Find(cells.left, [&](const Run& known) {
        return known.top == cells.top &&
               std::bit_cast<uint64_t>(known.first_sum) == std::bit_cast<uint64_t>(first_sum);
    });

    tsRunningFold last{.last_row = cells.top - 1, .sum = first_sum};
    if (run && !run->folds.empty()) last = run->folds.back();
    while (fits(last) && last.last_row < cells.bottom) {
        const std::optional<tsRunningFold> longer = AddStretch(last, cells);
        if (!longer) break;
        if (!run) run = &runs_.Add(cells.left, {cells.top, first_sum});
        run->folds.push_back(last = *longer);
    }
    if (!run) return std::nullopt;

    const auto beyond = std::ranges::partition_point(run->folds, fits);
    return beyond == run->folds.begin() ? std::nullopt : std::optional(beyond[-1]);
}

std::optional<tsRunningFold> tsRunningFolds::Fold(const tsRange& cells, double sum_so_far) {
    return Longest(cells, sum_so_far, [](const tsRunningFold&) { return true; });
}

std::optional<tsRunningFold> tsRunningFolds::FoldBelow(const tsRange& cells, double limit) {
    return Longest(cells, 0,
                   [=](const tsRunningFold& fold) { return fold.only_numbers && fold.most < limit; });
}

/// None when `cells` have no further whole stretch at hand.
std::optional<tsRunningFold> tsRunningFolds::AddStretch(tsRunningFold fold, const tsRange& cells) const {
    if (cells.bottom - fold.last_row < kStretch) return std::nullopt;
    sheet_access::StoredCell room[kStretch];
    const auto stretch = sheet_access::FirstCellsIn(
        sheet_, cells.WithSpan(Axis::kRows, fold.last_row + 1, cells.bottom), room);
    if (stretch.size() < kStretch) return std::nullopt;

    for (const sheet_access::StoredCell& stored : stretch) {
        if (const std::optional<double> number = stored.cell->PeekNumber()) {
            // It has no order, so the extremes depend on where it stands.
            if (std::isnan(*number)) return std::nullopt;
            fold.sum += *number;
            fold.least = std::min(fold.least, *number);
            fold.most = std::max(fold.most, *number);
            ++fold.numbers;
        } else if (stored.cell->IsEmpty() || HasTextAtHand(sheet_, stored)) {
            fold.only_numbers = false;
        } else {
            return std::nullopt;
        }
        if (!stored.cell->IsEmpty()) ++fold.filled;
    }
    fold.last_row = stretch.back().position.row;
    return fold;
}
