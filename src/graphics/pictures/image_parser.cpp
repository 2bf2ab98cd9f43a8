/*
 * Chooses a parser by the kind of picture and lets it make a value. Both file functions go through
 * one template, which puts a stream on the file, turns the file type into a kind and calls the
 * wanted create method.
 */
#include "graphics/pictures/image_parser.h"

#include "files/fs/file.h"
#include "files/fs/file_stream.h"
#include "graphics/pictures/emf_data.h"
#include "graphics/pictures/pict_data.h"
#include "graphics/pictures/pict_parser.h"

namespace oldpack {
namespace {

template <class Data>
std::unique_ptr<Data> ParseFile(VFile& file, std::unique_ptr<Data> (VImageParser::*create)()) {
    // Declared before the parser, which keeps a reference to it, and so destroyed after it.
    VFileStream stream(file);
    const std::unique_ptr<VImageParser> parser =
        NewImageParser(PictureKindFromFileType(file.GetType()), stream, true);
    // The member pointer names a virtual method, so an override in the parser's class is the one
    // called.
    return parser ? (*parser.*create)() : nullptr;
}

}  // namespace

std::unique_ptr<VPictData> VImageParser::CreatePictData() {
    return nullptr;
}

std::unique_ptr<VEmfData> VImageParser::CreateEmfData() {
    return nullptr;
}

std::unique_ptr<VImageParser> NewImageParser(ImageKind kind, VStream& stream, bool has_file_header) {
    switch (kind) {
        case ImageKind::kPict:
        case ImageKind::kQuickTime: return std::make_unique<VPictParser>(stream, has_file_header);
        case ImageKind::kEmf:
        case ImageKind::kWmf:
        case ImageKind::kDxf:
        case ImageKind::kEpsf:
        case ImageKind::kBmp:
        case ImageKind::kGif:
        case ImageKind::kPcx:
        case ImageKind::kJpeg:
        case ImageKind::kTiff:
        case ImageKind::kPixels: return std::make_unique<VImageParser>(stream, has_file_header);
        // `kNone` ends here, which is how a file of unknown type gets no parser.
        default: return nullptr;
    }
}

std::unique_ptr<VPictData> ParsePictFile(VFile& file) {
    return ParseFile(file, &VImageParser::CreatePictData);
}

std::unique_ptr<VEmfData> ParseEmfFile(VFile& file) {
    return ParseFile(file, &VImageParser::CreateEmfData);
}

}  // namespace oldpack
