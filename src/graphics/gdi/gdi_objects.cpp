#include "graphics/gdi/gdi_objects.h"

#include "abi/mac_layer/ports.h"
#include "graphics/gdi/palette.h"

namespace oldpack {

MemoryDC::MemoryDC(HDC reference) : dc_(::CreateCompatibleDC(reference)) {
    if (!dc_ || !IsPaletteMode()) return;
    UsePalette(dc_, reference ? GetDevicePalette(reference) : mac::GetSystemPalette());
}

MemoryDC::MemoryDC(HDC reference, VExtent size) : MemoryDC(reference) {
    SetBitmap(::CreateCompatibleBitmap(reference, size.width, size.height));
}

MemoryDC::~MemoryDC() {
    if (dc_) ::DeleteDC(dc_);
}

void MemoryDC::SetBitmap(HBITMAP bitmap) {
    OwnedGdiObject<HBITMAP> owned(bitmap);
    if (owned && ::SelectObject(dc_, bitmap)) bitmap_ = std::move(owned);
}

}  // namespace oldpack
