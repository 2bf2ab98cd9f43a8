// A sheet to and from the bytes of any kind of document.
#pragma once

#include <gtest/gtest.h>

#include <fstream>
#include <iterator>
#include <string>

#include "documents/document_stream.h"
#include "sheet/tessera.h"
#include "values/streams/handle_stream.h"
#include "values/streams/ptr_stream.h"

// Writes a sheet as a document of a given kind into a string and reads such bytes into a sheet,
// through streams in memory. `Import` answers a language error as its kind, so that a test can
// compare it.
inline std::string Exported(tsTessera& sheet, OSType kind, tsExportScope scope = tsExportScope::kWholeSheet) {
    VOwnedHandle handle;
    VHandleStream stream(handle);
    stream.OpenWriting();
    WriteDocumentOfKind(sheet, stream, kind, scope);
    EXPECT_EQ(stream.CloseWriting(), kNoError);
    const VHandleLock lock(handle.Get());
    return {lock.Bytes().begin(), lock.Bytes().end()};
}

template <typename Data>
TSLanguageErrorKind Import(tsTessera& sheet, OSType kind, const Data& bytes) {
    VPtrStream stream(bytes.data(), static_cast<uint32_t>(bytes.size()));
    stream.OpenReading();
    try {
        ReadDocumentOfKind(sheet, stream, kind);
        return kErrorNone;
    } catch (const tsLanguageError& error) {
        // Other exceptions go on to the test.
        return error.Kind();
    }
}

/// A file that another program has written.
inline std::string Fixture(const std::string& name) {
    // The path is relative to the current folder, which must be the one that holds `tests`. A file
    // that does not open fails the test and gives an empty string.
    std::ifstream file("tests/documents/fixtures/" + name, std::ios::binary);
    EXPECT_TRUE(file.is_open()) << name;
    return {std::istreambuf_iterator<char>(file), {}};
}
