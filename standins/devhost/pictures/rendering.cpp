/*
 * Turns a picture's bytes into one enhanced metafile, whatever their format, and draws or copies
 * that. The constructor chooses by signature: Adopt takes over an enhanced metafile, while Record
 * plays PICT or BMP data into a new one. Everything afterwards works from metafile_, which is null
 * if the bytes couldn't be used, and size_. Draw finds the place, or the tiles, and Play paints
 * one copy there.
 */
#include "devhost/pictures/rendering.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstring>
#include <vector>

#include "abi/mac_layer/ports.h"
#include "devhost/pictures/pict_player.h"
#include "metafile/player.h"
#include "metafile/validation.h"

namespace devhost {
namespace {

enum DrawMode : int32_t { kTopLeft = 1, kCentered, kTiled, kFit, kStretch, kFitCentered };

constexpr WORD kBitmapFileType = 0x4D42;
constexpr LONG kLargestSide = INT16_MAX;

HDC ScreenReference() {
    return mac::GetPortDC(mac::GetDefaultPort());
}

/// Hundredths of a millimetre for one pixel of the screen.
double UnitsPerPixel(int millimetres_index, int pixels_index) {
    // A screen 508 mm and 1920 pixels wide gives 100 * 508 / 1920, about 26.46.
    return 100.0 * ::GetDeviceCaps(ScreenReference(), millimetres_index) /
           ::GetDeviceCaps(ScreenReference(), pixels_index);
}

LONG ToLength(double length) {
    // Converting a double beyond LONG's range is undefined, so the length is limited first, to at
    // most 67108864. The fraction is dropped.
    return static_cast<LONG>(std::clamp<double>(length, 0, 1 << 26));
}

/// A record at `offset`; zeros where the bytes end.
template <class Record>
Record RecordAt(std::span<const uint8_t> bytes, size_t offset = 0) {
    Record record = {};
    // At or past the end there is nothing to copy, and beyond it the subtraction below would wrap.
    if (offset < bytes.size())
        std::memcpy(&record, &bytes[offset], std::min(sizeof record, bytes.size() - offset));
    return record;
}

RECT Place(SIZE size, const RECT& frame, int32_t mode, double zoom) {
    if (mode == kStretch) return frame;
    const SIZE room = {frame.right - frame.left, frame.bottom - frame.top};
    // Fitting replaces the caller's zoom by the smaller ratio, so that the whole picture shows. A
    // size of 200 x 100 in a frame of 100 x 100 gets 0.5 and becomes 100 x 50; centred, it moves
    // down by 25. Draw has turned away sizes of zero, which can't be divisors here.
    if (mode == kFit || mode == kFitCentered)
        zoom = std::min(1.0 * room.cx / size.cx, 1.0 * room.cy / size.cy);
    RECT place = {0, 0, ToLength(size.cx * zoom), ToLength(size.cy * zoom)};
    const bool centered = mode == kCentered || mode == kFitCentered;
    ::OffsetRect(&place, frame.left + (centered ? (room.cx - place.right) / 2 : 0),
                 frame.top + (centered ? (room.cy - place.bottom) / 2 : 0));
    return place;
}

}  // namespace

template <class Drawing>
void Rendering::Record(const RECT& frame, Drawing draw) {
    if (::IsRectEmpty(&frame)) return;
    const SIZE size = {frame.right - frame.left, frame.bottom - frame.top};
    const RECT bounds = {0, 0, ToLength(size.cx * UnitsPerPixel(HORZSIZE, HORZRES)),
                         ToLength(size.cy * UnitsPerPixel(VERTSIZE, VERTRES))};
    // The bounds are in hundredths of a millimetre, as GDI wants them. The window origin set next
    // lets draw use the frame's own coordinates, even if the frame doesn't start at zero.
    const HDC dc = ::CreateEnhMetaFileW(nullptr, nullptr, &bounds, nullptr);
    ::SetWindowOrgEx(dc, frame.left, frame.top, nullptr);
    ::SetStretchBltMode(dc, COLORONCOLOR);
    const bool drawn = draw(dc);
    // Closing is what releases dc, so it happens even when the drawing failed; the metafile is
    // deleted afterwards.
    metafile_.reset(::CloseEnhMetaFile(dc));
    if (!drawn) metafile_.reset();
    size_ = size;
}

Rendering::Rendering(std::span<const uint8_t> bytes) {
    if (RecordAt<ENHMETAHEADER>(bytes).dSignature == ENHMETA_SIGNATURE) {
        Adopt(bytes);
    } else if (const std::optional<RECT> frame = ReadPictFrame(bytes)) {
        Record(*frame, [&](HDC dc) { return PlayPict(dc, bytes); });
    } else if (RecordAt<BITMAPFILEHEADER>(bytes).bfType == kBitmapFileType) {
        RecordBitmap(bytes);
    }
}

void Rendering::Adopt(std::span<const uint8_t> metafile) {
    const auto header = RecordAt<ENHMETAHEADER>(metafile);
    if (!::metafile::IsSound(metafile)) return;
    metafile_.reset(::SetEnhMetaFileBits(static_cast<UINT>(metafile.size()), metafile.data()));
    const RECTL frame = header.rclFrame;
    // The reverse of what Record does: a frame 2646 units wide, at 26.46 units per pixel, is 100
    // pixels. Multiplying by 1.0 first makes the subtraction one of doubles, which can't overflow.
    size_ = {ToLength(std::round((1.0 * frame.right - frame.left) / UnitsPerPixel(HORZSIZE, HORZRES))),
             ToLength(std::round((1.0 * frame.bottom - frame.top) / UnitsPerPixel(VERTSIZE, VERTRES)))};
}

void Rendering::RecordBitmap(std::span<const uint8_t> file) {
    struct Info {
        BITMAPINFOHEADER header;
        RGBQUAD colors[UINT8_MAX + 1];
    };
    const auto info = RecordAt<Info>(file, sizeof(BITMAPFILEHEADER));
    const LONG width = info.header.biWidth;
    // A negative height marks a file stored from the top down. The wider type is needed because
    // the lowest LONG has no positive counterpart.
    const int64_t height = std::abs(int64_t{info.header.biHeight});
    // The masks of bit fields stand in place of colors.
    const bool is_packed = info.header.biCompression != BI_RGB && info.header.biCompression != BI_BITFIELDS;
    if (info.header.biSize != sizeof info.header || is_packed || width <= 0 || width > kLargestSide ||
        height > kLargestSide) {
        return;
    }
    const size_t start = RecordAt<BITMAPFILEHEADER>(file).bfOffBits;
    // Rows are padded to four bytes: 10 pixels of 24 bits are 240 bits, which take 32 bytes.
    const size_t row_bytes = (size_t{info.header.biBitCount} * width + 31) / 32 * 4;
    // StretchDIBits gets a bare pointer and can't tell where the file ends, so all rows must lie
    // within it.
    if (start >= file.size() || row_bytes * height > file.size() - start) return;
    const auto rows = static_cast<LONG>(height);
    Record({0, 0, width, rows}, [&](HDC dc) {
        return ::StretchDIBits(dc, 0, 0, width, rows, 0, 0, width, rows, &file[start],
                               reinterpret_cast<const BITMAPINFO*>(&info), DIB_RGB_COLORS, SRCCOPY) != 0;
    });
}

void Rendering::Draw(HDC dc, const RECT& frame, int32_t mode, double zoom, bool transparent) const {
    if (!metafile_ || size_.cx == 0 || size_.cy == 0) return;
    const RECT first = Place(size_, frame, mode, zoom);
    // This also protects the tiling below, where a step of zero would be a divisor and would never
    // end the loops.
    if (::IsRectEmpty(&first)) return;
    if (mode != kTiled) return Play(dc, first, transparent);
    const SIZE step = {first.right - first.left, first.bottom - first.top};
    RECT shown = frame;
    if (RECT clip; ::GetClipBox(dc, &clip) > NULLREGION) ::IntersectRect(&shown, &frame, &clip);
    // Skips the tiles that lie wholly before the visible part without shifting the grid: with a
    // start of 0, tiles of 100 and a visible part from 250, the first is at 200.
    const auto first_from = [](LONG start, LONG from, LONG size) {
        return start + std::max<LONG>(from - start, 0) / size * size;
    };
    for (LONG y = first_from(frame.top, shown.top, step.cy); y < shown.bottom; y += step.cy) {
        for (LONG x = first_from(frame.left, shown.left, step.cx); x < shown.right; x += step.cx)
            Play(dc, {x, y, x + step.cx, y + step.cy}, transparent);
    }
}

void Rendering::Play(HDC dc, const RECT& place, bool transparent) const {
    if (!::RectVisible(dc, &place)) return;
    if (!transparent) return metafile::Play(dc, metafile_.get(), place);
    // Only the visible part gets a bitmap. For a place from 0 to 1000 clipped to 300 to 400, the
    // sheet is 100 wide and the whole picture starts at -300 on it, at unchanged scale.
    RECT shown = place;
    if (RECT clip; ::GetClipBox(dc, &clip) > NULLREGION) ::IntersectRect(&shown, &place, &clip);
    const RECT sheet = {0, 0, shown.right - shown.left, shown.bottom - shown.top};
    RECT whole = place;
    ::OffsetRect(&whole, -shown.left, -shown.top);
    const BITMAPINFO info = {
        {sizeof(BITMAPINFOHEADER), sheet.right, sheet.bottom, 1, 24, BI_RGB, 0, 0, 0, 0, 0}, {}};
    const HDC memory = ::CreateCompatibleDC(nullptr);
    // The context is deleted before the bitmap at the end, as GDI doesn't delete a bitmap that is
    // still selected.
    const HBITMAP bitmap = ::CreateDIBSection(memory, &info, DIB_RGB_COLORS, nullptr, nullptr, 0);
    ::SelectObject(memory, bitmap);
    ::PatBlt(memory, 0, 0, sheet.right, sheet.bottom, WHITENESS);
    // The sheet is already white, so what the metafile leaves unpainted stays transparent, like
    // what it paints pure white.
    metafile::Play(memory, metafile_.get(), whole);
    ::GdiTransparentBlt(dc, shown.left, shown.top, sheet.right, sheet.bottom, memory, 0, 0, sheet.right,
                        sheet.bottom, RGB(255, 255, 255));
    ::DeleteDC(memory);
    ::DeleteObject(bitmap);
}

HENHMETAFILE Rendering::NewEnhancedMetafile() const {
    return metafile_ ? ::CopyEnhMetaFileW(metafile_.get(), nullptr) : nullptr;
}

HMETAFILE Rendering::NewWindowsMetafile() const {
    if (!metafile_) return nullptr;
    // The first call, without a buffer, only tells the size; the second fills the bytes.
    std::vector<uint8_t> bits(
        ::GetWinMetaFileBits(metafile_.get(), 0, nullptr, MM_ANISOTROPIC, ScreenReference()));
    const auto size = static_cast<UINT>(bits.size());
    ::GetWinMetaFileBits(metafile_.get(), size, bits.data(), MM_ANISOTROPIC, ScreenReference());
    return ::SetMetaFileBitsEx(size, bits.data());
}

std::vector<uint8_t> BitsOfMetafile(HENHMETAFILE metafile) {
    std::vector<uint8_t> bits(::GetEnhMetaFileBits(metafile, 0, nullptr));
    ::GetEnhMetaFileBits(metafile, static_cast<UINT>(bits.size()), bits.data());
    return bits;
}

}  // namespace devhost
