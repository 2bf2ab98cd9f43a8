#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "core/framework.h"

namespace oldpack {
class VStream;
}

/// The lines of an open stream from its position on, in no more memory than the longest needs.
class tsLineReader {
public:
    /// A line feed right after a line's end is passed over.
    explicit tsLineReader(VStream& stream, char line_end = '\r');

    /// Valid until the next call. The last line needs no end. Throws `kErrorFileAccess` when the stream
    /// fails.
    [[nodiscard]] std::optional<std::string_view> Next();
    /// Goes back to the first line.
    void Rewind();

private:
    /// Drops what has been handed out and appends more bytes. False when there are none.
    bool Refill();

    VStream& stream_;
    const uint32_t start_;
    const char line_end_;
    std::string buffer_;
    size_t taken_ = 0;
    bool after_line_end_ = false;
};
