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

    /// Deletes the device contexts that wait for the next measuring painter.
    static void ReleaseIdleDevices();

private:
    std::unique_ptr<MemoryDC> device_;
};

}  // namespace oldpack
