#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "core/framework.h"

namespace oldpack {
class VStream;
}

/// The lines of an open stream from its position on. It reads them all at once, so that a stream that fails
/// does so before the first line is used.
class tsLineReader {
public:
    /// A line feed right after a line's end is passed over. Throws `kErrorFileAccess`.
    explicit tsLineReader(VStream& stream, char line_end = '\r');

    /// The next line, valid as long as the reader; nothing after the last one, which needs no end.
    [[nodiscard]] std::optional<std::string_view> Next();
    /// Goes back to the first line.
    void Rewind() { taken_ = 0; }

private:
    const std::vector<uint8_t> bytes_;
    const char line_end_;
    size_t taken_ = 0;
};
