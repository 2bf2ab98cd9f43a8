/*
 * Fills a click from the mouse and keys as they are now, from given values or from an event
 * record. Two points are kept: the base point, which callers move between coordinate systems, and
 * a start point, which stays as first set.
 */
#include "views/input/click.h"

#include "host/system/system.h"
#include "views/windows/native_window.h"

namespace oldpack {

VClic::VClic() : VPoint(GetPointerPosition()), start_(*this) {
    details_.time = VSystem::GetTicks();
    details_.context = VSystem::IsRightButtonDown();
    details_.mouse_up = !VSystem::IsMouseDown();
    details_.keys = KeyModifiers::Current();
}

VClic::VClic(int32_t at_x, int32_t at_y) : VClic(at_x, at_y, Details()) {}

VClic::VClic(int32_t at_x, int32_t at_y, const Details& details)
    : VPoint{at_x, at_y}, start_(*this), details_(details) {}

VClic::VClic(const EventRecord& event, mac::Port port, bool double_click) {
    SetFromEvent(event, port);
    if (double_click) details_.click_count = 2;
}

void VClic::SetFromEvent(const EventRecord& event, mac::Port port) {
    const VPoint screen_point{event.where.h, event.where.v};
    const HWND window = mac::GetPortWindow(port ? port : GetPortAt(screen_point));
    // A null source window stands for the screen. With no window under the event the target is
    // null too, and the point stays in screen coordinates.
    start_ = MapWindowPoint(nullptr, window, screen_point);
    SetPoint(start_);

    const bool is_button = event.what == EventCode::kMouseDown || event.what == EventCode::kMouseUp;
    // This replaces the details as a whole, so the click count drops back to 0. The constructor
    // therefore sets its double click afterwards.
    details_ = {
        .time = event.when,
        .mouse_up = is_button ? event.what == EventCode::kMouseUp : !VSystem::IsMouseDown(),
        .context = (event.modifiers & kEventControlKey) != 0,
        .keys = KeyModifiers::FromEvent(event.modifiers),
        .wheel_delta = static_cast<int16_t>(event.what == EventCode::kMouseWheel ? event.message : 0),
    };
    event_ = event;
}

void VClic::ComputeClickCount() {
    details_.click_count = static_cast<int16_t>(gSystem->CountClick({x, y}, details_.time, IsMouseUp()));
}

}  // namespace oldpack
