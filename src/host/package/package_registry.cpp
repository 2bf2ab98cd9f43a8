#include "host/package/package.h"

namespace oldpack {
namespace {

/// Outlives the package, so that a reference kept from an earlier run names nothing.
uint32_t gLastSerial = 0;

}  // namespace

uint32_t VPackage::RegisterObject(AreaRole role, IAreaObject& object) {
    for (;;) {
        gLastSerial = gLastSerial % kAreaSerialMask + 1;
        const uint32_t reference = static_cast<uint32_t>(role) | gLastSerial;
        if (objects_.try_emplace(reference, &object).second) return reference;
    }
}

void VPackage::UnregisterObject(uint32_t reference) {
    if (FindObject(reference) == current_area_) current_area_ = nullptr;
    objects_.erase(reference);
}

IAreaObject* VPackage::FindObject(uint32_t reference) const {
    const auto found = objects_.find(reference);
    return found == objects_.end() ? nullptr : found->second;
}

std::vector<uint32_t> VPackage::ReferencesOf(AreaRole role) const {
    std::vector<uint32_t> references;
    for (auto entry = objects_.lower_bound(static_cast<uint32_t>(role));
         entry != objects_.end() && RoleOfReference(entry->first) == role; ++entry) {
        references.push_back(entry->first);
    }
    return references;
}

IAreaObject* VPackage::FindFocusedArea(const VWindow* window) const {
    for (const uint32_t reference : ReferencesOf(AreaRole::kForm)) {
        IAreaObject* area = FindObject(reference);
        if (area->GetWindow() == window && area->HasFocus()) return area;
    }
    return nullptr;
}

IAreaObject* VPackage::FindFormAreaForObject(uint32_t reference) const {
    const IAreaObject* object = FindObject(reference);
    return object ? FindFormAreaForWindow(object->GetWindow()) : nullptr;
}

IAreaObject* VPackage::FindFormAreaForWindow(const VWindow* window) const {
    if (!window) return nullptr;
    for (const uint32_t reference : ReferencesOf(AreaRole::kForm)) {
        if (IAreaObject* area = FindObject(reference); area->GetWindow() == window) return area;
    }
    return nullptr;
}

}  // namespace oldpack
