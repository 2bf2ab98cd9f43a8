#pragma once

#include <cstdint>

namespace oldpack {

/// The result of a framework operation: kNoError, or the reason for its failure.
using VError = int16_t;

inline constexpr VError kNoError = 0;
inline constexpr VError kErrorNotSupported = -2;
/// Loading a string found an empty one. The load succeeded.
inline constexpr VError kErrorEmptyString = -3;

// Memory.
inline constexpr VError kErrorNoMemory = 100;
inline constexpr VError kErrorInvalidHandle = 101;
inline constexpr VError kErrorHandleLocked = 102;
inline constexpr VError kErrorCannotLock = 103;

// Streams. Setting the position clears the errors below kErrorStreamNotOpen; the others last until closing.
inline constexpr VError kErrorEndOfStream = 200;
inline constexpr VError kErrorStreamNotOpen = 201;
inline constexpr VError kErrorStreamAlreadyOpen = 202;
inline constexpr VError kErrorStreamCannotGrow = 203;
inline constexpr VError kErrorStreamLocked = 204;
inline constexpr VError kErrorStreamReadOnly = 205;
inline constexpr VError kErrorStreamNotReading = 206;
inline constexpr VError kErrorStreamNotWriting = 207;
inline constexpr VError kErrorStreamNoHandle = 208;
inline constexpr VError kErrorStreamRefused = 218;

/// Whether the result of a `LoadFromStream` means that the object was not read.
[[nodiscard]] constexpr bool IsLoadFailure(VError error) {
    return error != kNoError && error != kErrorEmptyString;
}

}  // namespace oldpack
