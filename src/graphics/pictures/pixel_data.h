/*
 * Carries a borrowed pixel handle through the image data interface; whoever supplied the handle
 * must free it.
 */
#pragma once

#include <utility>

#include "graphics/pictures/image_data.h"

namespace oldpack {

/// Holds somebody else's handle of pixels, and neither reads, copies, stores nor frees it.
class VPixelData : public VImageData {
public:
    VPixelData() = default;
    explicit VPixelData(void* handle) : handle_(handle) {}

    // The clone starts without a handle, so two values never share one.
    std::unique_ptr<VValue> Clone() const override { return std::make_unique<VPixelData>(); }
    VError LoadFromStream(VStream&, OSType = 0) override { return kErrorNotSupported; }
    VError SaveToStream(VStream&, OSType = 0) const override { return kErrorNotSupported; }

    ImageKind GetImageKind() const override { return ImageKind::kPixels; }
    bool HasData() const override { return handle_ != nullptr; }

    void* GetHandle() const { return handle_; }
    // Gives the handle back and forgets it, so a second call answers null.
    void* DetachHandle() { return std::exchange(handle_, nullptr); }
    void SetHandle(void* handle) { handle_ = handle; }

private:
    void* handle_ = nullptr;
};

}  // namespace oldpack
