#pragma once

#include <vector>

#include "abi/mac_layer/memory.h"
#include "graphics/pictures/image_data.h"

namespace oldpack {

class VEmfData;

/// A PICT picture. In memory its 10-byte header is in this machine's byte order and the opcodes after it
/// are big-endian; stored, and as text, all of it is big-endian.
class VPictData : public VImageData {
public:
    VPictData();
    explicit VPictData(std::span<const uint8_t> bytes);
    explicit VPictData(VOwnedHandle handle);
    explicit VPictData(const VImageData& other);
    explicit VPictData(VFile& file);
    VPictData(const VPictData& other);
    ~VPictData() override;

    std::unique_ptr<VValue> Clone() const override;
    VError LoadFromStream(VStream& stream, OSType format = 0) override;
    VError SaveToStream(VStream& stream, OSType format = 0) const override;

    ImageKind GetImageKind() const override { return ImageKind::kPict; }
    bool HasData() const override { return handle_ != nullptr; }
    VExtent GetSize() const override;

    /// The picture, which stays the value's; null without data.
    VHandle GetHandle() const { return handle_; }
    /// A copy for the host; null without data.
    mac::OwnedHandle CopyToLayerHandle() const;
    /// Hands the handle to the caller and leaves the value without data.
    [[nodiscard]] VHandle DetachHandle();
    /// Takes the picture over if `owns` is set. Here and in `SetData`, less than a header is no data.
    void SetHandle(VHandle handle, bool owns);
    void SetData(std::span<const uint8_t> bytes) override;
    /// Takes PICT pictures and enhanced metafiles.
    void SetFromImage(const VImageData& other) override;
    /// Converts the bytes of another kind of image through the media services.
    void SetFromTypedData(std::span<const uint8_t> bytes, ImageKind kind);
    void LoadFromFile(VFile& file) override;
    void SaveAsHex(VStream& stream) const override;
    void LoadFromHex(VStream& stream, char terminator, HexHeader header) override;
    void ReleaseData();

    /// The picture as the host renders it, made at the first request and kept as long as the data.
    const VEmfData& GetCachedMetafile() const;

    bool ContainsQuickTime() const;
    /// Whether the picture has the long comment by which the host marks its own.
    bool HasMarkerComment() const;

private:
    std::vector<uint8_t> GetBigEndianBytes() const;
    void AdoptBigEndian(VOwnedHandle handle);

    VHandle handle_ = nullptr;
    bool owns_handle_ = false;
    mutable std::unique_ptr<VEmfData> cached_metafile_;
};

}  // namespace oldpack
