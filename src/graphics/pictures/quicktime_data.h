#pragma once

#include "graphics/pictures/image_data.h"

namespace oldpack {

/// A picture kept by the media services. This system has none to keep it, so the value never holds data:
/// whatever it is set from, it stays empty.
class VQTimeData : public VImageData {
public:
    std::unique_ptr<VValue> Clone() const override { return std::make_unique<VQTimeData>(); }
    /// Reads the whole stored form, and answers `kErrorNotSupported` when that holds a picture.
    VError LoadFromStream(VStream& stream, OSType format = 0) override;

    ImageKind GetImageKind() const override { return ImageKind::kQuickTime; }
    bool HasData() const override { return false; }
};

}  // namespace oldpack
