#pragma once

#include <memory>
#include <span>
#include <string_view>

#include "graphics/color.h"
#include "graphics/shapes/shape.h"

namespace oldpack {

class VPicture;
class VResourceFile_base;
struct IconImage;

enum class IconMode : int32_t {
    kNormal,    ///< the colour image, cut out by the mask
    kGrayed,    ///< the one-bit image in the look's shadow colour
    kEmbossed,  ///< grayed, over a white copy one pixel down and right
    kWhite,     ///< the one-bit image in white
};

/// A colour icon from a 'cicn' resource. It starts at (0, 0); move it before drawing it.
///
/// The resource is sought in the given file (which may be null), then among the host's design resources,
/// then in the plug-in's own file. A missing or damaged one gives an empty icon that draws nothing.
class VIcon : public VShape {
public:
    static constexpr int16_t kNoResource = -1;

    VIcon(VResourceFile_base* file, int16_t id);
    VIcon(VResourceFile_base* file, std::wstring_view name);
    /// From a colour icon record, as a resource file hands it out.
    explicit VIcon(std::span<const uint8_t> record);
    /// Copies the icon, and lays the copy at (0, 0).
    VIcon(const VIcon& other);
    VIcon& operator=(const VIcon&) = delete;

    /// `kNoResource` when no file knew the name.
    int16_t GetResourceID() const { return resource_id_; }
    bool HasData() const { return image_ != nullptr; }
    /// Null for an icon without data.
    const IconImage* GetImage() const { return image_.get(); }

    /// The icon on a plain background, as a metafile picture. Null when it can't be recorded.
    std::unique_ptr<VPicture> MakePicture(ColorRef back_color) const;

private:
    bool Load(VResourceFile_base& file);
    void SetRecord(std::span<const uint8_t> record);

    std::shared_ptr<const IconImage> image_;
    int16_t resource_id_ = kNoResource;
};

}  // namespace oldpack
