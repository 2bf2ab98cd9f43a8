#pragma once

#include <cmath>
#include <utility>

#include "values/rounding.h"

namespace oldpack {

/// Adds up numbers, in whatever order and groups.
///
/// A real does not keep an amount such as 19.99 to its last bit, so that not even an exact sum of reals is
/// that of the amounts. The total is the roundest number to which these may come. For cents, that is always
/// their sum, while their sizes add up to less than 8,000,000,000,000.
class VSum {
public:
    void Add(double number) {
        const double sum = sum_ + number;
        const double added = sum - sum_;
        rest_ += (sum_ - (sum - added)) + (number - added);
        sum_ = sum;
        sizes_ += std::abs(number);
    }
    void Add(const VSum& other) {
        const double sizes = sizes_ + other.sizes_;
        Add(other.sum_);
        rest_ += other.rest_;
        sizes_ = sizes;
    }
    void AddProduct(double a, double b) {
        const double product = a * b;
        const auto [a_first, a_last] = Halves(a);
        const auto [b_first, b_last] = Halves(b);
        Add(product);
        rest_ += ((a_first * b_first - product) + a_first * b_last + a_last * b_first) + a_last * b_last;
    }
    void AddProduct(const VSum& other, double factor) {
        AddProduct(other.sum_, factor);
        rest_ += other.rest_ * factor;
    }

    [[nodiscard]] double Total() const;
    /// The sum of the reals themselves, which is not made round.
    [[nodiscard]] double Unrounded() const { return std::isfinite(sum_) ? sum_ + rest_ : sum_; }

private:
    /// The upper and the lower bits of the number, as two numbers. Products of such halves are exact.
    static std::pair<double, double> Halves(double number) {
        constexpr double kShift = 0x1p27 + 1;
        const double first = number * kShift - (number * kShift - number);
        return {first, number - first};
    }

    double sum_ = 0;
    double rest_ = 0;   ///< What rounding has taken from the sum.
    double sizes_ = 0;  ///< The sum without signs.
};

/// The sum of two numbers; 0 where they cancel each other out but for traces of a calculation.
[[nodiscard]] inline double SumOf(double a, double b) {
    if (IsTrace(a + b, a, b)) return 0;
    VSum sum;
    sum.Add(a);
    sum.Add(b);
    return sum.Total();
}

}  // namespace oldpack
