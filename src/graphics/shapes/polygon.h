#pragma once

#include <span>
#include <vector>

#include "core/errors.h"
#include "graphics/shapes/shape.h"

namespace oldpack {

class VStream;

/// A list of corners. The bounds run from the least to the greatest coordinates, so one point is empty.
class VPolygon : public VShape {
public:
    std::span<const VPoint> Points() const { return points_; }

    void AddPoint(int32_t x, int32_t y);
    /// Steps from the last corner, or from (0, 0) when there is none.
    void AddPointRelative(int32_t dx, int32_t dy);
    /// Adds the first corner again, when there are more than two.
    void Close();

    /// Moves the corners. A polygon without corners stays where it is.
    void SetPosition(int32_t left, int32_t top) override;
    /// Scales the corners about the top-left one of the bounds. A flat polygon can't be scaled.
    void SetSize(int32_t width, int32_t height) override;
    void SetEmpty() override;

    /// Stored as 'POLY', a 16-bit count and the corners. More than 32767 corners are refused.
    VError SaveToStream(VStream& stream) const;
    /// Reads the stored form. Data with another tag leave the polygon as it is. The corners read before a
    /// stream error are kept.
    VError LoadFromStream(VStream& stream);

private:
    std::vector<VPoint> points_;
};

}  // namespace oldpack
