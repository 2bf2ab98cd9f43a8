// What the readers of documents and cell blocks share. All of them throw `tsLanguageError`.
#pragma once

#include <cstdint>

#include "core/framework.h"

namespace oldpack {
class VStream;
}

/// Throws `kErrorDamagedData` once the stream has failed.
void CheckStream(const VStream& stream);

/// Reads a signed 16-bit version, and throws `kErrorNewerVersion` when it is above `newest`.
int16_t ReadVersion(VStream& stream, int16_t newest);

/// Reads a 32-bit count of items that take at least `item_size` bytes each, and throws `kErrorDamagedData`
/// when the stream is too short for them.
int32_t ReadCount(VStream& stream, int32_t item_size);
