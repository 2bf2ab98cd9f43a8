#pragma once

#include <optional>
#include <span>

#include "abi/pict_format.h"
#include "graphics/pictures/image_parser.h"

namespace oldpack {

/// Walks the opcodes of a version 2 PICT picture without drawing them. A search ends, without a result, at
/// the end of the picture and at the first opcode whose length isn't known.
class VPictParser : public VImageParser {
public:
    using VImageParser::VImageParser;

    /// Opens the stream and makes it big-endian.
    VError Open() override;
    void Close() override;

    /// Searches on from the stream's position, or from the first opcode when that is 0. Answers where the
    /// opcode is and leaves the stream just after it, at its data.
    std::optional<uint32_t> FindOpcode(PictOpcode wanted);
    /// Searches the whole picture.
    bool FindAnyOpcode(std::span<const PictOpcode> wanted);

private:
    bool Rewind();
    bool Scan(std::span<const PictOpcode> wanted);

    bool open_ = false;
};

/// For a big-endian stream just after `opcode`: reads as much of the opcode's data as it takes to know their
/// length, and answers how many bytes are left up to the next opcode. Nothing when that can't be known.
std::optional<uint32_t> PictOpcodeDataLength(VStream& stream, PictOpcode opcode);

/// Moves such a stream on to the next opcode; never backwards.
bool SkipPictOpcodeData(VStream& stream, PictOpcode opcode);

}  // namespace oldpack
