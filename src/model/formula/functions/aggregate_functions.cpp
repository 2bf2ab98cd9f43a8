#include <cmath>

#include "model/cells/cell_data.h"
#include "model/formula/dependencies/dependency_manager.h"
#include "model/formula/evaluation/fetched_columns.h"
#include "model/formula/evaluation/range_walk.h"
#include "model/formula/functions/functions.h"
#include "values/hour.h"
#include "values/rounding.h"

namespace {

using enum tsOperand::Kind;
using sheet_access::LinkedAggregate;

constexpr size_t kNumbersAtOnce = 128;

bool IsDateOrTime(const tsOperand& value) {
    return value.Is(kTime) || value.Is(kDate) || value.Is(kDateTime);
}

bool HasNoSum(const tsTally& tally) {
    return tally.unsummable > 0 || (tally.times > 0 && tally.dates > 0);
}

/// Takes in the arguments of an aggregate and the cells of its ranges, one after the other.
class Fold final : public tsProgress {
public:
    /// None when all is taken in; otherwise the failure or interruption to answer.
    std::optional<tsOperand> Run(tsCall& call, LinkedAggregate aggregate) {
        tally_.has_squares = aggregate == LinkedAggregate::kVariance;
        for (; argument_ < call.Count(); ++argument_) {
            const tsOperand& argument = call[argument_];
            if (argument.Is(kCellRange)) {
                if (std::optional<tsOperand> stop = RunRange(call, argument.AsCellRange(), aggregate))
                    return stop;
            } else if (argument.Is(kReal) || argument.Is(kEmpty) ||
                       (aggregate != LinkedAggregate::kVariance && IsDateOrTime(argument))) {
                tally_.AddValue(argument);
                has_time_ |= argument.Is(kTime) || argument.Is(kDateTime);
            } else {
                return argument.AsError();
            }
            if (HasFailed(aggregate)) return tsFormulaError::kWrongKind;
        }
        return std::nullopt;
    }

    [[nodiscard]] const tsTally& Tally() const { return tally_; }
    [[nodiscard]] const tsTally& LinkedDates() const { return linked_dates_; }
    /// Whether an argument itself is a time, or a date with one.
    [[nodiscard]] bool HasTime() const { return has_time_; }

private:
    /// A total fails over the first value that it cannot take, whatever stands behind that.
    [[nodiscard]] bool HasFailed(LinkedAggregate aggregate) const {
        return aggregate == LinkedAggregate::kSum && HasNoSum(tally_);
    }

    std::optional<tsOperand> RunRange(tsCall& call, const tsCellRange& range, LinkedAggregate aggregate) {
        if (!walk_) walk_.emplace(range, tsRangeWalk::Linked::kAllAtOnce);
        for (; const std::optional<tsRangeWalk::Stop> stop = walk_->Current(); walk_->Advance()) {
            if (HasFailed(aggregate)) return tsFormulaError::kWrongKind;
            const auto [column, row] = stop->reference.position;
            if (stop->section == tsRangeWalk::Section::kLinked) {
                call.NoteUntrackedInput();
                const tsTally linked =
                    tsFetchedColumns::Count(*range.sheet, {column, row, column, stop->last_row}, aggregate);
                (linked.dates > 0 ? linked_dates_ : tally_).Add(linked);
                continue;
            }
            // What is remembered takes in headings like all other cells.
            const bool all_count = stop->section == tsRangeWalk::Section::kStored;
            if ((all_count && walk_->Count(tally_)) || AddReadyNumbers()) continue;
            const tsOperand value = call.Read(stop->reference, stop->cell, tsCall::Texts::kAsEmpty);
            if (value.Is(kInterruption)) return tsOperand::Interruption();
            // What stands above a linked column's records is its heading, of which only numbers count.
            if (value.Is(kReal) || all_count) tally_.AddValue(value);
        }
        walk_.reset();
        return std::nullopt;
    }

    bool AddReadyNumbers() {
        double room[kNumbersAtOnce];
        const std::span<const double> numbers = walk_->TakeNumbers(room);
        tally_.AddNumbers(numbers);
        return !numbers.empty();
    }

