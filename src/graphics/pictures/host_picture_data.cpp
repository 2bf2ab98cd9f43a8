#include "graphics/pictures/host_picture_data.h"

#include <utility>

#include "host/engine/engine.h"
#include "values/streams/stream.h"

namespace oldpack {

CKIT_VPictureData::CKIT_VPictureData() : picture_(gEngine->NewPicture()) {}

CKIT_VPictureData::~CKIT_VPictureData() {
    if (owns_picture_) gEngine->DisposePicture(picture_);
}

std::unique_ptr<VValue> CKIT_VPictureData::Clone() const {
    const mac::OwnedHandle bytes = gEngine->GetPictureStreamData(picture_);
    if (!bytes) return nullptr;
    auto copy = std::make_unique<CKIT_VPictureData>();
    gEngine->SetPictureStreamData(copy->picture_, mac::HandleLock(bytes.get()).Bytes());
    return copy;
}

VError CKIT_VPictureData::LoadFromStream(VStream& stream, OSType) {
    const VOwnedHandle bytes = ReadStoredBytes(stream);
    if (stream.Ok()) gEngine->SetPictureStreamData(picture_, VHandleLock(bytes).Bytes());
    return stream.GetError();
}

VError CKIT_VPictureData::SaveToStream(VStream& stream, OSType format) const {
    const mac::OwnedHandle bytes = gEngine->GetPictureStreamData(picture_);
    return bytes ? WriteStoredBytes(stream, format, mac::HandleLock(bytes.get()).Bytes()) : kErrorNoMemory;
}

VExtent CKIT_VPictureData::GetSize() const {
    return gEngine->GetPictureSize(picture_);
}

HostPicture CKIT_VPictureData::DetachHandle() {
    owns_picture_ = true;
    return std::exchange(picture_, gEngine->NewPicture());
}

}  // namespace oldpack
