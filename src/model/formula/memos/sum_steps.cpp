#include "model/formula/memos/sum_steps.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdint>
#include <numeric>

double AddInOrder(double total, std::span<const double> numbers) {
    return std::accumulate(numbers.begin(), numbers.end(), total);
}

double tsSumSteps::MagnitudeOf(double total) {
    constexpr uint64_t kExponentBits = uint64_t{0x7FF} << 52;
    const double magnitude = std::bit_cast<double>(std::bit_cast<uint64_t>(total) & kExponentBits);
    // Below the least of these, the distance to a neighbour has no half.
    const bool has_steps = magnitude >= 0x1p-900 && magnitude <= 0x1p+1000;
    return has_steps ? magnitude : 0;
}

void tsSumSteps::Add(std::span<const double> numbers) {
    // Added to a sum in the middle of the magnitude, a smaller number is rounded as the total would be.
    const double middle = magnitude_ * 1.5;
    const double half_distance = magnitude_ * 0x1p-53;
    for (const double number : numbers) {
        const double step = (middle + number) - middle;
        if (!(std::abs(number) < magnitude_ / 2) || std::abs(number - step) == half_distance) {
            lowest_ = -kInfinity;
            return;
        }
        sum_ += step;
        lowest_ = std::min(lowest_, sum_);
        highest_ = std::max(highest_, sum_);
    }
}

void tsSumSteps::Add(const tsSumSteps& next) {
    lowest_ = std::min(lowest_, sum_ + next.lowest_);
    highest_ = std::max(highest_, sum_ + next.highest_);
    sum_ += next.sum_;
}

bool tsSumSteps::AddTo(double& total) const {
    // A sum that has become too large to be exact lies far outside these bounds.
    const double nearest = total > 0 ? total + lowest_ : -(total + highest_);
    const double farthest = total > 0 ? total + highest_ : -(total + lowest_);
    if (!(nearest > magnitude_ && farthest < 2 * magnitude_)) return false;
    total += sum_;
    return true;
}
