// Owners and scope guards for GDI's handles.
#pragma once

#include <memory>
#include <type_traits>

#include "abi/win32.h"
#include "graphics/geometry/point.h"

namespace oldpack {

struct GdiObjectDeleter {
    void operator()(HGDIOBJ object) const {
        if (object) ::DeleteObject(object);
    }
};

/// Owns a bitmap, brush, font, pen or region: `OwnedGdiObject<HBITMAP>`.
template <class Handle>
using OwnedGdiObject = std::unique_ptr<std::remove_pointer_t<Handle>, GdiObjectDeleter>;

/// A GDI object shared between a cache and its users.
using SharedGdiObject = std::shared_ptr<void>;

/// Selects an object for a scope. A null object selects nothing.
class StSelectedObject {
public:
    StSelectedObject(HDC dc, HGDIOBJ object)
        : dc_(dc), previous_(object ? ::SelectObject(dc, object) : nullptr) {}
    StSelectedObject(const StSelectedObject&) = delete;
    StSelectedObject& operator=(const StSelectedObject&) = delete;
    ~StSelectedObject() {
        if (previous_) ::SelectObject(dc_, previous_);
    }

private:
    HDC dc_;
    HGDIOBJ previous_;
};

/// Changes a setting whose setter answers the previous value, for a scope.
template <class Value, Value(WINAPI* kSetter)(HDC, Value)>
class StDeviceSetting {
public:
    StDeviceSetting(HDC dc, Value value) : dc_(dc), previous_(kSetter(dc, value)) {}
    StDeviceSetting(const StDeviceSetting&) = delete;
    StDeviceSetting& operator=(const StDeviceSetting&) = delete;
    ~StDeviceSetting() { kSetter(dc_, previous_); }

private:
    HDC dc_;
    Value previous_;
};

using StTextColor = StDeviceSetting<COLORREF, ::SetTextColor>;
using StBackColor = StDeviceSetting<COLORREF, ::SetBkColor>;
using StBackMode = StDeviceSetting<int, ::SetBkMode>;
using StTextAlign = StDeviceSetting<UINT, ::SetTextAlign>;
using StStretchMode = StDeviceSetting<int, ::SetStretchBltMode>;

/// Sets the colours that the black and the white of a one-bit bitmap take on a device, for a scope.
class StMonochromeColors {
public:
    StMonochromeColors(HDC dc, COLORREF for_black, COLORREF for_white)
        : text_(dc, for_black), back_(dc, for_white) {}

private:
    StTextColor text_;
    StBackColor back_;
};

/// The screen's device context, for a scope.
class ScreenDC {
public:
    ScreenDC() : dc_(::GetDC(nullptr)) {}
    ScreenDC(const ScreenDC&) = delete;
    ScreenDC& operator=(const ScreenDC&) = delete;
    ~ScreenDC() { ::ReleaseDC(nullptr, dc_); }

    HDC Get() const { return dc_; }

private:
    HDC dc_;
};

/// A memory device context, and the bitmap that it draws into. On a palette display it has the palette of
/// its reference, or else the emulation layer's.
class MemoryDC {
public:
    /// Without a bitmap yet. A null `reference` stands for the screen.
    explicit MemoryDC(HDC reference = nullptr);
    /// With a bitmap in the format of `reference`.
    MemoryDC(HDC reference, VExtent size);
    MemoryDC(const MemoryDC&) = delete;
    MemoryDC& operator=(const MemoryDC&) = delete;
    ~MemoryDC();

    HDC Get() const { return dc_; }
    /// Takes the bitmap over.
    void SetBitmap(HBITMAP bitmap);
    /// Null when the context or its bitmap could not be made.
    HBITMAP GetBitmap() const { return bitmap_.get(); }

private:
    HDC dc_;
    OwnedGdiObject<HBITMAP> bitmap_;
};

/// A new bitmap of the same format and pixels; nothing on failure. The bitmap is compatible with `reference`,
/// or else with the screen, and selected into no device context.
[[nodiscard]] OwnedGdiObject<HBITMAP> CopyBitmap(HBITMAP bitmap, HDC reference = nullptr);

}  // namespace oldpack
