#include <cmath>
#include <vector>

#include "model/cells/cell_data.h"
#include "model/formula/dependencies/dependency_manager.h"
#include "model/formula/evaluation/fetched_columns.h"
#include "model/formula/evaluation/range_walk.h"
#include "model/formula/functions/functions.h"
#include "model/sheet_access.h"
#include "values/hour.h"
#include "values/rounding.h"

namespace {

using enum tsOperand::Kind;
using sheet_access::LinkedAggregate;

constexpr size_t kNumbersAtOnce = 128;

/// Takes in the arguments of an aggregate and the cells of its ranges, one after the other.
class Fold : public tsProgress {
public:
    /// None when all is taken in; otherwise the failure or interruption to answer.
    std::optional<tsOperand> Run(tsCall& call) {
        for (; argument_ < call.Count(); ++argument_) {
            const tsOperand& argument = call[argument_];
            if (argument.Is(kCellRange)) {
                if (std::optional<tsOperand> stop = RunRange(call, argument.AsCellRange())) return stop;
            } else if (!argument.IsNothing() && !Add(argument)) {
                return argument.Refusal();
            }
        }
        return std::nullopt;
    }

protected:
    virtual void AddNumbers(std::span<const double> numbers) = 0;
    void AddNumber(double number) { AddNumbers({&number, 1}); }
    /// Takes in what the sheet remembers from the walk's stop on. False when that is nothing.
    virtual bool AddRemembered(tsRangeWalk&) { return false; }
    /// False for values that the aggregate refuses.
    virtual bool AddLinked(tsTessera& sheet, const tsRange& cells) = 0;
    /// False for a value that the aggregate refuses.
    virtual bool AddOther(const tsOperand& /*value*/) { return false; }
    /// Whether a cell of a range counts that is no number.
    [[nodiscard]] virtual bool CountsOther(const tsOperand& /*cell*/) const { return false; }

private:
    bool Add(const tsOperand& value) {
        if (!value.Is(kReal)) return AddOther(value);
        AddNumber(value.AsReal());
        return true;
    }

    std::optional<tsOperand> RunRange(tsCall& call, const tsCellRange& range) {
        if (!walk_) walk_.emplace(range, tsRangeWalk::Linked::kAllAtOnce);
        for (; const std::optional<tsRangeWalk::Stop> stop = walk_->Current(); walk_->Advance()) {
            const auto [column, row] = stop->reference.position;
            if (stop->section == tsRangeWalk::Section::kLinked) {
                call.NoteUntrackedInput();
                if (!AddLinked(*range.sheet, {column, row, column, stop->last_row}))
                    return tsFormulaError::kWrongKind;
                continue;
            }
            // What is remembered takes in headings like all other cells.
            const bool all_count = stop->section == tsRangeWalk::Section::kStored;
            if ((all_count && AddRemembered(*walk_)) || AddReadyNumbers()) continue;
            tsOperand value = call.Read(stop->reference, stop->cell, tsCall::Texts::kAsEmpty);
            if (value.Is(kInterruption)) return value;
            if (Counts(value, stop->section) && !Add(value)) return tsFormulaError::kWrongKind;
        }
        walk_.reset();
        return std::nullopt;
    }

    bool AddReadyNumbers() {
        double room[kNumbersAtOnce];
        const std::span<const double> numbers = walk_->TakeNumbers(room);
        AddNumbers(numbers);
        return !numbers.empty();
    }

    /// What stands above a linked column's records is its heading, of which only numbers count.
    [[nodiscard]] bool Counts(const tsOperand& cell, tsRangeWalk::Section section) const {
        return cell.Is(kReal) || (section == tsRangeWalk::Section::kStored && CountsOther(cell));
    }

    int32_t argument_ = 0;
    std::optional<tsRangeWalk> walk_;
};

template <LinkedAggregate kWhich>
class Extreme final : public Fold {
public:
    /// Beside numbers, times and dates do not count.
    [[nodiscard]] tsOperand Result() const {
        if (extreme_) return tsOperand::Real(*extreme_);
        const int64_t seconds = kWhich == LinkedAggregate::kMin ? others_.earliest : others_.latest;
        if (others_.times > 0 && others_.dates > 0) return tsFormulaError::kWrongKind;
        if (others_.times > 0) return tsOperand::Time(seconds);
        if (others_.date_times > 0) return tsOperand::DateTime(seconds);
        return others_.dates > 0 ? tsOperand::DateOfSeconds(seconds) : tsOperand::Real(0);
    }

private:
    void AddNumbers(std::span<const double> numbers) override {
        for (const double number : numbers) {
            if (!extreme_ || (kWhich == LinkedAggregate::kMin ? *extreme_ > number : number > *extreme_)) {
                extreme_ = number;
            }
        }
    }
    bool AddRemembered(tsRangeWalk& walk) override {
        tsTally tally;
        if (!walk.Count(tally)) return false;
        if (tally.numbers > 0) AddNumber(kWhich == LinkedAggregate::kMin ? tally.least : tally.most);
        others_.Add(tally);
        return true;
    }
    bool AddLinked(tsTessera& sheet, const tsRange& cells) override {
        const auto extreme = tsFetchedColumns::Aggregate(sheet, cells, kWhich);
        if (!extreme) return true;
        const auto seconds = static_cast<int64_t>(extreme->value);
        switch (extreme->kind) {
            case ValueKind::kHour: return AddOther(tsOperand::Time(seconds));
            case ValueKind::kDate: return AddOther(tsOperand::DateOfSeconds(seconds));
            default: AddNumber(extreme->value); return true;
        }
    }
    bool AddOther(const tsOperand& value) override { return others_.AddOther(value); }
    bool CountsOther(const tsOperand& cell) const override {
        return !cell.IsNothing() && (cell.Is(kTime) || cell.Is(kDate) || cell.Is(kDateTime));
    }

