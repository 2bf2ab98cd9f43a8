/*
 * Searches a picture by hopping from opcode to opcode. `Open` must come first; `Rewind` then goes
 * to the first opcode, and `Scan` measures and skips data until a wanted opcode turns up. The
 * place is kept in the stream alone, so after a hit the caller passes the data with
 * `SkipPictOpcodeData` before it calls `FindOpcode` again.
 */
#include "graphics/pictures/pict_parser.h"

#include "core/is_one_of.h"
#include "values/streams/stream.h"

namespace oldpack {

VError VPictParser::Open() {
    if (open_) return kErrorStreamAlreadyOpen;
    if (const VError error = stream_.OpenReading(); error != kNoError) return error;
    stream_.SetByteOrders(ByteOrder::kBigEndian);
    open_ = true;
    return kNoError;
}

void VPictParser::Close() {
    if (open_) stream_.CloseReading();
    open_ = false;
}

std::optional<uint32_t> VPictParser::FindOpcode(PictOpcode wanted) {
    if (!open_ || (stream_.GetPosition() == 0 && !Rewind()) || !Scan({&wanted, 1})) return std::nullopt;
    return stream_.GetPosition() - sizeof wanted;
}

bool VPictParser::FindAnyOpcode(std::span<const PictOpcode> wanted) {
    if (!open_ || wanted.empty()) return false;
    stream_.SetByteOrders(ByteOrder::kBigEndian);
    return Rewind() && Scan(wanted);
}

bool VPictParser::Rewind() {
    return stream_.SetPosition(kPictHeaderSize + (has_file_header_ ? kPictFileHeaderSize : 0)) == kNoError;
}

bool VPictParser::Scan(std::span<const PictOpcode> wanted) {
    for (;;) {
        const auto opcode = static_cast<PictOpcode>(stream_.GetUnsignedWord());
        if (!stream_.Ok()) return false;
        if (IsOneOf(opcode, wanted)) return true;
        // Data are skipped by length and not searched, as they may hold the same bytes as a wanted
        // opcode.
        if (!SkipPictOpcodeData(stream_, opcode)) return false;
    }
}

}  // namespace oldpack
