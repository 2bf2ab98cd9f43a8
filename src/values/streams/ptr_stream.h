#pragma once

#include <cstdint>
#include <span>

#include "values/streams/memory_stream.h"

namespace oldpack {

/// Reads a block of memory that the caller keeps alive. Every attempt to write answers kErrorStreamReadOnly.
class VPtrStream : public VMemoryStream {
public:
    VPtrStream(const void* bytes, uint32_t size);
    explicit VPtrStream(std::span<const uint8_t> bytes)
        : VPtrStream(bytes.data(), static_cast<uint32_t>(bytes.size())) {}

    VError OpenReading() override;
    /// Answers kNoError even after a read past the end: ask GetError() first.
    VError CloseReading() override;
    /// A position beyond the end gives kErrorEndOfStream.
    VError SetPosition(uint32_t position) override;

    VError OpenWriting() override { return kErrorStreamReadOnly; }
    VError CloseWriting(bool = true) override { return kErrorStreamReadOnly; }
    VError PutData(const void*, uint32_t) override { return kErrorStreamReadOnly; }
    VError SetSize(uint32_t) override { return kErrorStreamReadOnly; }

private:
    [[nodiscard]] const uint8_t* Data() const override { return data_; }

    const uint8_t* data_;
};

}  // namespace oldpack
