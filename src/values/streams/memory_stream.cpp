#include "values/streams/memory_stream.h"

#include <algorithm>
#include <utility>

#include "values/streams/copy_bytes.h"

namespace oldpack {

VError VMemoryStream::Open(Mode mode) {
    mode_ = mode;
    position_ = 0;
    return SetError(kNoError);
}

VError VMemoryStream::GetData(void* bytes, uint32_t& count) {
    const uint32_t wanted = std::exchange(count, 0);
    if (!Ok()) return GetError();
    if (mode_ != Mode::kReading) return kErrorStreamNotReading;
    if (position_ > length_) return SetError(kErrorEndOfStream);

    count = std::min(wanted, length_ - position_);
    CopyStreamBytes(bytes, Data() + position_, count);
    position_ += count;
    return count < wanted ? SetError(kErrorEndOfStream) : kNoError;
}

uint32_t VMemoryStream::GetPosition() {
    return HasLastingError() ? kNoPosition : position_;
}

VError VMemoryStream::SetPosition(uint32_t position) {
    if (HasLastingError()) return GetError();
    position_ = position;
    return SetError(kNoError);
}

VError VMemoryStream::MovePosition(int32_t delta) {
    return SetPosition(position_ + static_cast<uint32_t>(delta));
}

uint32_t VMemoryStream::Find(const void* pattern, uint32_t size) const {
    if (!Ok() || position_ >= length_) return 0;
    const auto* wanted = static_cast<const uint8_t*>(pattern);
    const uint8_t* end = Data() + length_;
    const uint8_t* match = std::search(Data() + position_, end, wanted, wanted + size);
    return match == end ? 0 : static_cast<uint32_t>(match - Data()) + 1;
}

}  // namespace oldpack
