#pragma once

#include "graphics/pictures/image_data.h"
#include "graphics/pictures/quicktime_glue.h"

namespace oldpack {

/// A PICT picture kept by the media services. Where there are none to keep it, the value stays empty whatever
/// it is set from.
class VQTimeData : public VImageData {
public:
    std::unique_ptr<VValue> Clone() const override;
    /// Reads the whole stored form, and answers `kErrorNotSupported` when that holds a picture.
    VError LoadFromStream(VStream& stream, OSType format = 0) override;
    VError SaveToStream(VStream& stream, OSType format = 0) const override;

    ImageKind GetImageKind() const override { return ImageKind::kQuickTime; }
    bool HasData() const override { return handle_ != nullptr; }
    VExtent GetSize() const override;
    uint32_t GetImageDataSize() const override { return QTGetHandleSize(handle_.get()); }

    void SetData(std::span<const uint8_t> bytes) override { handle_ = QTNewHandleFromBytes(bytes); }
    /// Takes PICT pictures, enhanced metafiles and its own kind.
    void SetFromImage(const VImageData& other) override;

    bool ContainsQuickTime() const;
    bool HasMarkerComment() const;

private:
    std::vector<uint8_t> GetBytes() const { return QTCopyOfBytes(handle_.get()); }

    OwnedMediaHandle handle_;
};

}  // namespace oldpack
