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

using sheet_access::LinkedAggregate;

/// A search that ends early shall not fetch a whole column.
constexpr int32_t kFewestRecords = 64;

double Combined(LinkedAggregate aggregate, double total, double number) {
    switch (aggregate) {
        case LinkedAggregate::kMin: return std::min(total, number);
        case LinkedAggregate::kMax: return std::max(total, number);
        default: return total + number;
    }
}

}  // namespace

tsFetchedColumns& tsFetchedColumns::Current() {
    std::shared_ptr<tsFetchedColumns>& fetched = StCalcRequest::Fetched();
    const uint64_t moment = host_access::GetMoment();
    if (!fetched || fetched->moment_ != moment) fetched.reset(new tsFetchedColumns(moment));
    return *fetched;
}

tsFetchedColumns::Stretch& tsFetchedColumns::StretchFor(const tsTessera& sheet, tsCellPosition cell) {
    const auto known = std::ranges::find_if(stretches_, [&](const Stretch& stretch) {
        return stretch.sheet == &sheet && stretch.column == cell.column;
    });
    if (known == stretches_.end()) return stretches_.emplace_back(&sheet, cell.column, cell.row);
    if (cell.row < known->first_row || cell.row > known->NextRow()) *known = {&sheet, cell.column, cell.row};
    return *known;
}

int32_t tsFetchedColumns::Stretch::LastRowBelow(double key) {
    const auto is_below = [key](const Peak& peak) { return CompareNumbers(peak.number, key) < 0; };
    // One search needs no more of them.
    for (; peaks.empty() || is_below(peaks.back()); ++ranked_count) {
        const std::optional<double> number =
            ranked_count < values.size() ? values[ranked_count].GetReal() : std::nullopt;
        const int32_t row = first_row + static_cast<int32_t>(ranked_count);
        if (!number) return row - 1;
        // A NaN is below every key.
        if (!std::isnan(*number) && (peaks.empty() || peaks.back().number < *number))
            peaks.push_back({*number, row});
    }
    return std::ranges::partition_point(peaks, is_below)->row - 1;
}

int32_t tsFetchedColumns::LastRowBelow(const tsTessera& sheet, tsCellPosition cell, double key) {
    return std::max(Current().StretchFor(sheet, cell).LastRowBelow(key), cell.row - 1);
}

const tsHeldValue* tsFetchedColumns::Find(tsTessera& sheet, tsCellPosition cell, int32_t last_row) {
    const Stretch& known = Current().StretchFor(sheet, cell);
    if (cell.row >= known.NextRow()) {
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

std::optional<sheet_access::LinkedTotal> tsFetchedColumns::Aggregate(tsTessera& sheet, const tsRange& cells,
                                                                     LinkedAggregate aggregate) {
    const tsRange all = sheet_access::GetLinkedExtent(sheet);
    const bool is_whole = cells.top == all.top && cells.bottom == all.bottom;
    const TotalKey key{&sheet, cells.TopLeft(), aggregate, is_whole};
    const auto& totals = Current().totals_;
    const auto known = totals.find(key);
    if (known != totals.end() && known->second.last_row == cells.bottom) return known->second.total;

    const uint64_t moment = host_access::GetMoment();
    // Not all of it, if the host has refused some: a total without those must not pass for the others'.
    const auto is_complete = [&cells](const sheet_access::LinkedTotal& total) {
        return total.count == cells.bottom - cells.top + 1;
    };
    const bool goes_on = known != totals.end() && known->second.last_row < cells.bottom;
    std::optional<sheet_access::LinkedTotal> total;
    if (goes_on && !is_whole) {
        // A running total goes on where the row above has ended, to the same last bit.
        total = known->second.total;
        std::vector<double> numbers;
        sheet_access::AppendLinkedNumbers(
            sheet, {cells.left, known->second.last_row + 1, cells.right, cells.bottom}, numbers);
        for (const double number : numbers) total->value = Combined(aggregate, total->value, number);
        total->count += static_cast<int32_t>(numbers.size());
    }
    if ((!total || !is_complete(*total)) && tsDependencyManager::IsSheetOpen(&sheet))
        total = sheet_access::AggregateLinked(sheet, cells, aggregate);
    // A column's method may have changed what it had read for the first records.
    if (total && is_complete(*total) && host_access::GetMoment() == moment &&
        tsDependencyManager::IsSheetOpen(&sheet)) {
        Current().totals_[key] = {cells.bottom, *total};
    }
    return total;
}

void tsFetchedColumns::AppendNumbers(tsTessera& sheet, const tsRange& cells, std::vector<double>& numbers) {
    const uint64_t moment = host_access::GetMoment();
    const std::pair column(&sheet, cells.left);
    const auto count = static_cast<size_t>(cells.bottom - cells.top) + 1;
    std::vector<double> all;
    if (Numbers& kept = Current().numbers_[column]; kept.first_row == cells.top)
        all = std::move(kept.numbers);
    const auto known = static_cast<int32_t>(all.size());
    if (all.size() < count)
        sheet_access::AppendLinkedNumbers(sheet, {cells.left, cells.top + known, cells.right, cells.bottom},
                                          all);
    if (all.size() < count && known > 0 && tsDependencyManager::IsSheetOpen(&sheet)) {
        all.clear();
        sheet_access::AppendLinkedNumbers(sheet, cells, all);
    }
    numbers.insert(numbers.end(), all.begin(),
                   all.begin() + static_cast<ptrdiff_t>(std::min(count, all.size())));
    if (all.size() >= count && host_access::GetMoment() == moment)
        Current().numbers_[column] = {cells.top, std::move(all)};
}
