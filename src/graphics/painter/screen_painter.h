#pragma once

#include <memory>

#include "graphics/painter/painter.h"

namespace oldpack {

/// Draws on a window's device context, and can repaint one frame at a time off screen.
class VScreenPainter : public VPainter {
public:
    explicit VScreenPainter(HDC dc);
    ~VScreenPainter() override;

    void AttachFrame(const VFrame& frame) override;
    /// Buffers a rectangle of the window. False when one is buffered already or no buffer can be had;
    /// drawing then goes on as before.
    bool BeginBuffer(const VRect& window_rect);

    void FlushOffscreen(AfterFlush after) override;
    /// Both flushes take painter coordinates, less the scroll position of a frame with scrolled content.
    void FlushOffscreenRect(const VRect& rect, AfterFlush after) override;
    void FlushOffscreenRegion(const VRegion& region, AfterFlush after) override;
    void EndDraw() override;
    void ReleaseDevice() override;

private:
    struct Buffer;

    VPoint PainterToBuffer() const;
    void Flush(const VRect& source, const VRegion* window_region, AfterFlush after);

    std::unique_ptr<Buffer> buffer_;
    const VFrame* buffered_frame_ = nullptr;
};

}  // namespace oldpack
