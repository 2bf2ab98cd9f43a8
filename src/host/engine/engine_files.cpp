#include "files/fs/file.h"
#include "files/fs/folder.h"
#include "files/resources/mac_res_file.h"
#include "host/engine/engine.h"
#include "host/engine/host_call.h"
#include "values/strings/text.h"

namespace oldpack {
namespace {

void AskPath(Service service, VString& path) {
    FromMacRoman(CallHost(service).name.View(), path);
}

/// Runs a service that writes a zero-terminated path into the caller's buffer.
template <int32_t kSize>
ServiceRecord AskPathInBuffer(Service service, OSType request, CharSet set, VString& path) {
    char buffer[kSize + 1] = {};
    ServiceRecord record = {.param2 = request, .param3 = AddressParam(buffer), .param4 = kSize};
    CallHost(service, record);
    path.FromCString(buffer, set);
    return record;
}

}  // namespace

std::unique_ptr<VFolder> VEngine::GetPreferencesFolder() {
    VText path;
    AskPathInBuffer<MAX_PATH>(Service::kGetPreferencesFolder, FourCC("PATH"), CharSet::kAnsi, path);
    return path.IsEmpty() ? nullptr : std::make_unique<VFolder>(path.View());
}

void VEngine::GetHostFilePath(VString& path) {
    AskPath(Service::kGetHostFilePath, path);
}

void VEngine::GetHostFilePathAlt(VString& path) {
    AskPath(Service::kGetHostFilePathAlt, path);
}

void VEngine::GetHostFolderPath(VString& path) {
    AskPath(Service::kGetHostFolderPath, path);
}

void VEngine::GetHostFolder(VString& path) {
    VText file;
    AskPath(has_host_storage_ ? Service::kGetHostFilePathAlt : Service::kGetHostFilePath, file);
    path.FromString(file.View().substr(0, file.View().rfind(L'\\') + 1));
}

bool VEngine::PathHasFolder(const VStringView& path) {
    return path.View().find(L'\\') < VString::kMaxPStringLength;
}

std::unique_ptr<VFolder> VEngine::GetFolderOfKind(int32_t kind, uint8_t argument) {
    VText path;
    FromMacRoman(CallHost(Service::kGetFolderOfKind, kind, argument).name.View(), path);
    return path.IsEmpty() ? nullptr : std::make_unique<VFolder>(path.View());
}

std::unique_ptr<VFile> VEngine::GetFileOfKind() {
    constexpr int32_t kBufferSize = 512;
    VText path;
    const ServiceRecord answer =
        AskPathInBuffer<kBufferSize>(Service::kDescribeHostFile, FourCC("MMMM"), CharSet::kMac, path);
    const auto* found = ParamAddress<const int16_t>(answer.param1);
    return found && *found != 0 ? std::make_unique<VFile>(path.View()) : nullptr;
}

VMacResFile* VEngine::OpenHostResFile() {
    ServiceRecord record = {.flag = true};
    CallHost(Service::kHostResFile, record);
    if (record.param1 == 0) return nullptr;
    host_res_file_ = std::make_unique<VMacResFile>(static_cast<mac::ResFileRef>(record.param1));
    return host_res_file_.get();
}

void VEngine::CloseHostResFile() {
    host_res_file_.reset();
    CallHost(Service::kHostResFile);
}

}  // namespace oldpack
