/*
 * Lets a caller draw into an off-screen bitmap and get the result back as a picture in a handle.
 * OpenPicture makes a white 32-bit bitmap and hangs it on a new port as its `recording`; the
 * caller draws through that port's device context. ClosePicture encodes the pixels row by row and
 * then disposes of the port. It turns down a port that has no recording.
 */
#include "abi/mac_layer/pictures.h"

#include <algorithm>
#include <climits>
#include <vector>

#include "abi/mac_layer/pack_bits.h"
#include "abi/pict_format.h"
#include "core/byte_writer.h"
#include "maclayer/port_record.h"

namespace mac {
namespace {

constexpr int32_t kMostPixels = 4096 * 4096;
// Keeps the row bytes, four for each pixel, below the flag that WritePixelMap ORs into the same
// word.
constexpr int32_t kWidestPicture = (kPixMapFlag - 1) / sizeof(RGBQUAD);
constexpr int16_t kComponents = 3;

/// Makes a picture that is one direct pixel map. `bitmap` has 32 bits a pixel, and its top row first.
class PixelPicture {
public:
    explicit PixelPicture(const BITMAP& bitmap) : bitmap_(bitmap) {}

    std::vector<uint8_t> Write() {
        WriteHeader();
        WritePixelMap();
        for (int32_t y = 0; y < bitmap_.bmHeight; ++y) {
            WriteRow(static_cast<const RGBQUAD*>(bitmap_.bmBits) + y * bitmap_.bmWidth);
        }
        // The packed rows can end on an odd byte, while opcodes in a version 2 picture start on
        // even ones.
        out_.Align(2);
        out_.Write(PictOpcode::kEndOfPicture);
        return out_.Take();
    }

private:
    void WriteWords(std::initializer_list<int32_t> words) {
        for (const int32_t word : words) out_.U16(static_cast<uint16_t>(word));
    }

    void WriteFrame() { WriteWords({0, 0, bitmap_.bmHeight, bitmap_.bmWidth}); }

    void WriteHeader() {
        oldpack::VByteWriter header(oldpack::ByteOrder::kNative);
        for (const LONG word : {0L, 0L, 0L, bitmap_.bmHeight, bitmap_.bmWidth})
            header.I16(static_cast<int16_t>(word));
        out_.Bytes(header.View());
        out_.Write(PictOpcode::kVersion);
        out_.U16(kPictVersion2);
        out_.Write(PictOpcode::kHeader);
        WriteWords({-1, -1, 0, 0, 0, 0, bitmap_.bmWidth, 0, bitmap_.bmHeight, 0, 0,
                    0});  // version, bounds, reserved
    }

    void WritePixelMap() {
        out_.Write(PictOpcode::kDirectBitsRect);
        WriteWords({0, UINT8_MAX, bitmap_.bmWidthBytes | kPixMapFlag});  // base address, row bytes
        WriteFrame();
        out_.U16(0);  // version
        out_.Write(PictPacking::kComponentPlanes);
        for (const int32_t value : {0, kFixed72Dpi, kFixed72Dpi}) out_.I32(value);
        WriteWords({kDirectPixelType, bitmap_.bmBitsPixel, kComponents, CHAR_BIT});
        out_.Zeros(3 * sizeof(uint32_t));  // plane bytes, colour table, reserved
        WriteFrame();
        WriteFrame();
        out_.U16(0);  // source copy
    }

    // The reds of the row come first, then its greens, then its blues, and the three are packed as
    // one block. Two pixels go in as R R G G B B.
    void WriteRow(const RGBQUAD* pixels) {
        std::vector<uint8_t> planes;
        for (const auto component : {&RGBQUAD::rgbRed, &RGBQUAD::rgbGreen, &RGBQUAD::rgbBlue}) {
            for (int32_t x = 0; x < bitmap_.bmWidth; ++x) planes.push_back(pixels[x].*component);
        }
        std::vector<uint8_t> packed(PackedSizeLimit(planes.size()));
        packed.resize(PackBits(planes.data(), planes.size(), packed.data()));
        // The packed length stands before the data, high byte first if it takes two: 300 goes out
        // as 1, 44.
        if (HasWordRowLengths(bitmap_.bmWidthBytes)) out_.U8(static_cast<uint8_t>(packed.size() >> CHAR_BIT));
        out_.U8(static_cast<uint8_t>(packed.size()));
        out_.Bytes(packed);
    }

    const BITMAP& bitmap_;
    oldpack::VByteWriter out_;
};

}  // namespace

Port OpenPicture(int32_t width, int32_t height) {
    // The pixel limit lowers the height of wide pictures: 8000 across allows 2097 rows. At 100
    // across INT16_MAX decides, because the frame has 16-bit coordinates.
    if (width < 1 || width > kWidestPicture || height < 1 ||
        height > std::min(INT16_MAX, kMostPixels / width)) {
        return nullptr;
    }
    // The negative height puts the top row first in memory, the order in which Write walks the
    // rows.
    const BITMAPINFO format = {{sizeof(BITMAPINFOHEADER), width, -height, 1, sizeof(RGBQUAD) * CHAR_BIT}};
    void* pixels = nullptr;
    const HBITMAP bitmap = ::CreateDIBSection(nullptr, &format, DIB_RGB_COLORS, &pixels, nullptr, 0);
    const HDC dc = bitmap ? ::CreateCompatibleDC(nullptr) : nullptr;
    if (!dc) {
        ::DeleteObject(bitmap);
        return nullptr;
    }
    ::SelectObject(dc, bitmap);
    ::PatBlt(dc, 0, 0, width, height, WHITENESS);
    const Port port = NewDevicePort(dc);
    port->recording = bitmap;
    return port;
}

// GDI may batch drawing calls, so the flush has to come before the pixels are read straight from
// memory.
Handle ClosePicture(Port port) {
    if (!FindPortRecord(port) || !port->recording) return nullptr;
    ::GdiFlush();
    BITMAP bitmap = {};
    ::GetObjectW(port->recording, sizeof bitmap, &bitmap);
    const std::vector<uint8_t> picture = PixelPicture(bitmap).Write();
    // `bitmap.bmBits` points into the recording, so the port must outlive the encoding.
    DisposePort(port);
    return NewHandleFromData(picture.data(), static_cast<uint32_t>(picture.size()));
}

}  // namespace mac
