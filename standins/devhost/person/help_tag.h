#pragma once

#include <string>

#include "abi/event_record.h"
#include "abi/win32.h"

namespace devhost {

/// A short text below the pointer, for a few seconds, or until the pointer leaves what it describes or a
/// button is pressed.
class HelpTag {
public:
    HelpTag();
    HelpTag(const HelpTag&) = delete;
    HelpTag& operator=(const HelpTag&) = delete;
    ~HelpTag() { ::DestroyWindow(window_); }

    /// An empty text hides the tag. `frame` lies in the window under the pointer.
    void Show(const std::wstring& text, HostRect frame);

private:
    static void CALLBACK FollowPointer(HWND, UINT, UINT_PTR tag, DWORD);
    void Hide();
    void Tell(UINT message, WPARAM flag = 0, std::wstring text = {}) const;

    HWND window_;
    /// On the screen.
    RECT described_ = {};
    ULONGLONG shown_at_ = 0;
};

}  // namespace devhost
