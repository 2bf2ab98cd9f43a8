#pragma once

#include <cstdint>
#include <optional>

#include "abi/event_record.h"
#include "abi/mac_layer/ports.h"
#include "graphics/geometry/point.h"
#include "views/input/key_codes.h"

namespace oldpack {

/// One mouse event. Its point moves into each frame's coordinates as it goes down the tree.
class VClic : public VPoint {
public:
    /// Everything but the point; the defaults are a plain press.
    struct Details {
        uint32_t time = 0;
        bool mouse_up = false;
        bool context = false;
        KeyModifiers keys = {};
        int16_t click_count = 0;
        int16_t wheel_delta = 0;
    };

    /// The mouse and the keys as they are now, in screen coordinates.
    VClic();
    VClic(int32_t x, int32_t y);
    VClic(int32_t x, int32_t y, const Details& details);
    VClic(const EventRecord& event, mac::Port port, bool double_click = false);

    /// The point is local to `port` or, without one, to the window under the event, if any.
    void SetFromEvent(const EventRecord& event, mac::Port port);
    /// None for a click that was not made from an event.
    [[nodiscard]] const std::optional<EventRecord>& GetEventRecord() const { return event_; }

    /// Where the click was made; it does not move with the point.
    [[nodiscard]] const VPoint& GetStartPoint() const { return start_; }
    /// In ticks.
    [[nodiscard]] uint32_t GetTime() const { return details_.time; }
    [[nodiscard]] bool IsMouseUp() const { return details_.mouse_up; }
    [[nodiscard]] bool IsMouseDown() const { return !details_.mouse_up; }
    [[nodiscard]] bool IsContextClick() const { return details_.context; }
    [[nodiscard]] KeyModifiers GetModifiers() const { return details_.keys; }
    [[nodiscard]] bool IsControlKeyDown() const { return details_.keys.control; }
    [[nodiscard]] bool IsAltKeyDown() const { return details_.keys.alt; }
    [[nodiscard]] bool IsShiftKeyDown() const { return details_.keys.shift; }
    /// In notches; forward is positive.
    [[nodiscard]] int16_t GetWheelDelta() const { return details_.wheel_delta; }

    void SetPoint(VPoint point) { static_cast<VPoint&>(*this) = point; }
    void SetTime(uint32_t ticks) { details_.time = ticks; }
    void SetMouseUp(bool up) { details_.mouse_up = up; }
    void SetMouseDown(bool down) { details_.mouse_up = !down; }
    void SetPlainClick(bool plain) { details_.context = !plain; }
    void SetContextClick(bool context) { details_.context = context; }
    void SetControlKey(bool down) { details_.keys.control = down; }
    void SetAltKey(bool down) { details_.keys.alt = down; }
    void SetShiftKey(bool down) { details_.keys.shift = down; }

    /// Counts this click with the system's counter of clicks in a row.
    void ComputeClickCount();
    /// 0 until it is counted.
    [[nodiscard]] int16_t GetClickCount() const { return details_.click_count; }
    [[nodiscard]] bool IsDoubleClick() const { return details_.click_count >= 2; }
    [[nodiscard]] bool IsTripleClick() const { return details_.click_count >= 3; }
    [[nodiscard]] bool IsQuadrupleClick() const { return details_.click_count >= 4; }
    [[nodiscard]] bool IsQuintupleClick() const { return details_.click_count >= 5; }

private:
    VPoint start_;
    Details details_;
    std::optional<EventRecord> event_;
};

}  // namespace oldpack
