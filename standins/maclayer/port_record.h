#pragma once

#include "abi/mac_layer/windows.h"

namespace mac {

struct PortRecord {
    HDC dc = nullptr;
    HWND window = nullptr;
    bool releases_dc = false;
    bool owns_window = false;
    /// What the port of a picture draws into. It and the device context go with the port.
    HBITMAP recording = nullptr;
    WindowVariant variant = WindowVariant::kUnknown;
    void* reference = nullptr;
    POINT printing_offset = {};
};

/// The record of a live port; null for anything else.
PortRecord* FindPortRecord(Port port);

}  // namespace mac
