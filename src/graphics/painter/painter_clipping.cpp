// The painter's clip, which lives in its device context.
#include <algorithm>
#include <cmath>

#include "graphics/painter/painter.h"
#include "graphics/shapes/region.h"

namespace oldpack {
namespace {

/// GDI refuses regions with coordinates beyond 27 bits.
constexpr LONG kGdiLimit = (1 << 26) - 1;

RECT WithinGdiLimits(RECT rect) {
    for (LONG* edge : {&rect.left, &rect.top, &rect.right, &rect.bottom})
        *edge = std::clamp(*edge, -kGdiLimit, kGdiLimit);
    return rect;
}

/// Null when the device has no clip.
OwnedGdiObject<HRGN> CopyClip(HDC dc) {
    OwnedGdiObject<HRGN> clip(::CreateRectRgn(0, 0, 0, 0));
    if (::GetClipRgn(dc, clip.get()) != 1) clip.reset();
    return clip;
}

}  // namespace

void VPainter::SaveClip() {
    saved_clips_.push_back(CopyClip(dc_));
}

OwnedGdiObject<HRGN> VPainter::TakeClip() {
    OwnedGdiObject<HRGN> clip = CopyClip(dc_);
    if (clip) ::ExtSelectClipRgn(dc_, clip.get(), RGN_DIFF);
    return clip;
}

void VPainter::RestoreClip() {
    ::SelectClipRgn(dc_, saved_clips_.empty() ? nullptr : saved_clips_.back().get());
    if (!saved_clips_.empty()) saved_clips_.pop_back();
}

void VPainter::Clip(const RECT& device_rect, ClipMode mode) {
    RECT rect = WithinGdiLimits(device_rect);
    if (::IsRectEmpty(&rect)) rect = {};
    if (mode == ClipMode::kIntersect) {
        ::IntersectClipRect(dc_, rect.left, rect.top, rect.right, rect.bottom);
    } else {
        SetClipRegion(VRegion(VRect(rect)), mode);
    }
}

void VPainter::SetClipRect(const VRect& rect, ClipMode mode) {
    Clip(transform_.MapBox(rect), mode);
}

void VPainter::SetClipRectDevice(const VRect& rect, ClipMode mode) {
    Clip(rect.ToRECT(), mode);
}

void VPainter::SetClipRegion(const VRegion& region, ClipMode mode) {
    ::ExtSelectClipRgn(dc_, region.GetHandle(), mode == ClipMode::kIntersect ? RGN_AND : RGN_COPY);
}

void VPainter::SetClipRegionMapped(const VRegion& region, ClipMode mode) {
    SetClipRegion(region.MovedTo(MapLinePoint(region.Bounds().Position())), mode);
}

VRegion VPainter::GetClipRegion() const {
    OwnedGdiObject<HRGN> clip = CopyClip(dc_);
    return clip ? VRegion(clip.release(), true) : VRegion(kWholePlane);
}

VRect VPainter::GetDeviceClipBounds() const {
    RECT box = {};
    return ::GetClipBox(dc_, &box) == ERROR ? kWholePlane : VRect(box);
}

VRect VPainter::GetClipBounds() const {
    const VRect device = GetDeviceClipBounds().MovedBy(-transform_.Origin());
    if (device.IsEmpty()) return {};
    const ScaleFactors factors = transform_.Factors();
    return VRect(RECT{TruncateToPixel(std::floor(device.left / factors.x)),
                      TruncateToPixel(std::floor(device.top / factors.y)),
                      TruncateToPixel(std::ceil(device.Right() / factors.x)),
                      TruncateToPixel(std::ceil(device.Bottom() / factors.y))});
}

bool VPainter::IsVisible(const RECT& device_rect) const {
    const RECT rect = WithinGdiLimits(device_rect);
    return ::RectVisible(dc_, &rect);
}

bool VPainter::IsRectVisible(const VRect& rect) const {
    return IsVisible(transform_.MapBox(rect));
}

bool VPainter::IsDeviceRectVisible(const VRect& rect) const {
    return IsVisible(rect.ToRECT());
}

bool VPainter::IsRegionVisible(const VRegion& region) const {
    const OwnedGdiObject<HRGN> clip = CopyClip(dc_);
    if (!clip) return !region.IsEmpty();
    return ::CombineRgn(clip.get(), clip.get(), region.GetHandle(), RGN_AND) != NULLREGION;
}

}  // namespace oldpack