    std::optional<double> extreme_;
    tsTally others_;
};

class Total final : public Fold {
public:
    [[nodiscard]] tsOperand Sum() const { return Shared(total_, 1); }
    [[nodiscard]] tsOperand Average() const {
        const tsTotal& total = total_.count > 0 ? total_ : linked_dates_;
        return Shared(total, static_cast<double>(total.count));
    }

private:
    /// Numbers add to times as seconds, and to dates as days.
    [[nodiscard]] static tsOperand Shared(const tsTotal& total, double count) {
        const auto seconds = static_cast<double>(total.seconds);
        switch (total.kind) {
            case kTime: return tsOperand::Time(Truncate<int64_t>((seconds + total.numbers) / count));
            case kDate:
                return tsOperand::DateOfSeconds(
                    Truncate<int64_t>((seconds + total.numbers * kSecondsPerDay) / count));
            default: return tsOperand::Real(total.SumOfNumbers() / count);
        }
    }
    void AddNumbers(std::span<const double> numbers) override { total_.AddNumbers(numbers); }
    bool AddRemembered(tsRangeWalk& walk) override { return walk.Sum(total_); }
    bool AddLinked(tsTessera& sheet, const tsRange& cells) override {
        const auto sum = tsFetchedColumns::Aggregate(sheet, cells, LinkedAggregate::kSum);
        if (!sum) return true;
        const auto seconds = Truncate<int64_t>(sum->value);
        if (sum->kind == ValueKind::kHour) return total_.AddOthers(kTime, sum->count, seconds);
        if (sum->kind == ValueKind::kDate) return linked_dates_.AddOthers(kDate, sum->count, seconds);
        AddNumber(sum->value);
        total_.count += sum->count - 1;
        return true;
    }
    bool AddOther(const tsOperand& value) override { return total_.AddOther(value); }
    bool CountsOther(const tsOperand& cell) const override { return !cell.IsNothing() && !cell.Is(kFailure); }

    tsTotal total_;
    tsTotal linked_dates_;  ///< A list may have some beside its prices, which are to be summed.
};

class Spread final : public Fold {
public:
    [[nodiscard]] tsOperand Variance() const {
        if (numbers_.empty()) return tsOperand::Real(0);
        const auto count = static_cast<double>(numbers_.size());
        return tsOperand::Real(AddSquares(0, numbers_, AddInOrder(0, numbers_) / count) / count);
    }

private:
    void AddNumbers(std::span<const double> numbers) override {
        numbers_.insert(numbers_.end(), numbers.begin(), numbers.end());
    }
    bool AddLinked(tsTessera& sheet, const tsRange& cells) override {
        tsFetchedColumns::AppendNumbers(sheet, cells, numbers_);
        return true;
    }

    std::vector<double> numbers_;
};

template <typename Aggregate>
tsOperand Evaluate(tsCall& call, tsOperand (Aggregate::*result)() const) {
    Aggregate& aggregate = call.Progress<Aggregate>();
    std::optional<tsOperand> stop = aggregate.Run(call);
    return stop ? std::move(*stop) : (aggregate.*result)();
}

/// None unless the only argument is a block of stored cells, all of whose values are at hand. One that had to
/// wait for a cell may have to wait for the next as well, and does not look again.
std::optional<double> RememberedVariance(tsCall& call) {
    if (call.IsResumed() || call.Count() != 1 || !call[0].Is(kCellRange)) return std::nullopt;
    const auto& [sheet, cells] = call[0].AsCellRange();
    if (!tsDependencyManager::IsSheetOpen(sheet)) return std::nullopt;
    if (sheet_access::GetLinkedExtent(*sheet).Intersects(cells)) return std::nullopt;
    return sheet_access::GetDependencies(*sheet).CurrentMemos().folds.FindVariance(cells);
}

}  // namespace

tsOperand EvalMin(tsCall& call) {
    return Evaluate(call, &Extreme<LinkedAggregate::kMin>::Result);
}

tsOperand EvalMax(tsCall& call) {
    return Evaluate(call, &Extreme<LinkedAggregate::kMax>::Result);
}

tsOperand EvalSum(tsCall& call) {
    return Evaluate(call, &Total::Sum);
}

tsOperand EvalAverage(tsCall& call) {
    return Evaluate(call, &Total::Average);
}

tsOperand EvalVariance(tsCall& call) {
    if (const std::optional<double> variance = RememberedVariance(call)) return tsOperand::Real(*variance);
    return Evaluate(call, &Spread::Variance);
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
