#pragma once

#include <cstdint>
#include <limits>
#include <span>

#include "model/formula/evaluation/operand.h"
#include "values/sum.h"

/// What some cells come to, whatever the order in which they are read.
struct tsTally {
    int32_t filled = 0;  ///< The cells that are not empty.
    int32_t numbers = 0;
    int32_t times = 0;
    int32_t dates = 0;       ///< With a time or without.
    int32_t date_times = 0;  ///< Those with one.
    int32_t unsummable = 0;  ///< These, booleans and the like.
    int64_t seconds = 0;     ///< Of the times and dates.
    int64_t earliest = std::numeric_limits<int64_t>::max();
    int64_t latest = std::numeric_limits<int64_t>::min();
    VSum sum;                  ///< Of the numbers.
    VSum squares;              ///< Of their distances from their mean,
    bool has_squares = false;  ///< if this is set.
    double least = std::numeric_limits<double>::infinity();
    double most = -std::numeric_limits<double>::infinity();

    [[nodiscard]] double CountSummed() const { return double{0} + numbers + times + dates; }

    /// The variance of the numbers, as the whole population.
    [[nodiscard]] double Variance() const;

    void Add(const tsTally& other);
    void AddNumbers(std::span<const double> more);
    /// Texts count as filled only, like cells in error and the empty date, which stands for a missing one.
    void AddValue(const tsOperand& value);
};
