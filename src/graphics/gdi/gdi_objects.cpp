/*
 * Sets up memory device contexts that own their bitmaps, and copies a bitmap by way of two of
 * them.
 */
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
    // Not every system gives the new context the layout of its reference, and a copy between two directions
    // is a mirror image.
    const DWORD layout = ::GetLayout(reference);
    if (layout != GDI_ERROR && layout != 0) ::SetLayout(dc_, layout);
}

MemoryDC::~MemoryDC() {
    // The context must go first, because GDI does not delete a bitmap that is still selected into
    // one. The member bitmap_ is released after this body.
    if (dc_) ::DeleteDC(dc_);
}

void MemoryDC::SetBitmap(HBITMAP bitmap) {
    OwnedGdiObject<HBITMAP> owned(bitmap);
    // Selecting the new bitmap frees the old one for deletion by the assignment. If the selection
    // fails, the new bitmap is deleted and the old one stays.
    if (owned && ::SelectObject(dc_, bitmap)) bitmap_ = std::move(owned);
}

OwnedGdiObject<HBITMAP> CopyBitmap(HBITMAP bitmap, HDC reference) {
    BITMAP format;
    if (!bitmap || !::GetObjectW(bitmap, sizeof format, &format)) return nullptr;
    format.bmBits = nullptr;
    OwnedGdiObject<HBITMAP> copy(::CreateBitmapIndirect(&format));
    if (!copy) return nullptr;

    const MemoryDC source(reference);
    const MemoryDC target(reference);
    const StSelectedObject in_source(source.Get(), bitmap);
    const StSelectedObject in_target(target.Get(), copy.get());
    // StSelectedObject does not report a failed selection, as when the bitmap is already selected
    // elsewhere, so both contexts are asked.
    const bool copied =
        ::GetCurrentObject(source.Get(), OBJ_BITMAP) == bitmap &&
        ::GetCurrentObject(target.Get(), OBJ_BITMAP) == copy.get() &&
        ::BitBlt(target.Get(), 0, 0, format.bmWidth, format.bmHeight, source.Get(), 0, 0, SRCCOPY);
    if (!copied) return nullptr;
    return copy;
}

}  // namespace oldpack
