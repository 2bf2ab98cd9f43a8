#include "graphics/painter/picture_recorder.h"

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
    const auto convert = [&](int32_t pixels, int millimetres_index, int pixels_index) {
        const int device_pixels = ::GetDeviceCaps(reference, pixels_index);
        const int64_t device_length = ::GetDeviceCaps(reference, millimetres_index) * int64_t{100};
        return device_pixels > 0 ? Saturated(pixels * device_length / device_pixels) : 0;
    };
    return {convert(rect.left, HORZSIZE, HORZRES), convert(rect.top, VERTSIZE, VERTRES),
            convert(rect.Right(), HORZSIZE, HORZRES), convert(rect.Bottom(), VERTSIZE, VERTRES)};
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
    if (const HENHMETAFILE metafile = EndRecording()) ::DeleteEnhMetaFile(metafile);
}

void VPictureRecorder::BeginRecording(HDC reference, const VRect& bounds) {
    const RECT frame = ToHundredthsOfMillimetre(bounds, reference);
    const HDC dc = ::CreateEnhMetaFileW(nullptr, nullptr, &frame, kDescription);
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

HENHMETAFILE VPictureRecorder::EndRecording() {
    if (!std::exchange(recording_, false)) return nullptr;
    const HDC dc = GetDC();
    RestoreDCState(true);
    if (saved_palette_) ::SelectPalette(dc, saved_palette_, TRUE);
    return ::CloseEnhMetaFile(dc);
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
