#pragma once

#include <memory>
#include <optional>

#include "views/frames/view.h"
#include "views/input/mouse_frames.h"

namespace oldpack {

class VScreenPainter;
class VTask;
class VText;

enum class WindowKind : uint16_t {
    kOther = 0,  ///< Only of a wrapped window.
    kModalDialog = 1,
    kMovableDialog = 2,
    kPlainBox = 3,
    kShadowBox = 4,
    kDocument = 5,
    kFloating = 6,
    kPopUp = 7,
    kPopUpList = 8,
};

/// The boxes of a window's border. A kind of window that cannot have one ignores the wish for it.
struct VWindowFeatures {
    bool resizable = false;
    bool zoom_box = false;
    bool close_box = false;
};

/// The top of a frame tree: the client area of a native window, which it either wraps or made itself.
///
/// Its position is on the screen. It has no window procedure: whoever receives the window's events calls
/// `DispatchClick`, `MouseMoved`, `KeyDown`, `DoDraw` and the like. What the window cannot answer goes to
/// its owner or its task, which may be null.
class VWindow : public VView {
public:
    /// The distances from the client area to the window's outer edges.
    struct Borders {
        int32_t left = 0;
        int32_t top = 0;
        int32_t right = 0;
        int32_t bottom = 0;
    };

    /// Wraps an existing window, which must outlive this object.
    VWindow(VFrame* owner, mac::Port port);
    /// Makes a native window, off screen and not yet shown.
    VWindow(VFrame* owner, WindowKind kind, VWindowFeatures features);
    VWindow(VTask& task, WindowKind kind, VWindowFeatures features);
    ~VWindow() override;

    /// The newest living object for a native window, or null.
    [[nodiscard]] static VWindow* FindWindowByNative(HWND native);

    /// Forgets the owner if it is that frame.
    void ClearOwner(const VFrame& frame);
    /// Hands the frames that the window's own manager knows to another, and shares that one.
    void SetFocusMgr(std::shared_ptr<VFocusMgr> manager);
    /// Hands the frames that the window's own manager knows to that of another tree, which stays active
    /// whatever the window does.
    void BorrowFocusMgr(VFocusMgr& manager);
    /// The task's process gets the window's events.
    void SetTask(VTask* task);
    [[nodiscard]] VTask* GetTask() const { return task_.Get(); }
    /// Whether a press outside the focus frame first asks that frame if it may lose the focus.
    void SetGuardsClicks(bool guards) { guards_clicks_ = guards; }

    [[nodiscard]] WindowKind GetWindowKind() const { return kind_; }
    [[nodiscard]] bool HasCloseBox() const { return features_.close_box; }
    [[nodiscard]] bool IsResizable() const { return features_.resizable; }
    [[nodiscard]] bool HasZoomBox() const { return features_.zoom_box; }
    [[nodiscard]] bool HasTitleBar() const;
    [[nodiscard]] const Borders& GetBorderWidths() const { return borders_; }
    /// The smallest and largest client area, as the position and the size of a rectangle.
    [[nodiscard]] static constexpr VRect GetSizeLimits() { return {0, 0, INT16_MAX, INT16_MAX}; }
    /// Where the window's rectangle may lie so that some of it stays on the main screen.
    [[nodiscard]] VRect GetPositionLimits() const;

    /// Between the client area of the main window and the window's own place.
    virtual void ToggleZoom();
    /// Lets the user drag the window's outline, then moves it there.
    void DragWindow();
    /// Sends enter, move, leave and drag events to the frames. The click is in window coordinates.
    virtual void MouseMoved(VClic& click);

    /// A wrapped window is not moved or sized: it only reads its geometry again.
    void SetPosition(int32_t left, int32_t top, RedrawMode mode) override;
    /// A sole sub-frame is made to fill the window.
    void SetSize(int32_t width, int32_t height, RedrawMode mode) override;
    /// Reads the geometry and the visibility from the native window.
    void UpdateWindowOrigin() override;
    void SetVisible(bool shown) override;
    void SetTitle(const VStringView& title) override;
    [[nodiscard]] const VString* GetTitle() const override;
    void Shutdown() override;

    [[nodiscard]] bool IsWindow() const override { return true; }
    [[nodiscard]] bool IsActive() const override;
    [[nodiscard]] VWindow* GetWindow() const override { return const_cast<VWindow*>(this); }
    [[nodiscard]] mac::Port GetPort() const override { return port_; }
    [[nodiscard]] HWND GetNativeWindow() const override { return native_; }
    [[nodiscard]] VCommand* FindCommand(CommandID id) const override;
    bool Notify(VObject* sender, int32_t code, VNoticeArgument argument = {}) override;

    void Draw(VPainter&) override {}
    void InvalidateRect(const VRect&, RedrawMode = RedrawMode::kInvalidate) override {}
    VPainter* BeginDraw() override;
    void EndDraw() override;

    bool DispatchClick(VClic& click) override;
    void DispatchMouseWheel(VClic& click) override { PassWheelToSubFrame(click); }
    [[nodiscard]] VFrame* HitTest(const VPoint& point) override;
    KeyResult KeyDown(VKeySwitch& key) override;
    void DispatchIdle(bool after_user_event) override;

    /// The window's focus is its activation.
    void GainFocus() override;
    void LoseFocus(VFrame* next) override;
    void SetFocusable(bool focusable) override;
    [[nodiscard]] VFocusMgr* GetFocusMgr() override { return focus_mgr_.get(); }

protected:
    void ForgetFrame(const VObject* frame) { mouse_frames_.Forget(frame); }

private:
    void CreateNativeWindow();
    void DragFrameUnderMouse(VClic& click);
    void DrawSizeBox(VPainter* given_painter);

    VWeakRef<VFrame> owner_;
    VWeakRef<VTask> task_;
    mac::Port port_ = nullptr;
    HWND native_ = nullptr;
    bool wraps_host_window_;
    WindowKind kind_;
    VWindowFeatures features_;
    Borders borders_;
    /// Set while the window is zoomed.
    std::optional<VRect> unzoomed_bounds_;
    std::shared_ptr<VFocusMgr> focus_mgr_;
    /// Set between `BeginDraw` and `EndDraw`.
    std::unique_ptr<VScreenPainter> painter_;
    mutable std::unique_ptr<VText> native_title_;
    VMouseFrames mouse_frames_;
    VPoint last_mouse_point_;
    bool guards_clicks_ = true;
    bool borrows_focus_mgr_ = false;
};

}  // namespace oldpack
