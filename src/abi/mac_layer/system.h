#pragma once

// The emulation layer's clocks, screens, font numbers and per-call context.

#include <cstdint>

#include "abi/counted_text.h"
#include "abi/four_cc.h"
#include "abi/mac_layer/api.h"
#include "abi/win32.h"

namespace mac {

/// What a caller puts aside while a plug-in uses the layer: the current resource file and port.
struct Context {
    intptr_t resource_file;
    intptr_t port;
};

MACLAYER_API Context SaveContext();
MACLAYER_API void RestoreContext(Context context);

/// Sixtieths of a second since the machine started.
MACLAYER_API uint32_t TickCount();
MACLAYER_API uint32_t GetDblTime();
MACLAYER_API uint32_t GetCaretTime();
MACLAYER_API int16_t Random();
MACLAYER_API void SysBeep(int16_t duration);

/// The attribute that says which version of Windows runs, numbered as the framework numbers them.
inline constexpr OSType kGestaltSystemVersion = FourCC("sysv");
/// 0 for an attribute that the layer does not know.
MACLAYER_API int32_t Gestalt(OSType attribute);

struct MainWindowRecord {
    void* reserved;
    HINSTANCE instance;
    HWND window;  ///< Null until the host has one.
};

/// The record keeps its address; the host enters its window with SetMainWindow.
MACLAYER_API const MainWindowRecord* GetMainWindowRecord();
MACLAYER_API void SetMainWindow(HWND window);

struct ScreenDevice {
    HMONITOR monitor;
    RECT bounds;
};

MACLAYER_API ScreenDevice GetMainDevice();
/// Counts from 0; false beyond the last active screen.
MACLAYER_API bool GetIndDevice(int32_t index, ScreenDevice* device);

/// Numbers 0 and 1 are the system's and the application's font; other names get a number on first use.
MACLAYER_API int16_t GetFNum(CountedText255 name);
/// Empty for a number that names no font.
MACLAYER_API CountedText255 GetFontName(int16_t number);

}  // namespace mac
