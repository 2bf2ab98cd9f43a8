/*
 * Draws a form area on the host's update event and passes other events to the base class's record
 * handling.
 */
#include "forms/area/output_plug_in.h"

#include "abi/mac_layer/windows.h"
#include "graphics/painter/painter_guards.h"
#include "graphics/painter/screen_painter.h"

namespace oldpack {

void VOutputPlugIn::RouteEvent(AreaParameters& parameters) {
    if (AreaEventOf(*parameters.event) == AreaEvent::kUpdate) return DrawUpdate(*parameters.bounds);
    HandleRecordEvent(*parameters.event);
}

void VOutputPlugIn::DrawUpdate(const HostRect& bounds) {
    const mac::Port port = mac::GetPort();
    // Nothing needs to be invalidated here, since the whole area is drawn next.
    FollowHostBounds(bounds, RedrawMode::kNone);
    {
        VScreenPainter painter(mac::GetPortDC(port));
        const StOrigin origin(painter, GetWindowOrigin());
        painter.SetLook(GetLook());
        Draw(painter);
    }
    // The painter is gone by now, so its work is done before the flush.
    mac::FlushPort(port);
}

void VOutputPlugIn::Draw(VPainter& painter) {
    constexpr VPoint kStep = {40, 10};
    constexpr VPoint kTextOffset = {5, 10};
    painter.EraseRect(GetLocalBounds());
    painter.FrameRect(GetLocalBounds());
    // Both ends count: 80 by 20 gives x 0, 40, 80 and y 0, 10, 20, so nine labels.
    for (int32_t y = 0; y <= GetHeight(); y += kStep.y) {
        for (int32_t x = 0; x <= GetWidth(); x += kStep.x) {
            painter.MoveTo(x + kTextOffset.x, y + kTextOffset.y);
            painter.DrawString(std::to_wstring(x) + L' ' + std::to_wstring(y));
        }
    }
}

}  // namespace oldpack
