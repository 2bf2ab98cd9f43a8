#include "views/windows/native_window.h"

#include <bit>
#include <vector>

#include "graphics/shapes/region.h"
#include "host/system/system.h"

namespace oldpack {
namespace {

constexpr int kMaxTitleLength = 255;

}  // namespace

intptr_t GetWindowID(HWND window) {
    return ::GetWindowLongPtrW(window, GWLP_ID);
}

intptr_t SetWindowID(HWND window, intptr_t id) {
    return ::SetWindowLongPtrW(window, GWLP_ID, id);
}

void* GetWindowUserData(HWND window) {
    return reinterpret_cast<void*>(::GetWindowLongPtrW(window, GWLP_USERDATA));
}

void* SetWindowUserData(HWND window, void* data) {
    return reinterpret_cast<void*>(
        ::SetWindowLongPtrW(window, GWLP_USERDATA, reinterpret_cast<LONG_PTR>(data)));
}

WNDPROC GetWindowProcedure(HWND window) {
    return reinterpret_cast<WNDPROC>(::GetWindowLongPtrW(window, GWLP_WNDPROC));
}

WNDPROC SetWindowProcedure(HWND window, WNDPROC procedure) {
    return reinterpret_cast<WNDPROC>(
        ::SetWindowLongPtrW(window, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(procedure)));
}

LRESULT CallWindowProcedure(WNDPROC procedure, HWND window, UINT message, WPARAM wparam, LPARAM lparam) {
    return procedure ? ::CallWindowProcW(procedure, window, message, wparam, lparam)
                     : ::DefWindowProcW(window, message, wparam, lparam);
}

std::wstring GetWindowTitle(HWND window) {
    wchar_t title[kMaxTitleLength + 1] = {};
    ::GetWindowTextW(window, title, kMaxTitleLength + 1);
    return title;
}

void SetWindowTitle(HWND window, const VStringView& title) {
    ::SetWindowTextW(window, std::wstring(title.View().substr(0, kMaxTitleLength)).c_str());
}

void InvalidateWindowRect(HWND window, const VRect* rect, bool validate) {
    // Windows takes a null window for all of them, and a rectangle of negative size for its mirror image.
    if (!window || (rect && rect->IsEmpty())) return;
    // The system ignores it then too, but takes long for that.
    if (!::IsWindowVisible(window)) return;
    const RECT edges = rect ? rect->ToRECT() : RECT{};
    if (validate) {
        ::ValidateRect(window, rect ? &edges : nullptr);
    } else {
        ::InvalidateRect(window, rect ? &edges : nullptr, FALSE);
    }
}

void InvalidateWindowRegion(HWND window, const VRegion* region, bool validate) {
    if (!window) return;
    const HRGN handle = region ? region->GetHandle() : nullptr;
    if (validate) {
        ::ValidateRgn(window, handle);
    } else {
        ::InvalidateRgn(window, handle, FALSE);
    }
}

int32_t GetMenuBarHeight(HWND window) {
    MENUBARINFO info = {};
    info.cbSize = sizeof info;
    return ::GetMenuBarInfo(window, OBJID_MENU, 0, &info) ? info.rcBar.bottom - info.rcBar.top : 0;
}

HWND GetTopLevelWindow(HWND window) {
    while (const HWND parent = ::GetParent(window)) {
        if (parent == ::GetDesktopWindow()) break;
        window = parent;
    }
    return window;
}

bool IsRightToLeft(HWND window) {
    return window && (::GetWindowLongPtrW(window, GWL_EXSTYLE) & WS_EX_LAYOUTRTL) != 0;
}

VPoint MapWindowPoint(HWND from, HWND to, VPoint point) {
    POINT mapped = {point.x, point.y};
    if (from != to) ::MapWindowPoints(from, to, &mapped, 1);
    return {mapped.x, mapped.y};
}

mac::Port GetPortAt(VPoint screen_point) {
    HWND window = ::WindowFromPoint({screen_point.x, screen_point.y});
    for (; window; window = ::GetAncestor(window, GA_PARENT)) {
        if (const mac::Port port = mac::GetWindowPort(window)) return port;
    }
    return nullptr;
}

VPoint GetPointerPosition() {
    const POINT position = VSystem::GetMousePosition();
    return {position.x, position.y};
}

HPALETTE CreateColourCubePalette() {
    constexpr BYTE kLevels[] = {0, 51, 102, 153, 204, 255};
    constexpr WORD kPaletteVersion = 0x300;

    const auto system_palette = static_cast<HPALETTE>(::GetStockObject(DEFAULT_PALETTE));
    std::vector<PALETTEENTRY> colors(::GetPaletteEntries(system_palette, 0, 0, nullptr));
    ::GetPaletteEntries(system_palette, 0, static_cast<UINT>(colors.size()), colors.data());
    for (const BYTE red : kLevels) {
        for (const BYTE green : kLevels) {
            for (const BYTE blue : kLevels) colors.push_back({red, green, blue, 0});
        }
    }

    // A logical palette is a header of the size of one entry, then the entries.
    static_assert(offsetof(LOGPALETTE, palPalEntry) == sizeof(PALETTEENTRY));
    const WORD header[] = {kPaletteVersion, static_cast<WORD>(colors.size())};
    colors.insert(colors.begin(), std::bit_cast<PALETTEENTRY>(header));
    return ::CreatePalette(reinterpret_cast<const LOGPALETTE*>(colors.data()));
}

}  // namespace oldpack
