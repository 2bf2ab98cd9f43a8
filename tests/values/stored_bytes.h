#pragma once

#include <cstdint>
#include <vector>

#include "values/streams/handle_stream.h"
#include "values/streams/ptr_stream.h"
#include "values/value.h"

namespace oldpack {

using StoredBytes = std::vector<uint8_t>;

/// What `write` puts on the stream that it is given.
template <class Write>
StoredBytes BytesWrittenBy(Write write, ByteOrder order = ByteOrder::kNative) {
    VOwnedHandle handle;
    VHandleStream stream(handle);
    stream.SetByteOrders(order);
    stream.OpenWriting();
    write(stream);
    stream.CloseWriting();
    const VHandleLock lock(handle);
    return {lock.Bytes().begin(), lock.Bytes().end()};
}

/// What the value writes on a stream, with its kind.
inline StoredBytes StoredBytesOf(const VValue& value, ByteOrder order) {
    return BytesWrittenBy([&](VStream& stream) { stream.PutValue(value); }, order);
}

/// An open stream over its own copy of some bytes.
class StoredBytesReader : private StoredBytes, public VPtrStream {
public:
    explicit StoredBytesReader(const StoredBytes& bytes, ByteOrder order = ByteOrder::kBigEndian)
        : StoredBytes(bytes), VPtrStream(data(), static_cast<uint32_t>(size())) {
        SetByteOrders(order);
        OpenReading();
    }
};

}  // namespace oldpack
