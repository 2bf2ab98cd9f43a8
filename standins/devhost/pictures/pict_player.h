#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "abi/win32.h"

namespace devhost {

/// The frame of a version 2 PICT picture whose header is in the machine's byte order; nothing for other
/// bytes.
std::optional<RECT> ReadPictFrame(std::span<const uint8_t> pict);

/// Draws the picture's pixel maps, in the coordinates of its frame. False at the first opcode that is damaged
/// or that draws anything else.
bool PlayPict(HDC dc, std::span<const uint8_t> pict);

}  // namespace devhost
