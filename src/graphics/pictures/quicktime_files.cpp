// Converting picture files, and extracting their JPEG data.

#include <algorithm>

#include "files/fs/file.h"
#include "files/fs/file_replacement.h"
#include "graphics/pictures/pict_parser.h"
#include "graphics/pictures/quicktime_glue.h"
#include "values/streams/ptr_stream.h"

namespace oldpack {
namespace {

using Bytes = std::span<const uint8_t>;

constexpr OSType kJpegCodec = FourCC("jpeg");
constexpr uint32_t kJpegStart = 0xFFD8FFE0;
/// What a compressed picture has at least in front of its data.
constexpr size_t kDescriptionSize = 82;
constexpr size_t kChunkSize = 0x10000;

/// The JPEG data among those of one opcode; none if there are none.
Bytes FindJpeg(Bytes data) {
    // Looks at even offsets only, counted from the start of the opcode's data. With 82 bytes of
    // description and a 4-byte marker, data shorter than 86 bytes hold nothing to find.
    for (size_t at = kDescriptionSize; at + sizeof kJpegStart <= data.size(); at += sizeof(uint16_t)) {
        if (LoadScalar<uint32_t>(&data[at], ByteOrder::kBigEndian) == kJpegStart) return data.subspan(at);
    }
    return {};
}

/// All the JPEG data of a PICT file. None when an opcode claims more than the file has.
std::vector<uint8_t> ExtractJpeg(Bytes file) {
    std::vector<uint8_t> jpeg;
    VPtrStream stream(file);
    stream.OpenReading();
    stream.SetByteOrders(ByteOrder::kBigEndian);
    stream.SetPosition(kPictFileHeaderSize + kPictHeaderSize);
    for (;;) {
        const auto opcode = static_cast<PictOpcode>(stream.GetUnsignedWord());
        // This is the normal way out: the end opcode doesn't stop the loop, which goes on until no
        // further word can be read.
        if (!stream.Ok()) return jpeg;
        if (opcode == PictOpcode::kCompressedQuickTime) {
            const uint32_t length = stream.GetUnsignedLong();
            // Must come before `subspan`, which needs the length to lie within the file.
            if (!stream.Require(length)) return {};
            const Bytes found = FindJpeg(file.subspan(stream.GetPosition(), length));
            jpeg.insert(jpeg.end(), found.begin(), found.end());
            // Opcodes start at even offsets, so odd data have a padding byte: a length of 7 moves
            // on by 8.
            stream.SetPosition(stream.GetPosition() + length + length % sizeof opcode);
        } else if (opcode != PictOpcode::kEndOfPicture && !SkipPictOpcodeData(stream, opcode)) {
            // Data that can't be skipped end the search, but what was found before them is kept.
            return jpeg;
        }
    }
}

/// Empty on failure.
std::vector<uint8_t> ReadWholeFile(VFile& file) {
    if (file.Open(VFile::Access::kRead) != kNoError) return {};
    std::vector<uint8_t> bytes(std::max(file.GetSize(), 0));
    // A failed read leaves no partial bytes behind, and the file is closed either way before its
    // contents get replaced.
    if (file.ReadBlockAt(bytes.data(), static_cast<uint32_t>(bytes.size()), 0) != kNoError) bytes.clear();
    file.Close();
    return bytes;
}

VError WriteInChunks(VStream& stream, Bytes bytes, bool show_progress) {
    const auto report = [&](QTProgressPhase phase, size_t written) {
        // Data that fit in one chunk of 65536 bytes are written without any progress dialog.
        if (!show_progress || bytes.size() <= kChunkSize) return;
        QTProgress(phase, static_cast<uint16_t>(written * UINT16_MAX / bytes.size()),
                   QTProgressMessage::kExtracting);
    };
    report(QTProgressPhase::kOpen, 0);
    for (size_t written = 0; written < bytes.size() && stream.Ok();) {
        const Bytes chunk = bytes.subspan(written, std::min(kChunkSize, bytes.size() - written));
        stream.PutBlock(chunk);
        written += chunk.size();
        report(QTProgressPhase::kUpdate, written);
    }
    report(QTProgressPhase::kClose, bytes.size());
    return stream.GetError();
}

VError KeepOnlyJpeg(VFile& file, bool show_progress) {
    // The JPEG data are gathered in memory before anything is written, so the file can be its own
    // source, and stays as it is when there are none.
    const std::vector<uint8_t> jpeg = ExtractJpeg(ReadWholeFile(file));
    const auto write = [&](VStream& stream) { return WriteInChunks(stream, jpeg, show_progress); };
    if (jpeg.empty() || ReplaceFileContents(file, write) != kNoError) return kErrorMediaFile;
    // The extension is added to the name, not exchanged: "photo.pct" becomes "photo.pct.jpg".
    file.Rename(file.GetName() + L".jpg");
    return kNoError;
}

}  // namespace

uint32_t QTSnapQuality(uint32_t quality) {
    // The levels must run downwards, as the first one not above the quality is taken: 5000 gives
    // 1024, 900 gives 768 and 200 gives 0.
    for (const uint32_t level : {1024, 1023, 768, 512, 256}) {
        if (quality >= level) return level;
    }
    return 0;
}

VError QTConvertPictureFile(VFile& source, VFile& destination, QTConversionRequest /*request*/,
                            QTConversionOptions options) {
    // Without media services nothing is converted, but a picture that holds JPEG data already can give them
    // up.
    if (!options.extract_jpeg || source.GetSystemPath() != destination.GetSystemPath())
        return kErrorMediaFile;
    return KeepOnlyJpeg(destination, options.show_progress);
}

// Asks for extraction, the only conversion that `QTConvertPictureFile` can do, so it succeeds only
// when both files have the same path.
VError QTConvertToJPEG(VFile& source, VFile& destination, uint32_t quality, bool show_progress) {
    return QTConvertPictureFile(source, destination, {.codec = kJpegCodec, .quality = QTSnapQuality(quality)},
                                {.show_progress = show_progress, .extract_jpeg = true});
}

}  // namespace oldpack
