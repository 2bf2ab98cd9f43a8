#pragma once

#include <bit>

#include "model/formula/evaluation/operand.h"

/// A sum in the making: of numbers, and of the times or else the dates among them.
struct tsTotal {
    double numbers = 0;
    int64_t date_seconds = 0;
    int64_t time_seconds = 0;

    /// False for a value that is no time or date, and for one that does not go with the others.
    bool AddOther(const tsOperand& value) {
        if (value.Is(tsOperand::Kind::kTime) && date_seconds == 0) {
            time_seconds = WrappingAdd(time_seconds, value.AsLong8());
        } else if (value.Is(tsOperand::Kind::kDate) && time_seconds == 0) {
            date_seconds = WrappingAdd(date_seconds, value.AsLong8());
        } else {
            return false;
        }
        return true;
    }

    /// Equal only to the last bit.
    friend bool operator==(const tsTotal& a, const tsTotal& b) {
        return std::bit_cast<uint64_t>(a.numbers) == std::bit_cast<uint64_t>(b.numbers) &&
               a.date_seconds == b.date_seconds && a.time_seconds == b.time_seconds;
    }
};
