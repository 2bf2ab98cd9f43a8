// The host counts time in ticks, sixtieths of a second.
#pragma once

#include <cstdint>

/// The time in sixtieths of a second. The host's clocks wrap at 32 bits.
[[nodiscard]] constexpr uint32_t TicksOf(int64_t milliseconds) {
    return static_cast<uint32_t>(milliseconds * 60 / 1000);
}

[[nodiscard]] constexpr int64_t MillisecondsOf(int64_t ticks) {
    return ticks * 1000 / 60;
}
