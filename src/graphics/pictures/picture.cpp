/*
 * Builds a picture value from raw bytes or from a PICT resource. Every constructor ends in the one
 * that takes image data, which sets the frame to the data's size, or to an empty extent without
 * data.
 */
#include "graphics/pictures/picture.h"

#include "files/resources/resource_file.h"
#include "graphics/pictures/image_data.h"

namespace oldpack {
namespace {

constexpr OSType kPictResource = FourCC("PICT");

std::unique_ptr<VImageData> DataFromBytes(std::span<const uint8_t> bytes, ImageKind kind) {
    std::unique_ptr<VImageData> data = NewImageDataOfKind(kind);
    if (data) data->SetData(bytes);
    return data;
}

std::unique_ptr<VImageData> DataFromResource(VResourceFile_base& file, VResourceHandle handle) {
    // The lock must outlast `SetData`, which reads the resource's bytes in place.
    const VLockedResource resource(file, handle);
    return resource ? DataFromBytes(resource.Bytes(), ImageKind::kPict) : nullptr;
}

}  // namespace

VPicture::VPicture(std::unique_ptr<VImageData> data) : data_(std::move(data)) {
    const VExtent size = data_ ? data_->GetSize() : VExtent();
    bounds_.SetSize(size.width, size.height);
}

VPicture::VPicture(std::span<const uint8_t> bytes, ImageKind kind) : VPicture(DataFromBytes(bytes, kind)) {}

VPicture::VPicture(VResourceFile_base& file, int16_t id)
    : VPicture(DataFromResource(file, file.GetResource(kPictResource, id))) {}

VPicture::VPicture(VResourceFile_base& file, std::wstring_view name)
    : VPicture(DataFromResource(file, file.GetNamedResource(kPictResource, name))) {}

// Defined here because the header only declares `VImageData`, and `data_` needs the whole type to
// delete it.
VPicture::~VPicture() = default;

}  // namespace oldpack
