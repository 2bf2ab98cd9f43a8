/*
 * Keeps running tallies of cells that can be merged with one another. A block of numbers or a
 * single time or date first becomes a small tally of its own, which Add then folds into the
 * receiver. Squares are kept about the mean, so has_squares must be set on the receiver before its
 * first numbers arrive.
 */
#include "model/formula/memos/tally.h"

#include <algorithm>
#include <cmath>

using enum tsOperand::Kind;

namespace {

bool IsEmptyDate(const tsOperand& value) {
    static const int64_t kSeconds = tsOperand::Date({}).AsLong8();
    return value.Is(kDate) && value.AsLong8() == kSeconds;
}

}  // namespace

double tsTally::Variance() const {
    if (numbers == 0) return 0;
    const double variance = squares.Unrounded() / numbers;
    // Of numbers that are the same, the squares would only show traces. A NaN is neither the least nor the
    // most.
    return AreSame(least, most) && !std::isnan(variance) ? 0 : variance;
}

void tsTally::Add(const tsTally& other) {
    squares.Add(other.squares);
    // This has to come before sum and numbers take in the other side, as it needs both means as
    // they were. Merging {1, 3} with {5}: distance is 5 * 2 - 4 * 1 = 6, of_means is 3, and 9 * (2
    // / 3 * 1) = 6 joins the 2 of the first pair. That makes 8, the squares of 1, 3 and 5 about 3.
    if (has_squares && numbers > 0 && other.numbers > 0) {
        // Measurements of one thing may differ in their last digits only, and their means by less than that.
        const double count = numbers;
        const double others = other.numbers;
        VSum distance;
        distance.AddProduct(other.sum, count);
        distance.AddProduct(sum, -others);
        const double of_means = distance.Unrounded() / count / others;
        squares.Add(of_means * of_means * (count / (count + others) * others));
    }
    sum.Add(other.sum);
    least = std::min(least, other.least);
    most = std::max(most, other.most);
    filled += other.filled;
    numbers += other.numbers;
    times += other.times;
    dates += other.dates;
    date_times += other.date_times;
    unsummable += other.unsummable;
    seconds = WrappingAdd(seconds, other.seconds);
    earliest = std::min(earliest, other.earliest);
    latest = std::max(latest, other.latest);
}

void tsTally::AddNumbers(std::span<const double> more) {
    if (more.empty()) return;
    const auto count = static_cast<int32_t>(more.size());
    tsTally tally{.filled = count, .numbers = count};
    for (const double number : more) {
        tally.sum.Add(number);
        tally.least = std::min(tally.least, number);
        tally.most = std::max(tally.most, number);
    }
    if (has_squares) {
        const double mean = tally.sum.Unrounded() / count;
        double rest = 0;  // What the mean has lost in rounding, for each of them.
        for (const double number : more) {
            const double distance = number - mean;
            tally.squares.Add(distance * distance);
            rest += distance;
        }
        // Squares about a slightly wrong mean come out too large by count times its error squared,
        // which is rest * rest / count.
        tally.squares.Add(-rest * rest / count);
    }
    Add(tally);
}

void tsTally::AddValue(const tsOperand& value) {
    if (value.Is(kReal)) {
        const double number = value.AsReal();
        return AddNumbers({&number, 1});
    }
    if (value.Is(kEmpty) || value.Is(kText) || value.Is(kFailure) || IsEmptyDate(value)) {
        ++filled;
        return;
    }
    const bool is_time = value.Is(kTime);
    const bool is_date_time = value.Is(kDateTime);
    const bool is_date = value.Is(kDate) || is_date_time;
    tsTally tally{.filled = 1,
                  .times = is_time,
                  .dates = is_date,
                  .date_times = is_date_time,
                  .unsummable = !is_time && !value.Is(kDate)};
    // Other values, such as booleans, keep the defaults here, so merging them leaves the
    // receiver's seconds, earliest and latest as they are.
    if (is_time || is_date) tally.seconds = tally.earliest = tally.latest = value.AsLong8();
    Add(tally);
}
