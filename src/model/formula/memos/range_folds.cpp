#include "model/formula/memos/range_folds.h"

#include <algorithm>

#include "model/sheet_access.h"

namespace {

constexpr size_t kMostRows = 8;
constexpr size_t kMostVariances = 8;
/// Few rows have to be as wide as this: their cells lie in as many columns.
constexpr int64_t kFewestCellsInRows = 256;

}  // namespace

double AddSquares(double total, std::span<const double> numbers, double mean) {
    for (const double number : numbers) total += (number - mean) * (number - mean);
    return total;
}

std::optional<tsCellPosition> tsRangeFolds::Sum(const tsRange& block, tsCellPosition first, tsTotal& total) {
    const Way way = FindWay(block, first);
    if (!way.strip) return std::nullopt;
    return way.LastTaken(way.strip->Sum(sheet_, first, way.last_stored, total));
}

std::optional<tsCellPosition> tsRangeFolds::Count(const tsRange& block, tsCellPosition first,
                                                  tsTally& tally) {
    const Way way = FindWay(block, first);
    if (!way.strip) return std::nullopt;
    return way.LastTaken(way.strip->Count(sheet_, first, way.last_stored, tally));
}

std::optional<double> tsRangeFolds::FindVariance(const tsRange& cells) {
    const auto known = std::ranges::find(variances_, cells, &Variance::cells);
    if (known != variances_.end()) {
        std::rotate(known, known + 1, variances_.end());
        return variances_.back().variance;
    }

    double sum = 0;
    double count = 0;
    const bool at_hand = VisitNumbers(cells, [&](std::span<const double> numbers) {
        sum = AddInOrder(sum, numbers);
        count += static_cast<double>(numbers.size());
    });
    if (!at_hand) return std::nullopt;

    double squares = 0;
    if (count > 0) {
        static_cast<void>(VisitNumbers(cells, [&, mean = sum / count](std::span<const double> numbers) {
            squares = AddSquares(squares, numbers, mean);
        }));
        squares /= count;
    }
    if (variances_.size() == kMostVariances) variances_.erase(variances_.begin());
    return variances_.emplace_back(cells, squares).variance;
}

bool tsRangeFolds::VisitNumbers(const tsRange& cells,
                                const std::function<void(std::span<const double>)>& visit) {
    for (tsRange rest = cells;;) {
        const sheet_access::StoredCell stored = sheet_access::FirstCellIn(sheet_, rest);
        if (!stored.cell) return true;
        const tsCellPosition first{stored.position.column, cells.top};
        const auto [strip, last_stored, last] = FindWay(cells, first);
        if (!strip || strip->Visit(sheet_, first, last_stored, visit) != last_stored) return false;
        if (last.column == cells.right) return true;
        rest.left = last.column + 1;
    }
}

tsRangeFolds::Way tsRangeFolds::FindWay(const tsRange& block, tsCellPosition first) {
    if (block.bottom - first.row >= kShortest - 1) {
        const tsCellPosition last{first.column, block.bottom};
        // While a column is being filled, what lies below its cells would have to be learnt after each.
        return {&FindColumn(first.column), {last.column, sheet_access::LastStoredRow(sheet_, last)}, last};
    }
    const int64_t height = int64_t{block.bottom} - block.top + 1;
    if (height >= kShortest || (block.right - first.column) * height < kFewestCellsInRows) return {};
    return {&FindRows(block.top, block.bottom), block.BottomRight(), block.BottomRight()};
}

tsCellStrip& tsRangeFolds::FindColumn(int32_t column) {
    const auto known = columns_.find(column);
    if (known != columns_.end()) return known->second;
    return columns_.emplace(column, tsCellStrip::OfColumn(column)).first->second;
}

tsCellStrip& tsRangeFolds::FindRows(int32_t top, int32_t bottom) {
    const auto found =
        std::ranges::find_if(rows_, [&](const tsCellStrip& strip) { return strip.IsOfRows(top, bottom); });
    if (found == rows_.end()) {
        if (rows_.size() == kMostRows) rows_.erase(rows_.begin());
        rows_.push_back(tsCellStrip::OfRows(top, bottom));
    } else {
        std::rotate(found, found + 1, rows_.end());
    }
    return rows_.back();
}

void tsRangeFolds::Forget(tsCellPosition cell) {
    if (const auto column = columns_.find(cell.column); column != columns_.end()) column->second.Forget(cell);
    for (tsCellStrip& strip : rows_) strip.Forget(cell);
    std::erase_if(variances_, [&](const Variance& known) { return known.cells.Contains(cell); });
}

void tsRangeFolds::Clear() {
    columns_.clear();
    rows_.clear();
    variances_.clear();
}
