#include "graphics/painter/picture_recorder.h"
#include "graphics/pictures/emf_data.h"
#include "graphics/pictures/pict_data.h"
#include "host/engine/engine.h"

namespace oldpack {
namespace {

constexpr uint32_t kTrailerSize = 6;

mac::OwnedHandle WithTrailer(mac::OwnedHandle handle) {
    if (handle && !mac::SetHandleSize(handle.get(), mac::GetHandleSize(handle.get()) + kTrailerSize)) return nullptr;
    return handle;
}

}  // namespace

mac::OwnedHandle VEngine::PictureDataToHandle(const VImageData& picture) {
    return VPictData(picture).CopyToLayerHandle();
}

PictBytes VEngine::PictureValueToHandle(const VImageData& picture, bool with_trailer) {
    mac::OwnedHandle handle = PictureDataToHandle(picture);
    const uint32_t size = handle ? mac::GetHandleSize(handle.get()) : 0;
    if (with_trailer && picture.GetImageKind() == ImageKind::kPict) handle = WithTrailer(std::move(handle));
    if (!handle) return {};
    return {std::move(handle), size};
}

mac::OwnedHandle VEngine::NewPictureDataHandleWithTrailer(const VImageData& picture) {
    return WithTrailer(PictureDataToHandle(picture));
}

mac::OwnedHandle VEngine::RecordingToPictureHandle(VPictureRecorder& recorder) {
    const std::unique_ptr<VEmfData> metafile = recorder.GetPictureData();
    return metafile ? PictureDataToHandle(*metafile) : nullptr;
}

HostPicture VEngine::RecordingToHostPicture(VPictureRecorder& recorder) {
    return PictureToHostPicture(recorder.GetPictureData().get());
}

}  // namespace oldpack
