// Laying text out for a device other than the screen.
#pragma once

#include <cstdint>

#include "abi/win32.h"
#include "graphics/geometry/units.h"

namespace oldpack {

/// Puts a device context, for a scope, into the advanced graphics mode with one unit to the pixel.
class StPlainDevice {
public:
    explicit StPlainDevice(HDC dc) : dc_(dc), saved_(::SaveDC(dc)) {
        ::SetGraphicsMode(dc, GM_ADVANCED);
        ::SetMapMode(dc, MM_TEXT);
    }
    StPlainDevice(const StPlainDevice&) = delete;
    StPlainDevice& operator=(const StPlainDevice&) = delete;
    ~StPlainDevice() { ::RestoreDC(dc_, saved_); }

private:
    HDC dc_;
    int saved_;
};

}  // namespace oldpack
