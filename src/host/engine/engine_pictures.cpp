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
    if (const auto* kept = dynamic_cast<const CKIT_VPictureData*>(picture)) return DuplicatePicture(kept->GetHandle());
    if (const auto* metafile = dynamic_cast<const VEmfData*>(picture)) return NewPicture(metafile->GetBits());
    return nullptr;
}

}  // namespace oldpack
