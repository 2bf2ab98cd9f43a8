/*
 * Drawing calls are captured by making a metafile's device context the painter's own, from
 * construction until one of the three ending methods is called. Each of those goes through
 * EndRecording, which closes the metafile and rebuilds it from its bytes with the unused parts of
 * its font records zeroed. The recording_ flag says whether an open metafile is owned; closing
 * clears it, so a picture is handed over once, and the destructor deletes one that nobody
 * collected.
 */
#include "graphics/painter/picture_recorder.h"

#include <algorithm>
#include <cstddef>
#include <cstring>
#include <utility>

#include "abi/mac_layer/ports.h"
#include "core/saturated.h"
#include "graphics/gdi/palette.h"
#include "graphics/pictures/emf_data.h"
#include "graphics/pictures/picture.h"

namespace oldpack {
namespace {

/// The names of the application and of the picture, each ended by a zero, and one zero more.
constexpr wchar_t kDescription[] = L"Orbis\0\0";

RECT ToHundredthsOfMillimetre(const VRect& rect, HDC reference) {
    // On a device 480 millimetres and 1920 pixels wide, 100 pixels become 100 * 48000 / 1920 =
    // 2500 hundredths. The product needs 64 bits, and a device that reports no pixels yields 0
    // instead of a division by zero.
    const auto convert = [&](int32_t pixels, int millimetres_index, int pixels_index) {
        const int device_pixels = ::GetDeviceCaps(reference, pixels_index);
        const int64_t device_length = ::GetDeviceCaps(reference, millimetres_index) * int64_t{100};
        return device_pixels > 0 ? Saturated(pixels * device_length / device_pixels) : 0;
    };
    return {convert(rect.left, HORZSIZE, HORZRES), convert(rect.top, VERTSIZE, VERTRES),
            convert(rect.Right(), HORZSIZE, HORZRES), convert(rect.Bottom(), VERTSIZE, VERTRES)};
}

void ClearBehindName(std::span<uint8_t> font, size_t offset, size_t characters) {
    const size_t end = offset + characters * sizeof(wchar_t);
    // A record too short to hold the whole name field is left as it is.
    if (font.size() < end) return;
    wchar_t unit = L'\0';
    do {
        // The bytes are copied out because the span promises no alignment for wchar_t.
        std::memcpy(&unit, &font[offset], sizeof unit);
        offset += sizeof unit;
    } while (unit != L'\0' && offset < end);
    // The offset is now just past the closing zero, so the name itself stays; a name that fills
    // its field leaves nothing to clear.
    std::ranges::fill(font.subspan(offset, end - offset), uint8_t{0});
}

/// GDI leaves what its stack held behind the names of each font, and at the record's end.
void ClearLeftoversOfFonts(std::span<uint8_t> bits) {
    using Font = EMREXTCREATEFONTINDIRECTW;
    constexpr size_t kEnd = offsetof(Font, elfw.elfPanose) + sizeof(PANOSE);
    EMR record = {};
    for (; bits.size() >= sizeof record; bits = bits.subspan(record.nSize)) {
        std::memcpy(&record, bits.data(), sizeof record);
        // A size below the header's could keep the walk on the same record for ever, and one
        // beyond the remaining bytes would lead outside the buffer, so either ends the walk.
        if (record.nSize < sizeof record || record.nSize > bits.size()) return;
        if (record.iType != EMR_EXTCREATEFONTINDIRECTW) continue;
        const std::span<uint8_t> font = bits.first(record.nSize);
        ClearBehindName(font, offsetof(Font, elfw.elfLogFont.lfFaceName), LF_FACESIZE);
        ClearBehindName(font, offsetof(Font, elfw.elfFullName), LF_FULLFACESIZE);
        ClearBehindName(font, offsetof(Font, elfw.elfStyle), LF_FACESIZE);
        // Only a record of exactly this size is cleared at its end; a longer one may carry further
        // data there.
        if (font.size() == sizeof(Font)) std::ranges::fill(font.subspan(kEnd), uint8_t{0});
    }
}

}  // namespace

VPictureRecorder::VPictureRecorder(HDC dc) : VPainter(dc, true) {}

VPictureRecorder::VPictureRecorder(HDC reference, const VRect& bounds, bool prefer_screen) {
    if (reference) {
        BeginRecording(reference, bounds);
    } else if (prefer_screen && mac::GetPort() == mac::GetDefaultPort()) {
        BeginRecording(ScreenDC().Get(), bounds);
    } else {
        BeginRecording(mac::GetPortDC(mac::GetPort()), bounds);
    }
}

VPictureRecorder::~VPictureRecorder() {
    // CloseRecording is used rather than EndRecording because a picture about to be deleted needs
    // no clearing.
    if (const HENHMETAFILE metafile = CloseRecording()) ::DeleteEnhMetaFile(metafile);
}

void VPictureRecorder::BeginRecording(HDC reference, const VRect& bounds) {
    const RECT frame = ToHundredthsOfMillimetre(bounds, reference);
    const HDC dc = ::CreateEnhMetaFileW(nullptr, nullptr, &frame, kDescription);
    // On failure recording_ stays false and no device is attached, so the ending methods return
    // null.
    if (!dc) return;
    recording_ = true;
    if (IsPaletteMode()) saved_palette_ = UsePalette(dc, GetDevicePalette(reference));
    AttachDC(dc);
    ::SetGraphicsMode(dc, GM_ADVANCED);
    ::SetMapMode(dc, MM_TEXT);
    ::SetWindowOrgEx(dc, bounds.left, bounds.top, nullptr);
    ::SetWindowExtEx(dc, bounds.width, bounds.height, nullptr);
    SetClipRectDevice(bounds, ClipMode::kIntersect);
}

HENHMETAFILE VPictureRecorder::CloseRecording() {
    // The flag is cleared first, so a second call, or the destructor after a finished recording,
    // does nothing.
    if (!std::exchange(recording_, false)) return nullptr;
    const HDC dc = GetDC();
    // The painter's state and the palette are put back while the device context still exists;
    // closing the metafile destroys it.
    RestoreDCState(true);
    if (saved_palette_) ::SelectPalette(dc, saved_palette_, TRUE);
    return ::CloseEnhMetaFile(dc);
}

HENHMETAFILE VPictureRecorder::EndRecording() {
    const HENHMETAFILE metafile = CloseRecording();
    if (!metafile) return nullptr;
    // From here the recorded metafile has an owner, which deletes it on return unless it is
    // detached below.
    VEmfData recorded(metafile, true);
    std::vector<uint8_t> bits = recorded.GetBits();
    ClearLeftoversOfFonts(bits);
    const HENHMETAFILE cleared = ::SetEnhMetaFileBits(static_cast<UINT>(bits.size()), bits.data());
    // If the cleared copy cannot be made, the caller still gets the picture as recorded.
    return cleared ? cleared : recorded.DetachHandle();
}

std::unique_ptr<VEmfData> VPictureRecorder::GetPictureData() {
    const HENHMETAFILE metafile = EndRecording();
    return metafile ? std::make_unique<VEmfData>(metafile, true) : nullptr;
}

std::unique_ptr<VPicture> VPictureRecorder::GetPicture() {
    std::unique_ptr<VEmfData> data = GetPictureData();
    return data ? std::make_unique<VPicture>(std::move(data)) : nullptr;
}

}  // namespace oldpack
