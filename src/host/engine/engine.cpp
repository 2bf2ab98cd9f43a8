/*
 * Starts the plug-in's link to its host and opens the resource files that the rest of the engine
 * hands out. The constructor registers the host's entry points and then asks for version,
 * abilities and database name. The resource chain comes from a list of paths supplied by the host,
 * or from the current resource file when there is none. The engine owns these file objects, while
 * `gResourceChainFile` only points at one of them.
 */
#include "host/engine/engine.h"

#include "files/resources/design_res_file.h"
#include "files/resources/fork_res_file.h"
#include "files/resources/mac_res_file.h"
#include "files/resources/swap_resource.h"
#include "host/engine/host_call.h"
#include "values/arrays/string_array.h"

namespace oldpack {

VEngine* gEngine = nullptr;

VEngine::VEngine(const StartupRecord& startup) : plug_in_reference_(startup.plug_in_reference) {
    // Has to come before `Initialize`, which calls the host at once.
    SetHostEntries(startup.main_entry, startup.wide_entry);
    Initialize();
}

VEngine::~VEngine() {
    // The global does not own the file, so it is cleared before the member is destroyed, but only
    // if it still points at this engine's chain.
    if (gResourceChainFile == resource_chain_.get()) gResourceChainFile = nullptr;
}

void VEngine::Initialize() {
    WideServiceRecord info;
    CallHost(Service::kGetHostInfo, info);
    host_version_ = static_cast<uint32_t>(info.main.param2);
    has_typed_parameters_ = (info.main.param1 & kHostHasTypedParameters) != 0;
    has_host_storage_ = (info.main.param1 & kHostHasStorage) != 0;
    VStr<255> database_name;
    FromTextField(info.first_text, database_name);
    database_name_ = database_name.View();

    res_file_ = std::make_unique<VMacResFile>(static_cast<mac::ResFileRef>(info.main.long_value));
    res_file_->SetOneFileOnly(true);
    OpenResourceChain();
    OpenDesignResFile();
}

void VEngine::OpenResourceChain() {
    VArrayString paths;
    if (GetHostTextList(static_cast<int32_t>(plug_in_reference_), paths)) {
        VMacResMgr& manager = VMacResMgr::Get();
        // Text arrays count from 1. The chain is built after the loop, from the file that is the
        // manager's current one once all the paths have been opened.
        for (int32_t i = 1; i <= paths.GetCount(); ++i) {
            manager.SetForkConverter(manager.OpenFork(paths.GetText(i), VFile::Access::kRead), SwapRsrcProc);
        }
        resource_chain_ = std::make_unique<VMacResFile_resmgr>(manager.GetCurrentRefNum());
    } else {
        resource_chain_ = std::make_unique<VMacResFile>(mac::CurResFile());
    }
    gResourceChainFile = resource_chain_.get();
}

void VEngine::OpenDesignResFile() {
    constexpr int16_t kNoDesign = -1;
    // Filled in beforehand, so that a host that leaves the field alone still yields -1 as the
    // table.
    ServiceRecord record = {.table = kNoDesign};
    CallHost(Service::kGetDesignResFile, record);
    design_res_file_ = std::make_unique<VDesignResFile>(record.table, record.field);
}

void* VEngine::GetSpellChecker() {
    WideServiceRecord record;
    CallHost(Service::kGetSpellChecker, record);
    return record.main.handle;
}

bool VEngine::GetHostTextList(int32_t reference, VArrayString& texts) {
    // Cleared before the call, so a false result comes with an empty list rather than old entries.
    texts.Clear();
    WideServiceRecord record;
    record.main.param1 = reference;
    if (!CallHost(Service::kGetHostTextList, record) || !record.pointer || record.main.param2 < 1)
        return false;

    for (const HostText& host_text :
         std::span(static_cast<HostText*>(record.pointer), size_t(record.main.param2))) {
        auto text = std::make_unique<VText>();
        // Each text is copied before the host's own is disposed of, and the block that holds the
        // records is released only after the loop, which still reads from it.
        HostTextToString(host_text, *text);
        texts.AppendString(std::move(text));
        DisposeHostText(host_text);
    }
    ReleaseObjectBox(record.pointer);
    return true;
}

void VEngine::ReleaseObjectBox(void* box) {
    constexpr int64_t kRelease = 3;
    WideServiceRecord record;
    record.pointer = box;
    // `param1` carries the operation wanted of this service, and `pointer` the box it applies to.
    record.main.param1 = kRelease;
    CallHost(Service::kObjectBox, record);
}

}  // namespace oldpack
