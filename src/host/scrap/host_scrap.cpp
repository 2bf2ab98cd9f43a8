#include "host/scrap/host_scrap.h"

#include "graphics/pictures/image_data.h"
#include "host/engine/engine.h"

namespace oldpack {

VAnswer<bool> VHostScrap::HasFlavorNamed(const VStringView& name) {
    return gEngine->ScrapHasData(pasteboard_, name);
}

uint32_t VHostScrap::GetDataSizeNamed(const VStringView& name) {
    return gEngine->GetScrapDataSize(pasteboard_, name);
}

VOwnedHandle VHostScrap::GetDataNamed(const VStringView& name) {
    return gEngine->GetScrapData(pasteboard_, name);
}

bool VHostScrap::PutDataNamed(const VStringView& name, std::span<const uint8_t> data) {
    return gEngine->PutScrapData(pasteboard_, name, data);
}

bool VHostScrap::PutPicture(const VImageData& picture) {
    if (picture.GetImageKind() != ImageKind::kHostPicture) return VScrap::PutPicture(picture);
    return gEngine->PutScrapPicture(pasteboard_, picture);
}

std::unique_ptr<VImageData> VHostScrap::GetPicture() {
    return gEngine->GetScrapPicture(pasteboard_);
}

VDragScrap::VDragScrap(void* drag) : VHostScrap(drag ? gEngine->GetDragPasteboard(drag) : nullptr) {}

}  // namespace oldpack
