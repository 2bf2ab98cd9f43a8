// The painter's colour icons.
#include "graphics/painter/painter.h"
#include "graphics/shapes/icon_image.h"
#include "host/system/system.h"

namespace oldpack {
namespace {

// Draws colour icons by laying bitmaps over the device in two steps: an OR turns the icon's shape
// white, then an AND puts colour on that white. The order matters, because AND can only take bits
// away and would mix with whatever lay below. The grow box uses the same path for an icon that is
// loaded once and shared until it is released.
constexpr VExtent kGrowBoxSize = {16, 16};

// Empty until a grow box first needs it; after a release the next one loads it again.
std::optional<VIcon> gGrowIcon;

/// Lays the bitmaps of one icon on a device.
class IconStamp {
public:
    IconStamp(HDC dc, const IconImage& image, const VRect& place) : dc_(dc), image_(image), place_(place) {}

    /// Makes the pixels of `shape` white.
    void Whiten(const std::vector<uint8_t>& shape) const {
        // Under OR, black leaves a pixel as it is and white makes it white.
        Stamp(TwoColors(kBlackRGB, kWhiteRGB), shape, SRCPAINT);
    }
    /// `Tint` and `Color` colour pixels that are white.
    void Tint(const std::vector<uint8_t>& shape, ColorRef color) const {
        // Under AND the roles swap: white outside leaves the device alone, and inside, white AND
        // colour gives the colour.
        Stamp(TwoColors(kWhiteRGB, color), shape, SRCAND);
    }
    void Color() const { Stamp(image_.info, image_.colors, SRCAND); }

private:
    DibInfo TwoColors(ColorRef outside, ColorRef inside) const {
        DibInfo info = image_.info;
        info.header.biClrUsed = 2;
        info.SetColor(0, outside);
        info.SetColor(1, inside);
        return info;
    }

    void Stamp(const DibInfo& info, const std::vector<uint8_t>& pixels, DWORD operation) const {
        ::StretchDIBits(dc_, place_.left, place_.top, place_.width, place_.height, 0, 0, image_.size.width,
                        image_.size.height, pixels.data(), info.Get(), DIB_RGB_COLORS, operation);
    }

    HDC dc_;
    const IconImage& image_;
    VRect place_;
};

}  // namespace

void VPainter::DrawIcon(const VIcon& icon, IconMode mode) {
    const IconImage* image = icon.GetImage();
    if (!image) return;
    const auto stamp_at = [&](VPoint position) {
        return IconStamp(dc_, *image, {transform_.MapPoint(position), transform_.MapSize(image->size)});
    };
    const IconStamp stamp = stamp_at(icon.Bounds().Position());
    if (mode <= IconMode::kNormal) {
        stamp.Whiten(image->mask);
        stamp.Color();
        return;
    }
    // The white copy, one painter unit right and down, goes first, so that the shape laid next
    // covers all of it but an edge.
    if (mode == IconMode::kEmbossed)
        stamp_at(icon.Bounds().Position() + VPoint{1, 1}).Whiten(image->silhouette);
    stamp.Whiten(image->silhouette);
    if (mode < IconMode::kWhite) stamp.Tint(image->silhouette, GetLookRGB(LookColor::kShadow));
}

void VPainter::DrawGrowBox(int32_t x, int32_t y) {
    SetFillColor(LookColor::kGrowBox);
    PaintRect({{x, y}, kGrowBoxSize});
    const SystemVersion version = VSystem::GetSystemVersion();
    // On these systems the grow box stays a plain filled square.
    if (version == SystemVersion::kWin32s || version == SystemVersion::kNT3) return;
    if (!gGrowIcon) gGrowIcon.emplace(nullptr, L"GrowWin95");
    gGrowIcon->SetPosition(x, y);
    DrawIcon(*gGrowIcon);
}

void VPainter::ReleaseGrowIcon() {
    gGrowIcon.reset();
}

}  // namespace oldpack
