#include "values/arrays/image_array.h"

#include <utility>

#include "graphics/pictures/image_data.h"

namespace oldpack {

std::unique_ptr<VValue> VArrayImage::Clone() const {
    return std::make_unique<VArrayImage>(*this);
}

VImageData* VArrayImage::GetImagePtr(int32_t index) const {
    const auto* element = Find(index);
    return element ? static_cast<VImageData*>(element->get()) : nullptr;
}

std::unique_ptr<VImageData> VArrayImage::DetachImage(int32_t index) {
    auto* element = Find(index);
    return std::unique_ptr<VImageData>(element ? static_cast<VImageData*>(element->release()) : nullptr);
}

void VArrayImage::SetImageAt(std::unique_ptr<VImageData> image, int32_t index) {
    if (auto* element = Find(index)) *element = std::move(image);
}

void VArrayImage::SetImageCopyAt(const VImageData& image, int32_t index) {
    SetValueAt(index, image);
}

int32_t VArrayImage::AppendImage(std::unique_ptr<VImageData> image, Propagate propagate) {
    return Append(propagate, [&] { SetImageAt(std::move(image), kCurrent); });
}

void VArrayImage::ValueAt(int32_t index, VValue& target) const {
    if (const VImageData* image = GetImagePtr(index)) {
        target.FromValue(*image);
    } else {
        target.Clear();
    }
}

void VArrayImage::SetValueAt(int32_t index, const VValue& source) {
    if (auto* element = Find(index))
        *element = source.GetKind() == ValueKind::kPicture ? source.Clone() : nullptr;
}

}  // namespace oldpack
