#pragma once

#include <functional>
#include <vector>

#include "abi/win32.h"
#include "graphics/geometry/point.h"

namespace oldpack {

class VFrame;

/// Works the real mouse and keyboard, for code that polls them in a loop of its own.
///
///     PointerDriver().MoveTo(button, {5, 5}).Press().MoveBy(40, 0).Release().Run();
///
/// The steps are collected first. `Run` plays them from a second thread while this one handles messages, and
/// waits after each until this thread has had time to see it.
class PointerDriver {
public:
    enum class Button { kLeft, kRight };

    PointerDriver& MoveTo(VPoint screen_point);
    /// To a point of the frame where it is now.
    PointerDriver& MoveTo(const VFrame& frame, VPoint point);
    PointerDriver& MoveToCentre(const VFrame& frame);
    PointerDriver& MoveBy(int32_t dx, int32_t dy);
    PointerDriver& Press(Button button = Button::kLeft);
    PointerDriver& Release(Button button = Button::kLeft);
    PointerDriver& Click(Button button = Button::kLeft) { return Press(button).Release(button); }
    /// Two clicks that count as one gesture, however slowly the first is answered.
    PointerDriver& DoubleClick();
    PointerDriver& Drag(const VFrame& frame, VPoint from, VPoint to) {
        return MoveTo(frame, from).Press().MoveTo(frame, to).Release();
    }
    /// Forward is positive.
    PointerDriver& TurnWheel(int32_t notches);
    PointerDriver& KeyDown(WORD virtual_key);
    PointerDriver& KeyUp(WORD virtual_key);
    PointerDriver& Type(WORD virtual_key) { return KeyDown(virtual_key).KeyUp(virtual_key); }
    PointerDriver& Wait(DWORD milliseconds);
    /// Calls `action` on the driver's thread, for instance to look at a window in the middle of a drag.
    PointerDriver& Do(std::function<void()> action);

    /// A menu that the steps leave open is cancelled. `serve`, if given, handles the messages.
    void Run(const std::function<void()>& serve = {});

private:
    std::vector<std::function<void()>> steps_;
};

}  // namespace oldpack
