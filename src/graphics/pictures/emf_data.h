#pragma once

#include <vector>

#include "abi/win32.h"
#include "graphics/pictures/image_data.h"

namespace oldpack {

/// An enhanced metafile.
class VEmfData : public VImageData {
public:
    VEmfData() = default;
    VEmfData(HENHMETAFILE metafile, bool owns) : metafile_(metafile), owns_metafile_(owns) {}
    explicit VEmfData(std::span<const uint8_t> bytes);
    explicit VEmfData(const VImageData& other);
    explicit VEmfData(VFile& file);
    VEmfData(const VEmfData& other);
    ~VEmfData() override;

    std::unique_ptr<VValue> Clone() const override;
    VError LoadFromStream(VStream& stream, OSType format = 0) override;
    VError SaveToStream(VStream& stream, OSType format = 0) const override;

    ImageKind GetImageKind() const override { return ImageKind::kEmf; }
    bool HasData() const override { return metafile_ != nullptr; }
    /// The metafile's frame in pixels of the screen, rounded up.
    VExtent GetSize() const override;
    uint32_t GetImageDataSize() const override;
    /// The bytes of the metafile, as a file would hold them.
    std::vector<uint8_t> GetBits() const;

    /// The metafile, which stays the value's; null without data.
    HENHMETAFILE GetHandle() const { return metafile_; }
    [[nodiscard]] HENHMETAFILE DetachHandle();
    void SetHandle(HENHMETAFILE metafile, bool owns);
    void SetData(std::span<const uint8_t> bytes) override;
    /// Takes enhanced metafiles and, through the host, PICT pictures.
    void SetFromImage(const VImageData& other) override;
    /// `extent` is in hundredths of a millimetre.
    void SetFromWmfBits(std::span<const uint8_t> bits, VExtent extent);
    void LoadFromFile(VFile& file) override;
    void SaveAsHex(VStream& stream) const override;
    /// Writes the picture as the hexadecimal digits of a Windows metafile. Writes nothing if it cannot be
    /// converted.
    void SaveAsWmfHex(VStream& stream) const;
    void ReleaseData();

private:
    HENHMETAFILE metafile_ = nullptr;
    bool owns_metafile_ = false;
};

}  // namespace oldpack
