#pragma once

#include <memory>
#include <string>
#include <vector>

#include "devhost/services/native_events.h"
#include "devhost/window/form_area.h"
#include "devhost/window/menu_bar.h"

namespace devhost {

/// A window whose form is one plug-in area, which fills it and has its focus. The plug-in has to run for as
/// long as the window exists.
///
/// An area cannot leave the window that it was made in. So one that is on a page of the form, and asks to be
/// expanded, gets this window as large as the screen, until it asks to return or the user closes the window.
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
    /// The window's menus, of which the first is Edit.
    [[nodiscard]] MenuBar& Menus() { return menus_; }

    /// What the caption has after the area's title.
    void SetTitle(std::wstring title) {
        title_ = std::move(title);
        is_caption_stale_ = true;
    }
    void Show();
    /// Names another window, or null, that `Pump` serves too.
    void SetCompanion(AreaWindow* companion) { companion_ = companion; }
    [[nodiscard]] AreaWindow* Companion() const { return companion_; }
    /// Handles the waiting messages, then gives the area idle time and the other processes a turn.
    void Pump();
    /// Gives the area the event of a key or of the mouse. False for any other message.
    bool SendInput(const NativeEvents::Event& input);
    /// Shows the window and serves it until the user has closed it. The caption starts with the area's title.
    void Run();
    /// Has the area draw itself into a PNG file, whether the window is shown or not.
    void SaveScreenshot(const std::wstring& path);

private:
    static LRESULT CALLBACK Procedure(HWND window, UINT message, WPARAM wparam, LPARAM lparam);
    /// False leaves the message to the system.
    bool HandleMessage(const MSG& message);
    void SendAltKey(const MSG& message);
    void FollowActivation(bool active);
    void AddEditMenu();
    void ServeCompanion();
    void FollowExpansion();
    void SetExpanded(bool expanded);
    void UpdateCaption();
    void HideFloatingWindows();
    void ShowFloatingWindowsAgain();
    void Paint();
    [[nodiscard]] HostRect ClientBounds() const;
    void Destroy();

    Host& host_;
    std::wstring title_;
    HWND window_;
    MenuBar menus_;
    mac::Port port_;
    int16_t page_;
    std::unique_ptr<FormArea> area_;
    AreaWindow* companion_ = nullptr;
    std::vector<HWND> hidden_floating_windows_;
    bool is_expanded_ = false;
    /// The user has done something since the caption was made.
    bool is_caption_stale_ = true;
};

}  // namespace devhost
