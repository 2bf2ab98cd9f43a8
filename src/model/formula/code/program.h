#pragma once

// A formula's program lists its tokens in postfix order. An entry of 0 or more is the index of a token's
// code word; the entries below stand between those.
//
// An operator or call is preceded by the marker of its argument count. An operator's operands come left to
// right, a call's arguments last to first. IF is laid out so that only one of its parts runs:
//
//     condition, marker(1), IF, distance to "then", else part, kProgramJump, distance to the end, then part

#include <cstdint>

using tsProgramEntry = int16_t;

inline constexpr tsProgramEntry kProgramEnd = -1000;
/// Followed by a distance, which counts from the entry that holds it.
inline constexpr tsProgramEntry kProgramJump = -2000;

[[nodiscard]] constexpr tsProgramEntry MarkerOfCount(int32_t argument_count) {
    return static_cast<tsProgramEntry>(-(argument_count + 1));
}

[[nodiscard]] constexpr int32_t CountOfMarker(tsProgramEntry marker) {
    return -marker - 1;
}

[[nodiscard]] constexpr bool IsCountMarker(tsProgramEntry entry) {
    return entry < 0 && entry != kProgramEnd && entry != kProgramJump;
}
