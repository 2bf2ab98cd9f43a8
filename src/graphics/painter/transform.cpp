/*
 * Turns painter coordinates into device pixels by multiplying them with zoom and device scale,
 * adding an origin and cutting the result. Origin and zoom change in nested steps, and each pop
 * undoes the latest push of its own kind.
 */
#include "graphics/painter/transform.h"

namespace oldpack {

void PainterTransform::Reset() {
    origin_ = {};
    zoom_ = {};
    scale_ = {};
}

void PainterTransform::PushOrigin(VPoint step) {
    // Popping subtracts the stored difference, so what is kept is the change the addition really
    // made.
    const VPoint moved = origin_ + step;
    origin_steps_.push_back(moved - origin_);
    origin_ = moved;
}

void PainterTransform::PopOrigin() {
    if (origin_steps_.empty()) return;
    origin_ = origin_ - origin_steps_.back();
    origin_steps_.pop_back();
}

void PainterTransform::PushZoom(ScaleFactors zoom) {
    zoom_steps_.push_back(zoom);
    zoom_ = {zoom_.x * zoom.x, zoom_.y * zoom.y};
    // The origin is already in device pixels, so only the new factor applies to it: 5 at a zoom of
    // 1.5 becomes 7.
    origin_ = {TruncateToPixel(origin_.x * zoom.x), TruncateToPixel(origin_.y * zoom.y)};
}

void PainterTransform::PopZoom() {
    if (zoom_steps_.empty()) return;
    zoom_ = {zoom_.x / zoom_steps_.back().x, zoom_.y / zoom_steps_.back().y};
    zoom_steps_.pop_back();
}

VPoint PainterTransform::MapPoint(VPoint point, VPoint origin) const {
    const ScaleFactors factors = Factors();
    return {TruncateToPixel(origin.x + point.x * factors.x), TruncateToPixel(origin.y + point.y * factors.y)};
}

VPoint PainterTransform::MapStep(VPoint step) const {
    return MapPoint(step, {});
}

VExtent PainterTransform::MapSize(VExtent size) const {
    const VPoint mapped = MapStep({size.width, size.height});
    return {mapped.x, mapped.y};
}

RECT PainterTransform::MapCorners(const VRect& rect) const {
    const VPoint first = MapPoint(rect.Position());
    const VPoint last = MapPoint({rect.Right(), rect.Bottom()});
    return {first.x, first.y, last.x, last.y};
}

RECT PainterTransform::MapBox(const VRect& rect, VPoint origin) const {
    const VPoint first = MapPoint(rect.Position(), origin);
    // With factor 1.5 and origin 0, a width of 3 spans 1 to 5 from x = 1 and 3 to 7 from x = 2,
    // both 4 wide.
    const VPoint last = MapPoint({rect.width, rect.height}, first);
    return {first.x, first.y, last.x, last.y};
}

}  // namespace oldpack
