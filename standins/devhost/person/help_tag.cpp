/*
 * Shows a tooltip in tracking mode, where this code and not the control decides when it appears
 * and goes. Show places and activates it and starts a timer; FollowPointer then checks every 50 ms
 * or so whether to hide it, at the latest after about 5 seconds. The timer's number is the address
 * of the object, which is how the static callback finds it.
 */
#include "devhost/person/help_tag.h"

#include <commctrl.h>

#include "abi/mac_layer/windows.h"

namespace devhost {
namespace {

constexpr int kBelowPointer = 20;
constexpr UINT kFollowMilliseconds = 50;
constexpr ULONGLONG kLongestMilliseconds = 5000;

HWND MakeWindow() {
    ::InitCommonControls();
    return ::CreateWindowExW(WS_EX_TOPMOST, TOOLTIPS_CLASSW, nullptr, WS_POPUP | TTS_ALWAYSTIP | TTS_NOPREFIX,
                             0, 0, 0, 0, nullptr, nullptr, nullptr, nullptr);
}

}  // namespace

HelpTag::HelpTag() : window_(MakeWindow()) {
    Tell(TTM_ADDTOOLW);
}

void HelpTag::Show(const std::wstring& text, HostRect frame) {
    // Hiding first means that an empty text, or a pointer over no known window, leaves no tag
    // behind.
    Hide();
    POINT pointer = {};
    ::GetCursorPos(&pointer);
    const mac::Port port =
        mac::FindWindowAt({static_cast<int16_t>(pointer.y), static_cast<int16_t>(pointer.x)}).window;
    if (text.empty() || !port) return;
    // Kept in screen coordinates, since FollowPointer compares it with the cursor's position on
    // the screen.
    described_ = {frame.left, frame.top, frame.right, frame.bottom};
    ::MapWindowPoints(mac::GetPortWindow(port), nullptr, reinterpret_cast<POINT*>(&described_), 2);

    Tell(TTM_UPDATETIPTEXTW, 0, text);
    ::SendMessageW(window_, TTM_TRACKPOSITION, 0, MAKELPARAM(pointer.x, pointer.y + kBelowPointer));
    Tell(TTM_TRACKACTIVATE, TRUE);
    shown_at_ = ::GetTickCount64();
    ::SetTimer(window_, reinterpret_cast<UINT_PTR>(this), kFollowMilliseconds, FollowPointer);
}

void CALLBACK HelpTag::FollowPointer(HWND, UINT, UINT_PTR tag, DWORD) {
    auto& self = *reinterpret_cast<HelpTag*>(tag);
    POINT pointer = {};
    ::GetCursorPos(&pointer);
    const bool is_pressed = ::GetAsyncKeyState(VK_LBUTTON) < 0 || ::GetAsyncKeyState(VK_RBUTTON) < 0;
    const bool is_old = ::GetTickCount64() - self.shown_at_ > kLongestMilliseconds;
    if (is_pressed || is_old || !::PtInRect(&self.described_, pointer)) self.Hide();
}

void HelpTag::Hide() {
    ::KillTimer(window_, reinterpret_cast<UINT_PTR>(this));
    Tell(TTM_TRACKACTIVATE, FALSE);
}

void HelpTag::Tell(UINT message, WPARAM flag, std::wstring text) const {
    // The size leaves out lpReserved, because older common controls reject the longer structure.
    TTTOOLINFOW tool = {.cbSize = offsetof(TTTOOLINFOW, lpReserved),
                        .uFlags = TTF_TRACK | TTF_ABSOLUTE,
                        .lpszText = text.data()};
    ::SendMessageW(window_, message, flag, reinterpret_cast<LPARAM>(&tool));
}

}  // namespace devhost
