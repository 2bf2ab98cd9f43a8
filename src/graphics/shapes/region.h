#pragma once

#include <span>
#include <vector>

#include "abi/win32.h"
#include "graphics/shapes/shape.h"

namespace oldpack {

class VOval;
class VPolygon;
class VRoundRect;

/// An arbitrary area, held in a GDI region. The bounds follow the area's bounding box.
///
/// The set operations take any other shape through its constructor: `region.Union(VRegion(oval))`.
class VRegion : public VShape {
public:
    VRegion();
    /// A region that doesn't own its handle never deletes it, and changes it in place.
    VRegion(HRGN handle, bool owned);
    explicit VRegion(const VRect& rect);
    explicit VRegion(const VOval& oval);
    explicit VRegion(const VRoundRect& round_rect);
    explicit VRegion(const VPolygon& polygon);
    /// A negative size reaches left of, or above, the corner.
    VRegion(int32_t left, int32_t top, int32_t width, int32_t height);
    VRegion(const VRegion& other);
    VRegion& operator=(const VRegion& other);
    ~VRegion() override;

    void SetPosition(int32_t left, int32_t top) override;
    /// A region is never stretched: these two do nothing.
    void SetSize(int32_t, int32_t) override {}
    void Inset(int32_t, int32_t) override {}
    void SetEmpty() override;

    [[nodiscard]] VRegion MovedTo(VPoint position) const;

    bool IsEmpty() const override { return Width() == 0 && Height() == 0; }
    bool ContainsPoint(VPoint point) const override;
    /// True when the two share a pixel; touching is not enough.
    bool Overlaps(const VRect& other) const override;

    void SetFromRegion(const VRegion& other) { Combine(other, RGN_COPY); }
    void Union(const VRegion& other) { Combine(other, RGN_OR); }
    void Intersect(const VRegion& other) { Combine(other, RGN_AND); }
    void Subtract(const VRegion& other) { Combine(other, RGN_DIFF); }
    void Xor(const VRegion& other) { Combine(other, RGN_XOR); }

    void SetFromRect(const VRect& rect);
    void UnionRect(const VRect& rect) { Union(VRegion(rect)); }
    void IntersectRect(const VRect& rect) { Intersect(VRegion(rect)); }
    void SubtractRect(const VRect& rect) { Subtract(VRegion(rect)); }
    void XorRect(const VRect& rect) { Xor(VRegion(rect)); }

    /// The GDI region, which stays this object's. After changing it directly, call `UpdateBounds`.
    HRGN GetHandle() const { return handle_; }
    /// Hands the handle over to the caller and leaves the region empty.
    [[nodiscard]] HRGN DetachHandle();
    /// Takes `handle` over when `adopt` is set, and copies its area otherwise.
    void SetHandle(HRGN handle, bool adopt);
    void UpdateBounds();

    /// The stored form: 'Wrgn' and GDI's region data, in this machine's byte order.
    std::vector<uint8_t> ToBytes() const;
    /// Anything but a sound stored form leaves the region as it is.
    void SetFromBytes(std::span<const uint8_t> bytes);

private:
    VRegion(HRGN handle, const VRect& bounds);

    void Combine(const VRegion& other, int mode);

    HRGN handle_;
    bool owned_ = true;
};

}  // namespace oldpack
