#include "support/canvas.h"

#include <algorithm>
#include <fstream>

#include "graphics/gdi/dib.h"

namespace oldpack {
namespace {

constexpr int16_t kDepth = 32;

/// Between a colour and a pixel of the bitmap, either way.
uint32_t SwapRedAndBlue(uint32_t color) {
    return MakeRGB(BlueOf(color), GreenOf(color), RedOf(color));
}

ColorRef PixelOf(const BITMAP& bitmap, int32_t x, int32_t y) {
    if (!VRect(0, 0, bitmap.bmWidth, bitmap.bmHeight).ContainsPoint({x, y})) return kUndefinedColor;
    return SwapRedAndBlue(static_cast<const uint32_t*>(bitmap.bmBits)[y * bitmap.bmWidth + x]);
}

char LetterOf(ColorRef color) {
    switch (color) {
        case kBlackRGB: return '#';
        case kWhiteRGB: return 'o';
        case kRedRGB: return 'r';
        case kGreenRGB: return 'g';
        case kBlueRGB: return 'b';
        default: return '?';
    }
}

}  // namespace

Canvas::Canvas(int32_t width, int32_t height, ColorRef background)
    : VOffscreenPainter(width, height, kDepth), background_(background) {
    Clear();
}

BITMAP Canvas::Bitmap() const {
    FlushGDI();
    BITMAP bitmap = {};
    ::GetObjectW(::GetCurrentObject(GetAttachedDC(), OBJ_BITMAP), sizeof bitmap, &bitmap);
    return bitmap;
}

void Canvas::Clear() {
    const BITMAP bitmap = Bitmap();
    std::fill_n(static_cast<uint32_t*>(bitmap.bmBits), bitmap.bmWidth * bitmap.bmHeight,
                SwapRedAndBlue(background_));
}

ColorRef Canvas::At(int32_t x, int32_t y) const {
    return PixelOf(Bitmap(), x, y);
}

int32_t Canvas::Count(ColorRef color, const VRect& area) const {
    const BITMAP bitmap = Bitmap();
    int32_t count = 0;
    for (int32_t y = area.top; y < area.Bottom(); ++y) {
        for (int32_t x = area.left; x < area.Right(); ++x) count += PixelOf(bitmap, x, y) == color;
    }
    return count;
}

VRect Canvas::Ink(const VRect& area) const {
    const BITMAP bitmap = Bitmap();
    const VRect searched = Area().Intersect(area);
    VRect ink;
    for (int32_t y = searched.top; y < searched.Bottom(); ++y) {
        for (int32_t x = searched.left; x < searched.Right(); ++x) {
            if (PixelOf(bitmap, x, y) != background_)
                ink = ink.IsEmpty() ? VRect(x, y, 1, 1) : ink.Union({x, y, 1, 1});
        }
    }
    return ink;
}

std::vector<std::string> Canvas::Rows() const {
    const BITMAP bitmap = Bitmap();
    std::vector<std::string> rows(GetOffscreenHeight());
    for (int32_t y = 0; y < GetOffscreenHeight(); ++y) {
        for (int32_t x = 0; x < GetOffscreenWidth(); ++x) {
            const ColorRef color = PixelOf(bitmap, x, y);
            rows[y] += color == background_ ? '.' : LetterOf(color);
        }
    }
    return rows;
}

bool Canvas::SaveAsBmp(const char* path) const {
    constexpr WORD kBitmapFileType = 0x4D42;
    const BITMAP bitmap = Bitmap();
    const BITMAPINFOHEADER info = DibInfo({bitmap.bmWidth, bitmap.bmHeight}, kDepth).header;
    const DWORD pixel_bytes = bitmap.bmWidthBytes * bitmap.bmHeight;
    constexpr DWORD kStart = sizeof(BITMAPFILEHEADER) + sizeof info;
    const BITMAPFILEHEADER header = {kBitmapFileType, kStart + pixel_bytes, 0, 0, kStart};

    std::ofstream file(path, std::ios::binary);
    file.write(reinterpret_cast<const char*>(&header), sizeof header);
    file.write(reinterpret_cast<const char*>(&info), sizeof info);
    file.write(static_cast<const char*>(bitmap.bmBits), pixel_bytes);
    return file.flush().good();
}

// Wine doesn't answer GetGuiResources, so every slot of the handle table is asked for its object. A handle
// cut to 16 bits matches any generation of its slot.
int32_t CountGdiObjects() {
    if (const DWORD count = ::GetGuiResources(::GetCurrentProcess(), GR_GDIOBJECTS)) return count;
    int32_t count = 0;
    for (uintptr_t slot = 1; slot <= UINT16_MAX; ++slot)
        count += ::GetObjectType(reinterpret_cast<HGDIOBJ>(slot)) != 0;
    return count;
}

void PrintTo(const VRect& rect, std::ostream* out) {
    *out << "(" << rect.left << ", " << rect.top << ", " << rect.width << " x " << rect.height << ")";
}

void PrintTo(const VPoint& point, std::ostream* out) {
    *out << "(" << point.x << ", " << point.y << ")";
}

void PrintTo(const VExtent& size, std::ostream* out) {
    *out << size.width << " x " << size.height;
}

}  // namespace oldpack