    int32_t argument_ = 0;
    std::optional<tsRangeWalk> walk_;
    tsTally tally_;
    tsTally linked_dates_;
    bool has_time_ = false;
};

/// Of a column of stored cells, all of whose values are at hand. An aggregate that had to wait for a cell may
/// have to wait for the next as well, and does not look again.
std::optional<tsTally> FindRemembered(tsCall& call, LinkedAggregate aggregate) {
    if (call.IsResumed() || call.Count() != 1 || !call[0].Is(kCellRange)) return std::nullopt;
    const auto& [sheet, cells] = call[0].AsCellRange();
    if (cells.left != cells.right || !tsDependencyManager::IsSheetOpen(sheet) ||
        sheet_access::GetLinkedExtent(*sheet).Intersects(cells))
        return std::nullopt;
    std::optional tally(tsTally{.has_squares = aggregate == LinkedAggregate::kVariance});
    tsRangeFolds& folds = sheet_access::GetDependencies(*sheet).CurrentMemos().folds;
    if (folds.Count(cells, cells.TopLeft(), *tally) != cells.BottomRight()) tally.reset();
    return tally;
}

/// The dates of linked columns are handed on apart: a list may have some beside its prices, which are to be
/// summed.
using Result = tsOperand (*)(const tsTally& tally, const tsTally& linked_dates);

tsOperand Evaluate(tsCall& call, LinkedAggregate aggregate, Result result) {
    if (const std::optional<tsTally> tally = FindRemembered(call, aggregate)) return result(*tally, {});
    auto& fold = call.Progress<Fold>();
    if (std::optional<tsOperand> stop = fold.Run(call, aggregate)) return std::move(*stop);
    tsOperand answer = result(fold.Tally(), fold.LinkedDates());
    // Only in a range are times passed over beside numbers.
    if (fold.HasTime() && answer.Is(kReal)) return tsFormulaError::kWrongKind;
    return answer;
}

/// Beside numbers, times and dates do not count. But among times, or the hours between dates with a time, 0
/// stands for no hours.
tsOperand Extreme(tsTally tally, const tsTally& linked_dates, double tsTally::*number,
                  int64_t tsTally::*second) {
    tally.Add(linked_dates);
    const bool are_hours = (tally.times > 0) != (tally.date_times > 0) && tally.dates == tally.date_times;
    if (are_hours && tally.least == 0 && tally.most == 0) {
        tally.AddValue(tally.times > 0 ? tsOperand::Time(0) : tsOperand::DateTime(0));
        tally.numbers = 0;
    }
    if (tally.numbers > 0) {
        // Only where there is nothing else, a NaN counts.
        return tsOperand::Real(tally.least <= tally.most ? tally.*number : tally.sum.Total());
    }
    if (tally.times > 0 && tally.dates > 0) return tsFormulaError::kWrongKind;
    if (tally.times > 0) return tsOperand::Time(tally.*second);
    if (tally.date_times > 0) return tsOperand::DateTime(tally.*second);
    return tally.dates > 0 ? tsOperand::DateOfSeconds(tally.*second) : tsOperand::Real(0);
}

/// Numbers add to times as seconds, and to dates as days.
tsOperand Share(const tsTally& tally, double count) {
    if (HasNoSum(tally)) return tsFormulaError::kWrongKind;
    const auto seconds = static_cast<double>(tally.seconds);
    const double sum = tally.sum.Total();
    if (tally.times > 0) return tsOperand::Time(Truncate<int64_t>((seconds + sum) / count));
    if (tally.dates > 0)
        return tsOperand::DateOfSeconds(Truncate<int64_t>((seconds + sum * kSecondsPerDay) / count));
    return tsOperand::Real(sum / count);
}

}  // namespace

tsOperand EvalMin(tsCall& call) {
    return Evaluate(call, LinkedAggregate::kMin, [](const tsTally& tally, const tsTally& linked_dates) {
        return Extreme(tally, linked_dates, &tsTally::least, &tsTally::earliest);
    });
}

tsOperand EvalMax(tsCall& call) {
    return Evaluate(call, LinkedAggregate::kMax, [](const tsTally& tally, const tsTally& linked_dates) {
        return Extreme(tally, linked_dates, &tsTally::most, &tsTally::latest);
    });
}

tsOperand EvalSum(tsCall& call) {
    return Evaluate(call, LinkedAggregate::kSum,
                    [](const tsTally& tally, const tsTally&) { return Share(tally, 1); });
}

tsOperand EvalAverage(tsCall& call) {
    return Evaluate(call, LinkedAggregate::kSum, [](const tsTally& tally, const tsTally& linked_dates) {
        const bool has_any = tally.CountSummed() > 0 || tally.unsummable > 0;
        const tsTally& averaged = has_any ? tally : linked_dates;
        return Share(averaged, averaged.CountSummed());
    });
}

tsOperand EvalVariance(tsCall& call) {
    return Evaluate(call, LinkedAggregate::kVariance,
                    [](const tsTally& tally, const tsTally&) { return tsOperand::Real(tally.Variance()); });
}

tsOperand EvalStandardDeviation(tsCall& call) {
    tsOperand variance = EvalVariance(call);
    return variance.Is(kReal) ? tsOperand::Real(std::sqrt(variance.AsReal())) : std::move(variance);
}

tsOperand EvalCount(tsCall& call) {
    tsTally tally;
    double others = 0;
    for (int32_t index = 0; index < call.Count(); ++index) {
        if (!call[index].Is(kCellRange)) return tsFormulaError::kWrongKind;
        tsRangeWalk walk(call[index].AsCellRange(), tsRangeWalk::Linked::kIgnore);
        for (; const std::optional<tsRangeWalk::Stop> stop = walk.Current(); walk.Advance()) {
            if (!walk.Count(tally) && !stop->cell->IsEmpty()) ++others;
        }
    }
    return tsOperand::Real(others + tally.filled);
}
