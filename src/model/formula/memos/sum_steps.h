#pragma once

#include <limits>
#include <span>

/// Adds the numbers one after the other, each time rounding as ever.
[[nodiscard]] double AddInOrder(double total, std::span<const double> numbers);

/// What adding certain numbers in their order does to a total, to its last bit, for any total of one
/// magnitude.
///
/// While a total stays between two powers of two, the distance to its neighbours is the same. A number then
/// moves it by the number's own value, rounded to that distance, wherever the total stands; and adding up
/// such moves never rounds. Only a number halfway between two neighbours would move one total up and another
/// down.
class tsSumSteps {
public:
    /// For no total.
    tsSumSteps() = default;
    /// For no numbers, and totals from `magnitude` up to twice that.
    explicit tsSumSteps(double magnitude) : magnitude_(magnitude) {}

    /// The power of two at or below the total's absolute value; 0 for a total that has no steps, like 0.
    [[nodiscard]] static double MagnitudeOf(double total);
    [[nodiscard]] double Magnitude() const { return magnitude_; }

    void Add(std::span<const double> numbers);
    /// What follows these numbers, for the same magnitude.
    void Add(const tsSumSteps& next);

    /// Adds all the numbers to a total of this magnitude. False, and nothing is added, when the total would
    /// leave the magnitude on the way, or depend on more than these steps.
    [[nodiscard]] bool AddTo(double& total) const;

private:
    static constexpr double kInfinity = std::numeric_limits<double>::infinity();

    double magnitude_ = 0;
    double sum_ = 0;
    double lowest_ = 0;  ///< Of the sums on the way.
    double highest_ = 0;
};
