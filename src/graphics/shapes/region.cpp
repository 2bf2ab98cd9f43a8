/*
 * Wraps a GDI region and caches its bounding box. Constructors from other shapes build a handle
 * and take over the shape's own bounds, while most later changes let GDI alter the area and then
 * read the box back through `UpdateBounds`. `owned_` decides whether the destructor deletes the
 * handle, so it has to change together with `handle_`.
 */
#include "graphics/shapes/region.h"

#include <utility>

#include "abi/four_cc.h"
#include "core/byte_reader.h"
#include "graphics/shapes/figures.h"
#include "graphics/shapes/polygon.h"

namespace oldpack {
namespace {

constexpr OSType kRegionTag = FourCC("Wrgn");

HRGN NewEmptyRegion() {
    return ::CreateRectRgn(0, 0, 0, 0);
}

HRGN NewRectRegion(const VRect& rect) {
    return ::CreateRectRgn(rect.left, rect.top, rect.Right(), rect.Bottom());
}

HRGN NewOvalRegion(const VRect& rect) {
    return ::CreateEllipticRgn(rect.left, rect.top, rect.Right(), rect.Bottom());
}

HRGN NewRoundRectRegion(const VRect& rect, VExtent corner) {
    return ::CreateRoundRectRgn(rect.left, rect.top, rect.Right(), rect.Bottom(), corner.width,
                                corner.height);
}

// No corners give null, which the constructor turns into an empty region. GDI joins the last
// corner to the first by itself, and WINDING also fills parts that the outline goes round more
// than once in one direction.
HRGN NewPolygonRegion(std::span<const VPoint> corners) {
    std::vector<POINT> points;
    for (const VPoint& corner : corners) points.push_back({corner.x, corner.y});
    return points.empty() ? nullptr
                          : ::CreatePolygonRgn(points.data(), static_cast<int>(points.size()), WINDING);
}

}  // namespace

// A null handle is replaced by a new empty region and the given bounds are dropped, so that area
// and bounds still agree.
VRegion::VRegion(HRGN handle, const VRect& bounds)
    : VShape(handle ? bounds : VRect()), handle_(handle ? handle : NewEmptyRegion()) {}

VRegion::VRegion() : handle_(NewEmptyRegion()) {}

VRegion::VRegion(HRGN handle, bool owned) : VRegion(handle, VRect()) {
    // For a null handle the delegated constructor has made a region of its own, which has to be
    // deleted whatever the caller passed.
    owned_ = owned || !handle;
    UpdateBounds();
}

VRegion::VRegion(const VRect& rect) : VRegion(NewRectRegion(rect), rect) {}

VRegion::VRegion(const VOval& oval) : VRegion(NewOvalRegion(oval.Bounds()), oval.Bounds()) {}

VRegion::VRegion(const VRoundRect& round_rect)
    : VRegion(NewRoundRectRegion(round_rect.Bounds(), round_rect.Corner()), round_rect.Bounds()) {}

VRegion::VRegion(const VPolygon& polygon) : VRegion(NewPolygonRegion(polygon.Points()), polygon.Bounds()) {}

VRegion::VRegion(int32_t left, int32_t top, int32_t width, int32_t height)
    : VRegion(VRect::Signed(left, top, width, height)) {}

// `CombineRgn` needs an existing destination, hence the empty region first. The copy owns its
// handle even when `other` only borrows one.
VRegion::VRegion(const VRegion& other) : VShape(other), handle_(NewEmptyRegion()) {
    ::CombineRgn(handle_, other.handle_, nullptr, RGN_COPY);
}

// Copies the area into the present handle. The handle and its ownership stay, so assigning to a
// region that borrows its handle changes the lender's region too.
VRegion& VRegion::operator=(const VRegion& other) {
    SetFromRegion(other);
    return *this;
}

VRegion::~VRegion() {
    if (owned_) ::DeleteObject(handle_);
}

void VRegion::SetPosition(int32_t left, int32_t top) {
    // GDI moves by a distance, not to a place: from (10, 20) to (15, 18) the step is (5, -2). It
    // has to be taken before the bounds change.
    const VPoint step = VPoint{left, top} - bounds_.Position();
    ::OffsetRgn(handle_, step.x, step.y);
    VShape::SetPosition(left, top);
}

VRegion VRegion::MovedTo(VPoint position) const {
    VRegion moved(*this);
    moved.SetPosition(position.x, position.y);
    return moved;
}

void VRegion::SetEmpty() {
    SetFromRect({});
}

bool VRegion::ContainsPoint(VPoint point) const {
    return ::PtInRegion(handle_, point.x, point.y);
}

bool VRegion::Overlaps(const VRect& other) const {
    const RECT edges = other.ToRECT();
    return ::RectInRegion(handle_, &edges);
}

void VRegion::SetFromRect(const VRect& rect) {
    ::SetRectRgn(handle_, rect.left, rect.top, rect.Right(), rect.Bottom());
    UpdateBounds();
}

void VRegion::Combine(const VRegion& other, int mode) {
    ::CombineRgn(handle_, mode == RGN_COPY ? other.handle_ : handle_, other.handle_, mode);
    UpdateBounds();
}

HRGN VRegion::DetachHandle() {
    // The replacement is this object's own, even if the handle given away was borrowed.
    owned_ = true;
    bounds_.SetEmpty();
    return std::exchange(handle_, NewEmptyRegion());
}

void VRegion::SetHandle(HRGN handle, bool adopt) {
    // `SetFromBytes` relies on this: when GDI rejects the data, the null handle leaves the region
    // as it was.
    if (!handle) return;
    if (adopt) {
        // Adopting the handle already held must not delete it; that only makes a borrowed one
        // owned.
        if (owned_ && handle != handle_) ::DeleteObject(handle_);
        handle_ = handle;
        owned_ = true;
    } else {
        ::CombineRgn(handle_, handle, nullptr, RGN_COPY);
    }
    UpdateBounds();
}

void VRegion::UpdateBounds() {
    RECT box = {};
    ::GetRgnBox(handle_, &box);
    bounds_ = VRect(box);
}

std::vector<uint8_t> VRegion::ToBytes() const {
    // The first call, without a buffer, answers the size needed; the second fills the space behind
    // the tag.
    const DWORD size = ::GetRegionData(handle_, 0, nullptr);
    std::vector<uint8_t> bytes(sizeof kRegionTag + size);
    StoreScalar(bytes.data(), kRegionTag);
    ::GetRegionData(handle_, size, reinterpret_cast<RGNDATA*>(bytes.data() + sizeof kRegionTag));
    return bytes;
}

void VRegion::SetFromBytes(std::span<const uint8_t> bytes) {
    VByteReader reader(bytes, ByteOrder::kNative);
    if (reader.U32() != kRegionTag) return;
    // Looks ahead at the rectangle count in GDI's header without moving the reader, which still
    // stands right behind the tag.
    const uint32_t count =
        reader.SectionAt(reader.Position() + offsetof(RGNDATAHEADER, nCount), sizeof count).U32();
    // The bytes have to hold the header and every rectangle it announces before GDI gets them: two
    // rectangles take 4 + 32 + 2 * 16 = 68 bytes with the tag.
    if (!reader.Skip(sizeof(RGNDATAHEADER)) || !reader.Require(count, sizeof(RECT))) return;
    const std::span<const uint8_t> data = bytes.subspan(sizeof kRegionTag);
    SetHandle(::ExtCreateRegion(nullptr, static_cast<DWORD>(data.size()),
                                reinterpret_cast<const RGNDATA*>(data.data())),
              true);
}

}  // namespace oldpack
