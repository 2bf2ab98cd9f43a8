#include "graphics/painter/picture_recorder.h"
#include "graphics/pictures/emf_data.h"
#include "graphics/pictures/pict_data.h"
#include "graphics/pictures/pict_trailer.h"
#include "host/engine/engine.h"

namespace oldpack {

mac::OwnedHandle VEngine::PictureDataToHandle(const VImageData& picture) {
    return VPictData(picture).CopyToLayerHandle();
}

PictBytes VEngine::PictureValueToHandle(const VImageData& picture, bool with_trailer) {
    mac::OwnedHandle handle = PictureDataToHandle(picture);
    const uint32_t size = handle ? mac::GetHandleSize(handle.get()) : 0;
    if (with_trailer && picture.GetImageKind() == ImageKind::kPict)
        handle = WithTrailer(std::move(handle), size);
    if (!handle) return {};
    return {std::move(handle), size};
}

mac::OwnedHandle VEngine::NewPictureDataHandleWithTrailer(const VImageData& picture) {
    PictBytes data = PictureValueToHandle(picture, false);
    return WithTrailer(std::move(data.handle), data.size);
}

mac::OwnedHandle VEngine::RecordingToPictureHandle(VPictureRecorder& recorder) {
    const std::unique_ptr<VEmfData> metafile = recorder.GetPictureData();
    return metafile ? PictureDataToHandle(*metafile) : nullptr;
}

HostPicture VEngine::RecordingToHostPicture(VPictureRecorder& recorder) {
    return PictureToHostPicture(recorder.GetPictureData().get());
}

}  // namespace oldpack
