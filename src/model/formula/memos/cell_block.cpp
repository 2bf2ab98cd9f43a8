#include "model/formula/memos/cell_block.h"

#include <algorithm>
#include <bit>

namespace {

/// The bits of the cells before `end`.
constexpr uint64_t Before(int32_t end) {
    return end == tsCellBlock::kSize ? ~uint64_t{0} : (uint64_t{1} << end) - 1;
}

}  // namespace

void tsTally::Add(const tsTally& other) {
    filled += other.filled;
    numbers += other.numbers;
    times += other.times;
    dates += other.dates;
    unsummable += other.unsummable;
    seconds = WrappingAdd(seconds, other.seconds);
    sum += other.sum;
    least = std::min(least, other.least);
    most = std::max(most, other.most);
}

bool tsTally::AddOthersTo(tsTotal& total) const {
    if (unsummable > 0 || (times > 0 && dates > 0)) return false;
    if (times > 0) return total.AddTimes(times, seconds);
    return dates == 0 || total.AddDates(dates, seconds);
}

void tsCellBlock::ForgetFrom(int32_t index) {
    if (index >= known_) return;
    known_ = index;
    for (uint64_t* bits : {&filled_, &numbers_, &times_, &dates_, &unsummable_}) *bits &= Before(index);
    values_.resize(std::popcount(numbers_));
    seconds_.resize(std::popcount(times_ | dates_));
}

void tsCellBlock::AddNumber(int32_t index, double number) {
    filled_ |= Bit(index);
    numbers_ |= Bit(index);
    if (values_.empty()) values_.reserve(kSize);
    values_.push_back(number);
}

void tsCellBlock::AddOther(int32_t index, const tsOperand& value) {
    filled_ |= Bit(index);
    const bool is_time = value.Is(tsOperand::Kind::kTime);
    if (!is_time && !value.Is(tsOperand::Kind::kDate)) {
        unsummable_ |= Bit(index);
        return;
    }
    (is_time ? times_ : dates_) |= Bit(index);
    seconds_.push_back(value.AsLong8());
}

std::span<const double> tsCellBlock::NumbersIn(int32_t first, int32_t end) const {
    const int begin = std::popcount(numbers_ & Before(first));
    return std::span(values_).subspan(begin, std::popcount(numbers_ & Before(end)) - begin);
}

tsTally tsCellBlock::CountIn(int32_t first, int32_t end) const {
    const uint64_t cells = Before(end) & ~Before(first);
    tsTally tally{.filled = std::popcount(filled_ & cells), .numbers = std::popcount(numbers_ & cells)};
    if (((times_ | dates_ | unsummable_) & cells) == 0) return tally;

    tally.times = std::popcount(times_ & cells);
    tally.dates = std::popcount(dates_ & cells);
    tally.unsummable = std::popcount(unsummable_ & cells);
    const auto seconds = seconds_.begin() + std::popcount((times_ | dates_) & Before(first));
    for (int32_t index = 0; index < tally.times + tally.dates; ++index)
        tally.seconds = WrappingAdd(tally.seconds, seconds[index]);
    return tally;
}

tsTally tsCellBlock::TallyOf(int32_t first, int32_t end) const {
    tsTally tally = CountIn(first, end);
    for (const double number : NumbersIn(first, end)) {
        tally.sum += number;
        tally.least = std::min(tally.least, number);
        tally.most = std::max(tally.most, number);
    }
    return tally;
}
