// The painter's dealings with the frames of the view toolkit, which are placed by window coordinates.
#include "graphics/painter/painter_guards.h"
#include "graphics/painter/port_setter.h"
#include "graphics/painter/screen_painter.h"
#include "graphics/shapes/region.h"
#include "views/frames/frame.h"

namespace oldpack {
namespace {

VPoint ScrollOf(const VFrame& frame) {
    return frame.HasScrolledContent() ? frame.GetScrollOrigin() : VPoint();
}

}  // namespace

RECT VPainter::FrameRectToDevice(const VFrame& frame, const VRect* part, VPoint scroll) const {
    const VRect in_window = part ? part->MovedBy(frame.GetWindowOrigin() - scroll) : frame.GetWindowBounds();
    return transform_.MapBox(in_window, -buffer_offset_);
}

void VPainter::ClipToFrame(const VFrame& frame, const VRect* part, ClipMode mode) {
    Clip(FrameRectToDevice(frame, part, ScrollOf(frame)), mode);
}

void VPainter::ClipToFrameRegion(const VFrame& frame, const VRegion& region, ClipMode mode) {
    const VPoint in_window = frame.GetWindowOrigin() + region.Bounds().Position();
    SetClipRegion(region.MovedTo(transform_.MapPoint(in_window, -(buffer_offset_ + ScrollOf(frame)))), mode);
}

bool VPainter::IsFrameRectVisible(const VFrame& frame, const VRect* part) const {
    return IsVisible(FrameRectToDevice(frame, part, {}));
}

void VPainter::CopyBitsToFrame(const VRect& source, const VFrame& frame, const VRect& destination,
                               TransferMode mode) {
    VRegion visible;
    frame.GetVisibleRegion(visible);
    if (visible.IsEmpty()) return;
    const StPortSetter port(frame.GetPort());
    VPainter window(port.GetDC(), false);
    const StClip clip(window);
    window.SetClipRegion(visible, ClipMode::kReplace);
    CopyBits(source, window, destination.MovedBy(frame.GetWindowOrigin() - ScrollOf(frame)), mode);
}

void VScreenPainter::AttachFrame(const VFrame& frame) {
    if (BeginBuffer(frame.GetWindowBounds())) buffered_frame_ = &frame;
}

VPoint VScreenPainter::PainterToBuffer() const {
    return transform_.Origin() - (buffered_frame_ ? ScrollOf(*buffered_frame_) : VPoint());
}

}  // namespace oldpack
