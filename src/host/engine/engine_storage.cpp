#include "abi/mac_layer/memory.h"
#include "core/memory/handle_bytes.h"
#include "files/fs/file_kind_table.h"
#include "host/engine/engine.h"
#include "host/engine/host_call.h"
#include "host/package/package.h"

namespace oldpack {
namespace {

mac::OwnedHandle TakeHandle(const ServiceRecord& answer) {
    return mac::OwnedHandle(static_cast<mac::Handle>(answer.handle));
}

bool ReadNamed(std::vector<uint8_t>& data, std::wstring_view name, VExtensionCode extension, OSType creator) {
    WideServiceRecord record;
    ToTextField(name, record.first_text);
    record.main.param3 = extension;
    record.main.param4 = creator;
    const bool succeeded = CallHost(Service::kReadHostData, record);
    if (const mac::OwnedHandle handle = TakeHandle(record.main); handle && succeeded)
        data = CopyOfBytes(handle.get());
    return succeeded;
}

}  // namespace

bool VEngine::ReadHostData(std::vector<uint8_t>& data, const VStringView& name, OSType file_kind,
                           OSType creator) {
    const VExtensionCode extension = gFileKinds.GetExtensionForKind(file_kind);
    return ReadNamed(data, name, extension, creator) ||
           ReadNamed(data, std::wstring(name.View()) + L'.' + GetExtensionText(extension), extension,
                     creator);
}

bool VEngine::WriteHostData(std::span<const uint8_t> data, const VStringView& name, OSType file_kind,
                            OSType creator) {
    WideServiceRecord record;
    ToTextField(name, record.first_text);
    record.main.handle = const_cast<uint8_t*>(data.data());
    record.main.param2 = std::ssize(data);
    record.main.param3 = gFileKinds.GetMacTypeForKind(file_kind);
    record.main.param4 = creator;
    return CallHost(Service::kWriteHostData, record);
}

VAnswer<bool> VEngine::HostDataExists(const VStringView& name) {
    WideServiceRecord record;
    ToTextField(name, record.first_text);
    if (!CallHostForAnswer(Service::kHostDataExists, record,
                           [](WideServiceRecord& marked) { marked.main.param1 = -1; }))
        return std::nullopt;
    return record.main.param1 != 0;
}

std::optional<std::vector<uint8_t>> VEngine::LoadPackageData(int32_t index, int16_t argument) {
    if (!has_host_storage_) return std::nullopt;
    ServiceRecord record = {.param1 = gPackage->GetResourceID(), .param3 = index, .param4 = argument};
    if (!CallHost(Service::kLoadPackageData, record)) return std::nullopt;
    return CopyOfBytes(TakeHandle(record).get());
}

bool VEngine::SavePackageData(int32_t index, int16_t argument, HostHandle data, int32_t value) {
    if (!has_host_storage_) return false;
    ServiceRecord record = {.handle = data,
                            .param1 = gPackage->GetResourceID(),
                            .param2 = value,
                            .param3 = index,
                            .param4 = argument};
    return CallHost(Service::kSavePackageData, record);
}

}  // namespace oldpack
