/*
 * Keeps a list of corners and the rectangle around them in step. Corners given by a caller or read
 * from a stream all go through `AddPoint`, which widens the bounds. Moving and scaling first
 * rewrite the corners from the old bounds, and only then let `VShape` change the bounds, so that
 * order has to stay.
 */
#include "graphics/shapes/polygon.h"

#include "values/streams/stream.h"

namespace oldpack {
namespace {

constexpr OSType kPolygonTag = FourCC("POLY");

// The factor applies to the distance from the anchor: anchor 10, coordinate 30 and factor 1.5 give
// 10 + 20 * 1.5 = 40.
int32_t ScaleAbout(int32_t anchor, int32_t coordinate, double factor) {
    return TruncateToPixel(anchor + SubtractPixels(coordinate, anchor) * factor);
}

}  // namespace

void VPolygon::AddPoint(int32_t x, int32_t y) {
    const VRect corner(x, y, 0, 0);
    // The first corner replaces bounds left from earlier corners, since `LoadFromStream` clears
    // only the list.
    if (points_.empty()) bounds_ = corner;
    bounds_.Union(corner);
    points_.push_back({x, y});
}

void VPolygon::AddPointRelative(int32_t dx, int32_t dy) {
    const VPoint next = (points_.empty() ? VPoint{} : points_.back()) + VPoint{dx, dy};
    AddPoint(next.x, next.y);
}

void VPolygon::Close() {
    if (points_.size() > 2) AddPoint(points_.front().x, points_.front().y);
}

void VPolygon::SetPosition(int32_t left, int32_t top) {
    if (points_.empty()) return;
    const VPoint step = VPoint{left, top} - bounds_.Position();
    for (VPoint& point : points_) point = point + step;
    VShape::SetPosition(left, top);
}

void VPolygon::SetSize(int32_t width, int32_t height) {
    if (Width() == 0 || Height() == 0) return;
    const double factor_x = static_cast<double>(width) / Width();
    const double factor_y = static_cast<double>(height) / Height();
    for (VPoint& point : points_) {
        point = {ScaleAbout(Left(), point.x, factor_x), ScaleAbout(Top(), point.y, factor_y)};
    }
    VShape::SetSize(width, height);
}

void VPolygon::SetEmpty() {
    points_.clear();
    VShape::SetEmpty();
}

VError VPolygon::SaveToStream(VStream& stream) const {
    // The count is written as a signed 16-bit word, so a longer list is refused before anything
    // reaches the stream.
    if (points_.size() > INT16_MAX) return kErrorNotSupported;
    stream.PutLong(kPolygonTag);
    stream.PutWord(static_cast<int16_t>(points_.size()));
    for (const VPoint& point : points_) {
        stream.PutLong(point.x);
        stream.PutLong(point.y);
    }
    return stream.GetError();
}

VError VPolygon::LoadFromStream(VStream& stream) {
    if (stream.GetUnsignedLong() != kPolygonTag) return stream.GetError();
    points_.clear();
    for (int32_t remaining = stream.GetWord(); remaining > 0; --remaining) {
        const int32_t x = stream.GetLong();
        const int32_t y = stream.GetLong();
        // Tested after both reads, so that a half-read corner is not added.
        if (!stream.Ok()) break;
        AddPoint(x, y);
    }
    return stream.GetError();
}

}  // namespace oldpack
