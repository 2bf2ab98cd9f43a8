#include "graphics/geometry/rect.h"
#include "host/system/system.h"

namespace oldpack {
namespace {

constexpr int32_t kZoomMargin = 5;

int64_t OverlapArea(const RECT& first, const RECT& second) {
    RECT common;
    if (!::IntersectRect(&common, &first, &second)) return 0;
    return int64_t{common.right - common.left} * (common.bottom - common.top);
}

}  // namespace

VRect VSystem::GetScreenRect() {
    return {0, 0, GetScreenWidth(), GetScreenHeight()};
}

VRect VSystem::GetPrimaryScreenRect() {
    return GetScreenRect();
}

int32_t VSystem::GetScreenWidth() {
    return ::GetSystemMetrics(SM_CXSCREEN) - 1;
}

int32_t VSystem::GetScreenHeight() {
    return ::GetSystemMetrics(SM_CYSCREEN) - 1;
}

int32_t VSystem::GetMenuBarHeight() {
    return ::GetSystemMetrics(SM_CYMENU);
}

mac::ScreenDevice VSystem::GetBestScreen(const RECT& rect) {
    mac::ScreenDevice best = mac::GetMainDevice();
    int64_t best_area = 0;
    mac::ScreenDevice screen;
    for (int32_t i = 0; mac::GetIndDevice(i, &screen); ++i) {
        if (const int64_t area = OverlapArea(rect, screen.bounds); area > best_area) {
            best = screen;
            best_area = area;
        }
    }
    return best;
}

std::optional<mac::ScreenDevice> VSystem::GetScreenAt(POINT point) {
    mac::ScreenDevice screen;
    for (int32_t i = 0; mac::GetIndDevice(i, &screen); ++i) {
        if (::PtInRect(&screen.bounds, point)) return screen;
    }
    return std::nullopt;
}

HWND VSystem::GetMainWindow() const {
    if (main_window_ && main_window_->window) return main_window_->window;
    return ::GetAncestor(::GetForegroundWindow(), GA_ROOTOWNER);
}

HINSTANCE VSystem::GetMainInstance() const {
    return main_window_ ? main_window_->instance : nullptr;
}

VRect VSystem::GetMainClientRect() const {
    const HWND window = GetMainWindow();
    RECT client = {};
    POINT origin = {};
    ::GetClientRect(window, &client);
    ::ClientToScreen(window, &origin);
    return {origin.x, origin.y, client.right, client.bottom};
}

VRect VSystem::GetZoomRect(const RECT& frame_insets) const {
    VRect zoomed = GetMainClientRect();
    zoomed.left = frame_insets.left + kZoomMargin;
    zoomed.top = GetMenuBarHeight() + frame_insets.top + kZoomMargin;
    zoomed.width -= frame_insets.left + frame_insets.right + 2 * kZoomMargin;
    zoomed.height -= frame_insets.top + frame_insets.bottom + 2 * kZoomMargin;
    return zoomed;
}

}  // namespace oldpack
