#include "abi/mac_layer/pictures.h"
#include "core/byte_order.h"
#include "graphics/painter/picture_recorder.h"
#include "graphics/pictures/emf_data.h"
#include "graphics/pictures/pict_data.h"
#include "graphics/pictures/pict_trailer.h"
#include "host/engine/engine.h"
#include "metafile/player.h"

namespace oldpack {
namespace {

mac::OwnedHandle RecordThroughLayer(const VEmfData& data) {
    const VExtent extent = data.GetSize();
    const mac::Port port = mac::OpenPicture(extent.width, extent.height);
    if (!port) return nullptr;
    metafile::Play(mac::GetPortDC(port), data.GetHandle(), {0, 0, extent.width, extent.height});
    mac::OwnedHandle picture(mac::ClosePicture(port));
    const uint32_t size = mac::GetHandleSize(picture.get());
    picture = WithTrailer(std::move(picture), size);
    if (picture) StoreScalar(*picture, static_cast<uint16_t>(size + kPictTrailerSize));
    return picture;
}

}  // namespace

mac::OwnedHandle VEngine::PictureDataToHandle(const VImageData& picture, PictRecorder recorder) {
    if (recorder == PictRecorder::kEmulationLayer && picture.GetImageKind() == ImageKind::kEmf) {
        return RecordThroughLayer(static_cast<const VEmfData&>(picture));
    }
    return VPictData(picture).CopyToLayerHandle();
}

PictBytes VEngine::PictureValueToHandle(const VImageData& picture, bool with_trailer, PictRecorder recorder) {
    mac::OwnedHandle handle = PictureDataToHandle(picture, recorder);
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
    return metafile ? PictureDataToHandle(*metafile, PictRecorder::kEmulationLayer) : nullptr;
}

HostPicture VEngine::RecordingToHostPicture(VPictureRecorder& recorder) {
    return PictureToHostPicture(recorder.GetPictureData().get()).Or(nullptr);
}

}  // namespace oldpack
