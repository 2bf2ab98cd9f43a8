#pragma once

#include <vector>

#include "abi/win32.h"
#include "graphics/geometry/rect.h"

namespace oldpack {

/// A horizontal and a vertical factor.
struct ScaleFactors {
    double x = 1.0;
    double y = 1.0;

    bool IsIdentity() const { return x == 1.0 && y == 1.0; }
};

/// Maps a painter's coordinates to device pixels: a zoom, a device scale and an origin in device pixels.
/// Every result is cut toward zero, so it matters which terms are added before the cut.
class PainterTransform {
public:
    VPoint Origin() const { return origin_; }
    ScaleFactors Zoom() const { return zoom_; }
    ScaleFactors Scale() const { return scale_; }
    /// The zoom times the device scale.
    ScaleFactors Factors() const { return {zoom_.x * scale_.x, zoom_.y * scale_.y}; }
    bool IsZoomed() const { return !zoom_.IsIdentity(); }
    bool IsScaled() const { return !scale_.IsIdentity(); }
    bool IsZoomedOrScaled() const { return IsZoomed() || IsScaled(); }

    void SetScale(ScaleFactors scale) { scale_ = scale; }
    /// Back to the identity; what was pushed can still be popped.
    void Reset();

    /// `step` is in device pixels.
    void PushOrigin(VPoint step);
    void PopOrigin();
    void PushZoom(ScaleFactors zoom);
    void PopZoom();

    /// A distance: scaled and cut.
    VPoint MapStep(VPoint step) const;
    VExtent MapSize(VExtent size) const;
    /// A point of a shape: the origin is added before the cut.
    VPoint MapPoint(VPoint point) const { return MapPoint(point, origin_); }
    /// Both corners mapped as points, so neighbouring rectangles stay joined.
    RECT MapCorners(const VRect& rect) const;
    /// The corner mapped as a point and the size added to it, so equal rectangles stay equal.
    RECT MapBox(const VRect& rect) const { return MapBox(rect, origin_); }
    /// `MapBox` and `MapPoint` from another origin than the transform's own.
    RECT MapBox(const VRect& rect, VPoint origin) const;
    VPoint MapPoint(VPoint point, VPoint origin) const;

private:
    VPoint origin_;
    ScaleFactors zoom_;
    ScaleFactors scale_;
    std::vector<VPoint> origin_steps_;
    std::vector<ScaleFactors> zoom_steps_;
};

}  // namespace oldpack
