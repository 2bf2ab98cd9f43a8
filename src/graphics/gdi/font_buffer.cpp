/*
 * Makes GDI fonts from descriptions and shares them through a cache, together with what has been
 * measured of them. Equal descriptions lead to one VFontBuffer, which fills in metrics and
 * character widths when they are first asked for. Those depend on the device, which is why its
 * class is part of the description.
 */
#include "graphics/gdi/font_buffer.h"

#include "graphics/gdi/object_cache.h"
#include "host/system/system.h"

namespace oldpack {
namespace {

constexpr size_t kCacheCapacity = 128;

ObjectCache<FontDescription, VFontBuffer> gFonts(kCacheCapacity);

/// The character set and the pitch are those with which the system lists the face.
LOGFONTW ToLogicalFont(const FontDescription& description) {
    LOGFONTW font = {};
    if (const ENUMLOGFONTW* listed = gSystem ? gSystem->FindFontRecord(description.name, false) : nullptr) {
        font.lfCharSet = listed->elfLogFont.lfCharSet;
        font.lfPitchAndFamily = listed->elfLogFont.lfPitchAndFamily;
    }
    // The copy writes no terminator. Stopping one short of LF_FACESIZE leaves the zero from the
    // initialisation in place.
    description.name.copy(font.lfFaceName, LF_FACESIZE - 1);
    // GDI reads a negative height as that of the characters, a positive one as that of the whole
    // cell.
    font.lfHeight = SubtractPixels(0, description.height);
    font.lfEscapement = description.escapement;
    font.lfOrientation = description.escapement;
    font.lfWeight = description.style & kFontBold ? FW_BOLD : FW_NORMAL;
    font.lfItalic = (description.style & kFontItalic) != 0;
    font.lfUnderline = (description.style & kFontUnderline) != 0;
    return font;
}

}  // namespace

DeviceClass DeviceClass::Of(HDC dc) {
    return {::GetDeviceCaps(dc, TECHNOLOGY), ::GetDeviceCaps(dc, LOGPIXELSY),
            ::GetObjectType(dc) == OBJ_ENHMETADC};
}

VFontBuffer::VFontBuffer(const FontDescription& description) : description_(description) {
    const LOGFONTW font = ToLogicalFont(description);
    font_.reset(::CreateFontIndirectW(&font));
    symbol_ = font.lfCharSet == SYMBOL_CHARSET;
}

std::shared_ptr<VFontBuffer> VFontBuffer::Get(const FontDescription& description) {
    return gFonts.Get(description, [&] { return std::make_shared<VFontBuffer>(description); });
}

void VFontBuffer::ClearCache() {
    gFonts.Clear();
}

std::shared_ptr<VFontBuffer> VFontBuffer::Upright() const {
    FontDescription upright = description_;
    upright.escapement = 0;
    // Going through the cache lets the upright font and its measurements be shared too.
    return Get(upright);
}

const TEXTMETRICW& VFontBuffer::GetMetrics(HDC dc) {
    if (!metrics_) ::GetTextMetricsW(dc, &metrics_.emplace());
    return *metrics_;
}

int32_t VFontBuffer::GetCharWidth(wchar_t unit, HDC dc) {
    // Pages are made on first use, so only the ranges in use take memory. Unit 0x0416 is slot 22
    // of page 4.
    std::unique_ptr<WidthPage>& page = widths_[unit / kPageSize];
    if (!page) {
        page = std::make_unique<WidthPage>();
        page->fill(kNotMeasured);
    }
    int32_t& width = (*page)[unit % kPageSize];
    if (width == kNotMeasured) {
        SIZE extent = {};
        ::GetTextExtentPoint32W(dc, &unit, 1, &extent);
        width = extent.cx;
    }
    return width;
}

}  // namespace oldpack
