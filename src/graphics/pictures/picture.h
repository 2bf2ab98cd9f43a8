#pragma once

#include <memory>
#include <span>
#include <string_view>

#include "graphics/pictures/image_kind.h"
#include "graphics/shapes/shape.h"

namespace oldpack {

class VImageData;
class VResourceFile_base;

/// How a picture fills its frame. Any other number is the host's affair, and draws like `kTopLeft`.
enum class PictureDrawMode : int16_t {
    kTopLeft = 1,  ///< at its own size, clipped to the frame
    kCentered = 2,
    kTiled = 3,
    kFit = 4,  ///< scaled to fit, in proportion
    kStretch = 5,
    kFitCentered = 6,
};

enum class PictureDrawOption : int16_t {
    kOpaque = 0,
    kTransparent = 8,  ///< pure white shows what lies behind
};

/// A picture value in a frame. The frame starts at (0, 0) with the picture's own size.
class VPicture : public VShape {
public:
    /// `data` may be null.
    explicit VPicture(std::unique_ptr<VImageData> data);
    VPicture(std::span<const uint8_t> bytes, ImageKind kind);
    /// From a 'PICT' resource; without data when there is none.
    VPicture(VResourceFile_base& file, int16_t id);
    VPicture(VResourceFile_base& file, std::wstring_view name);
    ~VPicture() override;

    VImageData* GetData() const { return data_.get(); }

    PictureDrawMode GetDrawMode() const { return draw_mode_; }
    void SetDrawMode(PictureDrawMode mode) { draw_mode_ = mode; }
    PictureDrawOption GetDrawOption() const { return draw_option_; }
    void SetDrawOption(PictureDrawOption option) { draw_option_ = option; }

private:
    std::unique_ptr<VImageData> data_;
    PictureDrawMode draw_mode_ = PictureDrawMode::kTopLeft;
    PictureDrawOption draw_option_ = PictureDrawOption::kOpaque;
};

}  // namespace oldpack
