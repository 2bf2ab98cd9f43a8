#pragma once

#include <memory>

#include "graphics/painter/painter.h"

namespace oldpack {

class MemoryDC;
class VPictData;

/// Draws into a bitmap of its own. When that can't be made, it draws nothing.
class VOffscreenPainter : public VPainter {
public:
    /// A depth of 0 is the screen's. The bitmap is at least 8 pixels wide and 1 high.
    VOffscreenPainter(int32_t width, int32_t height, int16_t bits_per_pixel = 0);
    ~VOffscreenPainter() override;

    int32_t GetOffscreenWidth() const override { return size_.width; }
    int32_t GetOffscreenHeight() const override { return size_.height; }

    /// The bitmap as a PICT picture. Null without a bitmap, or for one too large for the format.
    std::unique_ptr<VPictData> GetPICTData() const;
    /// Draws `icon` on white at (0, 0) first. Null when it can't be drawn.
    std::unique_ptr<VPictData> IconToPICT(HICON icon);

private:
    VExtent size_;
    std::unique_ptr<MemoryDC> device_;
};

}  // namespace oldpack
