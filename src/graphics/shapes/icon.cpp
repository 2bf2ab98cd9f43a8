/*
 * Finds a colour icon in a chain of resource files, decodes it and can record it as a picture.
 * Load passes the resource's bytes to SetRecord, which stores bounds and image together or, if
 * decoding fails, neither. Copies share the decoded image, which is never changed.
 */
#include "graphics/shapes/icon.h"

#include <array>

#include "abi/color_icon.h"
#include "core/memory/memory_manager.h"
#include "files/resources/design_res_file.h"
#include "graphics/painter/picture_recorder.h"
#include "graphics/pictures/picture.h"
#include "graphics/shapes/icon_image.h"
#include "host/engine/engine.h"

namespace oldpack {
namespace {

/// Any of them may be null.
std::array<VResourceFile_base*, 3> FilesToSearch(VResourceFile_base* first) {
    return {first, gEngine ? gEngine->GetDesignResFile() : nullptr, gResourceChainFile};
}

}  // namespace

VIcon::VIcon(VResourceFile_base* file, int16_t id) : resource_id_(id) {
    for (VResourceFile_base* candidate : FilesToSearch(file)) {
        // The first file that has the resource ends the search, even if its record can't be
        // decoded.
        if (candidate && Load(*candidate)) return;
    }
}

VIcon::VIcon(VResourceFile_base* file, std::wstring_view name) {
    for (VResourceFile_base* candidate : FilesToSearch(file)) {
        if (candidate) resource_id_ = candidate->GetResourceIDForName(kColorIconType, name);
        // A null file also ends up here, as the number is still unset.
        if (resource_id_ == kNoResource) continue;
        Load(*candidate);
        return;
    }
}

VIcon::VIcon(std::span<const uint8_t> record) {
    SetRecord(record);
}

VIcon::VIcon(const VIcon& other)
    : VShape({{}, other.Bounds().Size()}), image_(other.image_), resource_id_(other.resource_id_) {}

bool VIcon::Load(VResourceFile_base& file) {
    const VResourceHandle resource = file.GetResource(kColorIconType, resource_id_);
    if (!resource) return false;
    // Detaching passes the handle to this owner, which releases it once the record is decoded.
    const VOwnedHandle record(file.DetachResource(resource));
    SetRecord(VHandleLock(record).Bytes());
    return true;
}

void VIcon::SetRecord(std::span<const uint8_t> record) {
    if (std::optional<IconImage> image = IconImage::Decode(record)) {
        bounds_ = VRect({}, image->size);
        image_ = std::make_shared<const IconImage>(std::move(*image));
    }
}

std::unique_ptr<VPicture> VIcon::MakePicture(ColorRef back_color) const {
    // The copy lies at (0, 0), so the picture doesn't depend on where this icon was moved.
    const VIcon at_corner(*this);
    VPictureRecorder recorder(nullptr, at_corner.Bounds());
    recorder.SetFillBackColorRGB(back_color);
    recorder.EraseRect(at_corner.Bounds());
    recorder.DrawIcon(at_corner);
    return recorder.GetPicture();
}

}  // namespace oldpack
