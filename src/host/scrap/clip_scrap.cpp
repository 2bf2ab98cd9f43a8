#include "host/scrap/clip_scrap.h"

#include <algorithm>

#include "host/engine/engine.h"

namespace oldpack {

VClipScrap::VClipScrap() : VHostScrap(gEngine->GetClipboardRef()) {}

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
    for (Flavor& flavor : flavors_) count += flavor.available = HasFlavor(flavor.code).Or(false);
    return count;
}

OSType VClipScrap::GetAvailableFlavor(int32_t index) const {
    for (const Flavor& flavor : flavors_) {
        if (flavor.available && --index == 0) return flavor.code;
    }
    return 0;
}

bool VClipScrap::Clear() {
    return gEngine->ClearScrap(pasteboard_);
}

}  // namespace oldpack
