#pragma once

#include <cstdint>

#include "core/saturated.h"
#include "graphics/geometry/point.h"

struct tagRECT;

struct HostRect;

namespace oldpack {

/// Covers the columns `left` to `Right() - 1` and the rows `top` to `Bottom() - 1`.
///
/// The constructors make a negative width or height positive; `SetSize`, `Inset` and the fields don't.
struct VRect {
    int32_t left = 0;
    int32_t top = 0;
    int32_t width = 0;
    int32_t height = 0;

    constexpr VRect() = default;
    constexpr VRect(int32_t x, int32_t y, int32_t w, int32_t h)
        : left(x),
          top(y),
          width(w < 0 ? SubtractPixels(0, w) : w),
          height(h < 0 ? SubtractPixels(0, h) : h) {}
    constexpr VRect(VPoint position, VExtent size) : VRect(position.x, position.y, size.width, size.height) {}
    explicit VRect(const tagRECT& edges);
    explicit VRect(const HostRect& edges);

    /// A rectangle whose size keeps its sign, so that a negative size is empty.
    static constexpr VRect Signed(int32_t x, int32_t y, int32_t w, int32_t h) {
        VRect rect(x, y, 0, 0);
        rect.SetSize(w, h);
        return rect;
    }

    constexpr int32_t Right() const { return AddPixels(left, width); }
    constexpr int32_t Bottom() const { return AddPixels(top, height); }
    constexpr VPoint Position() const { return {left, top}; }
    constexpr VExtent Size() const { return {width, height}; }
    constexpr bool IsEmpty() const { return width <= 0 || height <= 0; }

    constexpr void SetPosition(int32_t x, int32_t y) {
        left = x;
        top = y;
    }
    constexpr void SetSize(int32_t w, int32_t h) {
        width = w;
        height = h;
    }
    constexpr void SetEmpty() { *this = {}; }
    constexpr void MoveBy(int32_t dx, int32_t dy) { SetPosition(AddPixels(left, dx), AddPixels(top, dy)); }

    /// Moves every edge inward; negative amounts enlarge. The size may become negative.
    constexpr void Inset(int32_t dx, int32_t dy) {
        MoveBy(dx, dy);
        SetSize(Saturated(width - 2 * int64_t{dx}), Saturated(height - 2 * int64_t{dy}));
    }

    [[nodiscard]] constexpr VRect MovedBy(VPoint step) const {
        VRect moved = *this;
        moved.MoveBy(step.x, step.y);
        return moved;
    }
    [[nodiscard]] constexpr VRect InsetBy(int32_t dx, int32_t dy) const {
        VRect inset = *this;
        inset.Inset(dx, dy);
        return inset;
    }

    /// The right and bottom edges are outside.
    constexpr bool ContainsPoint(VPoint point) const {
        return point.x >= left && point.x < Right() && point.y >= top && point.y < Bottom();
    }
    /// For a point measured from the rectangle's own top-left corner.
    constexpr bool ContainsLocalPoint(VPoint point) const {
        return point.x >= 0 && point.x < width && point.y >= 0 && point.y < height;
    }
    /// Rectangles that only touch, along an edge or at a corner, overlap.
    constexpr bool Overlaps(const VRect& other) const {
        return left <= other.Right() && top <= other.Bottom() && Right() >= other.left &&
               Bottom() >= other.top;
    }

    /// Grows to enclose `other`. An empty rectangle counts like any other.
    VRect& Union(const VRect& other);
    /// Keeps the common pixels; without any, all four fields become 0.
    VRect& Intersect(const VRect& other);

    tagRECT ToRECT() const;
    /// What lies beyond the 16-bit plane is cut off.
    HostRect ToMacRect() const;

    friend constexpr bool operator==(const VRect&, const VRect&) = default;
};

/// Every point that 16-bit coordinates can name.
inline constexpr VRect kWholePlane(-32768, -32768, 65535, 65535);

}  // namespace oldpack
