#pragma once

#include <vector>

#include "abi/event_record.h"
#include "views/frames/frame.h"

namespace oldpack {

class VTask;

/// Takes the events of a task's process from the host, and hands them to the task's windows.
class VTaskEventLoop {
public:
    explicit VTaskEventLoop(VTask& task);
    ~VTaskEventLoop();

    /// Handles one event, for which the host may wait that many ticks.
    void RunTurn(int32_t wait);
    /// Between two turns it deletes the window at once.
    void KeepUntilTurnEnds(VOwnedFrame<VWindow> window);

private:
    void Dispatch(EventRecord& event);
    void OnNullEvent(EventRecord& event);
    void FollowPointer(EventRecord& event);
    void OnMouseDown(const EventRecord& event);
    void OnMouseUp(const EventRecord& event);
    void OnKeyDown(const EventRecord& event);
    void OnUpdate(mac::Port port);
    void IdleWindows(bool after_user_event);
    /// Null unless the port is that of one of the task's windows.
    [[nodiscard]] VWindow* WindowOf(mac::Port port) const;

    VWeakRef<VTask> task_;
    mac::Port saved_port_;
    VWeakRef<VWindow> window_under_pointer_;
    VPoint last_pointer_ = {-32000, -32000};
    bool button_down_ = false;
    bool dispatching_ = false;
    std::vector<VOwnedFrame<VWindow>> kept_windows_;
};

}  // namespace oldpack
