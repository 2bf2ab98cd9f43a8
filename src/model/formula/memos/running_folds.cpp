/*
 * Keeps cumulative folds of a column, one at the end of each stretch of 32 stored cells. `Fold`
 * lengthens a run by `AddStretch` as far as whole stretches are at hand, then picks the last fold
 * that ends inside the cells. What lies below that fold is left to the caller.
 */
#include "model/formula/memos/running_folds.h"

#include <cmath>

#include "model/formula/formula_cell.h"
#include "model/sheet_access.h"

namespace {

using enum tsOperand::Kind;

/// False for a NaN: it has no order, so the extremes depend on where it stands.
bool AddNumber(double number, tsRunningFold& fold) {
    fold.total.numbers += number;
    fold.least = std::min(fold.least, number);
    fold.most = std::max(fold.most, number);
    ++fold.numbers;
    return !std::isnan(number);
}

/// False for a cell that has to be read by itself.
bool AddCell(tsTessera& sheet, const sheet_access::StoredCell& stored, tsRunningFold& fold) {
    const auto& [position, cell] = stored;
    if (!cell->IsEmpty()) ++fold.filled;
    if (const std::optional<double> number = cell->PeekNumber()) return AddNumber(*number, fold);
    if (!IsSettled(*cell)) return false;

    // Text counts in `filled` alone, and is passed here before its value would be copied.
    if (cell->GetValueKind(sheet, position) == ValueKind::kString) return true;

    const tsOperand value = tsOperand::Adopt(cell->GetValueCopy(sheet, position));
    if (value.Is(kEmpty)) return true;
    if (value.IsNumber()) return AddNumber(value.AsReal(), fold);
    ++fold.others;
    return fold.total.AddOther(value);
}

}  // namespace

// Each fold includes all those before it, so every one that reaches the row must go: of folds
// ending in rows 32, 64 and 96, row 50 leaves only the first.
void tsRunningFolds::Run::ForgetFrom(int32_t row) {
    while (!folds.empty() && folds.back().last_row >= row) folds.pop_back();
}

std::optional<tsRunningFold> tsRunningFolds::Fold(const tsRange& cells, const tsTotal& total_so_far) {
    // How a sum is rounded depends on what it starts from, so a run serves only formulas that
    // arrive with the same total.
    Run* run = runs_.Find(cells.left, [&](const Run& known) {
        return known.top == cells.top && known.first_total == total_so_far;
    });
    tsRunningFold last{.last_row = cells.top - 1, .total = total_so_far};
    if (run && !run->folds.empty()) last = run->folds.back();
    while (const std::optional<tsRunningFold> longer = AddStretch(last, cells)) {
        // A run is added only with its first whole stretch, so a column without one pushes out no
        // other run.
        if (!run) run = &runs_.Add(cells.left, {cells.top, total_so_far});
        run->folds.push_back(last = *longer);
    }
    if (!run) return std::nullopt;

    // The run may reach further than these cells: with folds ending in rows 32, 64 and 96 and a
    // bottom of 70, the one ending in row 64 is the answer.
    const auto beyond = std::ranges::partition_point(
        run->folds, [&](const tsRunningFold& fold) { return fold.last_row <= cells.bottom; });
    return beyond == run->folds.begin() ? std::nullopt : std::optional(beyond[-1]);
}

/// None when `cells` have no further whole stretch at hand.
std::optional<tsRunningFold> tsRunningFolds::AddStretch(tsRunningFold fold, const tsRange& cells) const {
    if (cells.bottom - fold.last_row < kStretch) return std::nullopt;
    sheet_access::StoredCell room[kStretch];
    const auto stretch = sheet_access::FirstCellsIn(
        sheet_, cells.WithSpan(Axis::kRows, fold.last_row + 1, cells.bottom), room);
    if (stretch.size() < kStretch) return std::nullopt;
    for (const sheet_access::StoredCell& stored : stretch) {
        // `fold` is a copy, so a stretch that fails halfway leaves the caller's fold as it was.
        if (!AddCell(sheet_, stored, fold)) return std::nullopt;
    }
    fold.last_row = stretch.back().position.row;
    return fold;
}
