#pragma once

#include <string>
#include <vector>

#include "graphics/color.h"
#include "support/canvas.h"
#include "views/bars/dock_view.h"
#include "views/commands/command_mgr.h"
#include "views/commands/shortcut.h"
#include "views/windows/window.h"

namespace oldpack {

/// A notification that climbed to the top of a tree.
struct HeardNotice {
    int32_t code;
    int32_t number = 0;

    bool operator==(const HeardNotice&) const = default;
};

void PrintTo(const HeardNotice& notice, std::ostream* out);

using HeardNotices = std::vector<HeardNotice>;

/// The least of a plug-in area: it has commands and shortcuts, has the host redraw, and writes down the
/// notifications that it does not know. Its parent, if it has one, is a window.
class TestArea : public VDockView {
public:
    explicit TestArea(VView* parent = nullptr) : VDockView(parent) {}
    ~TestArea() override { VDockView::Shutdown(); }

    /// What was heard since the last call.
    HeardNotices TakeNotices();

    [[nodiscard]] VCommand* FindCommand(CommandID id) const override { return commands.GetCommand(id); }
    [[nodiscard]] const VShortcut* FindShortcut(CommandID id) const override {
        return shortcuts.FindByCommand(id);
    }
    bool Notify(VObject* sender, int32_t code, VNoticeArgument argument = {}) override;

    VCommandMgr commands;
    VShortcutList shortcuts;

private:
    HeardNotices notices_;
};

/// A real window, shown and active, that routes its messages into a frame tree as the host and an area do
/// together. One at a time. `PointerDriver` works it with the real mouse.
class TestWindow {
public:
    TestWindow(int32_t width, int32_t height);
    TestWindow(const TestWindow&) = delete;
    TestWindow& operator=(const TestWindow&) = delete;
    ~TestWindow();

    /// Fills the window. Put the frames under test in it.
    [[nodiscard]] TestArea& Area() const { return *area_; }
    [[nodiscard]] VWindow& Window() const { return *window_; }

    /// Handles the waiting messages, and so paints what is invalid.
    static void Pump();
    /// What the window shows at a point of a frame, without painting first.
    [[nodiscard]] ColorRef PixelAt(const VFrame& frame, VPoint point) const;
    /// The part of the window that waits to be painted.
    [[nodiscard]] VRect InvalidBounds() const;
    /// When the environment variable TESSERA_SCREENSHOTS names a folder, saves there what the screen shows
    /// of the window, menus included. Any thread may call it.
    void SaveScreenshot(const std::string& name) const;

private:
    static LRESULT CALLBACK Procedure(HWND native, UINT message, WPARAM wparam, LPARAM lparam);
    bool Handle(UINT message, WPARAM wparam, LPARAM lparam);
    /// What a text editor's own window has handed to the host.
    void HandlePostedEvents();
    void Paint();
    void Click(VClic click, bool up, bool context);

    HWND native_;
    mac::Port port_;
    std::unique_ptr<VWindow> window_;
    TestArea* area_;
};

}  // namespace oldpack
