#pragma once

#include <memory>

#include "graphics/painter/painter.h"

namespace oldpack {

class MemoryDC;

/// Measures text as the screen would draw it, and shows nothing. Cheap enough to make for one measurement.
class VComputingPainter : public VPainter {
public:
    VComputingPainter();
    ~VComputingPainter() override;

    /// One painter for all who measure too often to make their own. It keeps its last user's font, so set
    /// yours right before you measure, and change nothing else.
    [[nodiscard]] static VPainter& Shared();

    /// Measures in the font that `painter` has, less its `zoom`, as a window without zoom would. What fits
    /// and where a line breaks is decided on these measures, so that it holds at any zoom and on every
    /// device. This is `painter` itself if that measures alike, or else the shared one.
    [[nodiscard]] static VPainter& RulerFor(VPainter& painter, double zoom = 1.0);

    /// Like `RulerFor`, but for cells, and in the pixels of a screen with 96 dpi: columns grow with the
    /// resolution, and fonts only nearly so.
    [[nodiscard]] static VPainter& StandardRulerFor(VPainter& painter, double zoom = 1.0);
    /// How many of the screen's pixels one pixel at 96 dpi takes.
    [[nodiscard]] static double GetScreenScale();

    /// Deletes the shared painter, and the device contexts that wait for the next one.
    static void ReleaseIdleDevices();

private:
    std::unique_ptr<MemoryDC> device_;
};

}  // namespace oldpack
