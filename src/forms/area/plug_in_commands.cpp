// An area's commands, shortcuts and bars, the notifications of its frames, and its focus.

#include "core/scope_exit.h"
#include "files/resources/design_res_file.h"
#include "files/resources/mac_res_file.h"
#include "files/resources/mem_res_file.h"
#include "forms/area/interface_store.h"
#include "forms/area/plug_in.h"
#include "forms/area/plug_in_doc_mgr.h"
#include "forms/dialog/toolbars_user_dialog.h"
#include "host/engine/engine.h"
#include "host/package/package.h"
#include "host/scrap/clip_scrap.h"
#include "views/bars/tool_bar.h"
#include "views/frames/focus_mgr.h"
#include "views/frames/redraw_now_param.h"
#include "views/toolkit_resources.h"
#include "views/windows/window.h"

namespace oldpack {
namespace {

constexpr EditFlags kHistoryFlags = edit_flag::kUndo | edit_flag::kRedo;

/// The frame that is asked about the edit commands; may be null.
VFrame* FindEditCommandFrame(const VFocusMgr& focus, bool has_focus) {
    // While the area has the focus, the edit commands go to the frame that holds it; otherwise the
    // focus manager's default frame stands in, so the commands can still be judged before the user
    // has clicked anything.
    return has_focus ? focus.GetFocusFrame() : focus.GetDefaultFocus();
}

// Flavors are numbered from 1, and the loop runs down from their count. An empty clipboard gives
// 0, so the loop is skipped and paste is refused.
bool AcceptsClipboard(VFrame& frame) {
    for (int32_t index = gClipScrap->UpdateAvailableFlavors(); index > 0; --index) {
        if (frame.AcceptsScrapKind(gClipScrap->GetAvailableFlavor(index))) return true;
    }
    return false;
}

}  // namespace

VInterfaceStore VPlugIn::GetInterfaceStore(std::wstring_view name) {
    const auto id = static_cast<int16_t>(GetID());
    VMacResFile* preferences = gPackage->GetPreferencesFile();
    // An area in a dialog has a single place, the preferences under its own name, and `name` is
    // ignored. In a form, the requested name is listed before the area's name within the kind file
    // and within the design file, and the preferences come last.
    if (in_dialog_) {
        return {VInterfaceStore::kDialogBlockType, id, area_name_, {{preferences, area_name_}}, preferences};
    }
    const std::wstring own_name(name.empty() ? area_name_ : name);
    VDesignResFile* design = gEngine->GetDesignResFile();
    return {.type = GetDocMgr().GetDataType(),
            .id = id,
            .area_name = area_name_,
            .places = {{kind_file_, own_name},
                       {kind_file_, area_name_},
                       {design, own_name},
                       {design, area_name_},
                       {preferences, area_name_}},
            .cache = kind_file_};
}

void VPlugIn::LoadInterface(std::wstring_view name) {
    interface_ = GetInterfaceStore(name).Load();
    // The reader works on `interface_`, so it has to be made anew whenever that block is replaced.
    interface_file_ = std::make_unique<VMemResFile>(interface_);
    const auto id = static_cast<int16_t>(GetID());
    commands_.LoadCommands(*interface_file_, id);
    shortcuts_ = LoadShortcutList(*interface_file_, id);
    // Bars are loaded only if a painter can be had. Without one, the commands and shortcuts above
    // are in place all the same.
    if (const VDrawScope painter{*this}) LoadFromResource(*painter, *interface_file_, id);

    // The host's own menu bar serves an area that fills its window.
    if (VToolBar* menu_bar = GetMenuToolBar(); menu_bar && FillsWindow()) {
        menu_bar->SetVisible(false);
        menu_bar->SetUserVisible(false);
        LayoutDockedViews();
    }
    Invalidate();
}

void VPlugIn::SaveInterface(std::wstring_view name) {
    if (interface_.empty() || off_screen_) return;
    // The layout is recorded in a copy, so the block that `interface_file_` reads stays as it was
    // loaded.
    VInterfaceBlock block = interface_;
    RecordBarLayout(*this, block);
    VMacResFile* file = kind_file_ ? kind_file_ : gPackage->GetPreferencesFile();
    GetInterfaceStore(name).Store(file, name.empty() ? area_name_ : name, block);
}

bool VPlugIn::AskWhichBars(VArrayBoolean& shown, VArrayString& titles) {
    // The dialog lets the host run, which may dispose of the area meanwhile. The `Use` puts off
    // the deletion, so `HasClosed` can still be asked, and a closed area answers false as if the
    // user had cancelled.
    const Use use(*this);
    return VToolbarsUserDialog(shown, titles).Run() && !HasClosed();
}

const VShortcut* VPlugIn::FindShortcut(CommandID id) const {
    return shortcuts_.FindByCommand(id);
}

// Starts from what the frame offers and narrows it. Paste needs a flavor that the frame accepts.
// If a frame offers copy and undo but does not take edit commands, copy stays, while undo is
// replaced by the area's own answer, which is nothing unless the area takes edit commands.
EditFlags VPlugIn::GetApplicableEditFlags() {
    VFrame* focus = FindEditCommandFrame(*focus_mgr_, has_focus_);
    EditFlags flags = focus ? focus->GetEditFlags() : 0;
    if ((flags & edit_flag::kPaste) != 0 && !AcceptsClipboard(*focus)) flags &= ~edit_flag::kPaste;
    if (!focus || !focus->TakesEditCommands()) {
        // Undo and redo are the area's when the frame keeps no history.
        const EditFlags own = TakesEditCommands() ? GetEditFlags() : 0;
        flags = (flags & ~kHistoryFlags) | (own & kHistoryFlags);
    }
    // Steps through the edit commands by number, so their ids must stay contiguous from `kUndo` to
    // `kSelectAll`.
    for (CommandID id = command_id::kUndo; id <= command_id::kSelectAll; ++id) {
        if (IsUnavailableCommand(id)) flags &= ~edit_flag::Of(id);
    }
    return flags;
}

EditFlags VPlugIn::UpdateEditCommands(RedrawMode mode) {
    const EditFlags flags = GetApplicableEditFlags();
    VFrame* focus = FindEditCommandFrame(*focus_mgr_, has_focus_);
    // The same test as in `GetApplicableEditFlags`, so that the undo and redo titles come from the
    // object whose history set the flags.
    VFrame& keeper = focus && focus->TakesEditCommands() ? *focus : *this;
    commands_.UpdateEditCommands(
        flags, (flags & edit_flag::kUndo) != 0 ? keeper.GetUndoText() : GetEditText(EditText::kCannotUndo),
        (flags & edit_flag::kRedo) != 0 ? keeper.GetRedoText() : GetEditText(EditText::kCannotRedo), mode);
    return flags;
}

bool VPlugIn::CanRunCommand(CommandID id) {
    const VCommand* command = FindCommand(id);
    if (!command) return false;
    // For an edit command on screen the stored enabled state may be stale, since it changes only
    // with `UpdateEditCommands`; the flags are therefore worked out afresh. Other commands, and
    // all commands off screen, rely on the stored state.
    if (!command_id::IsEditCommand(id) || off_screen_) return command->IsEnabled();
    return (GetApplicableEditFlags() & edit_flag::Of(id)) != 0;
}

// Positive codes are commands. The rest are offered to the focus manager, then to the mouse
// frames, and only what neither takes reaches the switch. The result is the answer to the sender's
// question, or whether the notice was handled.
bool VPlugIn::Notify(VObject* sender, int32_t code, VNoticeArgument argument) {
    if (code > command_id::kNone) return RunCommand(sender, code, argument);
    if (notice::IsForFocusMgr(code)) return focus_mgr_->HandleMessage(sender, code, argument);
    if (mouse_frames_.HandleMessage(sender, code, argument)) return true;
    switch (code) {
        case notice::kFrameLeaves:
            // Both trackers must hear of a leaving frame, or one would go on referring to a frame
            // that is gone.
            mouse_frames_.Forget(sender);
            return focus_mgr_->HandleMessage(sender, code, argument);
        case notice::kDeactivate:
        case notice::kActivate: FollowActivation(code == notice::kActivate); return true;
        case notice::kMayTakeFocus: return AskHostForFocus();
        case notice::kIsActive: return IsActive();
        case notice::kClose: return DoNotification(sender, code, argument);
        case notice::kFocusWillChange:
            // The frames of an area that closes give up the focus one by one.
            if (!closed_) DispatchIdle(true);
            return true;
        case notice::kDrawSizeBox:
            return !FillsWindow() || (window_ && window_->Notify(sender, code, argument));
        case notice::kUpdateNow: gEngine->UpdateArea(reference_); return true;
        case notice::kRedrawNow: AskHostToRedraw(argument.As<VRedrawNowParam>()); return true;
        case notice::kSetActiveDragger: SetActiveDragger(argument.As<VDragger>()); return true;
        default: return false;
    }
}

bool VPlugIn::RunCommand(VObject* sender, CommandID command, VNoticeArgument argument) {
    if (command_id::IsEditCommand(command)) {
        VFrame* focus = focus_mgr_->GetFocusFrame();
        // A frame passes on to the area what it does not take.
        if (!focus || passing_edit_command_) return false;
        // The focus frame may send the command back here through `Notify`. The flag makes that
        // second call answer false instead of sending it to the frame again without end, and the
        // scope guard clears it on every way out.
        passing_edit_command_ = true;
        const ScopeExit passed([this] { passing_edit_command_ = false; });
        return focus->Notify(sender, command, argument);
    }
    if (command == command_id::kToggleExpansion) {
        if (size_state_ == SizeState::kNormal) {
            RequestExpand();
        } else {
            RequestCollapse();
        }
        LoseFocus(nullptr);
        return true;
    }
    if (command == command_id::kChooseBars) return VDockView::Notify(sender, command, argument);
    // A dialog takes all remaining commands, so neither the user commands nor `DoNotification` are
    // asked for an area that has one.
    if (dialog_) return dialog_->DoAreaCommand(sender, command, argument);
    if (const VUserCommand* own = FindUserCommand(command)) return RunUserCommand(*own, argument);
    return DoNotification(sender, command, argument);
}

// Without a request the host is told to redraw, with no rectangle. A request decides the redraw
// flag itself and may limit the rectangle.
void VPlugIn::AskHostToRedraw(const VRedrawNowParam* request) const {
    std::optional<HostRect> rect;
    if (request && request->rect) rect = request->rect->ToMacRect();
    gEngine->RedrawArea(reference_, !request || request->redraw, rect);
}

bool VPlugIn::AskHostForFocus() {
    if (!has_focus_ && !off_screen_ && !FillsWindow()) {
        gEngine->GiveFocus(object_name_,
                           interprocess_ ? VariableScope::kInterprocess : VariableScope::kProcess);
    }
    // Read again after the call, because the host can give the focus, and so run `GainFocus`,
    // before `GiveFocus` returns.
    return has_focus_;
}

// The focus is dropped before the deactivation and taken after the activation, so it is held only
// while the content is active. A hidden area ignores both notices.
void VPlugIn::FollowActivation(bool active) {
    if (!IsVisible()) return;
    if (!active) LoseFocus(nullptr);
    ActivateAll(active);
    if (active) GainFocus();
    Invalidate(RedrawMode::kNow);
}

bool VPlugIn::IsActive() const {
    return window_ && window_->IsActive();
}

void VPlugIn::GainFocus() {
    // Set first, since `UpdateEditCommands` reads it to choose between the focus frame and the
    // default one.
    has_focus_ = true;
    focus_mgr_->Activate();
    UpdateEditCommands(RedrawMode::kNow);
    for (VToolBar* bar : GetBars(DockSide::kFloating)) bar->SetVisible(bar->IsUserVisible());
}

void VPlugIn::LoseFocus(VFrame* /*next*/) {
    // Cleared before `Deactivate`, so that finding it set afterwards proves that the focus came
    // back during that call.
    is_given_focus_ = false;
    focus_mgr_->Deactivate();
    // A method that hears of it may have had the host give it back.
    if (is_given_focus_) return GainFocus();
    has_focus_ = false;
    // Hides the floating bars without touching their user-visible state, from which `GainFocus`
    // later shows the right ones again.
    for (VToolBar* bar : GetBars(DockSide::kFloating)) bar->SetVisible(false);
}

bool VPlugIn::CanLoseFocus() {
    return focus_mgr_->CanLoseFocus();
}

}  // namespace oldpack
