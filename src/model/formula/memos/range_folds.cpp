/*
 * Adds up part of a block with the help of strips that remember: one for a column when enough rows
 * are left from `first` down, one for a band of rows when the block is low but wide. In other
 * cases `Count` answers none and leaves the tally alone. A column's strip stays until `Clear`, but
 * at most eight bands are kept.
 */
#include "model/formula/memos/range_folds.h"

#include <algorithm>

#include "model/sheet_access.h"

namespace {

constexpr size_t kMostRows = 8;
/// Few rows have to be as wide as this: their cells lie in as many columns.
constexpr int64_t kFewestCellsInRows = 256;

}  // namespace

std::optional<tsCellPosition> tsRangeFolds::Count(const tsRange& block, tsCellPosition first,
                                                  tsTally& tally) {
    if (block.bottom - first.row >= kShortest - 1) {
        const tsCellPosition last{first.column, block.bottom};
        // While a column is being filled, what lies below its cells would have to be learnt after each.
        const tsCellPosition last_stored{last.column, sheet_access::LastStoredRow(sheet_, last)};
        const auto last_added = FindColumn(first.column).Count(sheet_, first, last_stored, tally);
        // Nothing is stored between the two, so the rest counts as added: with cells down to row
        // 40 and a block down to row 1000, the answer is row 1000.
        return last_added == last_stored ? last : last_added;
    }
    const int64_t height = int64_t{block.bottom} - block.top + 1;
    // A block of 4 rows needs 64 columns to the right of `first`, as 64 * 4 = 256.
    if (height >= kShortest || (block.right - first.column) * height < kFewestCellsInRows)
        return std::nullopt;
    return FindRows(block.top, block.bottom).Count(sheet_, first, block.BottomRight(), tally);
}

tsCellStrip& tsRangeFolds::FindColumn(int32_t column) {
    const auto known = columns_.find(column);
    if (known != columns_.end()) return known->second;
    return columns_.emplace(column, tsCellStrip::OfColumn(column)).first->second;
}

// The reference holds until the next call, which may move the strips.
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
}

void tsRangeFolds::Clear() {
    columns_.clear();
    rows_.clear();
}
