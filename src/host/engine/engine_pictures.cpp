#include "graphics/pictures/emf_data.h"
#include "graphics/pictures/host_picture_data.h"
#include "host/engine/engine.h"
#include "host/engine/host_call.h"

namespace oldpack {
namespace {

HostPicture CallWithPicture(Service service, HostPicture picture) {
    WideServiceRecord record;
    record.picture = picture;
    CallHost(service, record);
    return record.picture;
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
    CallHost(Service::kNewPicture, record);
    return record.picture;
}

HostPicture VEngine::DuplicatePicture(HostPicture picture) {
    return CallWithPicture(Service::kDuplicatePicture, picture);
}

void VEngine::DisposePicture(HostPicture picture) {
    CallWithPicture(Service::kDisposePicture, picture);
}

HostPicture VEngine::PictureToHostPicture(const VImageData* picture) {
    if (const auto* kept = dynamic_cast<const CKIT_VPictureData*>(picture))
        return DuplicatePicture(kept->GetHandle());
    if (const auto* metafile = dynamic_cast<const VEmfData*>(picture)) return NewPicture(metafile->GetBits());
    return nullptr;
}

HostPicture VEngine::CopyPicture(HostPicture picture, int32_t option) {
    WideServiceRecord record = {.picture = picture, .main = {.param1 = option}};
    CallHost(Service::kCopyPicture, record);
    return record.picture;
}

mac::OwnedHandle VEngine::GetPictureFieldData(HostPicture picture) {
    WideServiceRecord record = {.picture = picture};
    return FetchData(Service::kGetPictureFieldData, record);
}

void VEngine::SetPictureFieldData(HostPicture picture, std::span<const uint8_t> bytes) {
    WideServiceRecord record = {.picture = picture,
                                .pointer = const_cast<uint8_t*>(bytes.data()),
                                .main = {.param1 = std::ssize(bytes)}};
    CallHost(Service::kSetPictureFieldData, record);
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
