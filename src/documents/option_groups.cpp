/*
 * Finds the byte order of an option block by whether its type reads straight or byte-swapped, then
 * reads the version in that order.
 */
#include "documents/option_groups.h"

#include "core/byte_order.h"
#include "values/streams/stream.h"

std::optional<int32_t> ReadOptionBlockVersion(VStream& stream, OSType data_type) {
    const OSType type = stream.GetUnsignedLong();
    if (type == ByteSwapped(data_type)) {
        stream.SetByteOrders(ByteOrder::kBigEndian, ByteOrder::kNative);
    } else if (type != data_type) {
        return std::nullopt;
    }
    return stream.GetLong();
}
