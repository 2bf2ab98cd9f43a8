#include "forms/area/plug_in_properties.h"

#include <algorithm>

#include "core/memory/memory_manager.h"
#include "files/resources/resource_file.h"
#include "forms/area/area_creation.h"
#include "forms/area/plug_in_doc_mgr.h"
#include "host/engine/engine.h"
#include "host/package/package.h"

namespace oldpack {

VPlugInProperties::~VPlugInProperties() {
    const std::span<const uint8_t> data = new_data_ ? std::span<const uint8_t>(*new_data_) : DataOf(record_);
    const auto size = static_cast<int32_t>(data.size());
    // `VDesignPlugIn::ReleaseData` reads a type code from it, however short the data are.
    void* block = size > 0 ? gMemoryMgr->NewPtrClear(std::max<int32_t>(size, sizeof(OSType))) : nullptr;
    if (size > 0 && !block) return;
    std::ranges::copy(data, static_cast<uint8_t*>(block));
    record_.data = block;
    record_.data_size = size;
}

void VPlugInProperties::ShowDialog() {
    gEngine->Alert(gPackage->GetResourceFile().GetNamedString(L"NoProperties", 0));
}

std::pair<OSType, int32_t> VPlugInProperties::GetDataTypeAndVersion() const {
    return {manager_.GetDataType(), manager_.GetDataVersion()};
}

std::span<const uint8_t> VPlugInProperties::GetCurrentData() const {
    return new_data_ ? std::span<const uint8_t>(*new_data_) : manager_.AcceptedData(record_);
}

}  // namespace oldpack
