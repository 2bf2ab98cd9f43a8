#pragma once

#include <algorithm>
#include <bit>
#include <cmath>
#include <span>

#include "model/formula/evaluation/operand.h"
#include "model/formula/memos/sum_steps.h"
#include "values/rounding.h"

/// A sum in the making: of numbers, and of the times or else the dates among them.
struct tsTotal {
    double numbers = 0;
    double highest = 0;                             ///< Power of two that this sum has reached on its way.
    int64_t seconds = 0;                            ///< Of the times or dates.
    int64_t count = 0;                              ///< Of all that has been added.
    tsOperand::Kind kind = tsOperand::Kind::kReal;  ///< Of the sum.

    /// In their order.
    void AddNumbers(std::span<const double> more) {
        double most = 0;
        for (const double number : more) {
            numbers += number;
            most = std::max(most, std::abs(numbers));
        }
        highest = std::max(highest, tsSumSteps::MagnitudeOf(most));
        count += std::ssize(more);
    }
    /// 0 where they cancel each other out, as the entries of a ledger do.
    [[nodiscard]] double SumOfNumbers() const { return IsTrace(numbers, highest, highest) ? 0 : numbers; }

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
               a.highest == b.highest && a.seconds == b.seconds && a.count == b.count && a.kind == b.kind;
    }
};
