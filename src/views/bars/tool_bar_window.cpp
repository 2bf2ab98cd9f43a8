/*
 * Sorts the window's notices into those the bar gets at once and those that must wait for its
 * process. `Notify` passes a notice straight on unless `MustCarry` finds a forwarded code in a
 * process other than the bar's. Then `Carry` leaves it in `pending_` and yields until the message
 * is done. `carrying_` lets one notice wait for its reply at a time, and clearing `connected_`
 * ends the wait.
 */
#include "views/bars/tool_bar_window.h"

#include "core/is_one_of.h"
#include "host/tasks/yield.h"
#include "views/bars/tool_bar.h"

namespace oldpack {
namespace {

/// The command for border lines. Its argument may be 0, which a carried notice loses.
constexpr CommandID kBorderLineCommand = 209;

constexpr int32_t kForwardedNotices[] = {notice::kRequestFocus, notice::kGainedFocus, notice::kLostFocus,
                                         notice::kClose};

}  // namespace

VToolBarWindow::VToolBarWindow(VToolBar& model)
    : VWindow(&model, WindowKind::kFloating, {.resizable = true, .close_box = true}), model_(&model) {}

bool VToolBarWindow::IsForwardedCode(int32_t code) {
    return code > command_id::kNone ? code != kBorderLineCommand : IsOneOf(code, kForwardedNotices);
}

bool VToolBarWindow::MustCarry(int32_t code) const {
    return connected_ && model_ && IsForwardedCode(code) &&
           gEngine->GetCurrentProcess() != model_->GetProcess();
}

const VShortcut* VToolBarWindow::FindShortcut(CommandID id) const {
    return model_ ? model_->FindShortcut(id) : nullptr;
}

bool VToolBarWindow::Notify(VObject* sender, int32_t code, VNoticeArgument argument) {
    if (code == notice::kFrameLeaves) ForgetFrame(sender);
    if (MustCarry(code)) return Carry(sender, code, argument);
    // The focus manager must hear of the frames to their end.
    const bool is_action = code > command_id::kNone || code == notice::kClose;
    return model_ && (connected_ || !is_action) && model_->Notify(sender, code, argument);
}

bool VToolBarWindow::Carry(VObject* sender, int32_t code, VNoticeArgument argument) {
    const VWeakRef<VToolBarWindow> self(this);
    const auto is_connected = [&] { return self && connected_ && model_; };
    // An earlier notice may still be waiting, and storing this one now would overwrite it in
    // `pending_`.
    YieldWhile([&] { return is_connected() && carrying_; });
    if (!is_connected()) return false;

    // An argument with neither number nor pointer becomes the bar's resource ID, so a plain 0 does
    // not arrive as 0.
    if (argument.Number() == 0 && !argument.As<void>()) argument = model_->GetResourceID();
    const auto message = pending_ = std::make_shared<VMessage>(sender, code, argument);
    carrying_ = true;
    YieldWhile([&] { return is_connected() && !message->IsDone(); });
    // The window may be gone after the yield, but the local `message` still holds the reply.
    if (self) carrying_ = false;
    return message->GetReply();
}

bool VToolBarWindow::DispatchClick(VClic& click) {
    Notify(this, notice::kFocusWillChange);
    return connected_ && VWindow::DispatchClick(click);
}

}  // namespace oldpack
