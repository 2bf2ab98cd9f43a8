/*
 * One table pairs picture kinds with two four-character codes, one for files and one for the media
 * services. One function searches it by file type and the other by kind, and a 0 in a row means
 * that the kind has no such code.
 */
#include "graphics/pictures/image_kind.h"

namespace oldpack {
namespace {

struct KindCodes {
    ImageKind kind;
    OSType file_type;
    OSType image_type;
};

constexpr KindCodes kKindCodes[] = {
    {ImageKind::kPict, FourCC("PICT"), FourCC("PICT")},
    {ImageKind::kEmf, FourCC("EMF "), 0},
    {ImageKind::kWmf, FourCC("WMF "), 0},
    {ImageKind::kDxf, FourCC("DXF "), 0},
    {ImageKind::kEpsf, FourCC("EPSF"), 0},
    {ImageKind::kBmp, FourCC("BMP "), FourCC("BMPf")},
    {ImageKind::kGif, FourCC("GIF "), FourCC("GIFf")},
    {ImageKind::kPcx, FourCC("PCX "), 0},
    {ImageKind::kJpeg, FourCC("JPEG"), FourCC("JPEG")},
    {ImageKind::kTiff, FourCC("TIFF"), FourCC("TIFF")},
    {ImageKind::kQuickTime, FourCC("QTIM"), 0},
    {ImageKind::kPng, 0, FourCC("PNGf")},
    {ImageKind::kPhotoshop, 0, FourCC("8BPS")},
};

}  // namespace

ImageKind PictureKindFromFileType(OSType file_type) {
    for (const KindCodes& codes : kKindCodes) {
        // Without the test for 0, a file type of 0 would match the PNG row and answer `kPng`.
        if (file_type != 0 && codes.file_type == file_type) return codes.kind;
    }
    return ImageKind::kNone;
}

OSType ImageTypeFromPictureKind(ImageKind kind) {
    for (const KindCodes& codes : kKindCodes) {
        if (codes.kind == kind) return codes.image_type;
    }
    return 0;
}

}  // namespace oldpack
