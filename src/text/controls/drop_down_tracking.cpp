// The loop that runs while a drop-down's pop-up is open.

#include "graphics/painter/port_setter.h"
#include "host/engine/engine.h"
#include "text/controls/drop_down.h"
#include "views/controls/drop_window.h"
#include "views/controls/popup_input.h"
#include "views/controls/press_tracking.h"
#include "views/frames/screen_places.h"
#include "views/windows/native_window.h"

namespace oldpack {

/// Whenever the host has had time, the drop-down may be gone.
class VDropDown::Tracker {
public:
    Tracker(VDropDown& drop_down, VDropWindow& window)
        : drop_down_(&drop_down), window_(window), input_(window.GetNativeWindow()) {
        // Tracking stays resumed for the life of this object, except while the host gets time.
        // `GiveHostTime` resumes it before returning, so the destructor's pause always has its
        // counterpart.
        gEngine->ResumeTracking();
    }
    Tracker(const Tracker&) = delete;
    Tracker& operator=(const Tracker&) = delete;
    ~Tracker() { gEngine->PauseTracking(); }

    void Run() {
        // Each step below can close the pop-up or delete the drop-down, so `IsOpen` is asked again
        // before the next step that uses it.
        while (IsOpen()) {
            GiveHostTime();
            const bool held = input_.Hold();
            // The host has just had time, so the pointer is tested before it is used. Losing the
            // input or being hidden ends the loop as a cancellation.
            if (drop_down_ && !(held && drop_down_->IsVisible())) drop_down_->Cancel();
            if (IsOpen()) Animate();
            HandleEvents();
            if (IsOpen()) FollowPointer(GetPointerPosition());
        }
    }

private:
    [[nodiscard]] bool IsOpen() const { return drop_down_ && drop_down_->open_; }

    static void GiveHostTime() {
        gEngine->PauseTracking();
        gEngine->Yield();
        gEngine->DelayProcess(1);
        gEngine->ResumeTracking();
    }

    void Animate() {
        if (input_.TakePaintRequest()) DrawAtOnce(window_);
        if (VFrame* field = drop_down_->GetField()) field->DispatchIdle(false);
        // Only false is ever passed here: once the button is released or the pointer leaves the
        // arrow, coming back does not press it again.
        if (!VSystem::IsMouseDown() ||
            !drop_down_->GetArrowRect().ContainsPoint(drop_down_->GetMousePosition())) {
            drop_down_->ShowArrowPressed(false);
        }
        if (const int16_t notches = input_.TakeWheelNotches()) {
            // The click carries just the amount of the turn; its point is 0, 0 wherever the
            // pointer is.
            VClic turn(0, 0, {.wheel_delta = notches});
            drop_down_->MouseWheel(turn);
        }
    }

    void HandleEvents() {
        while (IsOpen()) {
            std::optional<VPopupInput::Event> event = input_.TakeEvent();
            if (!event) return;
            if (auto* key = std::get_if<VKeySwitch>(&*event)) {
                drop_down_->KeyDown(*key);
            } else {
                HandleClick(std::get<VClic>(*event));
            }
        }
    }

    void HandleClick(VClic click) {
        // The content follows its own presses to their end; only the release of the opening one is news.
        const bool is_first = std::exchange(awaits_first_click_, false);
        // Press the arrow, drag to a choice and let go: that release is the first event and goes
        // on to the content. If a press comes first, it uses up the flag and its release is
        // dropped here.
        if (click.IsMouseUp() && !is_first) return;
        if (window_.GetBounds().ContainsPoint(click)) {
            FollowPointer(click);
            const VClic press = click;
            click.SetPoint(click - window_.GetPosition());
            window_.DispatchClick(click);
            // `press` still holds the screen point, as `click` has been moved into the window's
            // coordinates.
            if (!IsOpen()) VPopupInput::NoteChoice(press);
        } else if (click.IsMouseDown()) {
            // A release outside does not cancel, so an ordinary click on the arrow leaves the
            // pop-up open.
            drop_down_->Cancel();
        }
    }

    void FollowPointer(VPoint on_screen) {
        // The position is stored even when it lies outside the window, and a resting pointer sends
        // no further moves.
        if (std::exchange(pointer_, on_screen) == on_screen || !window_.GetBounds().ContainsPoint(on_screen))
            return;
        const VPoint point = on_screen - window_.GetPosition();
        VClic click(point.x, point.y);
        window_.MouseMoved(click);
    }

    VWeakRef<VDropDown> drop_down_;
    VDropWindow& window_;
    VPopupInput input_;
    VPoint pointer_ = GetPointerPosition();
    bool awaits_first_click_ = true;
};

void VDropDown::TrackPopup(const VClic& click) {
    validated_ = false;
    // A refusal leaves `cancelled_` true, so the caller sees the same result as after Escape;
    // otherwise this resets the flag.
    cancelled_ = VPopupInput::Exists() || !GetNativeWindow() || !CanDrawAtOnce(*this);
    if (cancelled_) return;
    ShowArrowPressed(GetArrowRect().ContainsPoint(click));

    // Making a window makes its port current.
    const StPortSetter port(GetPort());
    // Declared after the port setter, so the window is destroyed before it.
    const VOwnedFrame<VDropWindow> window(new VDropWindow(this));
    window->SetLook(GetEffectiveLook());
    const VRect anchor = ToScreen(*this, GetLocalBounds());
    const VExtent room = VDropWindow::GetRoomBeside(anchor);
    window->PlaceBeside(anchor, {GetPopupWidth(room.width), GetPopupHeight(room.height)});
    BuildPopupContent(*window);
    window->SetVisible(true);
    DrawAtOnce(*window);

    const VWeakRef<VDropDown> self(this);
    // Set only once the content is built and drawn, because the loop runs just as long as this is
    // true. `ClosePopup`, `Cancel` and `ActivateChanged` clear it.
    open_ = true;
    Tracker(*this, *window).Run();
    if (self) ShowArrowPressed(false);
}

}  // namespace oldpack
