#include "model/formula/memos/tally.h"

#include <algorithm>

using enum tsOperand::Kind;

double tsTally::Variance() const {
    // Of numbers that are the same, the squares would only show traces.
    if (numbers == 0 || AreSame(least, most)) return 0;
    const double count = numbers;
    const double rounded_sum = sum.Unrounded();
    VSum rest = sum;
    rest.Add(-rounded_sum);
    VSum distances;
    distances.AddProduct(squares, count);
    distances.AddProduct(sum, -rounded_sum);
    distances.Add(-rounded_sum * rest.Unrounded());
    return distances.Unrounded() / (count * count);
}

void tsTally::Add(const tsTally& other) {
    sum.Add(other.sum);
    squares.Add(other.squares);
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
        for (const double number : more) tally.squares.AddProduct(number, number);
    }
    Add(tally);
}

void tsTally::AddOther(const tsOperand& value) {
    const bool is_time = value.Is(kTime);
    const bool is_date_time = value.Is(kDateTime);
    const bool is_date = value.Is(kDate) || is_date_time;
    tsTally tally{.filled = 1,
                  .times = is_time,
                  .dates = is_date,
                  .date_times = is_date_time,
                  .unsummable = !is_time && !value.Is(kDate)};
    if (is_time || is_date) tally.seconds = tally.earliest = tally.latest = value.AsLong8();
    Add(tally);
}
