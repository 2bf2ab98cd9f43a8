#include "views/windows/task_event_loop.h"

#include "abi/mac_layer/windows.h"
#include "core/scope_exit.h"
#include "graphics/painter/screen_painter.h"
#include "host/engine/engine.h"
#include "host/engine/host_call.h"
#include "host/system/system.h"
#include "host/tasks/orbis_event.h"
#include "views/input/click.h"
#include "views/input/key_switch.h"
#include "views/windows/native_window.h"
#include "views/windows/task.h"
#include "views/windows/tip.h"
#include "views/windows/window.h"

namespace oldpack {
namespace {

EventRecord WaitForEvent(int32_t wait) {
    EventRecord event;
    ServiceRecord record = {.handle = &event, .param1 = kEveryEvent, .param2 = wait};
    CallHost(Service::kWaitNextEvent, record);
    return event;
}

bool IsTakenByHost(EventRecord& event) {
    ServiceRecord record = {.handle = &event};
    CallHost(Service::kOfferEvent, record);
    return record.param2 != 0;
}

void Press(VWindow& window, mac::WindowPart part, const EventRecord& event, VTask& task) {
    using enum mac::WindowPart;
    const mac::Port port = window.GetPort();
    switch (part) {
        case kContent: {
            if (!window.HasFocus()) return window.GainFocus();
            VClic click(event, port);
            click.ComputeClickCount();
            window.DispatchClick(click);
            return;
        }
        case kDrag: return window.DragWindow();
        case kGrow:
            if (const auto size =
                    mac::TrackGrow(port, event.where, gSystem->GetMainClientRect().ToMacRect())) {
                window.SetSize(size->h, size->v, RedrawMode::kInvalidate);
            }
            return;
        case kCloseBox:
            if (mac::TrackBox(port, part)) window.Notify(&task, notice::kClose);
            return;
        case kZoomIn:
        case kZoomOut:
            if (mac::TrackBox(port, part)) window.ToggleZoom();
            return;
        case kMenuBar: return mac::ClearMenuHilite();
        default: return;
    }
}

}  // namespace

VTaskEventLoop::VTaskEventLoop(VTask& task) : task_(&task), saved_port_(mac::GetPort()) {}

VTaskEventLoop::~VTaskEventLoop() = default;

void VTaskEventLoop::RunTurn(int32_t wait) {
    EventRecord event = WaitForEvent(wait);
    mac::SetPort(saved_port_);
    if (IsTakenByHost(event) || !task_) return;

    dispatching_ = true;
    const ScopeExit end_turn([this] {
        dispatching_ = false;
        kept_windows_.clear();
        mac::SetPort(saved_port_);
    });
    Dispatch(event);
}

void VTaskEventLoop::KeepUntilTurnEnds(VOwnedFrame<VWindow> window) {
    if (dispatching_) kept_windows_.push_back(std::move(window));
}

void VTaskEventLoop::Dispatch(EventRecord& event) {
    switch (event.what) {
        case EventCode::kNull: return OnNullEvent(event);
        case EventCode::kUpdate: return OnUpdate(reinterpret_cast<mac::Port>(event.message));
        case EventCode::kMouseDown: gTip->SetShowing(true); return OnMouseDown(event);
        case EventCode::kMouseUp: gTip->SetShowing(true); return OnMouseUp(event);
        case EventCode::kKeyDown:
        case EventCode::kAutoKey: gTip->SetShowing(true); return OnKeyDown(event);
        case EventCode::kEndTask: gTip->SetShowing(true); return task_->VTask_Root::Stop();
        default: return;
    }
}

VWindow* VTaskEventLoop::WindowOf(mac::Port port) const {
    VWindow* window = VWindow::FindWindowByNative(mac::GetPortWindow(port));
    return task_ && task_->HasWindow(window) ? window : nullptr;
}

void VTaskEventLoop::IdleWindows(bool after_user_event) {
    if (!task_) return;
    for (const VWeakRef<VWindow>& window : task_->GetWindows()) {
        if (!window) continue;
        mac::SetPort(window->GetPort());
        window->DispatchIdle(after_user_event);
    }
}

void VTaskEventLoop::OnNullEvent(EventRecord& event) {
    task_->Idle();
    FollowPointer(event);
    IdleWindows(false);
    button_down_ = false;
}

void VTaskEventLoop::FollowPointer(EventRecord& event) {
    const VPoint pointer = GetPointerPosition();
    event.where = {static_cast<int16_t>(pointer.y), static_cast<int16_t>(pointer.x)};
    VWindow* const under_pointer = WindowOf(mac::FindWindowAt(event.where).window);
    // The window that the pointer has left hears of one more move.
    VWindow* window = under_pointer;
    if (!window && window_under_pointer_) window = WindowOf(window_under_pointer_->GetPort());
    if (!window || pointer == last_pointer_) return;
    window_under_pointer_ = under_pointer;
    last_pointer_ = pointer;

    VClic click(event, window->GetPort());
    VFrame* frame = button_down_ ? window->FindFrameAt(click, false) : nullptr;
    if (frame && frame->WantsMouseDrag()) {
        click.SetPoint(click - frame->GetWindowOrigin());
        frame->MouseDrag(click);
    } else {
        window->MouseMoved(click);
    }
}

void VTaskEventLoop::OnMouseDown(const EventRecord& event) {
    button_down_ = true;
    IdleWindows(true);
    const mac::WindowHit hit = mac::FindWindowAt(event.where);
    if (VWindow* window = WindowOf(hit.window)) {
        mac::SetPort(hit.window);
        Press(*window, hit.part, event, *task_);
    }
}

void VTaskEventLoop::OnMouseUp(const EventRecord& event) {
    VWindow* window = WindowOf(mac::FindWindowAt(event.where).window);
    if (!window) return;
    mac::SetPort(window->GetPort());
    VClic click(event, window->GetPort());
    window->DispatchClick(click);
    button_down_ = false;
}

void VTaskEventLoop::OnKeyDown(const EventRecord& event) {
    VKeySwitch key;
    if (!key.SetFromEvent(event, false)) return;
    for (VWindow* window : task_->GetWindows()) {
        if (gEngine->GetWindowState(window->GetNativeWindow()) == 0) continue;
        window->KeyDown(key);
        return;
    }
}

void VTaskEventLoop::OnUpdate(mac::Port port) {
    if (VWindow* window = WindowOf(port)) window->DispatchIdle(true);
    mac::SetPort(port);
    mac::BeginUpdate(port);
    if (VWindow* window = WindowOf(port)) {
        VScreenPainter painter(mac::GetPortDC(port));
        painter.SetLook(static_cast<LookKind>(gEngine->GetInterfaceLook()));
        painter.AttachFrame(*window);
        window->DoDraw(painter);
        painter.FlushOffscreen(AfterFlush::kEndBuffer);
    }
    mac::EndUpdate(port);
}

}  // namespace oldpack
