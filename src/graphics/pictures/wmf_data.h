#pragma once

#include "abi/win32.h"
#include "graphics/pictures/image_data.h"

namespace oldpack {

/// A PICT picture turned into a Windows metafile by the host, only to be written as hexadecimal text.
class VWmfData : public VImageData {
public:
    explicit VWmfData(const VImageData& other);
    VWmfData(const VWmfData&) = delete;
    ~VWmfData() override;

    /// Always null.
    std::unique_ptr<VValue> Clone() const override { return nullptr; }
    ImageKind GetImageKind() const override { return ImageKind::kWmf; }
    bool HasData() const override { return true; }
    void SaveAsHex(VStream& stream) const override;

private:
    HMETAFILE metafile_ = nullptr;
};

}  // namespace oldpack
