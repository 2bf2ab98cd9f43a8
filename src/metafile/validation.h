// What an enhanced metafile from outside must satisfy before GDI gets it, which may trust its every number.
#pragma once

#include <cstdint>
#include <span>

namespace metafile {

/// Whether the bytes hold an enhanced metafile's header and all that it announces, in records that follow one
/// another, hold their points, texts, regions and bitmaps, and name objects that can exist.
[[nodiscard]] bool IsSound(std::span<const uint8_t> bytes);

}  // namespace metafile
