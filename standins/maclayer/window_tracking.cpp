/*
 * Follows the mouse while its button is held, for dragging a window, growing it and pressing one
 * of its boxes. The three public functions block in a polling loop until the button is up and then
 * report the outcome; moving, sizing or closing is left to the caller. Dragging and growing share
 * TrackOutline, which draws the rectangle that their lambda makes of the pointer. Points are in
 * screen coordinates.
 */
#include <algorithm>

#include "abi/mac_layer/windows.h"

namespace mac {
namespace {

constexpr DWORD kPollMilliseconds = 15;
constexpr int kSmallestContent = 16;

bool IsButtonDown() {
    // GetAsyncKeyState reads the physical buttons, so swapped ones must be swapped back here.
    const int button = ::GetSystemMetrics(SM_SWAPBUTTON) ? VK_RBUTTON : VK_LBUTTON;
    return ::GetAsyncKeyState(button) < 0;
}

HostPoint PointerPosition() {
    POINT point = {};
    ::GetCursorPos(&point);
    return {static_cast<int16_t>(point.y), static_cast<int16_t>(point.x)};
}

/// Shows `outline_at(pointer)` on the screen until the button is up, and answers the last outline.
template <class OutlineAt>
RECT TrackOutline(HostPoint start, OutlineAt outline_at) {
    const HDC screen = ::GetDC(nullptr);
    RECT outline = outline_at(start);
    while (IsButtonDown()) {
        // DrawFocusRect inverts, so the second call with the same rectangle erases the first. The
        // pause between them is what keeps the outline visible.
        outline = outline_at(PointerPosition());
        ::DrawFocusRect(screen, &outline);
        ::Sleep(kPollMilliseconds);
        ::DrawFocusRect(screen, &outline);
    }
    ::ReleaseDC(nullptr, screen);
    return outline;
}

}  // namespace

HostPoint DragWindowOutline(Port window, HostPoint start) {
    RECT frame;
    if (!::GetWindowRect(GetPortWindow(window), &frame)) return {};
    const RECT dropped = TrackOutline(start, [&](HostPoint pointer) {
        RECT outline = frame;
        ::OffsetRect(&outline, pointer.h - start.h, pointer.v - start.v);
        return outline;
    });
    return {static_cast<int16_t>(dropped.top - frame.top), static_cast<int16_t>(dropped.left - frame.left)};
}

bool GrowWindowOutline(Port window, HostPoint start, HostRect limits, HostPoint* size) {
    const HWND handle = GetPortWindow(window);
    RECT frame;
    RECT content;
    if (!::GetWindowRect(handle, &frame) || !::GetClientRect(handle, &content)) return false;
    const RECT dropped = TrackOutline(start, [&](HostPoint pointer) {
        RECT outline = frame;
        // For content 100 wide, a pointer 200 left of the start gives -200, but the floor is 16 -
        // 100 = -84, which leaves 16.
        outline.right +=
            std::max<LONG>(std::min(pointer.h, limits.right) - start.h, kSmallestContent - content.right);
        outline.bottom +=
            std::max<LONG>(std::min(pointer.v, limits.bottom) - start.v, kSmallestContent - content.bottom);
        return outline;
    });
    // Without a change `*size` stays as it was.
    if (::EqualRect(&dropped, &frame)) return false;
    *size = {static_cast<int16_t>(content.bottom + dropped.bottom - frame.bottom),
             static_cast<int16_t>(content.right + dropped.right - frame.right)};
    return true;
}

bool TrackBox(Port window, WindowPart part) {
    while (IsButtonDown()) ::Sleep(kPollMilliseconds);
    const WindowHit hit = FindWindowAt(PointerPosition());
    return hit.window == window && hit.part == part;
}

}  // namespace mac
