// Answers the system's dialogs.
#pragma once

#include <gtest/gtest.h>

#include <deque>
#include <functional>

#include "abi/win32.h"

// After the declarations of Windows.
#include <dlgs.h>

/// Plays the user: each step waits for a dialog to be in front, and acts on it.
class DialogUser {
public:
    using Step = std::function<void(HWND dialog)>;

    DialogUser(std::initializer_list<Step> steps) : timer_(::SetTimer(nullptr, 0, kPause, OnTimer)) {
        steps_ = steps;
    }
    ~DialogUser() {
        ::KillTimer(nullptr, timer_);
        EXPECT_TRUE(steps_.empty()) << "fewer dialogs than expected";
    }

private:
    static constexpr UINT kPause = 250;

    static BOOL CALLBACK Consider(HWND window, LPARAM found) {
        const bool in_front = ::IsWindowVisible(window) && ::IsWindowEnabled(window) &&
                              ::GetClassWord(window, GCW_ATOM) == LOWORD(WC_DIALOG);
        if (in_front) *reinterpret_cast<HWND*>(found) = window;
        return !in_front;
    }

    static void CALLBACK OnTimer(HWND, UINT, UINT_PTR, DWORD) {
        HWND dialog = nullptr;
        ::EnumThreadWindows(::GetCurrentThreadId(), Consider, reinterpret_cast<LPARAM>(&dialog));
        if (!dialog) return;
        if (steps_.empty()) {
            ADD_FAILURE() << "an unexpected dialog";
            for (int button : {IDNO, IDCANCEL}) ::PostMessageW(dialog, WM_COMMAND, button, 0);
            return;
        }
        const Step step = std::move(steps_.front());
        steps_.pop_front();
        step(dialog);
    }

    static inline std::deque<Step> steps_;
    UINT_PTR timer_;
};

inline DialogUser::Step Press(int button) {
    return [=](HWND dialog) { ::PostMessageW(dialog, WM_COMMAND, button, 0); };
}

/// Switches a check box, then accepts.
inline DialogUser::Step AcceptWith(int check_box) {
    return [=](HWND dialog) {
        ::SendDlgItemMessageW(dialog, check_box, BM_CLICK, 0, 0);
        Press(IDOK)(dialog);
    };
}

inline DialogUser::Step Enter(const wchar_t* name) {
    return [=](HWND dialog) {
        ::SetDlgItemTextW(dialog, ::GetDlgItem(dialog, cmb13) ? cmb13 : edt1, name);
        Press(IDOK)(dialog);
    };
}

inline DialogUser::Step Pick(int entry) {
    return [=](HWND dialog) {
        ::SendDlgItemMessageW(dialog, cmb1, CB_SETCURSEL, entry - 1, 0);
        ::SendMessageW(dialog, WM_COMMAND, MAKEWPARAM(cmb1, CBN_SELENDOK),
                       reinterpret_cast<LPARAM>(::GetDlgItem(dialog, cmb1)));
    };
}
