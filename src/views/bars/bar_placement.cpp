/*
 * Reads the placement at the start of a bar's resource, and rewrites it in place for a caller that
 * changes some of it.
 */
#include "views/bars/bar_placement.h"

#include <cstring>

#include "views/toolkit_resources.h"

namespace oldpack {

VBarPlacement ReadBarPlacement(VResourceReader& resource) {
    const uint8_t side = resource.U8();
    // Sides 0 to 4 are kept; 5 and above become the top.
    return {side < kDockSideCount ? DockSide{side} : DockSide::kTop, resource.U8(), resource.I32(),
            resource.I32()};
}

void ChangeBarPlacement(VResourceFile_rw& file, OSType type, int16_t id,
                        const std::function<void(VBarPlacement&)>& change) {
    const VLockedResource resource(file, type, id);
    // This also stops at a resource too short for a placement, which the copies would overrun.
    if (resource.Bytes().size() < sizeof(VBarPlacement)) return;
    VBarPlacement placement;
    std::memcpy(&placement, resource.Bytes().data(), sizeof placement);
    change(placement);
    std::memcpy(resource.Bytes().data(), &placement, sizeof placement);
    file.WriteResource(resource.GetHandle());
}

}  // namespace oldpack
