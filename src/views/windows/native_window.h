#pragma once

#include <cstdint>
#include <string>

#include "abi/mac_layer/ports.h"
#include "abi/win32.h"
#include "graphics/geometry/rect.h"
#include "values/strings/string_view.h"

namespace oldpack {

class VRegion;

// The values that a native window keeps. A setter answers the previous value.
[[nodiscard]] intptr_t GetWindowID(HWND window);
intptr_t SetWindowID(HWND window, intptr_t id);
[[nodiscard]] void* GetWindowUserData(HWND window);
void* SetWindowUserData(HWND window, void* data);
/// The procedure of another module may be a token that only `CallWindowProcedure` can call.
[[nodiscard]] WNDPROC GetWindowProcedure(HWND window);
WNDPROC SetWindowProcedure(HWND window, WNDPROC procedure);
LRESULT CallWindowProcedure(WNDPROC procedure, HWND window, UINT message, WPARAM wparam, LPARAM lparam);

/// Titles hold at most 255 characters.
[[nodiscard]] std::wstring GetWindowTitle(HWND window);
void SetWindowTitle(HWND window, const VStringView& title);

/// Null stands for the whole client area. The background is not erased.
void InvalidateWindowRect(HWND window, const VRect* rect, bool validate);
void InvalidateWindowRegion(HWND window, const VRegion* region, bool validate);

/// 0 without a menu bar.
[[nodiscard]] int32_t GetMenuBarHeight(HWND window);
/// The last of the window's ancestors below the desktop.
[[nodiscard]] HWND GetTopLevelWindow(HWND window);
[[nodiscard]] bool IsRightToLeft(HWND window);
/// Between the client areas of two windows; null is the screen.
[[nodiscard]] VPoint MapWindowPoint(HWND from, HWND to, VPoint point);
/// The port of the innermost window at a screen point that has one, or null.
[[nodiscard]] mac::Port GetPortAt(VPoint screen_point);
/// In screen coordinates.
[[nodiscard]] VPoint GetPointerPosition();

/// The system's default colours, then a cube of 6 by 6 by 6. The caller deletes it.
[[nodiscard]] HPALETTE CreateColourCubePalette();

/// A colour of the emulation layer.
struct WideRGB {
    uint16_t red;
    uint16_t green;
    uint16_t blue;
};

constexpr WideRGB SetRGBColor(uint8_t red, uint8_t green, uint8_t blue) {
    const auto widen = [](uint8_t component) { return static_cast<uint16_t>(component << 8 | component); };
    return {widen(red), widen(green), widen(blue)};
}

}  // namespace oldpack
