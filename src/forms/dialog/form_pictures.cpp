// The pictures of a form's objects. The host takes PICT data in a handle that ends in six zero bytes.

#include "core/memory/handle_bytes.h"
#include "files/resources/resource_file.h"
#include "forms/dialog/host_form.h"
#include "graphics/pictures/image_data.h"
#include "graphics/pictures/pict_trailer.h"
#include "graphics/pictures/picture.h"
#include "host/engine/engine.h"
#include "host/scrap/clip_scrap.h"

namespace oldpack {
namespace {

PictBytes CopyOf(std::span<const uint8_t> bytes) {
    if (bytes.empty()) return {};
    return {NewLayerHandle(bytes), static_cast<uint32_t>(bytes.size())};
}

PictBytes CopyOfResource(VResourceFile_base* file, int16_t id) {
    if (!file || id == 0) return {};
    return CopyOf(VLockedResource(*file, kPictureFlavor, id).Bytes());
}

}  // namespace

std::unique_ptr<VPicture> VHostForm::GetObjectPicture(Name name) const {
    std::unique_ptr<VValue> value = GetObjectHostValue(name);
    if (!dynamic_cast<VImageData*>(value.get())) return nullptr;
    return std::make_unique<VPicture>(std::unique_ptr<VImageData>(static_cast<VImageData*>(value.release())));
}

void VHostForm::SetObjectPicture(Name name, mac::OwnedHandle picture, uint32_t size) {
    Change(Service::kSetObjectPicture, name, {.handle = WithTrailer(std::move(picture), size).release()});
}

void VHostForm::SetObjectPictureFromResource(Name name, VResourceFile_base* file, int16_t id) {
    PictBytes picture = CopyOfResource(file, id);
    SetObjectPicture(name, std::move(picture.handle), picture.size);
}

void VHostForm::SetObjectPictureFromValue(Name name, const VImageData& picture) {
    PictBytes bytes = VEngine::PictureValueToHandle(picture, true);
    if (bytes.handle) SetObjectPicture(name, std::move(bytes.handle), bytes.size);
}

void VHostForm::SetObjectPictureFromHolder(Name name, const VPicture& holder) {
    if (const VImageData* picture = holder.GetData()) SetObjectPictureFromValue(name, *picture);
}

bool VHostForm::SetObjectPictureFromClipboard(Name name) {
    const VOwnedHandle data = gClipScrap->GetData(kPictureFlavor);
    if (!data) return false;
    PictBytes picture = CopyOf(VHandleLock(data).Bytes());
    SetObjectPicture(name, std::move(picture.handle), picture.size);
    return true;
}

void VHostForm::SetObjectPictureFromRecording(Name name, VPictureRecorder& recorder) {
    mac::OwnedHandle picture = VEngine::RecordingToPictureHandle(recorder);
    if (!picture) return;
    const uint32_t size = mac::GetHandleSize(picture.get());
    SetObjectPicture(name, std::move(picture), size);
}

void VHostForm::SetElementPictureFromResource(Name name, int32_t index, VResourceFile_base* file,
                                              int16_t id) {
    PictBytes bytes = CopyOfResource(file, id);
    const mac::OwnedHandle picture = WithTrailer(std::move(bytes.handle), bytes.size);
    Change(Service::kSetElementPicture, name, {.handle = picture.get(), .param2 = index});
}

}  // namespace oldpack
