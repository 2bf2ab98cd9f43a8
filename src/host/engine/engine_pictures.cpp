#include "core/memory/handle_bytes.h"
#include "graphics/pictures/emf_data.h"
#include "graphics/pictures/host_picture_data.h"
#include "host/engine/engine.h"
#include "host/engine/host_call.h"

namespace oldpack {
namespace {

/// Null when the host refuses. The record then still has what was sent, which stays its owner's.
HostPicture AskForPicture(Service service, WideServiceRecord& record) {
    return CallHost(service, record) ? record.picture : nullptr;
}

mac::OwnedHandle FetchData(Service service, WideServiceRecord& record) {
    CallHost(service, record);
    return mac::OwnedHandle(static_cast<mac::Handle>(record.main.handle));
}

}  // namespace

HostPicture VEngine::NewPicture(std::span<const uint8_t> data) {
    WideServiceRecord record;
    record.pointer = const_cast<uint8_t*>(data.data());
    record.main.param1 = std::ssize(data);
    return AskForPicture(Service::kNewPicture, record);
}

HostPicture VEngine::DuplicatePicture(HostPicture picture) {
    WideServiceRecord record = {.picture = picture};
    return AskForPicture(Service::kDuplicatePicture, record);
}

void VEngine::DisposePicture(HostPicture picture) {
    WideServiceRecord record = {.picture = picture};
    CallHost(Service::kDisposePicture, record);
}

VAnswer<HostPicture> VEngine::PictureToHostPicture(const VImageData* picture) {
    const auto* kept = dynamic_cast<const CKIT_VPictureData*>(picture);
    const auto* metafile = dynamic_cast<const VEmfData*>(picture);
    if (kept && !kept->IsKeptByHost()) return std::nullopt;
    if (!metafile && !(kept && kept->GetHandle())) return HostPicture();
    const HostPicture made = kept ? DuplicatePicture(kept->GetHandle()) : NewPicture(metafile->GetBits());
    if (!made) return std::nullopt;
    return made;
}

HostPicture VEngine::CopyPicture(HostPicture picture, int32_t option) {
    WideServiceRecord record = {.picture = picture, .main = {.param1 = option}};
    return AskForPicture(Service::kCopyPicture, record);
}

mac::OwnedHandle VEngine::GetPictureFieldData(HostPicture picture) {
    WideServiceRecord record = {.picture = picture};
    return FetchData(Service::kGetPictureFieldData, record);
}

bool VEngine::SetPictureFieldData(HostPicture picture, std::span<const uint8_t> bytes) {
    WideServiceRecord record = {.picture = picture,
                                .pointer = const_cast<uint8_t*>(bytes.data()),
                                .main = {.param1 = std::ssize(bytes)}};
    return CallHost(Service::kSetPictureFieldData, record) ||
           CopyOfBytes(GetPictureFieldData(picture).get()).empty() == bytes.empty();
}

mac::OwnedHandle VEngine::GetPictureData(HostPicture picture) {
    WideServiceRecord record = {.picture = picture};
    return FetchData(Service::kGetPictureData, record);
}

mac::OwnedHandle VEngine::GetPictureTypedData(HostPicture picture, VString& type) {
    WideServiceRecord record = {.picture = picture};
    mac::OwnedHandle data = FetchData(Service::kGetPictureTypedData, record);
    FromTextField(record.first_text, type);
    return data;
}

}  // namespace oldpack
