// Turns the host's form events into a dialog's hooks.

#include <bit>

#include "abi/mac_layer/windows.h"
#include "forms/dialog/dial_orbis.h"
#include "graphics/painter/port_setter.h"
#include "host/engine/host_call.h"
#include "host/engine/incoming_call.h"

namespace oldpack {
namespace {

/// The source page of a drag that comes from no form.
constexpr int16_t kNoPage = -1;

VFormClick ClickAt(VPoint where, const EventRecord& event) {
    return {.where = where,
            .control = (event.modifiers & kEventControlKey) != 0,
            .command = (event.modifiers & kEventCommandKey) != 0,
            .option = (event.modifiers & kEventOptionKey) != 0};
}

}  // namespace

int32_t VDialOrbis::HandleFormEvent(HostForm form, EventRecord* event, const CountedText255* object,
                                    FormEvent number) {
    bool answer = false;
    const std::exception_ptr failure = FailureOf([&] {
        VDialOrbis* dialog = FindDialog(form);
        if (!dialog) return;
        const VObjectName name(object ? object->View() : "");
        const int16_t page = dialog->GetCurrentPage();
        {
            const StPortSetter keep_port(mac::GetPort());
            answer = dialog->Dispatch(number, event ? *event : EventRecord(), name, page);
        }
        // A modeless dialog may have closed, and so deleted, itself.
        if (FindDialog(form) == dialog) dialog->EndObjectChanges();
    });
    if (VDialOrbis* dialog = failure ? FindDialog(form) : nullptr) {
        dialog->step_failure_ = failure;
        // Now, and not with the next click: what is typed until then would be lost.
        ServiceRecord end = {.handle = ParamAddress<void>(form), .param1 = true};
        CallHost(Service::kEndForm, end);
    }
    return answer;
}

bool VDialOrbis::Dispatch(FormEvent number, const EventRecord& event, const VObjectName& name, int16_t page) {
    switch (number) {
        case FormEvent::kMenu: return DispatchMenu(event.message);
        case FormEvent::kDrop:
        case FormEvent::kDragOver: return DispatchDrag(number, page);
        case FormEvent::kKeystroke: DoKeystroke(name, page, VKeySwitch(event, false)); break;
        case FormEvent::kAfterKeystroke: DoAfterKeystroke(name, page, VKeySwitch(event, false)); break;
        case FormEvent::kClick:
        case FormEvent::kArrowClick:
        case FormEvent::kDoubleClick:
        case FormEvent::kPoint46: return DispatchClick(number, event, name, page);
        case FormEvent::kPoint25:
            DoPointEvent25(name, page, ClickAt(WithinObject(name, event.where), event));
            break;
        case FormEvent::kForm10: DoFormEvent10(); break;
        case FormEvent::kForm11: DoFormEvent11(); break;
        case FormEvent::kForm12: DoFormEvent12(); break;
        case FormEvent::kForm27: DoFormEvent27(page); break;
        case FormEvent::kForm29: DoFormEvent29(page); break;
        case FormEvent::kGettingFocus: DoGainFocus(name, page); break;
        case FormEvent::kLosingFocus: DoLoseFocus(name, page); break;
        case FormEvent::kDataChange: DoDataChange(name, page); break;
        case FormEvent::kObject31: DoObjectEvent31(name, page); break;
        case FormEvent::kObject45: DoObjectEvent45(name, page); break;
    }
    return false;
}

bool VDialOrbis::DispatchClick(FormEvent number, const EventRecord& event, const VObjectName& name,
                               int16_t page) {
    const StPortSetter in_form(window_);
    const VPoint where = WithinObject(name, mac::GlobalToLocal(event.where));
    if (number == FormEvent::kPoint46) return !AcceptsPointEvent46(name, page, where);
    if (number == FormEvent::kDoubleClick) {
        DoDoubleClick(name, page, where);
    } else {
        DoClick(name, page, ClickAt(where, event));
    }
    return false;
}

bool VDialOrbis::DispatchDrag(FormEvent number, int16_t page) {
    const ServiceRecord drag = Ask(Service::kGetFormDrag);
    const VObjectName target(drag.short_text.View());
    const auto point = std::bit_cast<HostPoint>(static_cast<uint32_t>(drag.param2));
    VFormDrop drop = {.where = {point.h, point.v},
                      .value_a = static_cast<int32_t>(drag.param3),
                      .value_b = drag.long_value,
                      .source_form = drag.param4,
                      .source_page = number == FormEvent::kDrop ? int16_t{0} : kNoPage,
                      .source_name = VObjectName(drag.name.View())};
    if (drop.source_form != 0) {
        drop.source_page = static_cast<int16_t>(CallHost(Service::kGetFormPage, drop.source_form).param2);
    }
    if (number == FormEvent::kDragOver) return !CanDrop(target, page, drop);
    DoDrop(target, page, drop);
    return false;
}

bool VDialOrbis::DispatchMenu(int64_t message) {
    if (HIWORD(message) != kHostEditMenu) return false;
    // The items of the host's menu have the numbers of the edit commands.
    switch (LOWORD(message)) {
        case command_id::kUndo: DoUndo(); break;
        case command_id::kCut: DoCut(); break;
        case command_id::kCopy: DoCopy(); break;
        case command_id::kPaste: DoPaste(); break;
        case command_id::kClear: DoClear(); break;
        case command_id::kSelectAll: DoSelectAll(); break;
        default: break;
    }
    return true;
}

VPoint VDialOrbis::WithinObject(const VObjectName& name, HostPoint in_window) const {
    const VRect rect = GetObjectRect(name.View());
    return {in_window.h - rect.left, in_window.v - rect.top};
}

}  // namespace oldpack
