#pragma once

#include <optional>

#include "abi/win32.h"
#include "graphics/color.h"
#include "graphics/geometry/rect.h"
#include "graphics/looks/look_types.h"

namespace oldpack {

class VPainter;
class VString;

/// One visual style of the user interface. The instances belong to the look table.
class VLookHandler {
public:
    virtual ~VLookHandler() = default;

    /// Draws with the painter's own operations and leaves its colours, patterns and font changed.
    /// `text` may be null. False asks the painter for a plain box instead.
    virtual bool DrawPart(VPainter& painter, LookPart part, LookState state, const VRect& rect,
                          const VString* text, const LookExtra& extra) = 0;

    /// `kUndefinedColor` for an index that the look doesn't define.
    virtual ColorRef GetColor(LookColor index) const = 0;

    /// The size is measured against `dc` when that is a display's, else against the screen.
    virtual std::optional<LookFontInfo> GetFont(HDC dc, LookFont kind) const = 0;

    /// In pixels, or a flag; 0 for an unknown index.
    virtual int32_t GetMetric(LookMetric index) const = 0;
};

/// The colours up to `LookColor::kCyan`, which all looks share; `kUndefinedColor` for the others.
ColorRef GetFixedLookColor(LookColor index);

/// A white box with a black frame: what stands for a part that a look doesn't draw.
void DrawDefaultBox(VPainter& painter, const VRect& rect);

}  // namespace oldpack
