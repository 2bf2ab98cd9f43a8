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

    /// Deletes the shared painter, and the device contexts that wait for the next one.
    static void ReleaseIdleDevices();

private:
    std::unique_ptr<MemoryDC> device_;
};

}  // namespace oldpack
