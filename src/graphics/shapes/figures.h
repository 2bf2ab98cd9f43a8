#pragma once

#include "graphics/shapes/shape.h"

namespace oldpack {

/// The ellipse inscribed in a rectangle.
class VOval : public VShape {
public:
    VOval() = default;
    explicit VOval(const VRect& bounds) : VShape(bounds) {}
    VOval(int32_t left, int32_t top, int32_t width, int32_t height) : VShape({left, top, width, height}) {}
};

class VRoundRect : public VShape {
public:
    /// `corner` is the size of the ellipse that rounds each corner.
    VRoundRect(const VRect& bounds, VExtent corner) : VShape(bounds), corner_(corner) {}

    VExtent Corner() const { return corner_; }

private:
    VExtent corner_;
};

/// A stretch of an ellipse's outline. Painters don't draw arcs, pies or chords.
class VArc : public VShape {
public:
    /// Angles are in degrees.
    VArc(const VRect& bounds, double start_angle, double arc_angle);

    /// From 0 up to, but not including, 360.
    double StartAngle() const { return start_angle_; }
    /// Less than a full turn, in either direction.
    double ArcAngle() const { return arc_angle_; }

private:
    double start_angle_;
    double arc_angle_;
};

class VPie : public VArc {
public:
    using VArc::VArc;
};

class VChord : public VArc {
public:
    using VArc::VArc;
};

/// An open chain of segments, known by its bounds alone. Painters don't draw it.
class VPolyLine : public VShape {};

/// One of the two diagonals of its rectangle.
class VLine : public VShape {
public:
    VLine() = default;
    VLine(int32_t x1, int32_t y1, int32_t x2, int32_t y2);

    /// A negative height makes the line rise.
    void SetSize(int32_t width, int32_t height) override;

    VPoint LeftEnd() const { return {Left(), descends_ ? Top() : bounds_.Bottom()}; }
    VPoint RightEnd() const { return {bounds_.Right(), descends_ ? bounds_.Bottom() : Top()}; }

private:
    bool descends_ = false;
};

}  // namespace oldpack
