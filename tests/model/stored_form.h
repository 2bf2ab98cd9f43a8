// For the model's lists, which all have `Read(VStream&)` and `Write(VStream&)` and begin with a version.
#pragma once

#include <gtest/gtest.h>

#include <vector>

#include "model/language_error.h"
#include "values/streams/handle_stream.h"
#include "values/streams/ptr_stream.h"

using Bytes = std::vector<uint8_t>;

/// Big-endian.
template <typename List>
Bytes StoredForm(const List& list) {
    oldpack::VHandleStream stream;
    stream.SetByteOrders(oldpack::ByteOrder::kBigEndian);
    stream.OpenWriting();
    list.Write(stream);
    stream.CloseWriting();
    stream.OpenReading();
    Bytes bytes(stream.GetSize());
    stream.GetBlock(bytes.data(), bytes.size());
    return bytes;
}

template <typename List>
List ReadBack(std::span<const uint8_t> bytes) {
    oldpack::VPtrStream stream(bytes);
    stream.SetByteOrders(oldpack::ByteOrder::kBigEndian);
    stream.OpenReading();
    List list;
    list.Read(stream);
    return list;
}

template <typename List>
TSLanguageErrorKind ErrorOfReading(std::span<const uint8_t> bytes) {
    try {
        ReadBack<List>(bytes);
        return kErrorNone;
    } catch (const tsLanguageError& error) {
        return error.Kind();
    }
}

/// Every truncation of the stored form is damaged data, and a later version is told apart from that.
template <typename List>
void ExpectDamageIsRefused(const List& list) {
    Bytes bytes = StoredForm(list);
    for (size_t size = 0; size < bytes.size(); ++size) {
        EXPECT_EQ(ErrorOfReading<List>(std::span(bytes).first(size)), kErrorDamagedData) << size << " bytes";
    }
    ++bytes[1];
    EXPECT_EQ(ErrorOfReading<List>(bytes), kErrorNewerVersion);
}
