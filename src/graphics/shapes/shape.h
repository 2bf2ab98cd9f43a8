#pragma once

#include "graphics/geometry/rect.h"

namespace oldpack {

/// A figure described by its bounding rectangle. Hit tests and overlaps follow `VRect`'s rules.
class VShape {
public:
    virtual ~VShape() = default;

    const VRect& Bounds() const { return bounds_; }
    int32_t Left() const { return bounds_.left; }
    int32_t Top() const { return bounds_.top; }
    int32_t Width() const { return bounds_.width; }
    int32_t Height() const { return bounds_.height; }

    virtual void SetPosition(int32_t left, int32_t top) { bounds_.SetPosition(left, top); }
    virtual void SetSize(int32_t width, int32_t height) { bounds_.SetSize(width, height); }
    virtual void Inset(int32_t dx, int32_t dy) { bounds_.Inset(dx, dy); }
    virtual void SetEmpty() { bounds_.SetEmpty(); }
    /// Moves, then resizes, each by the shape's own rules.
    void SetBoundsFrom(VRect bounds) {
        SetPosition(bounds.left, bounds.top);
        SetSize(bounds.width, bounds.height);
    }
    void MoveBy(int32_t dx, int32_t dy) { SetPosition(AddPixels(Left(), dx), AddPixels(Top(), dy)); }

    virtual bool IsEmpty() const { return bounds_.IsEmpty(); }
    virtual bool ContainsPoint(VPoint point) const { return bounds_.ContainsPoint(point); }
    virtual bool Overlaps(const VRect& other) const { return bounds_.Overlaps(other); }
    /// For a point measured from the shape's own top-left corner.
    bool ContainsLocalPoint(VPoint point) const { return ContainsPoint(point + bounds_.Position()); }

protected:
    VShape() = default;
    explicit VShape(const VRect& bounds) : bounds_(bounds) {}
    VShape(const VShape&) = default;
    VShape& operator=(const VShape&) = default;

    VRect bounds_;
};

}  // namespace oldpack
