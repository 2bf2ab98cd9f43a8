/*
 * Answers the variance of a block from the one remembered for the same rows, or else from a run of
 * the column's numbers. `Find` picks or starts the run, `Extend` reads stored cells until it
 * covers the block, and `VarianceIn` cuts out the block's numbers. `numbers`, `sums` and `rows` go
 * in step, sorted by row, on which the binary searches rely.
 */
#include "model/formula/memos/column_variances.h"

#include <algorithm>
#include <numeric>

#include "model/formula/evaluation/operand.h"
#include "model/formula/formula_cell.h"
#include "model/sheet_access.h"

namespace {

constexpr size_t kCellsAtOnce = 32;

}  // namespace

double VarianceOf(std::span<const double> numbers, double sum) {
    if (numbers.empty()) return 0;
    const auto count = static_cast<double>(numbers.size());
    const double mean = sum / count;
    double squares = 0;
    for (const double number : numbers) squares += (number - mean) * (number - mean);
    return squares / count;
}

// Cuts all three vectors at the same place: with rows 2, 5 and 9, row 5 leaves one number, and
// `last_row` at 4 at most.
void tsColumnVariances::Numbers::ForgetFrom(int32_t row) {
    last_row = std::min(last_row, row - 1);
    const auto kept = std::ranges::lower_bound(rows, row) - rows.begin();
    numbers.resize(kept);
    sums.resize(kept);
    rows.resize(kept);
}

void tsColumnVariances::Numbers::Add(double number, int32_t row) {
    sums.push_back((sums.empty() ? 0 : sums.back()) + number);
    numbers.push_back(number);
    rows.push_back(row);
}

double tsColumnVariances::Numbers::VarianceIn(const tsRange& cells) const {
    const auto first = std::ranges::lower_bound(rows, cells.top) - rows.begin();
    const auto end = std::ranges::upper_bound(rows, cells.bottom) - rows.begin();
    const auto block = std::span(numbers).subspan(first, end - first);
    // The sums begin with the run's first number, so they serve only a block that begins there
    // too. A difference of two sums could be rounded otherwise than adding the block's numbers in
    // order.
    const double sum =
        first == 0 && end > 0 ? sums[end - 1] : std::accumulate(block.begin(), block.end(), 0.0);
    return VarianceOf(block, sum);
}

std::optional<double> tsColumnVariances::Find(const tsRange& cells) {
    const Block* known = blocks_.Find(cells.left, [&](const Block& block) {
        return block.top == cells.top && block.bottom == cells.bottom;
    });
    if (known) return known->variance;

    // The run has to reach the row above the block, or rows in between would be read too: one down
    // to row 20 serves a block from row 21, not from row 22.
    Numbers* run = numbers_.Find(cells.left, [&](const Numbers& numbers) {
        return numbers.top <= cells.top && cells.top - 1 <= numbers.last_row;
    });
    if (!run) run = &numbers_.Add(cells.left, {cells.top, cells.top - 1});
    if (!Extend(*run, cells)) return std::nullopt;
    return blocks_.Add(cells.left, {cells.top, cells.bottom, run->VarianceIn(cells)}).variance;
}

bool tsColumnVariances::Extend(Numbers& run, const tsRange& cells) const {
    while (run.last_row < cells.bottom) {
        sheet_access::StoredCell room[kCellsAtOnce];
        const auto next = sheet_access::FirstCellsIn(
            sheet_, cells.WithSpan(Axis::kRows, run.last_row + 1, cells.bottom), room);
        for (const auto& [position, cell] : next) {
            if (const std::optional<double> number = cell->PeekNumber()) {
                run.Add(*number, position.row);
            } else if (!IsSettled(*cell)) {
                // `last_row` is still above this cell, so the next call goes on from here.
                return false;
            } else if (cell->GetValueKind(sheet_, position) != ValueKind::kString) {
                const tsOperand value = tsOperand::Adopt(cell->GetValueCopy(sheet_, position));
                if (value.Is(tsOperand::Kind::kOther)) return false;
                if (value.IsNumber()) run.Add(value.AsReal(), position.row);
            }
            run.last_row = position.row;
        }
        // Fewer cells than there was room for means that none is left, so the empty rows down to
        // the bottom are known too.
        if (next.size() < kCellsAtOnce) run.last_row = cells.bottom;
    }
    return true;
}
