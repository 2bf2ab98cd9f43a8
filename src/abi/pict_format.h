// PICT pictures, version 2, as the plug-in and the host exchange them.
#pragma once

#include <cstddef>
#include <cstdint>

/// A size word and the frame: top, left, bottom, right. In a handle these five words are in the machine's
/// byte order; the opcodes that follow are always big-endian.
inline constexpr size_t kPictHeaderSize = 10;
/// What a file has in front of the picture.
inline constexpr size_t kPictFileHeaderSize = 512;

inline constexpr uint16_t kPictVersion2 = 0x02FF;

enum class PictOpcode : uint16_t {
    kNoOperation = 0x0000,
    kClip = 0x0001,
    kVersion = 0x0011,
    kBackPixPat = 0x0012,
    kPenPixPat = 0x0013,
    kFillPixPat = 0x0014,
    kDefaultHighlight = 0x001E,
    kLongText = 0x0028,
    kDHText = 0x0029,
    kDVText = 0x002A,
    kDHDVText = 0x002B,
    kFontName = 0x002C,
    kPackBitsRect = 0x0098,
    kDirectBitsRect = 0x009A,
    kDirectBitsRegion = 0x009B,
    kShortComment = 0x00A0,
    kLongComment = 0x00A1,
    kEndOfPicture = 0x00FF,
    kHeader = 0x0C00,
    kCompressedQuickTime = 0x8200,
    kUncompressedQuickTime = 0x8201,
};

/// The top bit of a pixel map's row length tells it from a bit map's.
inline constexpr uint16_t kPixMapFlag = 0x8000;
inline constexpr int16_t kDirectPixelType = 16;
inline constexpr int32_t kFixed72Dpi = 0x00480000;

enum class PictPacking : int16_t {
    kDefault = 0,
    kUnpacked = 1,
    kComponentPlanes = 4,  ///< a row's reds, then its greens, then its blues, packed together
};

/// Shorter rows are never packed.
inline constexpr size_t kPictShortestPackedRow = 8;

/// Whether each packed row starts with a word that counts its bytes, and not with a byte.
constexpr bool HasWordRowLengths(size_t row_bytes) {
    return row_bytes > 250;
}
