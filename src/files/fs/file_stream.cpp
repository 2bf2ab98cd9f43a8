/*
 * Reads or writes a file through one buffer, which mirrors a single run of the file's bytes from
 * buffer_start_ on. Small writes gather there until WriteBuffer sends them; small reads are served
 * from it after one larger ReadAt. A writing stream attaches itself to the file, so that a reading
 * stream on the same file can notice it and bypass its own buffer. Errors stay in the stream and
 * stop later reads and writes. A writer has to end with CloseWriting, as Close alone drops the
 * buffered bytes.
 */
#include "files/fs/file_stream.h"

#include <algorithm>

#include "files/fs/file.h"
#include "values/streams/copy_bytes.h"

namespace oldpack {

VFileStream::~VFileStream() {
    if (mode_ != Mode::kClosed) Close();
}

VError VFileStream::OpenReading() {
    return mode_ == Mode::kClosed ? Open(Mode::kReading) : kErrorStreamAlreadyOpen;
}

VError VFileStream::OpenWriting() {
    if (mode_ != Mode::kClosed || file_.GetAttachedStream()) return kErrorStreamAlreadyOpen;
    if (file_.IsOpen() && !file_.IsOpenForWriting()) return kErrorNotOpenForWriting;
    return Open(Mode::kWriting);
}

VError VFileStream::Open(Mode mode) {
    // Remembers who opened the file: Close leaves it open if it was open before the stream.
    opened_file_ = !file_.IsOpen();
    const VFile::Access access = mode == Mode::kReading ? VFile::Access::kRead : VFile::Access::kWrite;
    if (opened_file_ && file_.Open(access) != kNoError) return kErrorNoAccess;
    const int32_t size = file_.GetSize();
    if (size < 0) {
        Close();
        return kErrorNoAccess;
    }
    mode_ = mode;
    size_ = size;
    position_ = buffer_start_ = 0;
    if (capacity_ == 0) capacity_ = kDefaultBufferSize;
    if (mode == Mode::kWriting) file_.AttachStream(this);
    return SetError(kNoError);
}

VError VFileStream::Close() {
    if (std::exchange(mode_, Mode::kClosed) == Mode::kWriting) file_.AttachStream(nullptr);
    buffer_ = std::vector<uint8_t>();
    buffered_ = capacity_ = 0;
    SetError(kErrorStreamNotOpen);
    return opened_file_ ? file_.Close(true) : kNoError;
}

VError VFileStream::CloseReading() {
    if (mode_ == Mode::kClosed) return GetError();
    if (mode_ == Mode::kWriting) return kErrorStreamNotReading;
    // Close replaces the stream's error with kErrorStreamNotOpen, so it is read first.
    const VError stream_error = GetError();
    const VError close_error = Close();
    return opened_file_ ? close_error : stream_error;
}

VError VFileStream::CloseWriting(bool set_size) {
    if (mode_ == Mode::kClosed) return GetError();
    if (mode_ == Mode::kReading) return kErrorStreamNotWriting;
    if (WriteBuffer() == kNoError && set_size) Fail(file_.SetSize(size_));
    const VError first_error = GetError();
    const VError close_error = Close();
    return first_error != kNoError ? first_error : close_error;
}

VError VFileStream::SetBufferSize(uint32_t size) {
    // The run has to be written out before the buffer goes. A closed stream keeps the new size for
    // its next opening.
    const VError error = WriteBuffer();
    buffer_ = std::vector<uint8_t>();
    buffered_ = 0;
    capacity_ = size;
    return mode_ == Mode::kClosed ? kNoError : error;
}

VError VFileStream::WriteToFile(const void* bytes, uint32_t count, uint32_t position) {
    const VFileErrorStack& file_errors = file_.GetErrors();
    const int32_t earlier = file_errors.GetCount();
    const VError error = file_.WriteAt(bytes, count, position);
    if (file_errors.GetCount() > earlier) PushError(*file_errors.GetError(file_errors.GetCount()));
    return Fail(error);
}

VError VFileStream::WriteBuffer() {
    if (mode_ != Mode::kWriting) return GetError();
    if (Ok() && buffered_ > 0) WriteToFile(buffer_.data(), buffered_, buffer_start_);
    // The run is dropped even after a failure, and is not tried again.
    buffered_ = 0;
    return GetError();
}

VError VFileStream::PutData(const void* bytes, uint32_t count) {
    if (!Ok()) return GetError();
    if (mode_ == Mode::kReading) return Fail(kErrorStreamNotWriting);
    // Guards the sum below: at position 4294967290 only 5 more bytes fit in 32 bits.
    if (count > UINT32_MAX - position_) return Fail(kErrorDiskFull);
    if (count == 0) return kNoError;

    // The buffer holds one run of bytes, without gaps.
    const uint32_t end = position_ + count;
    // With a run of 50 bytes from 100, a write at 120 overwrites and one at 150 appends. One at
    // 151 would leave a gap, so the run is written out and a new one starts there.
    const bool joins_run = position_ >= buffer_start_ && position_ - buffer_start_ <= buffered_ &&
                           end - buffer_start_ <= capacity_;
    if (!joins_run && WriteBuffer() != kNoError) return GetError();
    if (buffered_ == 0) buffer_start_ = position_;

    // A block larger than the buffer never joins a run, so earlier bytes have been written out
    // before it goes directly to the file.
    if (count <= capacity_) {
        if (buffer_.empty()) buffer_.resize(capacity_);
        buffered_ = std::max(buffered_, end - buffer_start_);
        CopyStreamBytes(&buffer_[position_ - buffer_start_], bytes, count);
    } else if (WriteToFile(bytes, count, position_) != kNoError) {
        return GetError();
    }
    position_ = end;
    size_ = std::max(size_, end);
    return kNoError;
}

VError VFileStream::GetData(void* bytes, uint32_t& count) {
    if (!Ok() || mode_ == Mode::kWriting) {
        count = 0;
        return Fail(kErrorStreamNotReading);
    }
    if (count == 0) return kNoError;
    VFileStream* writer = file_.GetAttachedStream();
    // The writer may have changed the file, so the reader takes the size from it and drops its own
    // buffered bytes.
    if (writer) {
        size_ = writer->GetSize();
        buffered_ = 0;
    }
    const VError error =
        writer || count > capacity_ ? file_.ReadAt(bytes, count, position_) : ReadThroughBuffer(bytes, count);
    if (error == kNoError) position_ += count;
    return Fail(error);
}

VError VFileStream::ReadThroughBuffer(void* bytes, uint32_t& count) {
    if (position_ < buffer_start_ || size_t{position_} - buffer_start_ + count > buffered_) {
        buffer_start_ = position_;
        // With a larger capacity, a file of 300 bytes read from 250 is asked for 300 and yields
        // 50. A request for 40 then succeeds; one for 60 is cut to 50 and answers ReadAt's error.
        buffered_ = std::max(count, std::min(capacity_, size_));
        buffer_.resize(buffered_);
        const VError error = file_.ReadAt(buffer_.data(), buffered_, position_);
        if (buffered_ < count) {
            count = buffered_;
            CopyStreamBytes(bytes, buffer_.data(), count);
            return error;
        }
    }
    CopyStreamBytes(bytes, &buffer_[position_ - buffer_start_], count);
    return kNoError;
}

uint32_t VFileStream::GetPosition() {
    return Ok() || GetError() == kErrorEndOfStream ? position_ : kNoPosition;
}

VError VFileStream::SetPosition(uint32_t position) {
    // Moving on mends a read past the end, and nothing else.
    if (!Ok() && (mode_ != Mode::kReading || GetError() != kErrorEndOfStream)) return GetError();
    position_ = position;
    if (mode_ == Mode::kReading) return SetError(position > size_ ? kErrorEndOfStream : kNoError);
    return position > size_ ? SetSize(position) : kNoError;
}

VError VFileStream::MovePosition(int32_t delta) {
    // Unsigned arithmetic wraps, so position 100 with a delta of -30 gives 70.
    return SetPosition(position_ + static_cast<uint32_t>(delta));
}

VError VFileStream::SetSize(uint32_t size) {
    if (!Ok()) return GetError();
    if (mode_ == Mode::kReading) return Fail(kErrorStreamNotWriting);
    if (Fail(file_.SetSize(size)) != kNoError) return GetError();
    size_ = size;
    // Cuts the run at the new end: of 50 bytes from 100, a size of 120 keeps 20 and one of 80
    // keeps none. The inner minimum stops the subtraction from wrapping below zero.
    buffered_ = std::min(buffered_, size - std::min(size, buffer_start_));
    return kNoError;
}

uint32_t VFileStream::Find(const void* value, uint32_t width) {
    if (!Ok() || mode_ != Mode::kReading) return 0;
    // The width must not exceed this, or the step is no longer positive. For a width of 4 the step
    // is 1021, so a value at 1022 is cut off in the first window and whole in the second.
    constexpr uint32_t kWindowSize = 1024;
    const std::string_view wanted(static_cast<const char*>(value), width);
    char window[kWindowSize];
    // The windows overlap, so that a value on the edge of one lies wholly inside the next.
    for (uint32_t start = position_; start < size_; start += kWindowSize - (width - 1)) {
        uint32_t filled = kWindowSize;
        const VError error = file_.ReadAt(window, filled, start);
        const size_t offset = std::string_view(window, filled).find(wanted);
        // Places count from 1, so that 0 can mean not found. The search comes before the error
        // check, as the last, shorter window may come with an error.
        if (offset != std::string_view::npos) return start + offset + 1;
        if (error != kNoError) break;
    }
    return 0;
}

}  // namespace oldpack
