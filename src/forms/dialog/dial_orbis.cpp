#include "forms/dialog/dial_orbis.h"

#include <exception>

#include "abi/mac_layer/windows.h"
#include "core/scope_exit.h"
#include "forms/dialog/dialog_subject.h"
#include "host/engine/engine.h"
#include "host/engine/host_call.h"

namespace oldpack {
namespace {

constexpr size_t kMaxTitleLength = 79;
/// Begins the name of an object that ends a step without being reported.
constexpr char kSilentObjectMark = '+';

}  // namespace

VDialOrbis::VDialOrbis(ICommandOwner* owner, std::string_view form_name, void* host_pointer,
                       int32_t host_number, bool host_flag)
    : VHostForm(host_pointer, host_number, host_flag), owner_(owner), form_name_(form_name) {
    SetFormUserData(this);
    gEngine->OpenDialogs().push_back(this);
}

VDialOrbis::~VDialOrbis() {
    Ask(Service::kDisposeForm);
    while (!areas_.empty()) areas_.extract(areas_.begin());
    std::erase(gEngine->OpenDialogs(), this);
}

VDialOrbis* VDialOrbis::FindDialog(HostForm form) {
    const int64_t data = CallHost(Service::kGetFormUserData, form).param2;
    for (VObject* object : gEngine->OpenDialogs()) {
        auto* dialog = static_cast<VDialOrbis*>(object);
        if (AddressParam(dialog) == data) return dialog;
    }
    return nullptr;
}

bool VDialOrbis::Run(uint32_t host_number, FormMode mode, bool keep_form) {
    if (owner_) owner_->Notify(this, notice::kDeactivate);
    const ScopeExit reactivate([this] {
        if (owner_) owner_->Notify(this, notice::kActivate);
    });
    const auto announce = [&](bool ended) {
        ServiceRecord record = {.flag = ended, .param1 = host_number, .param2 = kKind};
        if (host_number != 0) CallHost(Service::kAnnounceForm, record);
    };

    accepted_ = false;
    bool opened = false;
    std::exception_ptr failure;
    running_ = PrepareDialog();
    if (running_) {
        announce(false);
        try {
            opened = OpenAndLoop(mode < FormMode::kModeless || mode > FormMode::kFloating ? FormMode::kModal
                                                                                          : mode);
        } catch (...) {
            // A hook may throw, for instance when there is no memory for an edit. The form closes as always.
            failure = std::current_exception();
            opened = window_ != nullptr;
        }
        announce(true);
    }
    ExitDialog();
    ReleaseFieldLists();
    if (!keep_form) window_ = nullptr;
    if (opened) Ask(keep_form ? Service::kCloseFormKeepingIt : Service::kCloseForm);
    if (failure) std::rethrow_exception(failure);
    return accepted_;
}

bool VDialOrbis::OpenAndLoop(FormMode mode) {
    const auto is_outdated = [subject = StDialogSubject::GetNumber()] {
        return StDialogSubject::GetNumber() != subject;
    };
    if (!OpenForm(mode, static_cast<int16_t>(mac::WindowVariant::kMovableDialog))) return false;
    running_ = InitDialog() && running_;
    EndObjectChanges();
    while (running_) {
        const ServiceRecord step =
            Ask(Service::kRunFormStep, {}, {.param2 = reinterpret_cast<intptr_t>(&HandleFormEvent)});
        if (step_failure_) std::rethrow_exception(std::exchange(step_failure_, nullptr));
        is_outdated() ? CancelDialog() : TakeStep(step, true);
        EndObjectChanges();
    }
    // The last step may have called the host.
    accepted_ = accepted_ && !is_outdated();
    if (accepted_) ApplyDialog();
    return true;
}

bool VDialOrbis::OpenForm(FormMode mode, int16_t standard_window_kind) {
    if (!window_kind_) window_kind_ = standard_window_kind;
    const HostRect frame = frame_.ToMacRect();
    ServiceRecord record = {.flag = open_flag_,
                            .second_flag = true,
                            .param1 = GetForm(),
                            .param2 = AddressParam(&frame),
                            .param3 = *window_kind_,
                            .param4 = GetForm(),
                            .long_value = kOpenFormMark,
                            .integer_value = static_cast<int16_t>(mode)};
    SetPlainText(record.name, form_name_);
    record.short_text.Assign(ToCountedText(title_).View().substr(0, kMaxTitleLength));
    if (!CallHost(Service::kOpenForm, record) || record.param1 == 0) return false;

    MarkOpened(record.param1);
    CallHost(Service::kGetFormWindow, record);
    window_ = ParamAddress<mac::PortRecord>(record.param2);
    return true;
}

void VDialOrbis::TakeStep(const ServiceRecord& step, bool names_object) {
    const int16_t page = GetCurrentPage();
    const VObjectName name(step.short_text.View());
    if (names_object && !name.View().empty() && name.View().front() != kSilentObjectMark) {
        const HostForm form = GetForm();
        if (name == kConfirmButton && !TakeEntry()) return;
        HandleObjectEvent(name, page);
        // A modeless dialog may have closed, and so deleted, itself.
        if (FindDialog(form) != this) return;
    }
    const bool closing = step.second_flag != 0;
    if (!running_ || !closing) return;
    accepted_ = step.flag == 0;
    running_ = !(accepted_ ? CanAccept(name, page) : CanCancel(name, page));
}

void VDialOrbis::End(bool accepted) {
    ServiceRecord record = {.handle = ParamAddress<void>(GetForm()), .param1 = !accepted};
    CallHost(Service::kEndForm, record);
    running_ = false;
    accepted_ = accepted;
}

}  // namespace oldpack
