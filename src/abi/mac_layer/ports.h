// The emulation layer's graphics ports: where the host lets the plug-in draw.
#pragma once

#include "abi/mac_layer/api.h"
#include "abi/win32.h"

namespace mac {

/// A drawing surface with a device context. A call with a null or disposed port does nothing and answers
/// null.
using Port = struct PortRecord*;

/// A port on the client area of `window`, whose device context lives as long as the port. Dispose of it
/// before destroying the window.
MACLAYER_API Port NewWindowPort(HWND window);
/// A port on a device context that stays the caller's: a printer's, a bitmap's. `window` may be null.
MACLAYER_API Port NewDevicePort(HDC dc, HWND window = nullptr);
/// Ends the port, and a window that `NewWindow` has made with it. If it was current, the default port becomes
/// so.
MACLAYER_API void DisposePort(Port port);

/// The port that belongs to no window and shows nothing. Its device context is compatible with the screen.
MACLAYER_API Port GetDefaultPort();
/// The current port; never null.
MACLAYER_API Port GetPort();
MACLAYER_API void SetPort(Port port);

MACLAYER_API HDC GetPortDC(Port port);
MACLAYER_API HWND GetPortWindow(Port port);
/// The newest port of a window, or null.
MACLAYER_API Port GetWindowPort(HWND window);

/// The palette to realise on a display that needs one. This layer has none.
MACLAYER_API HPALETTE GetSystemPalette();

}  // namespace mac
