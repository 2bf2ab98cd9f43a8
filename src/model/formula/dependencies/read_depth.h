#pragma once

#include <algorithm>
#include <compare>
#include <cstdint>

/// How far down a formula has read its ranges. It counts in long steps, so that the formulas of a growing
/// table come into the index nearly in order.
class tsReadDepth {
public:
    /// To the end of the sheet.
    constexpr tsReadDepth() = default;
    [[nodiscard]] static constexpr tsReadDepth DownTo(int32_t row) {
        return tsReadDepth(std::clamp(row / kRowsInStep + 1, 0, int32_t{kWhole}));
    }

    friend auto operator<=>(tsReadDepth, tsReadDepth) = default;

private:
    static constexpr int32_t kRowsInStep = 1024;
    static constexpr uint16_t kWhole = UINT16_MAX;

    explicit constexpr tsReadDepth(int32_t steps) : steps_(static_cast<uint16_t>(steps)) {}

    uint16_t steps_ = kWhole;
};
