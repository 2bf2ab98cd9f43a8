#include "values/streams/handle_stream.h"

#include <algorithm>
#include <utility>

#include "values/streams/copy_bytes.h"

namespace oldpack {
namespace {

/// Asked for beyond each write that outgrows the handle. The memory manager makes the growth geometric.
constexpr uint32_t kSpareRoom = 1024;

VHandle EnsureHandle(VHandle& variable) {
    if (!variable) variable = gMemoryMgr->NewEmptyHandle();
    return variable;
}

}  // namespace

VHandleStream::VHandleStream(VHandle& handle) : handle_(EnsureHandle(handle)) {
    length_ = gMemoryMgr->GetHandleSize(handle_);
}

VHandleStream::VHandleStream() : handle_(EnsureHandle(own_handle_.Variable())) {}

VHandleStream::~VHandleStream() {
    Unlock();
}

void VHandleStream::Lock() {
    data_ = static_cast<uint8_t*>(gMemoryMgr->LockHandle(handle_));
    capacity_ = gMemoryMgr->GetHandleSize(handle_);
}

void VHandleStream::Unlock() {
    if (std::exchange(data_, nullptr)) gMemoryMgr->UnlockHandle(handle_);
    capacity_ = 0;
}

VError VHandleStream::OpenReading() {
    if (mode_ != Mode::kClosed) return kErrorStreamAlreadyOpen;
    if (!handle_) return kErrorStreamNoHandle;
    Lock();
    if (!data_) return SetError(kErrorCannotLock);
    length_ = capacity_;
    return Open(Mode::kReading);
}

VError VHandleStream::OpenWriting() {
    if (mode_ != Mode::kClosed) return kErrorStreamAlreadyOpen;
    if (!handle_) return kErrorStreamNoHandle;
    if (gMemoryMgr->IsHandleLocked(handle_)) return kErrorStreamLocked;
    Lock();
    length_ = capacity_;
    return Open(Mode::kWriting);
}

VError VHandleStream::CloseReading() {
    if (mode_ == Mode::kClosed) return GetError();
    return mode_ == Mode::kReading ? Close() : kErrorStreamNotReading;
}

VError VHandleStream::CloseWriting(bool set_size) {
    if (mode_ == Mode::kClosed) return GetError();
    if (mode_ != Mode::kWriting) return kErrorStreamNotWriting;
    if (set_size && !HasLastingError()) Resize(length_);
    return Close();
}

VError VHandleStream::Close() {
    const VError error = GetError();
    Unlock();
    mode_ = Mode::kClosed;
    position_ = 0;
    length_ = 0;
    SetError(kErrorStreamNotOpen);
    return error;
}

VError VHandleStream::Resize(uint64_t capacity) {
    Unlock();
    if (capacity > UINT32_MAX || !gMemoryMgr->SetHandleSizeClear(handle_, static_cast<uint32_t>(capacity))) {
        return SetError(kErrorStreamCannotGrow);
    }
    Lock();
    length_ = std::min(length_, capacity_);
    return kNoError;
}

VError VHandleStream::PutData(const void* bytes, uint32_t count) {
    if (!Ok()) return GetError();
    if (mode_ != Mode::kWriting) return kErrorStreamNotWriting;
    const uint64_t end = uint64_t{position_} + count;
    if (end > capacity_ && Resize(end + kSpareRoom) != kNoError) return GetError();

    CopyStreamBytes(data_ + position_, bytes, count);
    position_ += count;
    length_ = std::max(length_, position_);
    return kNoError;
}

VError VHandleStream::SetSize(uint32_t size) {
    if (!Ok()) return GetError();
    return mode_ == Mode::kWriting ? Resize(size) : kErrorStreamNotWriting;
}

}  // namespace oldpack
