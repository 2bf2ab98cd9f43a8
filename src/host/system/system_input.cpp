#include <algorithm>
#include <cstdlib>

#include "host/system/system.h"

namespace oldpack {
namespace {

struct KeyRange {
    uint8_t first;
    uint8_t last;
};

constexpr KeyRange kTypingKeys[] = {
    {VK_CANCEL, VK_CANCEL},
    {VK_BACK, VK_TAB},
    {VK_CLEAR, VK_RETURN},
    {VK_PAUSE, VK_PAUSE},
    {VK_ESCAPE, VK_ESCAPE},
    {VK_SPACE, '9'},
    {'A', 'Z'},
    {VK_NUMPAD0, VK_F24},
    {VK_SCROLL, VK_SCROLL},
};

constexpr KeyRange kModifierKeys[] = {
    {VK_SHIFT, VK_MENU},      {VK_CAPITAL, VK_CAPITAL}, {VK_LWIN, VK_APPS},
    {VK_NUMLOCK, VK_NUMLOCK}, {VK_LSHIFT, VK_RMENU},
};

bool IsKeyDownNow(int key) {
    return ::GetAsyncKeyState(key) < 0;
}

bool IsToggled(int key) {
    return (::GetKeyState(key) & 1) != 0;
}

}  // namespace

bool VSystem::IsShiftKeyDown() {
    return IsKeyDownNow(VK_SHIFT);
}

bool VSystem::IsControlKeyDown() {
    return IsKeyDownNow(VK_CONTROL);
}

bool VSystem::IsAltKeyDown() {
    return IsKeyDownNow(VK_MENU);
}

bool VSystem::IsCapsLockOn() {
    return IsToggled(VK_CAPITAL);
}

bool VSystem::IsNumLockOn() {
    return IsToggled(VK_NUMLOCK);
}

bool VSystem::IsAnyKeyDown(bool without_modifiers) {
    constexpr BYTE kDown = 0x80;
    BYTE state[256] = {};
    ::GetKeyboardState(state);
    const auto holds_key = [&](KeyRange range) {
        return std::any_of(state + range.first, state + range.last + 1, [](BYTE key) { return key & kDown; });
    };
    return std::ranges::any_of(kTypingKeys, holds_key) ||
           (!without_modifiers && std::ranges::any_of(kModifierKeys, holds_key));
}

bool VSystem::IsLeftButtonDown() {
    return ::GetAsyncKeyState(VK_LBUTTON) != 0;
}

bool VSystem::IsRightButtonDown() {
    return ::GetAsyncKeyState(VK_RBUTTON) != 0;
}

bool VSystem::IsMouseDown() {
    return IsLeftButtonDown() || IsRightButtonDown();
}

POINT VSystem::GetMousePosition() {
    POINT position = {};
    ::GetCursorPos(&position);
    return position;
}

uint32_t VSystem::CountClick(POINT where, uint32_t ticks, bool is_mouse_up) {
    if (is_mouse_up) return 0;
    const bool goes_on =
        std::abs(int64_t{where.x} - last_click_.where.x) < ::GetSystemMetrics(SM_CXDOUBLECLK) &&
        std::abs(int64_t{where.y} - last_click_.where.y) < ::GetSystemMetrics(SM_CYDOUBLECLK) &&
        ticks - last_click_.ticks < GetDoubleClickTime();
    last_click_ = {where, ticks, goes_on ? last_click_.number + 1 : 1};
    return last_click_.number;
}

}  // namespace oldpack
