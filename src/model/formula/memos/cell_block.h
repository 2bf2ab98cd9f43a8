#pragma once

#include <cstdint>
#include <limits>
#include <span>
#include <vector>

#include "model/formula/memos/total.h"

/// What some cells come to in whatever order they are read.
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
    double sum = 0;  ///< Of the numbers, but rounded in some other order.
    double least = std::numeric_limits<double>::infinity();
    double most = -std::numeric_limits<double>::infinity();

    void Add(const tsTally& other);
    /// False for a value that is no time or date.
    bool AddOther(const tsOperand& value);
    /// Adds all but the numbers. False, and nothing is added, when these cells have to be summed one by one.
    [[nodiscard]] bool AddOthersTo(tsTotal& total) const;
};

/// The values of up to 64 cells that are read one after the other, numbered from 0.
class tsCellBlock {
public:
    static constexpr int32_t kSize = 64;

    /// How many cells are known, from the first on.
    [[nodiscard]] int32_t GetKnown() const { return known_; }
    /// None of the cells up to `known` that has not been added is filled.
    void SetKnown(int32_t known) { known_ = known; }
    void ForgetFrom(int32_t index);

    // These add the next known cell that is filled.

    void AddNumber(int32_t index, double number);
    /// For a value that counts only as one.
    void AddText(int32_t index) { filled_ |= Bit(index); }
    void AddOther(int32_t index, const tsOperand& value);

    // Known cells from `first` to before `end`.

    [[nodiscard]] std::span<const double> NumbersIn(int32_t first, int32_t end) const;
    /// Of the times and dates.
    [[nodiscard]] std::span<const int64_t> SecondsIn(int32_t first, int32_t end) const;
    /// All but the extremes.
    [[nodiscard]] tsTally CountIn(int32_t first, int32_t end) const;
    [[nodiscard]] tsTally TallyOf(int32_t first, int32_t end) const;

private:
    static constexpr uint64_t Bit(int32_t index) { return uint64_t{1} << index; }

    int32_t known_ = 0;
    // A bit for each cell.
    uint64_t filled_ = 0;
    uint64_t numbers_ = 0;
    uint64_t times_ = 0;
    uint64_t dates_ = 0;
    uint64_t unsummable_ = 0;
    std::vector<double> values_;    ///< Of the numbers.
    std::vector<int64_t> seconds_;  ///< Of the times and dates.
};
