#include "forms/area/printing_plug_in.h"

#include <algorithm>
#include <utility>

#include "abi/mac_layer/form_printing.h"
#include "abi/mac_layer/windows.h"
#include "core/scope_exit.h"
#include "graphics/geometry/units.h"
#include "graphics/graphics.h"
#include "graphics/painter/painter_guards.h"
#include "graphics/painter/printer_painter.h"

namespace oldpack {
namespace {

// A sheet grows with the screen's resolution, and so do its pixels in a point of the paper.
int64_t PointsToHold(int32_t pixels) {
    return (int64_t{std::max(pixels, 0)} * kPointsPerInch + gScreenDpiX - 1) / gScreenDpiX;
}

int32_t PixelsWithin(int32_t points) {
    return std::max(points, 0) * gScreenDpiX / kPointsPerInch;
}

/// The device's resolution over the screen's.
double ScaleOf(HDC dc, int resolution) {
    const int of_device = ::GetDeviceCaps(dc, resolution);
    return of_device > 0 ? static_cast<double>(of_device) / gScreenDpiX : 1;
}

/// A place on the host's page, in a painter's units. `offset` is in the device's.
int32_t PainterPlace(int32_t points, double scale, int32_t offset) {
    const auto on_device = static_cast<int32_t>(points * gScreenDpiX * scale / kPointsPerInch + offset);
    return static_cast<int32_t>(on_device / scale);
}

}  // namespace

void VPrintingPlugIn::RouteEvent(AreaParameters& parameters) {
    EventRecord& event = *parameters.event;
    switch (AreaEventOf(event)) {
        case AreaEvent::kPrintStart:
            is_first_call_ = true;
            return Answer(event, BeginPrinting() ? AreaAnswer::kPrints : AreaAnswer{});
        case AreaEvent::kPrintHeight:
            event.message = PointsToHold(GetPrintHeight(std::exchange(is_first_call_, false)));
            return;
        case AreaEvent::kPrintBand: return PrintBand(*parameters.bounds);
        default: return HandleRecordEvent(event);
    }
}

void VPrintingPlugIn::PrintBand(const HostRect& bounds) {
    const mac::Port port = mac::GetPort();
    // The size does not go by the device's pixels, whose rounding could take a pixel from the height that was
    // asked for.
    const VExtent size = {PixelsWithin(bounds.right - bounds.left), PixelsWithin(bounds.bottom - bounds.top)};
    if (mac::IsPortRecording(port)) {
        RecordForHost(port, bounds, size, [&](VPainter& recorder) {
            recorder.SetLook(GetLook());
            PrintArea(recorder, size);
        });
    } else {
        PrintOnDevice(port, bounds, size);
    }
    mac::FlushPort(port);
}

void VPrintingPlugIn::PrintOnDevice(mac::Port port, const HostRect& bounds, VExtent size) {
    const HDC dc = mac::GetPortDC(port);
    const int host_state = ::SaveDC(dc);
    const ScopeExit restore([&] { ::RestoreDC(dc, host_state); });
    ::SetMapMode(dc, MM_TEXT);
    ::SetGraphicsMode(dc, GM_ADVANCED);
    ::SetStretchBltMode(dc, COLORONCOLOR);
    ::SetViewportOrgEx(dc, 0, 0, nullptr);

    const POINT offset = mac::GetPrintingOffset(port);
    const double scale_x = ScaleOf(dc, LOGPIXELSX);
    const double scale_y = ScaleOf(dc, LOGPIXELSY);
    VPrinterPainter painter(dc, scale_x, scale_y);
    painter.SetLook(GetLook());
    const StClip clip(painter);
    const StOrigin origin(painter, PainterPlace(bounds.left, scale_x, offset.x),
                          PainterPlace(bounds.top, scale_y, offset.y));
    PrintArea(painter, size);
}

}  // namespace oldpack
