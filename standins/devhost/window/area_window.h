#pragma once

#include <memory>
#include <string>

#include "devhost/services/native_events.h"
#include "devhost/window/form_area.h"

namespace devhost {

/// A window whose form is one plug-in area, which fills it and has its focus. The plug-in has to run for as
/// long as the window exists.
class AreaWindow {
public:
    static constexpr SIZE kStandardSize = {1000, 640};

    /// Opens the area; the window is not shown yet. `size` is that of its client area.
    AreaWindow(Host& host, const std::wstring& title, AreaSetup setup = {}, SIZE size = kStandardSize);
    AreaWindow(const AreaWindow&) = delete;
    AreaWindow& operator=(const AreaWindow&) = delete;
    ~AreaWindow();

    [[nodiscard]] uint32_t Reference() const { return area_->Reference(); }
    [[nodiscard]] FormArea& Area() const { return *area_; }
    [[nodiscard]] HWND Handle() const { return window_; }

    void Show();
    /// Handles the waiting messages, then gives the area idle time and the other processes a turn.
    void Pump();
    /// Shows the window and serves it until the user has closed it.
    void Run();
    /// Has the area draw itself into a PNG file, whether the window is shown or not.
    void SaveScreenshot(const std::wstring& path);

private:
    static LRESULT CALLBACK Procedure(HWND window, UINT message, WPARAM wparam, LPARAM lparam);
    /// False leaves the message to the system.
    bool HandleMessage(const MSG& message);
    bool SendInput(const NativeEvents::Event& input);
    void Paint();
    [[nodiscard]] HostRect ClientBounds() const;
    void Destroy();

    Host& host_;
    HWND window_;
    mac::Port port_;
    std::unique_ptr<FormArea> area_;
};

}  // namespace devhost
