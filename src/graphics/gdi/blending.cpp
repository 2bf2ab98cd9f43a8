/*
 * Copies and blends pixels through msimg32.dll where its functions are found. InitBlending sets up
 * the shared gBlending, which holds the library, its functions and a one-pixel bitmap, and
 * TermBlending drops them together. Without them TransparentCopy still works by way of a mask,
 * while the blending functions return without drawing.
 */
#include "graphics/gdi/blending.h"

#include <optional>

#include "graphics/gdi/gdi_objects.h"
#include "graphics/gdi/system_library.h"

namespace oldpack {
namespace {

// The library must stay declared before the two pointers, which are initialised from it. Either
// may be null, so callers test them.
struct Blending {
    SystemLibrary library{L"msimg32.dll"};
    decltype(::TransparentBlt)* transparent_blt = library.Find<decltype(::TransparentBlt)>("TransparentBlt");
    decltype(::AlphaBlend)* alpha_blend = library.Find<decltype(::AlphaBlend)>("AlphaBlend");
    /// One pixel, stretched over every translucent rectangle.
    MemoryDC swatch{ScreenDC().Get(), {1, 1}};
};

std::optional<Blending> gBlending;

/// Inverting twice with the source restores the destination, except where the mask blackened it in between.
void CopyThroughMask(HDC target, const VRect& destination, HDC source, VPoint source_corner) {
    const VRect source_rect(source_corner, destination.Size());
    const VRect mask_rect({}, destination.Size());
    MemoryDC mask(source);
    mask.SetBitmap(::CreateBitmap(mask_rect.width, mask_rect.height, 1, 1, nullptr));
    {
        // When GDI reduces colours to one bit, pixels of the source's background colour become
        // white and all others black. The mask is thus white exactly where nothing is to be
        // copied.
        const StBackColor white_is_set(source, kWhiteRGB);
        BlitRect(mask.Get(), mask_rect, source, source_rect, SRCCOPY);
    }
    const StMonochromeColors colors(target, kBlackRGB, kWhiteRGB);
    // For a target T and a source S, a copied pixel goes from T^S to 0 to S. Under white mask bits
    // it goes from T^S to T^S and back to T.
    BlitRect(target, destination, source, source_rect, SRCINVERT);
    BlitRect(target, destination, mask.Get(), mask_rect, SRCAND);
    BlitRect(target, destination, source, source_rect, SRCINVERT);
}

}  // namespace

void InitBlending() {
    gBlending.emplace();
}

void TermBlending() {
    gBlending.reset();
}

void TransparentCopy(HDC target, const VRect& destination, HDC source, VPoint source_corner,
                     bool avoid_flicker) {
    const auto [width, height] = destination.Size();
    if (gBlending && gBlending->transparent_blt) {
        gBlending->transparent_blt(target, destination.left, destination.top, width, height, source,
                                   source_corner.x, source_corner.y, width, height, kWhiteRGB);
    } else if (avoid_flicker) {
        const MemoryDC work(target, destination.Size());
        const VRect work_rect(0, 0, width, height);
        // The target's own pixels are needed in the work bitmap, since they show through where the
        // source is white. The inversions then stay off screen, and the target changes once.
        BlitRect(work.Get(), work_rect, target, destination, SRCCOPY);
        CopyThroughMask(work.Get(), work_rect, source, source_corner);
        BlitRect(target, destination, work.Get(), work_rect, SRCCOPY);
    } else {
        CopyThroughMask(target, destination, source, source_corner);
    }
}

void BlendBits(HDC target, const VRect& destination, HDC source, const VRect& source_rect, uint8_t alpha) {
    if (!gBlending || !gBlending->alpha_blend) return;
    // The zero in the last place means that the source has no alpha of its own, so `alpha` applies
    // evenly to all pixels.
    gBlending->alpha_blend(target, destination.left, destination.top, destination.width, destination.height,
                           source, source_rect.left, source_rect.top, source_rect.width, source_rect.height,
                           {AC_SRC_OVER, 0, alpha, 0});
}

void BlendColor(HDC target, const VRect& destination, ColorRef color, uint8_t alpha) {
    if (!gBlending) return;
    ::SetPixel(gBlending->swatch.Get(), 0, 0, color);
    BlendBits(target, destination, gBlending->swatch.Get(), {0, 0, 1, 1}, alpha);
}

void BlitRect(HDC target, const VRect& destination, HDC source, const VRect& source_rect, DWORD operation) {
    if (destination.Size() == source_rect.Size()) {
        ::BitBlt(target, destination.left, destination.top, destination.width, destination.height, source,
                 source_rect.left, source_rect.top, operation);
        return;
    }
    // COLORONCOLOR drops surplus rows and columns instead of combining them.
    const StStretchMode mode(target, COLORONCOLOR);
    ::StretchBlt(target, destination.left, destination.top, destination.width, destination.height, source,
                 source_rect.left, source_rect.top, source_rect.width, source_rect.height, operation);
}

}  // namespace oldpack
