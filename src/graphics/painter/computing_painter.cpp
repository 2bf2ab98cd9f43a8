/*
 * Provides painters that measure text on tiny memory device contexts. A painter takes its context
 * from a pool, or makes one if the pool is empty, and its destructor puts it back. The ruler
 * functions set up one shared painter with another's font, so a ruler holds good only until the
 * shared painter is next given a font.
 */
#include "graphics/painter/computing_painter.h"

#include <cmath>
#include <optional>
#include <vector>

#include "graphics/geometry/units.h"
#include "graphics/graphics.h"

namespace oldpack {
namespace {

/// As many as there have been measuring painters at one time.
std::vector<std::unique_ptr<MemoryDC>> gIdleDevices;
std::optional<VComputingPainter> gSharedPainter;

std::unique_ptr<MemoryDC> TakeDevice() {
    if (gIdleDevices.empty()) return std::make_unique<MemoryDC>(ScreenDC().Get(), VExtent{1, 1});
    std::unique_ptr<MemoryDC> device = std::move(gIdleDevices.back());
    gIdleDevices.pop_back();
    return device;
}

}  // namespace

VComputingPainter::VComputingPainter() : device_(TakeDevice()) {
    AttachDC(device_->Get());
}

VComputingPainter::~VComputingPainter() {
    // Has to happen before the context returns to the pool, and can't wait for the base
    // destructor, which runs when `device_` is already gone.
    RestoreDCState(true);
    ::SelectClipRgn(device_->Get(), nullptr);
    if (device_->GetBitmap()) gIdleDevices.push_back(std::move(device_));
}

VPainter& VComputingPainter::Shared() {
    return gSharedPainter ? *gSharedPainter : gSharedPainter.emplace();
}

VPainter& VComputingPainter::RulerFor(VPainter& painter, double zoom) {
    if (zoom == 1.0 && painter.MeasuresLikeScreen()) return painter;
    VPainter& ruler = Shared();
    ruler.SetFontName(painter.GetFontName());
    // Whole points, which the division may miss by a trace.
    ruler.SetFontSize(zoom == 1.0 ? painter.GetFontSize() : std::round(painter.GetFontSize() / zoom));
    ruler.SetFontStyle(painter.GetFontStyle());
    return ruler;
}

VPainter& VComputingPainter::StandardRulerFor(VPainter& painter, double zoom) {
    if (GetScreenScale() == 1.0) return RulerFor(painter, zoom);
    constexpr double kPixelsPerPoint = double{USER_DEFAULT_SCREEN_DPI} / kPointsPerInch;
    VPainter& ruler = Shared();
    ruler.SetFontName(painter.GetFontName());
    // Rounds to whole points first, then to whole pixels: 10 points become 13.33 and then 13
    // pixels.
    ruler.SetFontSize(std::floor(std::round(painter.GetFontSize() / zoom) * kPixelsPerPoint + 0.5),
                      FontUnit::kPixels);
    ruler.SetFontStyle(painter.GetFontStyle());
    return ruler;
}

double VComputingPainter::GetScreenScale() {
    return gScreenDpiX / double{USER_DEFAULT_SCREEN_DPI};
}

void VComputingPainter::ReleaseIdleDevices() {
    // The shared painter goes first, because its destructor puts its context into the pool that is
    // emptied next.
    gSharedPainter.reset();
    gIdleDevices.clear();
}

}  // namespace oldpack
