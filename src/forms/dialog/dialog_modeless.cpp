// Dialogs that the host drives through a call-back of their window.

#include "abi/mac_layer/windows.h"
#include "forms/dialog/dial_orbis.h"
#include "host/engine/incoming_call.h"
#include "host/system/system.h"

namespace oldpack {
namespace {

std::wstring TitleOf(HWND window) {
    wchar_t title[256] = {};
    ::GetWindowTextW(window, title, std::size(title));
    return title;
}

}  // namespace

bool VDialOrbis::OpenModeless(uint32_t process, bool floating) {
    running_ = PrepareDialog();
    const FormMode mode = StaysOpen() ? FormMode::kStaysOpen
                          : floating  ? FormMode::kFloating
                                      : FormMode::kModeless;
    const bool opened = running_ && OpenForm(mode, floating ? kFloatingFormWindow : 0);
    if (opened) {
        SetWindowTitle(title_.empty() ? TitleOf(GetNativeWindow()) : std::wstring(title_));
        running_ = InitDialog() && running_;
        EndObjectChanges();
    }
    if (!opened || !running_) {
        ReleaseFieldLists();
        window_ = nullptr;
        Ask(opened ? Service::kCloseModelessForm : Service::kAbandonModelessForm);
        return false;
    }
    mac::SetWindowVisible(window_, true);
    ::BringWindowToTop(GetNativeWindow());
    Ask(Service::kRegisterModelessForm, {},
        {.param2 = reinterpret_cast<intptr_t>(&HandleModelessEvent), .param3 = GetKind(), .param4 = process});
    return true;
}

bool VDialOrbis::HandleModelessEvent(HostForm form, void* event_data) {
    bool is_handled = true;
    if (!Attempt([&] { is_handled = RunModelessStep(form, event_data); })) VSystem::Beep();
    return is_handled;
}

bool VDialOrbis::RunModelessStep(HostForm form, void* event_data) {
    VDialOrbis* dialog = FindDialog(form);
    if (!dialog || dialog->closing_) return false;
    const ServiceRecord step = dialog->Ask(
        Service::kRunModelessStep, {},
        {.param2 = reinterpret_cast<intptr_t>(&HandleFormEvent), .param3 = AddressParam(event_data)});
    if (step.long_value == 0) return false;

    // Any hook may close, and so delete, the dialog.
    if (FindDialog(form) != dialog) return true;
    if (dialog->step_failure_) std::rethrow_exception(std::exchange(dialog->step_failure_, nullptr));
    dialog->running_ = true;
    dialog->TakeStep(step, step.integer_value != 0);
    if (FindDialog(form) != dialog) return true;
    dialog->EndObjectChanges();
    if (!dialog->running_ && !dialog->StaysOpen()) dialog->CloseModeless();
    return true;
}

void VDialOrbis::CloseAndDelete(Service service) {
    if (std::exchange(closing_, true)) return;
    ExitDialog();
    ModelessClosing();
    Ask(service);
    delete this;
}

}  // namespace oldpack
