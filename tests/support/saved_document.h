// A sheet as the bytes of its document.
#pragma once

#include "documents/native/native_document.h"
#include "model/language_error.h"
#include "sheet/content/doc_info.h"
#include "support/test_sheet.h"
#include "values/streams/handle_stream.h"
#include "values/streams/ptr_stream.h"

using Bytes = std::vector<uint8_t>;

// Turns a sheet into the bytes of its native document and back, in memory. `Saved` writes and
// copies the bytes out, `Load` reads them into a sheet and answers the kind of a language error,
// and `Body` cuts off the part that differs between two saves of the same sheet.
inline Bytes Saved(tsTessera& sheet, ByteOrder order = ByteOrder::kNative) {
    VOwnedHandle handle;
    VHandleStream stream(handle);
    stream.SetByteOrders(order, ByteOrder::kNative);
    stream.OpenWriting();
    WriteDocument(sheet, stream);
    EXPECT_EQ(stream.CloseWriting(), kNoError);
    const VHandleLock lock(handle.Get());
    return {lock.Bytes().begin(), lock.Bytes().end()};
}

inline Bytes Saved(const TestSheet& sheet, ByteOrder order = ByteOrder::kNative) {
    return Saved(*sheet, order);
}

inline TSLanguageErrorKind Load(const TestSheet& sheet, std::span<const uint8_t> bytes) {
    VPtrStream stream(bytes);
    stream.OpenReading();
    try {
        ReadDocument(*sheet, stream);
        return kErrorNone;
    } catch (const tsLanguageError& error) {
        return error.Kind();
    }
}

/// What follows the document information, which holds the time of saving.
inline Bytes Body(const Bytes& document) {
    VPtrStream stream(document);
    stream.OpenReading();
    // The document information starts at byte 8, behind two 32-bit numbers.
    stream.SetPosition(2 * sizeof(uint32_t));
    // Read into a temporary only to move the stream: where it stops, the rest begins, however long
    // the information is.
    tsDocInfo().ReadFromStream(stream);
    return {document.begin() + stream.GetPosition(), document.end()};
}
