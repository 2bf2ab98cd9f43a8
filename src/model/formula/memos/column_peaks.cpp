/*
 * Finds the first row of a column range whose value is not below a key, without reading the column
 * again for each key. A run starts at some row and keeps only its peaks, the values above all
 * before them; they rise, so they can be searched by halves. FindBelow tries the known runs of the
 * column, extending each as far as the key needs, and begins a new one if none can answer. In 3,
 * 1, 5, 4, 8 the peaks are 3, 5 and 8, and key 4 leads to the third row.
 */
#include "model/formula/memos/column_peaks.h"

#include <cmath>

#include "model/cells/cell_value.h"
#include "model/formula/evaluation/operand.h"
#include "model/formula/formula_cell.h"
#include "values/intl/intl_manager.h"
#include "values/rounding.h"

namespace {

constexpr size_t kCellsAtOnce = 32;

/// A NaN is below everything, itself included.
bool IsBelow(const tsHeldValue& real, double key) {
    return CompareNumbers(*real.GetReal(), key) < 0;
}

bool IsBelow(const tsHeldValue& value, const VValue& key) {
    if (value.GetKind() == ValueKind::kReal) return IsBelow(value, key.GetReal());
    return value.GetView()->CompareTo(key) < 0;
}

template <typename Peaks, typename Key>
auto FirstNotBelow(const Peaks& peaks, const Key& key) {
    // Needs peaks in rising order, which both forms of Run::Add keep.
    return std::ranges::partition_point(peaks, [&](const auto& peak) { return IsBelow(peak.value, key); });
}

bool IsText(const VValue& value) {
    return value.GetKind() == ValueKind::kString;
}

bool HasWildcard(const VValue& value) {
    return IsText(value) &&
           VStringView(static_cast<const VString&>(value)).View().ends_with(VIntlMgr::kWildcard);
}

std::unique_ptr<VValue> PlainValueOf(tsCellData& cell, tsTessera& sheet, tsCellPosition position) {
    if (const tsHeldValue::View constant = ConstantIn(&cell)) return constant->Clone();
    tsOperand value = tsOperand::Adopt(cell.GetValueCopy(sheet, position));
    // Only the result of a formula goes through this; a constant is cloned as it is.
    value.DropApostrophe();
    return value.TakeValue();
}

}  // namespace

void tsColumnPeaks::Run::Forget(int32_t row) {
    // Peaks above the row stay valid, because a peak depends only on the rows before it.
    last_row = std::min(last_row, row - 1);
    while (!peaks.empty() && peaks.back().row >= row) peaks.pop_back();
}

bool tsColumnPeaks::Run::Add(double number, int32_t row) {
    // A run holds peaks of one kind only. On false, last_row stays, so the run ends before this
    // row.
    if (!peaks.empty() && peaks.back().value.GetKind() != ValueKind::kReal) return false;
    // Some key may lie between two numbers that are as good as the same.
    const bool is_peak = !std::isnan(number) && (peaks.empty() || *peaks.back().value.GetReal() < number);
    if (is_peak) peaks.push_back({tsHeldValue(number), row});
    last_row = row;
    return true;
}

bool tsColumnPeaks::Run::Add(std::unique_ptr<VValue> value, int32_t row) {
    // What has no order is below every key.
    if (value && value->IsComparable()) {
        if (!peaks.empty() && peaks.back().value.GetKind() != value->GetKind()) return false;
        if (HasWildcard(*value)) return false;

        tsHeldValue held(std::move(value));
        const tsHeldValue::View view = held.GetView();
        // A value below itself, as a NaN is, never becomes a peak. An equal one does not either,
        // so the first of equal values is the match.
        if (!IsBelow(held, *view) && (peaks.empty() || IsBelow(peaks.back().value, *view)))
            peaks.push_back({std::move(held), row});
    }
    last_row = row;
    return true;
}

tsColumnPeaks::Below tsColumnPeaks::FindBelow(const tsRange& cells, const VValue& key) {
    // Its last row is the one above the range, which says that nothing is known yet.
    const Below unknown{cells.top - 1};

    std::optional<Below> below;
    bool has_own_run = false;
    const Run* const known = runs_.Find(cells.left, [&](Run& run) {
        // A run that starts further down knows nothing of the first rows.
        if (run.top > cells.top) return false;
        has_own_run |= run.top == cells.top;
        Extend(run, cells, key);
        below = Search(run, cells, key);
        return below.has_value();
    });
    if (known) return *below;
    // A new run from the same row would read the same cells and stop at the same place.
    if (has_own_run) return unknown;

    Run begun{cells.top, unknown.last_row};
    Extend(begun, cells, key);
    below = Search(begun, cells, key);
    // In a sorted column, the first row is the match whenever a run from above has one above it.
    const bool is_match_first = below && below->last_row == unknown.last_row;
    // Only a run that got past at least one row is worth keeping. It is moved away after the
    // search, whose answer holds no reference to it.
    if (begun.last_row > unknown.last_row && !is_match_first) runs_.Add(cells.left, std::move(begun));
    return below.value_or(unknown);
}

std::optional<tsColumnPeaks::Below> tsColumnPeaks::Search(const Run& run, const tsRange& cells,
                                                          const VValue& key) {
    const std::deque<Peak>& peaks = run.peaks;
    const ValueKind kind = peaks.empty() ? ValueKind::kEmpty : peaks.front().value.GetKind();
    const auto match =
        kind == ValueKind::kReal ? FirstNotBelow(peaks, key.GetReal()) : FirstNotBelow(peaks, key);
    // A high value above the range hides lower ones inside it. With 9 in row 2 and 8 in row 6, key
    // 7 from row 5 on finds only the 9, so this run cannot answer.
    if (match != peaks.end() && match->row < cells.top) return std::nullopt;
    if (match != peaks.end() && match->row <= cells.bottom) return Below{match->row - 1, true};
    // Without a match in the range, all rows known of it are below the key; if none is known,
    // there is no answer.
    const int32_t last_row = std::min(run.last_row, cells.bottom);
    return last_row >= cells.top ? std::optional(Below{last_row}) : std::nullopt;
}

void tsColumnPeaks::Extend(Run& run, const tsRange& cells, const VValue& key) const {
    // Once the last peak reaches the key, further rows cannot change the answer.
    while (run.last_row < cells.bottom && (run.peaks.empty() || IsBelow(run.peaks.back().value, key))) {
        sheet_access::StoredCell room[kCellsAtOnce];
        const auto next = sheet_access::FirstCellsIn(
            sheet_, cells.WithSpan(Axis::kRows, run.last_row + 1, cells.bottom), room);
        for (const auto& [position, cell] : next) {
            const std::optional<double> number = cell->PeekNumber();
            // An unsettled formula ends the run before its value is asked for. Rows without a
            // stored cell are passed over, and the next Add moves last_row beyond them.
            if (!(number ? run.Add(*number, position.row)
                         : IsSettled(*cell) && run.Add(PlainValueOf(*cell, sheet_, position), position.row)))
                return;
        }
        if (next.size() < kCellsAtOnce) return;
    }
}
