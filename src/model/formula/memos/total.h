#pragma once

#include <bit>

#include "model/formula/evaluation/operand.h"

/// A sum in the making: of numbers, and of the times or else the dates among them.
struct tsTotal {
    double numbers = 0;
    int64_t date_seconds = 0;
    int64_t time_seconds = 0;
    int64_t count = 0;  ///< Of all that has been added.

    /// False for a value that is no time or date, and for one that does not go with the others.
    bool AddOther(const tsOperand& value) {
        if (value.Is(tsOperand::Kind::kTime)) return AddTimes(1, value.AsLong8());
        return value.Is(tsOperand::Kind::kDate) && AddDates(1, value.AsLong8());
    }
    /// These two answer false for what does not go with the others.
    bool AddTimes(int32_t times, int64_t seconds) {
        if (date_seconds != 0) return false;
        time_seconds = WrappingAdd(time_seconds, seconds);
        count += times;
        return true;
    }
    bool AddDates(int32_t dates, int64_t seconds) {
        if (time_seconds != 0) return false;
        date_seconds = WrappingAdd(date_seconds, seconds);
        count += dates;
        return true;
    }

    /// Equal only to the last bit.
    friend bool operator==(const tsTotal& a, const tsTotal& b) {
        return std::bit_cast<uint64_t>(a.numbers) == std::bit_cast<uint64_t>(b.numbers) &&
               a.date_seconds == b.date_seconds && a.time_seconds == b.time_seconds && a.count == b.count;
    }
};
