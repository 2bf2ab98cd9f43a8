/*
 * Keeps the values of up to 64 cells as bit sets by kind, with the numbers and the seconds packed
 * in two vectors without gaps. A cell's place in its vector is the number of bits set before its
 * own, so cells have to be added in rising order. Tallies are counted from the bits and vectors
 * for any stretch of known cells, and can be joined with those of other stretches.
 */
#include "model/formula/memos/cell_block.h"

#include <algorithm>
#include <bit>

namespace {

using enum tsOperand::Kind;

/// The bits of the cells before `end`.
constexpr uint64_t Before(int32_t end) {
    // Shifting a 64-bit value by 64 is undefined, so the full block is a case of its own.
    // Before(3) is binary 111.
    return end == tsCellBlock::kSize ? ~uint64_t{0} : (uint64_t{1} << end) - 1;
}

}  // namespace

void tsTally::Add(const tsTally& other) {
    filled += other.filled;
    numbers += other.numbers;
    times += other.times;
    dates += other.dates;
    date_times += other.date_times;
    unsummable += other.unsummable;
    // Wraps, because signed overflow would be undefined. The extremes start at the far ends of
    // their ranges, so a tally without any leaves the other's as they are.
    seconds = WrappingAdd(seconds, other.seconds);
    earliest = std::min(earliest, other.earliest);
    latest = std::max(latest, other.latest);
    sum += other.sum;
    least = std::min(least, other.least);
    most = std::max(most, other.most);
}

bool tsTally::AddOther(const tsOperand& value) {
    const bool is_time = value.Is(kTime);
    const bool is_date_time = value.Is(kDateTime);
    if (!is_time && !is_date_time && !value.Is(kDate)) return false;
    // A date with a time counts in dates as well as in date_times.
    Add({.times = is_time,
         .dates = !is_time,
         .date_times = is_date_time,
         .earliest = value.AsLong8(),
         .latest = value.AsLong8()});
    return true;
}

bool tsTally::AddOthersTo(tsTotal& total) const {
    // Times and dates together have no common kind of total, so a mixture has to go cell by cell,
    // as does anything unsummable.
    if (unsummable > 0 || (times > 0 && dates > 0)) return false;
    if (times > 0) return total.AddOthers(kTime, times, seconds);
    return dates == 0 || total.AddOthers(kDate, dates, seconds);
}

void tsCellBlock::ForgetFrom(int32_t index) {
    if (index >= known_) return;
    known_ = index;
    // The bits go first, because the new lengths of the vectors are counted from them. With
    // numbers in cells 0, 2 and 5, forgetting from 5 leaves two bits and so two values.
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
    const bool is_date = value.Is(kDate) || value.Is(kDateTime);
    if (value.Is(kTime)) times_ |= Bit(index);
    if (is_date) dates_ |= Bit(index);
    // A date with a time is in both dates_ and unsummable_, by which CountIn recognises it; a
    // boolean is in unsummable_ alone.
    if (!value.Is(kTime) && !value.Is(kDate)) unsummable_ |= Bit(index);
    if (value.Is(kTime) || is_date) seconds_.push_back(value.AsLong8());
}

std::span<const double> tsCellBlock::NumbersIn(int32_t first, int32_t end) const {
    // With numbers in cells 1, 3 and 4, the stretch from 2 to before 5 has one number before it
    // and three before its end, so it is two values from index 1 on. `first` must not be beyond
    // `end`.
    const int begin = std::popcount(numbers_ & Before(first));
    return std::span(values_).subspan(begin, std::popcount(numbers_ & Before(end)) - begin);
}

std::span<const int64_t> tsCellBlock::SecondsIn(int32_t first, int32_t end) const {
    const uint64_t others = times_ | dates_;
    const int begin = std::popcount(others & Before(first));
    return std::span(seconds_).subspan(begin, std::popcount(others & Before(end)) - begin);
}

tsTally tsCellBlock::CountIn(int32_t first, int32_t end) const {
    const uint64_t cells = Before(end) & ~Before(first);
    tsTally tally{.filled = std::popcount(filled_ & cells), .numbers = std::popcount(numbers_ & cells)};
    // Spares cells that hold only numbers and texts the walk through the seconds.
    if (((times_ | dates_ | unsummable_) & cells) == 0) return tally;

    tally.times = std::popcount(times_ & cells);
    tally.dates = std::popcount(dates_ & cells);
    tally.date_times = std::popcount(dates_ & unsummable_ & cells);
    tally.unsummable = std::popcount(unsummable_ & cells);
    for (const int64_t seconds : SecondsIn(first, end)) tally.seconds = WrappingAdd(tally.seconds, seconds);
    return tally;
}

tsTally tsCellBlock::TallyOf(int32_t first, int32_t end) const {
    tsTally tally = CountIn(first, end);
    for (const double number : NumbersIn(first, end)) {
        tally.sum += number;
        // A NaN compares as false, so it leaves both extremes alone, though it makes the sum NaN.
        tally.least = std::min(tally.least, number);
        tally.most = std::max(tally.most, number);
    }
    // minmax must not be given an empty range.
    if (tally.times + tally.dates > 0) {
        const auto [earliest, latest] = std::ranges::minmax(SecondsIn(first, end));
        tally.earliest = earliest;
        tally.latest = latest;
    }
    return tally;
}
