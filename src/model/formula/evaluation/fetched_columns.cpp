/*
 * Keeps the values and totals of linked columns for one calculation request, so that formulas that
 * walk a column record by record get blocks from the host. The store belongs to the request and is
 * replaced once the host's moment differs. Find fetches values and lengthens a column's stretch,
 * LastRowBelow skips rows using what Find has brought, and Count keeps totals apart from both. A
 * call into the host can change the moment or close the sheet, so the store has to be looked up
 * again after it.
 */
#include "model/formula/evaluation/fetched_columns.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <utility>

#include "model/formula/calc_request.h"
#include "model/formula/dependencies/dependency_manager.h"
#include "model/formula/host_access.h"
#include "values/rounding.h"

namespace {

/// A search that ends early shall not fetch a whole column.
constexpr int32_t kFewestRecords = 64;

}  // namespace

tsFetchedColumns& tsFetchedColumns::Current() {
    std::shared_ptr<tsFetchedColumns>& fetched = StCalcRequest::Fetched();
    const uint64_t moment = host_access::GetMoment();
    if (!fetched || fetched->moment_ != moment) fetched.reset(new tsFetchedColumns(moment));
    return *fetched;
}

// With 64 values from row 10 on, rows 10 to 74 keep the stretch, as row 74 can still be appended
// without a gap. Row 9 or 75 starts it anew at that cell and drops its values and peaks.
tsFetchedColumns::Stretch& tsFetchedColumns::StretchFor(const tsTessera& sheet, tsCellPosition cell) {
    const auto known = std::ranges::find_if(stretches_, [&](const Stretch& stretch) {
        return stretch.sheet == &sheet && stretch.column == cell.column;
    });
    if (known == stretches_.end()) return stretches_.emplace_back(&sheet, cell.column, cell.row);
    if (cell.row < known->first_row || cell.row > known->NextRow()) *known = {&sheet, cell.column, cell.row};
    return *known;
}

// Values 3, 1, 5 from row 10 give the peaks 3 (row 10) and 5 (row 12). For key 4 the first peak
// not below it is in row 12, so the answer is 11. Ranking stops at such a peak and resumes there
// for a higher key.
int32_t tsFetchedColumns::Stretch::LastRowBelow(double key) {
    const auto is_below = [key](const Peak& peak) { return CompareNumbers(peak.number, key) < 0; };
    // One search needs no more of them.
    for (; peaks.empty() || is_below(peaks.back()); ++ranked_count) {
        const std::optional<double> number =
            ranked_count < values.size() ? values[ranked_count].GetReal() : std::nullopt;
        const int32_t row = first_row + static_cast<int32_t>(ranked_count);
        // Returns without advancing `ranked_count`, so a row not yet fetched is tried again once
        // Find has added it.
        if (!number) return row - 1;
        // A NaN is below every key.
        if (!std::isnan(*number) && (peaks.empty() || peaks.back().number < *number))
            peaks.push_back({*number, row});
    }
    return std::ranges::partition_point(peaks, is_below)->row - 1;
}

// The stretch may begin above the cell and meet the key there already. The answer is then raised
// to the row above the cell, which means that nothing is known.
int32_t tsFetchedColumns::LastRowBelow(const tsTessera& sheet, tsCellPosition cell, double key) {
    return std::max(Current().StretchFor(sheet, cell).LastRowBelow(key), cell.row - 1);
}

const tsHeldValue* tsFetchedColumns::Find(tsTessera& sheet, tsCellPosition cell, int32_t last_row) {
    const Stretch& known = Current().StretchFor(sheet, cell);
    if (cell.row >= known.NextRow()) {
        // Asks for as many records as are already held, so a long search doubles its stretch: 64,
        // then 64 more, then 128, then 256.
        const int32_t count = std::max(static_cast<int32_t>(known.values.size()), kFewestRecords);
        std::vector<tsHeldValue> values = sheet_access::GetLinkedValues(
            sheet, {cell.column, cell.row, cell.column, std::min(MovedBound(cell.row, count - 1), last_row)});
        if (!tsDependencyManager::IsSheetOpen(&sheet)) return nullptr;
        Stretch& longer = Current().StretchFor(sheet, cell);
        std::ranges::move(values, std::back_inserter(longer.values));
    }
    Stretch& stretch = Current().StretchFor(sheet, cell);
    return cell.row < stretch.NextRow() ? &stretch.values[cell.row - stretch.first_row] : nullptr;
}

tsTally tsFetchedColumns::Count(tsTessera& sheet, const tsRange& cells,
                                sheet_access::LinkedAggregate aggregate) {
    const tsRange all = sheet_access::GetLinkedExtent(sheet);
    const bool is_whole = cells.top == all.top && cells.bottom == all.bottom;
    const CountedKey key{&sheet, cells.TopLeft(), aggregate, is_whole};
    // A copy, since the host calls below may replace the store. An absent entry comes out with
    // last row 0.
    const Counted known = Current().counted_[key];
    if (known.last_row == cells.bottom) return known.tally;

    const uint64_t moment = host_access::GetMoment();
    // Not all of it, if the host has refused some: a total without those must not pass for the others'.
    const auto is_complete = [&cells](const tsTally& tally) {
        return tally.filled == cells.bottom - cells.top + 1;
    };
    tsTally tally;
    // With a total for rows 1 to 5 known, a request for rows 1 to 6 counts row 6 alone.
    if (!is_whole && known.last_row > 0 && known.last_row < cells.bottom) {
        // A running total goes on where the row above has ended.
        tally = known.tally;
        tally.Add(sheet_access::CountLinked(
            sheet, {cells.left, known.last_row + 1, cells.right, cells.bottom}, aggregate));
    }
    if (!is_complete(tally) && tsDependencyManager::IsSheetOpen(&sheet))
        tally = sheet_access::CountLinked(sheet, cells, aggregate);
    // A column's method may have changed what it had read for the first records.
    if (is_complete(tally) && host_access::GetMoment() == moment && tsDependencyManager::IsSheetOpen(&sheet))
        Current().counted_[key] = {cells.bottom, tally};
    return tally;
}
