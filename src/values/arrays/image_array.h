#pragma once

#include <cstdint>
#include <memory>

#include "values/arrays/array_of.h"

namespace oldpack {

class VImageData;

/// Pictures that the array owns; an element may be missing. It has no order and cannot be streamed.
class VArrayImage final : public VArrayOf<std::unique_ptr<VValue>> {
public:
    explicit VArrayImage(int32_t count = 0) : VArrayOf(count) {}

    std::unique_ptr<VValue> Clone() const override;
    ValueKind GetKind() const override { return ValueKind::kPictureArray; }
    bool IsComparable() const override { return false; }
    int32_t FindValue(const VValue&, VArraySearch = {}) const override { return kNotFound; }
    VError LoadFromStream(VStream&, OSType = 0) override { return kErrorNotSupported; }
    VError SaveToStream(VStream&, OSType = 0) const override { return kErrorNotSupported; }

    /// Null for a missing element. The picture lives until the element changes.
    [[nodiscard]] VImageData* GetImagePtr(int32_t index) const;
    /// Leaves the element missing.
    [[nodiscard]] std::unique_ptr<VImageData> DetachImage(int32_t index);
    void SetImageAt(std::unique_ptr<VImageData> image, int32_t index);
    void SetImageCopyAt(const VImageData& image, int32_t index);
    int32_t AppendImage(std::unique_ptr<VImageData> image, Propagate propagate = Propagate::kNo);

private:
    void ValueAt(int32_t index, VValue& target) const override;
    int32_t CompareAt(int32_t, const VValue&, CaseMode) const override { return kNotComparable; }
    /// Anything but a picture leaves the element missing.
    void SetValueAt(int32_t index, const VValue& source) override;

    int32_t CompareElements(int32_t, int32_t) const override { return kNotComparable; }
    int64_t GetLeastStreamSize(int64_t) const override { return 0; }
    void LoadElements(VStream&) override {}
    void SaveElements(VStream&) const override {}
};

}  // namespace oldpack
