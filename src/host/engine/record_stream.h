#pragma once

#include <cstdint>
#include <vector>

#include "host/engine/engine_types.h"
#include "values/streams/memory_stream.h"

namespace oldpack {

inline constexpr VError kErrorFieldUnreadable = 208;
inline constexpr VError kErrorFieldNotStored = 212;

/// Reads or writes the bytes of a picture or BLOB field in the current record of a host table.
class VRecordStream : public VMemoryStream {
public:
    explicit VRecordStream(HostField field, HostVariant variant = {}) : field_(field), variant_(variant) {}

    /// Fetches the bytes. kErrorFieldUnreadable for a field of another type, and for an empty BLOB.
    VError OpenReading() override;
    VError OpenWriting() override;
    /// Answers the error that the stream had. The stream cannot be opened again.
    VError CloseReading() override;
    /// Stores the bytes in the field, unless writing has failed; kErrorFieldNotStored when that fails.
    /// Without `set_size`, room reserved by SetSize is stored too.
    VError CloseWriting(bool set_size = true) override;

    /// A gap left by a position beyond the end is filled with zeros.
    VError PutData(const void* bytes, uint32_t count) override;
    /// Reserves or releases room. The length stays, unless the room no longer holds it.
    VError SetSize(uint32_t size) override;

private:
    [[nodiscard]] const uint8_t* Data() const override { return bytes_.data(); }
    VError Resize(uint64_t size);

    HostField field_;
    HostVariant variant_;
    std::vector<uint8_t> bytes_;
    bool was_read_ = false;
};

}  // namespace oldpack
