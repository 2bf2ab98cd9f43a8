// What can be learnt from, or mended in, the bytes of a PICT picture.
#pragma once

#include <cstdint>
#include <span>

#include "core/byte_order.h"
#include "graphics/geometry/point.h"

namespace oldpack {

/// Turns the header from big-endian to this machine's order, or back. Less than a header is left alone.
void SwapPictHeader(std::span<uint8_t> picture);

/// The size of the frame; 0 by 0 for less than a header.
VExtent GetPictSize(std::span<const uint8_t> picture, ByteOrder header_order);

bool PictContainsQuickTime(std::span<const uint8_t> picture);

/// Whether the picture has the long comment by which the host marks its own.
bool PictHasMarkerComment(std::span<const uint8_t> picture);

/// Cuts the component size of direct pixel maps down to 8 bits. True when anything was changed.
bool LimitDirectBitsComponentSize(std::span<uint8_t> picture);

}  // namespace oldpack
