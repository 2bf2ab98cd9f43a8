// The emulation layer's windows. A window is known by its port; `GetPortWindow` gives the native handle.
#pragma once

#include <cstdint>
#include <optional>

#include "abi/event_record.h"
#include "abi/mac_layer/ports.h"

namespace mac {

enum class WindowVariant : int16_t {
    kUnknown = -1,
    kDocument = 0,  ///< with a size box
    kModalDialog = 1,
    kPlainBox = 2,
    kShadowBox = 3,
    kFixedDocument = 4,
    kMovableDialog = 5,
    kZoomDocument = 8,  ///< with a size box and a zoom box
    kFixedZoomDocument = 12,
    kFloating = 720,
};

enum class WindowPart : int16_t {
    kDesktop = 0,
    kMenuBar = 1,
    kOther = 2,
    kContent = 3,
    kDrag = 4,
    kGrow = 5,
    kCloseBox = 6,
    kZoomIn = 7,
    kZoomOut = 8,
};

struct WindowTraits {
    WindowVariant variant = WindowVariant::kUnknown;
    bool has_close_box = false;
    bool has_zoom_box = false;
    bool highlighted = false;  ///< it is, or lies in, the active window
};

struct WindowHit {
    Port window = nullptr;
    WindowPart part = WindowPart::kDesktop;
};

/// Makes a native window in front of the others; `content` is its client area on the screen. Null on
/// failure. `DisposePort` destroys it.
MACLAYER_API Port NewWindow(HostRect content, WindowVariant variant, bool visible, bool close_box,
                            void* reference);
MACLAYER_API WindowTraits GetWindowTraits(Port window);
/// The word that the owner of the window gave with it.
MACLAYER_API void* GetWindowReference(Port window);

/// Shows or hides the window, without activating it.
MACLAYER_API void SetWindowVisible(Port window, bool visible);
/// Places the client area; `SizeWindowContent` sizes it.
MACLAYER_API void MoveWindowContent(Port window, int16_t screen_x, int16_t screen_y);
MACLAYER_API void SizeWindowContent(Port window, int16_t width, int16_t height);

/// Confines the port to what needs repainting, which then counts as repainted.
MACLAYER_API void BeginUpdate(Port window);
MACLAYER_API void EndUpdate(Port window);
/// Lets the port draw anywhere in its window again.
MACLAYER_API void ResetPortClip(Port port);
MACLAYER_API void FlushPort(Port port);

/// From the screen to the client area of the current port's window; `LocalToGlobal` goes back.
MACLAYER_API HostPoint GlobalToLocal(HostPoint point);
MACLAYER_API HostPoint LocalToGlobal(HostPoint point);
/// The innermost window with a port under a point of the screen.
MACLAYER_API WindowHit FindWindowAt(HostPoint point);

/// Takes the highlight off the titles of the main window's menu bar.
MACLAYER_API void ClearMenuHilite();

// Tracking. Each of these follows the pointer until the mouse button is up. `start` is on the screen.

/// Drags the window's outline and answers how far it moved.
MACLAYER_API HostPoint DragWindowOutline(Port window, HostPoint start);
/// Drags the outline's corner within `limits` and stores the new size of the client area (`h` the width,
/// `v` the height). False when it hasn't changed.
MACLAYER_API bool GrowWindowOutline(Port window, HostPoint start, HostRect limits, HostPoint* size);
inline std::optional<HostPoint> TrackGrow(Port window, HostPoint start, HostRect limits) {
    HostPoint size;
    return GrowWindowOutline(window, start, limits, &size) ? std::optional(size) : std::nullopt;
}
/// Whether the button was released inside that part of the window.
MACLAYER_API bool TrackBox(Port window, WindowPart part);

}  // namespace mac
