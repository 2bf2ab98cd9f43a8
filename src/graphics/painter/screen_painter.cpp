/*
 * Drawing can be diverted from the window into a bitmap and copied back in one step, which avoids
 * flicker. BeginBuffer sets up the bitmap, the origin and the clip; the flush methods turn their
 * argument into buffer coordinates and share Flush for the copy; EndDraw undoes the setup. While
 * buffer_ is set, GetDC is the bitmap's device context and GetAttachedDC is still the window's.
 */
#include "graphics/painter/screen_painter.h"

#include "graphics/gdi/blending.h"
#include "graphics/shapes/region.h"

namespace oldpack {

struct VScreenPainter::Buffer {
    Buffer(HDC window, const VRect& window_rect) : device(window, window_rect.Size()), area(window_rect) {}

    MemoryDC device;
    VRect area;
    /// The window's clip when buffering began; null for none.
    OwnedGdiObject<HRGN> window_clip;
};

VScreenPainter::VScreenPainter(HDC dc) : VPainter(dc, true) {}

VScreenPainter::~VScreenPainter() {
    VScreenPainter::EndDraw();
}

bool VScreenPainter::BeginBuffer(const VRect& window_rect) {
    ClearTextCarry();
    if (buffer_ || !GetDC()) return false;
    FlushGDI();
    auto buffer = std::make_unique<Buffer>(GetDC(), window_rect);
    // Nothing has been redirected yet, so on failure the painter goes on drawing to the window.
    if (!buffer->device.GetBitmap()) return false;

    // The clip must be taken while the window is still the current device.
    buffer->window_clip = TakeClip();
    buffer_ = std::move(buffer);
    RedirectTo(buffer_->device.Get(), window_rect.Position());
    // Patterns go on as the window shows them around the buffer.
    ::SetBrushOrgEx(GetDC(), -window_rect.left, -window_rect.top, nullptr);
    // Callers keep their coordinates: with a buffer whose left edge is at 40, a point at window x
    // 50 lands at 10 in the bitmap.
    PushOrigin(SubtractPixels(0, window_rect.left), SubtractPixels(0, window_rect.top));
    ::SetTextAlign(GetDC(), kTextAtPosition);
    SetClipRectDevice({{}, window_rect.Size()}, ClipMode::kReplace);
    return true;
}

void VScreenPainter::FlushOffscreen(AfterFlush after) {
    Flush(buffer_ ? VRect({}, buffer_->area.Size()) : VRect(), nullptr, after);
}

void VScreenPainter::FlushOffscreenRect(const VRect& rect, AfterFlush after) {
    Flush(rect.MovedBy(PainterToBuffer()), nullptr, after);
}

void VScreenPainter::FlushOffscreenRegion(const VRegion& region, AfterFlush after) {
    const VRect source = region.Bounds().MovedBy(PainterToBuffer());
    // The clip applies to the window, so the region is moved there, while the source rectangle
    // stays in buffer coordinates.
    const VRegion in_window = region.MovedTo(source.Position() + GetBufferOffset());
    Flush(source, &in_window, after);
}

void VScreenPainter::Flush(const VRect& source, const VRegion* window_region, AfterFlush after) {
    ClearTextCarry();
    if (!buffer_) return;
    FlushGDI();
    const HDC window = GetAttachedDC();
    ::SelectClipRgn(window, buffer_->window_clip.get());
    if (window_region) ::ExtSelectClipRgn(window, window_region->GetHandle(), RGN_AND);
    BlitRect(window, source.MovedBy(buffer_->area.Position()), buffer_->device.Get(), source, SRCCOPY);
    if (after == AfterFlush::kEndBuffer) EndDraw();
}

void VScreenPainter::EndDraw() {
    ClearTextCarry();
    if (!buffer_) return;
    // The painter leaves the bitmap's device context before the buffer that owns it is destroyed,
    // and the window's clip is restored while the buffer still holds it.
    RedirectTo(GetAttachedDC(), {});
    PopOrigin();
    ::SelectClipRgn(GetDC(), buffer_->window_clip.get());
    buffer_.reset();
    buffered_frame_ = nullptr;
}

void VScreenPainter::ReleaseDevice() {
    // The buffer must end first, because EndDraw needs the attached window.
    EndDraw();
    VPainter::ReleaseDevice();
}

}  // namespace oldpack
