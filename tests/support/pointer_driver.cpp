#include "support/pointer_driver.h"

#include <atomic>
#include <bit>
#include <thread>
#include <utility>

#include "support/test_window.h"
#include "views/frames/frame.h"

namespace oldpack {
namespace {

/// The thread that handles messages, as the driver's thread sees it. On a busy machine time on the clock
/// says nothing about how far it has come, so the driver waits for signs of progress instead.
class UserThread {
public:
    UserThread()
        : id_(::GetCurrentThreadId()),
          handle_(::OpenThread(THREAD_QUERY_INFORMATION, FALSE, id_)),
          mailbox_(::CreateWindowW(L"STATIC", L"", 0, 0, 0, 0, 0, HWND_MESSAGE, nullptr, nullptr, nullptr)) {}
    ~UserThread() {
        ::DestroyWindow(mailbox_);
        ::CloseHandle(handle_);
    }

    void PumpUntil(const std::atomic<bool>& done, const std::function<void()>& serve) {
        while (!done) {
            serve ? serve() : TestWindow::Pump();
            ++idle_passes_;
            ::Sleep(1);
        }
    }

    /// Returns when the thread has been idle twice, has spun in a polling loop, or has been round a menu's.
    void AwaitReaction() const {
#ifdef __SANITIZE_ADDRESS__
        constexpr uint64_t kSpinTime = 1'500'000;  // Under address checks, to draw takes longer than that.
#else
        constexpr uint64_t kSpinTime = 500'000;  // 50 ms, in units of 100 ns
#endif
        constexpr ULONGLONG kPatience = 5000;
        const int passes = idle_passes_;
        const uint64_t time = ProcessorTime();
        const ULONGLONG start = ::GetTickCount64();
        while (idle_passes_ < passes + 2 && ProcessorTime() < time + kSpinTime &&
               ::GetTickCount64() - start < kPatience) {
            if (MenuOwner()) return AwaitMenuLoop();
            ::Sleep(2);
        }
    }

    void CancelMenu() const {
        if (const HWND owner = MenuOwner()) ::PostMessageW(owner, WM_CANCELMODE, 0, 0);
    }

private:
    uint64_t ProcessorTime() const {
        FILETIME created, ended, kernel, user;
        ::GetThreadTimes(handle_, &created, &ended, &kernel, &user);
        return std::bit_cast<uint64_t>(kernel) + std::bit_cast<uint64_t>(user);
    }

    HWND MenuOwner() const {
        GUITHREADINFO info = {};
        info.cbSize = sizeof info;
        return ::GetGUIThreadInfo(id_, &info) && (info.flags & GUI_INMENUMODE) ? info.hwndMenuOwner : nullptr;
    }

    void AwaitMenuLoop() const {
        constexpr int kRounds = 4;
        constexpr UINT kTimeout = 1000;
        for (int round = 0; round < kRounds; ++round) {
            ::Sleep(10);
            ::SendMessageTimeoutW(mailbox_, WM_NULL, 0, 0, SMTO_NORMAL, kTimeout, nullptr);
        }
    }

    DWORD id_;
    HANDLE handle_;
    HWND mailbox_;
    std::atomic<int> idle_passes_ = 0;
};

/// A thread that has found a key or a button up may go on believing so for this long.
constexpr DWORD kKeyStateLifetime = 60;

void SendMouse(DWORD flags, int32_t data = 0) {
    ::mouse_event(flags, 0, 0, static_cast<DWORD>(data), 0);
}

}  // namespace

PointerDriver& PointerDriver::Do(std::function<void()> action) {
    steps_.push_back(std::move(action));
    return *this;
}

PointerDriver& PointerDriver::MoveTo(VPoint screen_point) {
    return Do([screen_point] {
        ::SetCursorPos(screen_point.x, screen_point.y);
        SendMouse(MOUSEEVENTF_MOVE);
    });
}

PointerDriver& PointerDriver::MoveTo(const VFrame& frame, VPoint point) {
    return MoveTo(frame.GetScreenOrigin() + point);
}

PointerDriver& PointerDriver::MoveToCentre(const VFrame& frame) {
    return MoveTo(frame, {frame.GetWidth() / 2, frame.GetHeight() / 2});
}

PointerDriver& PointerDriver::MoveBy(int32_t dx, int32_t dy) {
    return Do([dx, dy] {
        POINT position = {};
        ::GetCursorPos(&position);
        ::SetCursorPos(position.x + dx, position.y + dy);
        SendMouse(MOUSEEVENTF_MOVE);
    });
}

PointerDriver& PointerDriver::Press(Button button) {
    Wait(kKeyStateLifetime);
    return Do(
        [button] { SendMouse(button == Button::kLeft ? MOUSEEVENTF_LEFTDOWN : MOUSEEVENTF_RIGHTDOWN); });
}

PointerDriver& PointerDriver::Release(Button button) {
    return Do([button] { SendMouse(button == Button::kLeft ? MOUSEEVENTF_LEFTUP : MOUSEEVENTF_RIGHTUP); });
}

PointerDriver& PointerDriver::DoubleClick() {
    constexpr UINT kLongestTime = 5000;
    const UINT time = ::GetDoubleClickTime();
    // The first click shall not count with an earlier one.
    return Click().Do([] { ::SetDoubleClickTime(kLongestTime); }).Click().Do([time] {
        ::SetDoubleClickTime(time);
    });
}

PointerDriver& PointerDriver::TurnWheel(int32_t notches) {
    return Do([notches] { SendMouse(MOUSEEVENTF_WHEEL, notches * WHEEL_DELTA); });
}

PointerDriver& PointerDriver::KeyDown(WORD virtual_key) {
    return Do([virtual_key] { ::keybd_event(static_cast<BYTE>(virtual_key), 0, 0, 0); })
        .Wait(kKeyStateLifetime);
}

PointerDriver& PointerDriver::KeyUp(WORD virtual_key) {
    return Do([virtual_key] { ::keybd_event(static_cast<BYTE>(virtual_key), 0, KEYEVENTF_KEYUP, 0); });
}

PointerDriver& PointerDriver::Wait(DWORD milliseconds) {
    return Do([milliseconds] { ::Sleep(milliseconds); });
}

void PointerDriver::Run(const std::function<void()>& serve) {
    UserThread user;
    std::atomic<bool> done = false;
    std::thread driver([&] {
        for (const auto& step : std::exchange(steps_, {})) {
            step();
            user.AwaitReaction();
        }
        user.CancelMenu();
        done = true;
    });
    user.PumpUntil(done, serve);
    driver.join();
}

}  // namespace oldpack
