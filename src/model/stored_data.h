// What the readers and writers of documents and cell blocks share. Readers throw `tsLanguageError`.
#pragma once

#include <cstdint>

#include "core/framework.h"
#include "core/value.h"

namespace oldpack {
class VStream;
}

/// Throws `kErrorDamagedData` unless the condition holds.
void CheckData(bool sound);

/// Throws `kErrorDamagedData` once the stream has failed.
void CheckStream(const VStream& stream);

/// Reads a signed 16-bit version, and throws `kErrorNewerVersion` when it is above `newest`.
int16_t ReadVersion(VStream& stream, int16_t newest);

/// Reads a 32-bit count of items that take at least `item_size` bytes each, and throws `kErrorDamagedData`
/// when the stream is too short for them.
int32_t ReadCount(VStream& stream, int32_t item_size);

/// Whether `VStream::GetValue` gives values of this kind back.
[[nodiscard]] bool IsStorableKind(ValueKind kind);

/// Writes what `VStream::GetValue` reads, or else fails the stream. A picture of the host without any content
/// is written as the empty value.
void WriteValue(const VValue& value, VStream& stream);

/// A 32-bit count or position that is written before it is known.
class tsStreamPlaceholder {
public:
    explicit tsStreamPlaceholder(VStream& stream);

    [[nodiscard]] uint32_t GetPosition() const { return position_; }
    /// Leaves the stream where it is.
    void Fill(uint32_t value) const;

private:
    VStream& stream_;
    uint32_t position_;
};
