// The plug-in areas that are placed on a dialog's form.

#include "core/scope_exit.h"
#include "files/resources/mac_res_file.h"
#include "forms/area/plug_in.h"
#include "forms/dialog/dial_orbis.h"
#include "graphics/painter/port_setter.h"
#include "host/engine/engine.h"
#include "host/engine/host_call.h"
#include "host/engine/incoming_call.h"

namespace oldpack {
namespace {

/// Sets the references of these areas apart from those that the package gives out.
constexpr uint32_t kDialogAreaRole = 0x60000000;

constexpr int32_t kMaxObjectNameLength = 63;

uint32_t gLastSerial = 0;

VDialOrbis* DialogOfCurrentPort() {
    return VDialOrbis::FindDialog(
        CallHost(Service::kGetFormOfWindow, 0, AddressParam(mac::GetPort())).param1);
}

}  // namespace

void VDialOrbis::AreaDisposer::operator()(VPlugIn* area) const {
    area->Dispose();
}

std::unique_ptr<VPlugIn> VDialOrbis::CreateAreaObject(const VObjectName&, AreaParameters&) {
    return nullptr;
}

void VDialOrbis::AttachArea(Name name, FormAreaProc procedure, void* options) {
    Ask(Service::kAttachArea, name,
        {.handle = options,
         .param2 = options ? kAreaHasOptions : 0,
         .param4 = reinterpret_cast<intptr_t>(procedure ? procedure : &HandleFormAreaEvent)});
}

uint32_t VDialOrbis::RegisterAreaObject(std::unique_ptr<VPlugIn> area) {
    uint32_t reference = 0;
    do {
        gLastSerial = gLastSerial % kAreaSerialMask + 1;
        reference = gLastSerial | kDialogAreaRole;
    } while (areas_.contains(reference));
    area->SetAreaReference(reference);
    areas_[reference].reset(area.release());
    return reference;
}

bool VDialOrbis::DoAreaCommand(VObject* sender, CommandID command, VNoticeArgument argument) {
    const bool handled = Notify(sender, command, argument);
    EndObjectChanges();
    return handled;
}

VDialOrbis* VDialOrbis::FindDialogOfArea(uint32_t reference) {
    for (VObject* object : gEngine->OpenDialogs()) {
        auto* dialog = static_cast<VDialOrbis*>(object);
        if (dialog->areas_.contains(reference)) return dialog;
    }
    return nullptr;
}

void VDialOrbis::HandleFormAreaEvent(uint32_t* reference, const CountedText255* object, HostRect* bounds,
                                     EventRecord* event) {
    Attempt([&] { TakeAreaEvent(reference, *object, bounds, *event); });
}

void VDialOrbis::TakeAreaEvent(uint32_t* reference, const CountedText255& object, HostRect* bounds,
                               EventRecord& event) {
    VMacResFile& resources = *gEngine->GetResFile();
    resources.PushCurrentFile();
    const ScopeExit restore([&] { resources.PopCurrentFile(); });

    // The host names the objects of its dialogs in Mac Roman, but an area gets its name as a host text.
    const VObjectName name(object.View());
    VStr<kMaxObjectNameLength> text;
    FromMacRoman(name.View(), text);
    HostText host_name = gEngine->NewHostText(text).Or({});
    const ScopeExit release([&] { gEngine->DisposeHostText(host_name); });
    AreaParameters parameters = {&event, bounds, &host_name, reference};
    const AreaEvent code = AreaEventOf(event);
    uint32_t area = *reference;
    if (code == AreaEvent::kInitialize || code == AreaEvent::kCreate) {
        const StPortSetter keep_port(mac::GetPort());
        VDialOrbis* dialog = DialogOfCurrentPort();
        auto made = dialog ? dialog->CreateAreaObject(name, parameters) : nullptr;
        if (!made) return;
        area = dialog->RegisterAreaObject(std::move(made));
    }

    VDialOrbis* dialog = FindDialogOfArea(area);
    if (!dialog) return;
    dialog->areas_.at(area)->HandleAreaEvent(parameters);
    if (code == AreaEvent::kClose && FindDialogOfArea(area) == dialog) dialog->areas_.extract(area);
}

}  // namespace oldpack
