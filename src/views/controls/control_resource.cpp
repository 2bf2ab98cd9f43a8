/*
 * Binds a new control to its command and reads the fields that control resources share: a command
 * number and the four numbers of a rectangle, 4 bytes each.
 */
#include "views/controls/control_resource.h"

#include <algorithm>

namespace oldpack {

VControlResource::VControlResource(const VControlSource& source, OSType type, size_t size)
    : VResourceReader(*source.file, type, source.id) {
    Require(size);
    stored_command_ = I32();
    command_ = source.command != command_id::kNone ? source.command : stored_command_;
    // Bars add the sizes of their items up, so those are held to what a window can show.
    bounds_.left = I32();
    bounds_.top = I32();
    // A stored width of 70000 becomes 32767, and one of -5 becomes 0.
    bounds_.width = std::clamp<int32_t>(I32(), 0, INT16_MAX);
    bounds_.height = std::clamp<int32_t>(I32(), 0, INT16_MAX);
}

std::unique_ptr<VControlResource> BindToSource(VControl& control, const VControlSource& source, OSType type,
                                               size_t size, const VRect& fallback_bounds) {
    // Bound before the resource is looked at, so the source's command holds even when that cannot
    // be read. On success the bounds are left for the caller to set.
    control.SetCommand(source.command);
    if (!source.NamesResource()) return nullptr;
    auto resource = std::make_unique<VControlResource>(source, type, size);
    if (!resource->Ok()) {
        control.SetBounds(fallback_bounds, RedrawMode::kInvalidate);
        return nullptr;
    }
    control.SetCommand(resource->GetCommandID());
    return resource;
}

}  // namespace oldpack
