#include "values/streams/ptr_stream.h"

namespace oldpack {

VPtrStream::VPtrStream(const void* bytes, uint32_t size) : data_(static_cast<const uint8_t*>(bytes)) {
    length_ = bytes ? size : 0;
}

VError VPtrStream::OpenReading() {
    return mode_ == Mode::kClosed ? Open(Mode::kReading) : kErrorStreamAlreadyOpen;
}

VError VPtrStream::CloseReading() {
    if (!data_ || HasLastingError()) return GetError();
    mode_ = Mode::kClosed;
    SetError(kErrorStreamNotOpen);
    return kNoError;
}

VError VPtrStream::SetPosition(uint32_t position) {
    VMemoryStream::SetPosition(position);
    return position > length_ ? Fail(kErrorEndOfStream) : GetError();
}

}  // namespace oldpack
