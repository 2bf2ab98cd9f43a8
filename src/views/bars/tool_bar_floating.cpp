// A tool bar that floats: it is hidden, and a window shows its copy.

#include "core/scope_exit.h"
#include "views/bars/dock_view.h"
#include "views/bars/tool_bar.h"
#include "views/bars/tool_bar_window.h"
#include "views/windows/task.h"

namespace oldpack {

bool VToolBar::MakeFloating(VPoint position) {
    if (window_) return true;
    VDockView* dock = GetDockView();
    VTask* task = dock ? dock->GetFloaterTask() : nullptr;
    if (!task) return false;
    // Passes over an override of SetSide in a derived bar. Only the copy, which is the one to be
    // seen, gets the virtual call.
    VToolBar::SetSide(DockSide::kFloating);

    auto* window = new VToolBarWindow(*this);
    if (VFocusMgr* focus_mgr = GetFocusMgr()) window->BorrowFocusMgr(*focus_mgr);
    window->SetTask(task);
    window->SetLook(GetEffectiveLook());
    if (const VString* title = GetTitle()) window->SetTitle(*title);

    auto& copy = *static_cast<VToolBar*>(Clone(window));
    copy.SetSide(DockSide::kFloating);
    window->SetBounds({position, copy.GetFloatingSize()}, RedrawMode::kInvalidate);
    // Wrapping goes by the copy's width, so this must follow the window's bounds.
    copy.LayoutItems();
    copy.SetVisible(true);
    copy.SetHidden(false);
    window->SetVisible(IsUserVisible());

    // Hides the docked bar itself. Once `window_` is set, SetVisible acts on the window instead.
    VView::SetVisible(false);
    window_ = window;
    task->Wake();
    return true;
}

void VToolBar::EndFloating() {
    if (!window_) return;
    window_->Disconnect();
    VTask* task = window_->GetTask();
    // `window_` is null before the window is disposed of, so from here on SetVisible and IsVisible
    // mean the bar again.
    VOwnedFrame<VWindow> window(std::exchange(window_, nullptr).Get());
    if (task) task->DisposeWindow(std::move(window));
}

void VToolBar::SetVisible(bool shown) {
    if (window_) return window_->SetVisible(shown);
    VView::SetVisible(shown);
}

bool VToolBar::IsVisible() const {
    return window_ ? window_->IsVisible() : VView::IsVisible();
}

void VToolBar::Idle(bool) {
    const std::shared_ptr<VMessage> message = window_ ? window_->TakePendingMessage() : nullptr;
    if (!message) return;
    const int32_t code = message->GetCode();
    const bool is_own = code == command_id::kHideBar || code == command_id::kDockBar;
    // The command may delete the bar, so no member may be touched after Notify until `self` has
    // been tested.
    const VWeakRef<VToolBar> self(this);
    // The window's process must not wait for ever, whatever the command does.
    const ScopeExit reply([&] { message->SetReply(message->GetReply()); });
    message->SetReply(is_own || VView::Notify(message->GetSender(), code, message->GetData()));
    // Hiding and closing bring the bar back hidden, and docking brings it back shown.
    if (self && (is_own || code == notice::kClose)) ReturnToDock(code == command_id::kDockBar);
}

void VToolBar::ReturnToDock(bool shown) {
    VDockView* dock = GetDockView();
    if (!dock || !window_) return;
    // A bar that is not listed always shows, as nobody could show it again.
    shown = shown || !listed_;
    // The dock view ends the floating here. Before that, SetVisible would still change the window
    // and not the bar.
    dock->ReturnBar(*this, VDockView::Relayout::kAtIdle);
    SetVisible(shown);
    SetUserVisible(shown);
    Notify(this, notice::kBarsChanged);
}

void VToolBar::Shutdown() {
    // The window shows a copy of this bar and must not outlive it.
    EndFloating();
    VView::Shutdown();
}

}  // namespace oldpack
