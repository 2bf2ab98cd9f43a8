/*
 * Carries the calls between the host and a plug-in in both directions. Start hands the plug-in two
 * entry points, MainEntry and WideEntry, whose requests Answer passes to the current host's
 * ServiceTable. Calls to the plug-in go through library_.entry with the address of data_. The
 * services added by AddServices use this object, so it must outlive their use.
 */
#include "devhost/plug_in.h"

#include "devhost/called_services.h"
#include "devhost/encoding.h"
#include "devhost/host.h"
#include "devhost/host_texts.h"

namespace devhost {
namespace {

constexpr uint32_t kPlugInReference = 1;

template <typename Record>
void Answer(Service service, Record& record, ServiceRecord& main) {
    NoteCalledService(service);
    ServiceTable& services = Host::Current().Services();
    // A refused service is noted as called but never runs, and the plug-in sees only the error.
    if (services.TakeRefusal(service)) {
        main.error = kServiceFailed;
    } else {
        services.Run(service, record);
        // An error left behind isn't copied for the services that TellsFailure singles out.
        if (services.left_error != 0 && !TellsFailure(service)) main.error = services.left_error;
    }
}

// The entries are plain functions without a context: hence Host::Current.

void MainEntry(int16_t service, ServiceRecord* record) {
    Answer(static_cast<Service>(service), *record, *record);
}

void WideEntry(int16_t service, WideServiceRecord* record) {
    Answer(static_cast<Service>(service), *record, record->main);
}

}  // namespace

void PlugIn::AddServices(ServiceTable& services) {
    services.Add(Service::kAnnouncePlugIn,
                 [this](ServiceRecord& record) { is_announced_ = record.flag != 0; });
    services.AddWide(Service::kGetHostInfo, [this](WideServiceRecord& record) { DescribeHost(record); });
    services.AddWide(Service::kGetHostTextList,
                     [this](WideServiceRecord& record) { ListResourceFiles(record); });
    // The only box is the list of resource files, whose text the plug-in has released by now.
    services.AddWide(Service::kObjectBox, [this](WideServiceRecord&) { listed_path_ = {}; });
    // The host has no resource file of its own.
    services.Add(Service::kHostResFile, [](ServiceRecord& record) { record.param1 = 0; });
}

bool PlugIn::Start(Selector selector) {
    // Start can be called again with another selector: the resource file is then kept, and only
    // the call to the plug-in is repeated.
    if (!is_started_) {
        resource_file_ = mac::OpenResFile(library_.resource_path.c_str(), mac::ResAccess::kReadOnly);
        // Without a resource file the start goes on, and ListResourceFiles later reports failure.
        if (resource_file_ != mac::kNoResFile) mac::SetResSwapProc(resource_file_, library_.swap_resource);
        is_started_ = true;
    }
    StartupRecord startup = {.interface_version = static_cast<int16_t>(identity_.version),
                             .main_entry = MainEntry,
                             .wide_entry = WideEntry,
                             .plug_in_reference = kPlugInReference};
    Call(selector, &startup);
    // The plug-in answers in the same record, so this can be read only after the call.
    supported_version_ = startup.supported_version;
    return IsRunning();
}

void PlugIn::Stop(Selector selector) {
    if (!is_started_) return;
    // The areas are closed before the plug-in is told to stop, and the resource file goes last, so
    // that it is still open during both calls.
    Call(Selector::kCloseSignal, ParamAddress<void>(kCloseAllAreas));
    Call(selector);
    if (resource_file_ != mac::kNoResFile) mac::CloseResFile(resource_file_);
    // Start opens the file afresh after this, and a second Stop does nothing.
    resource_file_ = mac::kNoResFile;
    is_started_ = false;
}

void PlugIn::Call(int32_t selector, void* parameters, void* result) {
    library_.entry(selector, parameters, &data_, result);
}

void PlugIn::Call(Selector selector, void* parameters, void* result) {
    Call(static_cast<int32_t>(selector), parameters, result);
}

void PlugIn::DescribeHost(WideServiceRecord& record) const {
    ToTextField(identity_.database_name, record.first_text);
    record.main.param1 = (identity_.has_typed_parameters ? kHostHasTypedParameters : 0) |
                         (identity_.has_storage ? kHostHasStorage : 0);
    record.main.param2 = identity_.version;
    record.main.long_value = resource_file_;
}

void PlugIn::ListResourceFiles(WideServiceRecord& record) {
    // The answer is emptied first, so that a refusal leaves no stale pointer in the record.
    record.pointer = nullptr;
    record.main.param2 = 0;
    if (record.main.param1 != kPlugInReference || resource_file_ == mac::kNoResFile) {
        record.main.error = kServiceFailed;
        return;
    }
    // The plug-in receives the address of this member, not a copy, so the text has to stay until
    // kObjectBox clears it.
    listed_path_ = NewText(library_.resource_path);
    record.pointer = &listed_path_;
    record.main.param2 = 1;
}

}  // namespace devhost
