#include "graphics/painter/computing_painter.h"

#include <optional>
#include <vector>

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
    RestoreDCState(true);
    ::SelectClipRgn(device_->Get(), nullptr);
    if (device_->GetBitmap()) gIdleDevices.push_back(std::move(device_));
}

VPainter& VComputingPainter::Shared() {
    return gSharedPainter ? *gSharedPainter : gSharedPainter.emplace();
}

void VComputingPainter::ReleaseIdleDevices() {
    gSharedPainter.reset();
    gIdleDevices.clear();
}

}  // namespace oldpack
