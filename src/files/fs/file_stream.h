#pragma once

#include <vector>

#include "files/fs/file_errors.h"
#include "values/streams/stream.h"

namespace oldpack {

class VFile;

/// Reads or writes a file through a buffer.
///
/// Opening the stream opens a closed file, and closing it then closes the file again; a file that is
/// open already is used and left as it is. The stream never creates its file. A file may have one writing
/// stream and any number of reading ones, which see what the writer still holds. Destroying a stream
/// that is open for writing loses its buffered bytes.
class VFileStream : public VStream {
public:
    static constexpr uint32_t kDefaultBufferSize = 0x10000;

    /// The file must outlive the stream.
    explicit VFileStream(VFile& file) : file_(file) {}
    ~VFileStream() override;

    VError OpenReading() override;
    VError OpenWriting() override;
    VError CloseReading() override;
    /// Answers the first error since opening, so that a caller who checks only this misses none.
    VError CloseWriting(bool set_size = true) override;

    VError PutData(const void* bytes, uint32_t count) override;
    VError GetData(void* bytes, uint32_t& count) override;

    uint32_t GetSize() override { return size_; }
    VError SetSize(uint32_t size) override;
    uint32_t GetPosition() override;
    /// When writing, a position past the end grows the file.
    VError SetPosition(uint32_t position) override;
    VError MovePosition(int32_t delta) override;

    uint32_t FindByte(uint8_t value) override { return Find(&value, sizeof value); }
    uint32_t FindWord(uint16_t value) override { return Find(&value, sizeof value); }
    uint32_t FindLong(uint32_t value) override { return Find(&value, sizeof value); }

    /// Holds until the stream closes. 0 turns the buffer of an open stream off.
    VError SetBufferSize(uint32_t size);
    /// Hands the bytes that a writing stream still holds to the file.
    VError WriteBuffer();

private:
    enum class Mode { kClosed, kReading, kWriting };

    VError Open(Mode mode);
    /// Answers the result of closing the file, if the stream opened it.
    VError Close();
    VError WriteToFile(const void* bytes, uint32_t count, uint32_t position);
    VError ReadThroughBuffer(void* bytes, uint32_t& count);
    uint32_t Find(const void* value, uint32_t width);

    VFile& file_;
    Mode mode_ = Mode::kClosed;
    bool opened_file_ = false;
    uint32_t position_ = 0;
    uint32_t size_ = 0;
    /// Begins with the `buffered_` bytes from `buffer_start_` on: read ahead, or yet to be written. At most
    /// `capacity_` of them.
    std::vector<uint8_t> buffer_;
    uint32_t buffered_ = 0;
    uint32_t buffer_start_ = 0;
    uint32_t capacity_ = 0;
};

}  // namespace oldpack
