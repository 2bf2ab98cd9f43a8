#pragma once

#include <cstdint>

#include "core/memory/memory_manager.h"
#include "values/streams/memory_stream.h"

namespace oldpack {

/// Reads and writes a handle of gMemoryMgr, which stays locked while the stream is open and grows as needed.
///
///     VOwnedHandle bytes;
///     VHandleStream stream(bytes);
///     stream.OpenWriting();
///     stream.PutLong(7);
///     const VError error = stream.CloseWriting();
class VHandleStream : public VMemoryStream {
public:
    /// Over the caller's handle. A null variable receives a new empty handle, which the caller owns.
    explicit VHandleStream(VHandle& handle);
    explicit VHandleStream(VOwnedHandle& handle) : VHandleStream(handle.Variable()) {}
    /// Over a new empty handle that dies with the stream.
    VHandleStream();
    /// Unlocks the handle of a stream that was left open.
    ~VHandleStream() override;

    /// The handle that the stream works on.
    [[nodiscard]] VHandle GetStorage() const { return handle_; }

    /// An empty handle cannot be opened for reading: kErrorCannotLock.
    VError OpenReading() override;
    /// Writing starts at offset 0, over the old contents. A handle that is locked gives kErrorStreamLocked.
    VError OpenWriting() override;
    /// Closing answers the error that the stream had before.
    VError CloseReading() override;
    VError CloseWriting(bool set_size = true) override;

    /// A gap left by a position beyond the end is filled with zeros.
    VError PutData(const void* bytes, uint32_t count) override;
    /// Reserves or releases room. The length stays, unless the room no longer holds it.
    VError SetSize(uint32_t size) override;

private:
    [[nodiscard]] const uint8_t* Data() const override { return data_; }
    VError Resize(uint64_t capacity);
    VError Close();
    void Lock();
    void Unlock();

    VOwnedHandle own_handle_;
    VHandle handle_;
    uint8_t* data_ = nullptr;  ///< Not null exactly while the stream holds a lock.
    uint32_t capacity_ = 0;
};

}  // namespace oldpack
