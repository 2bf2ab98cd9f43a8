#pragma once

#include <bit>

#include "model/formula/evaluation/operand.h"

/// A sum in the making: of numbers, and of the times or else the dates among them.
struct tsTotal {
    double numbers = 0;
    int64_t seconds = 0;                            ///< Of the times or dates.
    int64_t count = 0;                              ///< Of all that has been added.
    tsOperand::Kind kind = tsOperand::Kind::kReal;  ///< Of the sum.

    /// False for a value that is no time or date, and for one that does not go with the others.
    bool AddOther(const tsOperand& value) {
        const bool is_addable = value.Is(tsOperand::Kind::kTime) || value.Is(tsOperand::Kind::kDate);
        return is_addable && AddOthers(value.GetKind(), 1, value.AsLong8());
    }
    /// Adds so many times or dates at once. False when these do not go with the others.
    bool AddOthers(tsOperand::Kind others, int32_t how_many, int64_t their_seconds) {
        if (kind != tsOperand::Kind::kReal && kind != others) return false;
        kind = others;
        seconds = WrappingAdd(seconds, their_seconds);
        count += how_many;
        return true;
    }

    /// Equal only to the last bit.
    friend bool operator==(const tsTotal& a, const tsTotal& b) {
        return std::bit_cast<uint64_t>(a.numbers) == std::bit_cast<uint64_t>(b.numbers) &&
               a.seconds == b.seconds && a.count == b.count && a.kind == b.kind;
    }
};
