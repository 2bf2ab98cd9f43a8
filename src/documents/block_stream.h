// Nested blocks on a stream, each a tag and the position at which it ends. A reader skips what it does not
// read of a block, so records can grow without breaking older readers.
#pragma once

#include <cstdint>
#include <vector>

#include "abi/four_cc.h"
#include "core/errors.h"
#include "core/framework.h"

namespace oldpack {
class VStream;
}

/// Blocks were nested too deeply, or one was closed that was not open.
inline constexpr VError kErrorBlockMisuse = -1;
/// The header is none, or that of a newer version.
inline constexpr VError kErrorUnknownHeader = 220;

/// What the writer and the reader of blocks share. The stream stays the caller's, who moves the blocks'
/// contents through it. Every operation answers the state; after the first error none does anything.
class tsBlockStream {
public:
    static constexpr size_t kMaxDepth = 31;

    [[nodiscard]] VError GetState() const { return state_; }

protected:
    explicit tsBlockStream(VStream& stream) : stream_(stream) {}

    [[nodiscard]] bool CanOpenBlock();

    VStream& stream_;
    VError state_ = kNoError;
    /// For each open block: where the writer is to note its end, or where the reader finds that end.
    std::vector<uint32_t> positions_;
};

class tsStreamWriter : public tsBlockStream {
public:
    explicit tsStreamWriter(VStream& stream) : tsBlockStream(stream) {}

    VError OpenBlock(OSType tag);
    VError CloseBlock();
};

class tsStreamReader : public tsBlockStream {
public:
    explicit tsStreamReader(VStream& stream) : tsBlockStream(stream) {}

    VError OpenBlock(OSType& tag);
    /// Moves on to the end of the innermost block, but never back. Does nothing when none is open.
    VError CloseBlock();
};

/// Writes blocks behind a header of versions, which `tsDocumentReader` checks.
class tsDocumentWriter : public tsStreamWriter {
public:
    tsDocumentWriter(VStream& stream, uint32_t document_version)
        : tsStreamWriter(stream), document_version_(document_version) {}

    VError WriteHeader();

private:
    uint32_t document_version_;
};

class tsDocumentReader : public tsStreamReader {
public:
    using tsStreamReader::tsStreamReader;

    VError ReadHeader();
    /// The version in the header; 0 before that has been read.
    [[nodiscard]] uint32_t GetDocumentVersion() const { return document_version_; }

private:
    uint32_t document_version_ = 0;
};
