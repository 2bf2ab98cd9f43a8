#include "host/scrap/clip_scrap.h"

#include <algorithm>

#include "graphics/pictures/image_data.h"
#include "host/engine/engine.h"

namespace oldpack {

VClipScrap::VClipScrap() : pasteboard_(gEngine->GetClipboardRef()) {}

void VClipScrap::RegisterFlavor(OSType flavor) {
    const auto known = std::ranges::find(flavors_, flavor, &Flavor::code);
    if (known == flavors_.end()) return flavors_.push_back({flavor});
    ++known->registrations;
}

void VClipScrap::UnregisterFlavor(OSType flavor) {
    const auto known = std::ranges::find(flavors_, flavor, &Flavor::code);
    if (known != flavors_.end() && --known->registrations < 1) flavors_.erase(known);
}

int32_t VClipScrap::UpdateAvailableFlavors() {
    int32_t count = 0;
    for (Flavor& flavor : flavors_) count += flavor.available = HasFlavor(flavor.code);
    return count;
}

OSType VClipScrap::GetAvailableFlavor(int32_t index) const {
    for (const Flavor& flavor : flavors_) {
        if (flavor.available && --index == 0) return flavor.code;
    }
    return 0;
}

void VClipScrap::Clear() {
    gEngine->ClearScrap(pasteboard_);
}

bool VClipScrap::HasFlavorNamed(const VStringView& name) {
    return gEngine->ScrapHasData(pasteboard_, name);
}

uint32_t VClipScrap::GetDataSizeNamed(const VStringView& name) {
    return gEngine->GetScrapDataSize(pasteboard_, name);
}

VOwnedHandle VClipScrap::GetDataNamed(const VStringView& name) {
    return gEngine->GetScrapData(pasteboard_, name);
}

bool VClipScrap::PutDataNamed(const VStringView& name, std::span<const uint8_t> data) {
    return gEngine->PutScrapData(pasteboard_, name, data);
}

bool VClipScrap::PutPicture(const VImageData& picture) {
    if (picture.GetImageKind() != ImageKind::kHostPicture) return VScrap::PutPicture(picture);
    return gEngine->PutScrapPicture(pasteboard_, picture);
}

std::unique_ptr<VImageData> VClipScrap::GetPicture() {
    return gEngine->GetScrapPicture(pasteboard_);
}

}  // namespace oldpack
