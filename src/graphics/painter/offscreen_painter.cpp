/*
 * Paints into a bitmap whose pixels stay readable in memory, and turns them into a picture. The
 * constructor prepares size, depth and colour table, and attaches the device context only if the
 * bitmap could be made. Export later asks the bitmap itself for its format and colours. Converting
 * an icon is drawing it and then exporting as usual.
 */
#include "graphics/painter/offscreen_painter.h"

#include <algorithm>

#include "abi/mac_layer/ports.h"
#include "graphics/gdi/dib.h"
#include "graphics/pictures/pict_data.h"
#include "graphics/pictures/pict_writer.h"

namespace oldpack {
namespace {

constexpr VExtent kSmallestBitmap = {8, 1};

/// The emulation layer's palette; without one, the system's halftone colours or, for fewer, greys.
void FillColorTable(DibInfo& info) {
    const auto count = static_cast<UINT>(info.header.biClrUsed);
    for (UINT index = 0; index < count; ++index) {
        // Runs evenly from white down to black: four entries become 255, 170, 85 and 0.
        const auto gray = static_cast<uint8_t>(UINT8_MAX - index * UINT8_MAX / (count - 1));
        info.SetColor(index, MakeRGB(gray, gray, gray));
    }
    if (count <= 2) return;

    HPALETTE palette = mac::GetSystemPalette();
    OwnedGdiObject<HPALETTE> halftone;
    // Halftone colours are used for a full table only. `halftone` owns just the palette made here,
    // so the emulation layer's is not deleted.
    if (!palette && count == info.colors.size()) {
        halftone.reset(palette = ::CreateHalftonePalette(nullptr));
    }
    std::array<PALETTEENTRY, std::tuple_size_v<decltype(info.colors)>> entries;
    // Entries that the palette doesn't have keep their greys.
    const UINT found = palette ? ::GetPaletteEntries(palette, 0, count, entries.data()) : 0;
    for (UINT index = 0; index < found; ++index) {
        info.SetColor(index, MakeRGB(entries[index].peRed, entries[index].peGreen, entries[index].peBlue));
    }
}

}  // namespace

VOffscreenPainter::VOffscreenPainter(int32_t width, int32_t height, int16_t bits_per_pixel)
    : size_{width, height}, device_(std::make_unique<MemoryDC>(mac::GetPortDC(mac::GetPort()))) {
    if (bits_per_pixel == 0)
        bits_per_pixel = static_cast<int16_t>(::GetDeviceCaps(device_->Get(), BITSPIXEL));
    DibInfo info({std::max(width, kSmallestBitmap.width), std::max(height, kSmallestBitmap.height)},
                 bits_per_pixel);
    FillColorTable(info);
    void* pixels = nullptr;
    device_->SetBitmap(::CreateDIBSection(device_->Get(), info.Get(), DIB_RGB_COLORS, &pixels, nullptr, 0));
    if (device_->GetBitmap()) AttachDC(device_->Get());
}

VOffscreenPainter::~VOffscreenPainter() {
    // Done here because `device_` is destroyed before the base destructor runs.
    RestoreDCState(true);
}

std::unique_ptr<VPictData> VOffscreenPainter::GetPICTData() const {
    DIBSECTION section;
    if (!::GetObjectW(device_->GetBitmap(), sizeof section, &section)) return nullptr;
    // GDI may hold back drawing calls in a batch, so the pixels are complete only after a flush.
    FlushGDI();
    const BITMAP& bitmap = section.dsBm;
    DibInfo info({bitmap.bmWidth, std::abs(bitmap.bmHeight)}, bitmap.bmBitsPixel);
    if (info.header.biClrUsed > 0)
        ::GetDIBColorTable(device_->Get(), 0, info.header.biClrUsed, info.colors.data());

    // The bitmap can be larger than what was asked for. A painter 5 pixels wide has a bitmap of 8,
    // so `size_` is passed along as well.
    auto picture =
        std::make_unique<VPictData>(WritePict(info, static_cast<const uint8_t*>(bitmap.bmBits), size_));
    return picture->HasData() ? std::move(picture) : nullptr;
}

std::unique_ptr<VPictData> VOffscreenPainter::IconToPICT(HICON icon) {
    const auto white = static_cast<HBRUSH>(::GetStockObject(WHITE_BRUSH));
    return ::DrawIconEx(GetDC(), 0, 0, icon, 0, 0, 0, white, DI_NORMAL) ? GetPICTData() : nullptr;
}

}  // namespace oldpack
