#pragma once

#include "graphics/painter/painter.h"

namespace oldpack {

/// Draws on a printer's device context. The scale is the printer's resolution over the screen's.
class VPrinterPainter : public VPainter {
public:
    explicit VPrinterPainter(HDC dc, double scale_x = 1.0, double scale_y = 1.0) : VPainter(dc, true) {
        SetScale(scale_x, scale_y);
    }

    /// Needed again after every `AttachDC` and `ReleaseDevice`.
    void SetScale(double scale_x, double scale_y) { SetDeviceScale({scale_x, scale_y}); }

    bool IsPrinter() const override { return true; }
};

}  // namespace oldpack
