#pragma once

#include <cstdint>

#include "abi/four_cc.h"

namespace oldpack {

/// The formats of picture data. The numbers are stored in documents.
enum class ImageKind : int32_t {
    kNone = 0,
    kPict = 1,
    kEmf = 2,
    kWmf = 3,
    kDxf = 4,
    kEpsf = 5,
    kBmp = 100,
    kGif = 101,
    kPcx = 102,
    kJpeg = 103,
    kTiff = 104,
    kQuickTime = 105,
    kPixels = 106,
    kPng = 107,
    kPhotoshop = 108,
    kHostPicture = 109,
};

/// `kNone` for a file type that holds no known picture.
ImageKind PictureKindFromFileType(OSType file_type);

/// The code by which the media services know a kind; 0 when they don't.
OSType ImageTypeFromPictureKind(ImageKind kind);

}  // namespace oldpack
