#include <cstring>
#include <utility>

#include "abi/pict_format.h"
#include "graphics/pictures/emf_data.h"
#include "graphics/pictures/host_picture_data.h"
#include "host/engine/engine.h"
#include "host/engine/host_call.h"

namespace oldpack {
namespace {

HostPicture PictureAt(void* const* parameters, int index) {
    HostPicture picture = nullptr;
    std::memcpy(&picture, parameters[index], sizeof picture);
    return picture;
}

HostPicture NewPictureFromMetafile(const VEmfData& metafile) {
    WideServiceRecord record = {.pointer = ::CopyEnhMetaFileW(metafile.GetHandle(), nullptr)};
    return CallHost(Service::kNewPictureFromMetafile, record) ? record.picture : nullptr;
}

/// The host takes the handle over.
HostPicture NewPictureFromPict(mac::OwnedHandle pict) {
    WideServiceRecord record = {.main = {.handle = pict.release()}};
    return CallHost(Service::kNewPictureFromPict, record) ? record.picture : nullptr;
}

HostPicture NewPictureWithBigEndianHeader(const VImageData& picture) {
    const mac::OwnedHandle pict = VEngine::PictureDataToHandle(picture);
    const mac::HandleLock bytes(pict.get());
    if (bytes.Size() >= kPictHeaderSize) {
        for (size_t i = 0; i < kPictHeaderSize; i += sizeof(int16_t))
            std::swap(bytes.Data()[i], bytes.Data()[i + 1]);
    }
    return gEngine->NewPicture(bytes.Bytes());
}

}  // namespace

std::unique_ptr<VImageData> VEngine::GetPictureParameter(void* const* parameters, int index) {
    const HostPicture picture = PictureAt(parameters, index);
    const HostPicture copy = picture ? DuplicatePicture(picture) : nullptr;
    return copy ? std::make_unique<CKIT_VPictureData>(copy, true) : nullptr;
}

mac::OwnedHandle VEngine::GetPictureParameterData(void* const* parameters, int index) {
    return GetPictureData(PictureAt(parameters, index));
}

void VEngine::SetPictureResult(HostPicture& result, const VImageData* picture, int32_t option) {
    const auto* kept = dynamic_cast<const CKIT_VPictureData*>(picture);
    // An empty field has no host picture.
    if (!picture || !picture->HasData() || (kept && !kept->GetHandle())) {
        result = NewPicture();
    } else if (const auto* metafile = dynamic_cast<const VEmfData*>(picture)) {
        result = NewPictureFromMetafile(*metafile);
    } else if (kept) {
        result = CopyPicture(kept->GetHandle(), option);
    } else {
        result = NewPictureFromPict(PictureDataToHandle(*picture));
    }
}

int32_t VEngine::PictureService668(const VImageData* picture, const VStringView& first,
                                   const VStringView& second) {
    if (!picture) return -1;
    const auto* kept = dynamic_cast<const CKIT_VPictureData*>(picture);
    const HostText text = NewHostText(first).Or({});
    WideServiceRecord record = {
        .host_text = text, .picture = kept ? kept->GetHandle() : NewPictureWithBigEndianHeader(*picture)};
    ToTextField(second, record.second_text);
    CallHost(Service::kPicture668, record);
    DisposeHostText(text);
    return record.main.long_value;
}

}  // namespace oldpack
