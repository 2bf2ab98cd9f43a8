#pragma once

// Length-byte strings: one byte of length, then up to 255 bytes of text.

#include <cstdint>
#include <span>
#include <string_view>

namespace oldpack {

/// The text of a length-byte string. Comparing two such views orders the strings by their bytes.
[[nodiscard]] inline std::string_view PStrView(const uint8_t* text) {
    return {reinterpret_cast<const char*>(text + 1), text[0]};
}

/// Fills `target` with a length byte and as much of `bytes` as fits.
void PStrFromBytes(std::span<uint8_t> target, std::string_view bytes);

/// Fills `target` with as much of the text as fits and a zero.
void PStrToCString(const uint8_t* text, std::span<char> target);

}  // namespace oldpack
