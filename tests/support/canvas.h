#pragma once

#include <ostream>
#include <string>
#include <vector>

#include "graphics/painter/offscreen_painter.h"

namespace oldpack {

inline constexpr ColorRef kRedRGB = MakeRGB(255, 0, 0);
inline constexpr ColorRef kGreenRGB = MakeRGB(0, 255, 0);
inline constexpr ColorRef kBlueRGB = MakeRGB(0, 0, 255);

/// A painter on a bitmap whose pixels a test can check. Its questions take device coordinates, whatever the
/// painter's origin and clip. Other painters can draw on `GetDC()`.
class Canvas : public VOffscreenPainter {
public:
    Canvas(int32_t width, int32_t height, ColorRef background = kWhiteRGB);

    ColorRef At(int32_t x, int32_t y) const;
    int32_t Count(ColorRef color) const { return Count(color, Area()); }
    int32_t Count(ColorRef color, const VRect& area) const;
    /// The bounds of all that isn't background; empty for a blank canvas.
    VRect Ink() const { return Ink(Area()); }
    VRect Ink(const VRect& area) const;

    /// A string a row: '.' for the background, '#' black, 'o' white, 'r', 'g' and 'b', '?' for other colours.
    std::vector<std::string> Rows() const;

    void Clear();
    /// For a person to look at.
    bool SaveAsBmp(const char* path) const;

private:
    VRect Area() const { return {0, 0, GetOffscreenWidth(), GetOffscreenHeight()}; }
    BITMAP Bitmap() const;

    ColorRef background_;
};

/// What `Canvas::Rows` is compared with.
using Drawing = std::vector<std::string>;

/// The GDI objects of this process, for finding leaks.
int32_t CountGdiObjects();

void PrintTo(const VRect& rect, std::ostream* out);
void PrintTo(const VPoint& point, std::ostream* out);
void PrintTo(const VExtent& size, std::ostream* out);

}  // namespace oldpack
