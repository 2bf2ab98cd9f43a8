/*
 * Buffers a whole host field in memory, so that the host is asked once when reading opens and once
 * when writing closes. PutData grows bytes_ as needed; length_ counts the written part and stays
 * within bytes_.size(), which may include reserved room. Once opened for reading, a stream is
 * refused by both open methods.
 */
#include "host/engine/record_stream.h"

#include <algorithm>
#include <new>

#include "host/engine/engine.h"

namespace oldpack {

VError VRecordStream::OpenReading() {
    if (mode_ != Mode::kClosed || was_read_) return kErrorStreamAlreadyOpen;
    std::optional<std::vector<uint8_t>> bytes = gEngine->GetFieldData(field_, variant_);
    if (!bytes || bytes->empty()) return SetError(kErrorFieldUnreadable);
    bytes_ = std::move(*bytes);
    length_ = static_cast<uint32_t>(bytes_.size());
    was_read_ = true;
    return Open(Mode::kReading);
}

VError VRecordStream::OpenWriting() {
    if (mode_ != Mode::kClosed || was_read_) return kErrorStreamAlreadyOpen;
    return Open(Mode::kWriting);
}

VError VRecordStream::CloseReading() {
    if (mode_ == Mode::kWriting) return kErrorStreamNotReading;
    const VError error = GetError();
    if (mode_ == Mode::kReading && !HasLastingError()) SetError(kErrorStreamNotOpen);
    return error;
}

VError VRecordStream::CloseWriting(bool set_size) {
    if (mode_ == Mode::kReading) return kErrorStreamReadOnly;
    const VError error = GetError();
    // A lasting error returns here with nothing stored. Another error does not stop the storing
    // and is reported after it.
    if (mode_ == Mode::kClosed || HasLastingError()) return error;

    // After SetSize(100) on an empty stream and 10 written bytes, this stores 10; with set_size
    // false, all 100 go to the field.
    if (set_size) bytes_.resize(length_);
    const bool stored = gEngine->SetFieldData(bytes_, field_, variant_);
    bytes_ = std::vector<uint8_t>();
    length_ = 0;
    mode_ = Mode::kClosed;
    SetError(kErrorStreamNotOpen);
    return stored ? error : kErrorFieldNotStored;
}

VError VRecordStream::PutData(const void* bytes, uint32_t count) {
    if (!Ok()) return GetError();
    if (mode_ != Mode::kWriting) return kErrorStreamReadOnly;
    // Added in 64 bits, so that a sum beyond 32 bits reaches the limit check in Resize instead of
    // wrapping to a small number.
    const uint64_t end = uint64_t{position_} + count;
    if (end > bytes_.size() && Resize(end) != kNoError) return GetError();

    std::copy_n(static_cast<const uint8_t*>(bytes), count, bytes_.data() + position_);
    position_ += count;
    length_ = std::max(length_, position_);
    return kNoError;
}

VError VRecordStream::SetSize(uint32_t size) {
    if (!Ok()) return GetError();
    return mode_ == Mode::kWriting ? Resize(size) : kErrorStreamNotWriting;
}

VError VRecordStream::Resize(uint64_t size) {
    // The handle in which the bytes reach the host holds no more.
    if (size > INT32_MAX) return SetError(kErrorStreamCannotGrow);
    try {
        bytes_.resize(size);
    } catch (const std::bad_alloc&) {
        return SetError(kErrorStreamCannotGrow);
    }
    // Growing leaves the length alone; shrinking the room to 40 bytes when 60 are written cuts it
    // to 40.
    length_ = std::min(length_, static_cast<uint32_t>(size));
    return kNoError;
}

}  // namespace oldpack
