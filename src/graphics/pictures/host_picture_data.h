#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "abi/host_value.h"
#include "graphics/pictures/image_data.h"

namespace oldpack {

/// A picture that the host keeps and draws. There always is one, though it may be empty.
class CKIT_VPictureData : public VImageData {
public:
    /// A new, empty host picture.
    CKIT_VPictureData();
    CKIT_VPictureData(HostPicture picture, bool owns) : picture_(picture), owns_picture_(owns) {}
    CKIT_VPictureData(const CKIT_VPictureData&) = delete;
    ~CKIT_VPictureData() override;

    /// Null when the host can't give the picture's bytes, nor a copy.
    std::unique_ptr<VValue> Clone() const override;
    /// Gives the same host picture new content; after an error it keeps the old one. Content that the host
    /// does not take is kept here, to be stored as it was.
    VError LoadFromStream(VStream& stream, OSType format = 0) override;
    /// `kErrorNoMemory`, with nothing written, when the host can't give the picture's bytes.
    VError SaveToStream(VStream& stream, OSType format = 0) const override;

    ImageKind GetImageKind() const override { return ImageKind::kHostPicture; }
    bool HasData() const override { return true; }
    VExtent GetSize() const override;

    HostPicture GetHandle() const { return picture_; }
    /// False while the host has not taken the content, so that its picture is empty.
    [[nodiscard]] bool IsKeptByHost() const { return refused_bytes_.empty(); }
    /// Hands the host picture to the caller and puts an empty one in its place.
    [[nodiscard]] HostPicture DetachHandle();

private:
    void SetContent(std::span<const uint8_t> bytes);

    HostPicture picture_;
    bool owns_picture_ = true;
    std::vector<uint8_t> refused_bytes_;
};

}  // namespace oldpack
