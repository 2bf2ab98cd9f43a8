/*
 * Converts between rectangles kept as position and size and those kept as edges, and joins or
 * intersects them. Sums and differences stop at the ends of the 32-bit range instead of wrapping.
 */
#include "graphics/geometry/rect.h"

#include <algorithm>

#include "abi/event_record.h"
#include "abi/win32.h"

namespace oldpack {
namespace {

VRect FromEdges(int32_t left, int32_t top, int32_t right, int32_t bottom) {
    return {left, top, SubtractPixels(right, left), SubtractPixels(bottom, top)};
}

}  // namespace

VRect::VRect(const RECT& edges) : VRect(FromEdges(edges.left, edges.top, edges.right, edges.bottom)) {}

VRect::VRect(const HostRect& edges) : VRect(FromEdges(edges.left, edges.top, edges.right, edges.bottom)) {}

VRect& VRect::Union(const VRect& other) {
    // The far edges are taken first, because Right() and Bottom() change as soon as SetPosition
    // moves the rectangle.
    const int32_t right = std::max(Right(), other.Right());
    const int32_t bottom = std::max(Bottom(), other.Bottom());
    SetPosition(std::min(left, other.left), std::min(top, other.top));
    SetSize(SubtractPixels(right, left), SubtractPixels(bottom, top));
    return *this;
}

VRect& VRect::Intersect(const VRect& other) {
    const int32_t right = std::min(Right(), other.Right());
    const int32_t bottom = std::min(Bottom(), other.Bottom());
    SetPosition(std::max(left, other.left), std::max(top, other.top));
    // SetSize keeps the sign, which lets IsEmpty notice rectangles that lie apart: columns 0 to 9
    // and 20 to 29 give left 20, right 10 and width -10.
    SetSize(SubtractPixels(right, left), SubtractPixels(bottom, top));
    if (IsEmpty()) SetEmpty();
    return *this;
}

RECT VRect::ToRECT() const {
    return {left, top, Right(), Bottom()};
}

HostRect VRect::ToMacRect() const {
    const bool fits = left >= INT16_MIN && top >= INT16_MIN && Right() >= -INT16_MAX &&
                      Right() <= INT16_MAX && Bottom() <= INT16_MAX;
    // The cut is made on a copy, and a rectangle wholly outside the plane becomes four zeros.
    const VRect rect = fits ? *this : VRect(kWholePlane).Intersect(*this);
    return {static_cast<int16_t>(rect.top), static_cast<int16_t>(rect.left),
            static_cast<int16_t>(rect.Bottom()), static_cast<int16_t>(rect.Right())};
}

}  // namespace oldpack
