#pragma once

#include <cstdint>

#include "values/streams/stream.h"

namespace oldpack {

/// What the streams over memory have in common: a position in a run of bytes, reading and searching.
class VMemoryStream : public VStream {
public:
    VError GetData(void* bytes, uint32_t& count) override;

    [[nodiscard]] uint32_t GetSize() override { return length_; }
    [[nodiscard]] uint32_t GetPosition() override;
    VError SetPosition(uint32_t position) override;
    VError MovePosition(int32_t delta) override;

    [[nodiscard]] uint32_t FindByte(uint8_t value) override { return Find(&value, sizeof value); }
    [[nodiscard]] uint32_t FindWord(uint16_t value) override { return Find(&value, sizeof value); }
    [[nodiscard]] uint32_t FindLong(uint32_t value) override { return Find(&value, sizeof value); }

protected:
    enum class Mode { kClosed, kReading, kWriting };

    /// Opens the stream at position 0, without an error.
    VError Open(Mode mode);
    /// The bytes, of which `length_` are valid. Asked only while the stream is open.
    [[nodiscard]] virtual const uint8_t* Data() const = 0;

    Mode mode_ = Mode::kClosed;
    uint32_t position_ = 0;
    uint32_t length_ = 0;

private:
    [[nodiscard]] uint32_t Find(const void* pattern, uint32_t size) const;
};

}  // namespace oldpack
