#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "abi/four_cc.h"
#include "core/object.h"
#include "graphics/geometry/point.h"
#include "graphics/geometry/rect.h"
#include "graphics/looks/look_types.h"
#include "values/strings/string_view.h"
#include "views/commands/command_owner.h"
#include "views/frames/redraw_mode.h"
#include "views/frames/weak_ref.h"
#include "views/input/key_codes.h"
#include "views/windows/cursor_id.h"

namespace oldpack {

class VClic;
class VDragDropDragger;
class VDragDropProperties;
class VDragger;
class VFocusMgr;
class VKeySwitch;
class VLookHandler;
class VRegion;
class VResourceFile_base;
class VString;
class VView;
class VWindow;

/// The base of everything visible: a rectangle in a parent view.
///
/// Frame coordinates start at the frame's top left corner. Its position is in its parent's
/// coordinates (content coordinates when the parent scrolls), and it keeps its origin in those of
/// its native window. A frame joins its parent when it is made, and the parent's `Shutdown`
/// deletes it; see `VView::MakeSubFrame` and `VOwnedFrame`.
class VFrame : public VObject, public ICommandOwner, public VWeakTarget {
public:
    /// Fills the parent; without one it is empty.
    explicit VFrame(VView* parent);
    VFrame(VView* parent, const VRect& bounds);
    VFrame(const VFrame&) = delete;
    VFrame& operator=(const VFrame&) = delete;
    ~VFrame() override;

    /// Call before deleting a frame, while it is still whole.
    virtual void Shutdown();
    [[nodiscard]] virtual bool IsClosing() const { return closing_; }

    /// A copy of the frame that belongs to `parent`.
    virtual VFrame* Clone(VView* parent) const;
    /// `model` is of this frame's class.
    virtual void CopyFrom(const VFrame& model);

    // Identity and tree

    [[nodiscard]] virtual OSType GetKind() const { return 0; }
    [[nodiscard]] virtual bool IsView() const { return false; }
    [[nodiscard]] virtual bool IsControl() const { return false; }
    [[nodiscard]] virtual bool IsWindow() const { return false; }
    [[nodiscard]] int32_t GetID() const { return id_; }
    void SetID(int32_t id) { id_ = id; }

    [[nodiscard]] VView* GetParent() const { return parent_; }
    /// Tells the old tree that the frame leaves, and redraws both places.
    virtual void SetParent(VView* parent);
    /// Moves the frame to another parent without telling the old tree or redrawing.
    virtual void Reparent(VView* parent);
    [[nodiscard]] virtual VWindow* GetWindow() const;

    [[nodiscard]] VCommand* FindCommand(CommandID id) const override;
    [[nodiscard]] const VShortcut* FindShortcut(CommandID id) const override;
    bool Notify(VObject* sender, int32_t code, VNoticeArgument argument = {}) override;
    [[nodiscard]] mac::Port GetPort() const override;
    [[nodiscard]] HWND GetNativeWindow() const override;

    // Geometry

    [[nodiscard]] int32_t GetLeft() const { return left_; }
    [[nodiscard]] int32_t GetTop() const { return top_; }
    [[nodiscard]] int32_t GetWidth() const { return width_; }
    [[nodiscard]] int32_t GetHeight() const { return height_; }
    [[nodiscard]] int32_t GetRight() const;
    [[nodiscard]] int32_t GetBottom() const;
    [[nodiscard]] VPoint GetPosition() const { return {left_, top_}; }
    [[nodiscard]] VPoint GetWindowOrigin() const { return {window_x_, window_y_}; }
    [[nodiscard]] VPoint GetScreenOrigin() const;
    /// The frame's corner in the outermost native window, counting that window's menu bar.
    [[nodiscard]] VPoint GetTopLevelOrigin() const;
    /// The frame's rectangle in its parent's, its own and its window's coordinates.
    [[nodiscard]] VRect GetBounds() const { return VRect::Signed(left_, top_, width_, height_); }
    [[nodiscard]] VRect GetLocalBounds() const { return VRect::Signed(0, 0, width_, height_); }
    [[nodiscard]] VRect GetWindowBounds() const { return GetLocalBounds().MovedBy(GetWindowOrigin()); }

    virtual void SetPosition(int32_t left, int32_t top, RedrawMode mode);
    virtual void SetSize(int32_t width, int32_t height, RedrawMode mode);
    void SetBounds(const VRect& bounds, RedrawMode mode);

    /// Recomputes the window origin from the parent's. A view that scrolled calls it on itself.
    virtual void UpdateWindowOrigin();
    /// Whether sub-frames lie in content coordinates, of which `GetScrollOrigin` is the first
    /// visible point.
    [[nodiscard]] virtual bool HasScrolledContent() const { return false; }
    [[nodiscard]] virtual VPoint GetScrollOrigin() const { return {0, 0}; }

    [[nodiscard]] virtual bool ContainsPoint(const VPoint& point) const;
    [[nodiscard]] virtual bool ContainsParentPoint(const VPoint& point) const;
    /// Whether the frames have a point in common. Touching counts.
    [[nodiscard]] bool OverlapsFrame(const VFrame& sibling) const;
    /// Whether the lower right corner lies on the size box of a window that has one.
    [[nodiscard]] bool IsAtSizeBox() const;
    /// -1, 0 or 1: by top, then by left.
    [[nodiscard]] static int CompareByPosition(const VFrame& a, const VFrame& b);
    /// Without `to`, into screen coordinates.
    [[nodiscard]] static VPoint ConvertPoint(const VFrame& from, const VFrame* to, const VPoint& point);
    [[nodiscard]] static VRect ConvertRect(const VFrame& from, const VFrame* to, const VRect& rect);

    // State

    virtual void SetVisible(bool shown);
    /// Shown, and so are all its ancestors.
    [[nodiscard]] virtual bool IsVisible() const { return shown_ && !hidden_; }
    [[nodiscard]] bool IsShown() const { return shown_; }
    /// Hidden: `SetVisible` took the frame or one of its ancestors out of sight.
    virtual void SetHidden(bool hidden) { hidden_ = hidden; }
    [[nodiscard]] bool IsHidden() const { return hidden_; }
    /// The wish of the user or the program, kept while the frame is out of sight for other reasons.
    virtual void SetUserVisible(bool visible) { user_visible_ = visible; }
    [[nodiscard]] bool IsUserVisible() const { return user_visible_; }
    virtual void SetTransparent(bool transparent) { transparent_ = transparent; }
    [[nodiscard]] bool IsTransparent() const { return transparent_; }
    virtual void SetMouseEnabled(bool enabled) { mouse_enabled_ = enabled; }
    [[nodiscard]] virtual bool IsMouseEnabled() const { return mouse_enabled_; }
    [[nodiscard]] virtual bool IsActive() const;

    /// Keeps at most 255 characters.
    virtual void SetTitle(const VStringView& title);
    /// From text in the Windows code page, zero-terminated or length-prefixed; null is empty.
    void SetTitleCString(const char* title);
    void SetTitlePString(const uint8_t* title);
    /// Null until a title is set.
    [[nodiscard]] virtual const VString* GetTitle() const { return title_.get(); }

    virtual void SetLook(LookKind look) { look_ = look; }
    [[nodiscard]] LookKind GetLook() const { return look_; }
    /// The frame's look or, when it inherits one, that of its nearest ancestor that has one.
    [[nodiscard]] LookKind GetEffectiveLook() const;
    [[nodiscard]] VLookHandler& GetLookHandler() const;

    // Drawing

    /// The frame's own content, in frame coordinates.
    virtual void Draw(VPainter& painter);
    /// Clips, sets the look and draws; a view goes on with its sub-frames.
    virtual void DoDraw(VPainter& painter);
    /// A standard part over the whole frame.
    void DrawPart(VPainter& painter, LookPart part, LookState state = LookState::kNormal) const;
    void DrawPartInRect(VPainter& painter, LookPart part, LookState state, const VRect& rect,
                        const VString* text = nullptr) const;
    /// The painter's origin is the frame's top left corner.
    VPainter* BeginDraw() override;
    void EndDraw() override;
    /// The part of the frame that can be seen, in window coordinates.
    virtual void GetVisibleRegion(VRegion& region) const;
    /// Moves the frame's pixels, and sets `uncovered`, in frame coordinates, to what needs drawing.
    virtual void ScrollPixels(int32_t dx, int32_t dy, VRegion& uncovered);

    virtual void Invalidate(RedrawMode mode = RedrawMode::kInvalidate);
    /// In frame coordinates.
    virtual void InvalidateRect(const VRect& rect, RedrawMode mode = RedrawMode::kInvalidate);
    void RedrawRectNow(const VRect& rect);
    /// `InvalidateRectLater`, `InvalidateFrameLater` and `InvalidateInWindow` climb to the top frame. Their
    /// rectangles are in window coordinates.
    virtual void InvalidateRectLater(const VRect& rect);
    virtual void InvalidateFrameLater(VFrame& frame);
    virtual void InvalidateInWindow(HWND window, const VRect& rect, bool validate);
    /// A wish for a redraw that the area grants at its next idle pass.
    void SetRedrawRequested(bool requested) { redraw_requested_ = requested; }
    [[nodiscard]] bool IsRedrawRequested() const { return redraw_requested_; }

    // The mouse. Points and clicks are in frame coordinates; true means handled.

    virtual bool DispatchClick(VClic& click);
    virtual bool MouseDown(VClic&) { return false; }
    virtual bool MouseUp(VClic&) { return false; }
    virtual bool ContextMouseDown(VClic&) { return false; }
    virtual bool ContextMouseUp(VClic&) { return false; }
    virtual void DispatchMouseWheel(VClic& click) { MouseWheel(click); }
    /// Asks the ancestors to scroll; for a frame that does nothing with the wheel itself.
    virtual void MouseWheel(VClic& click);
    virtual void DispatchMouseMoved(VClic& click, bool entered);
    /// Shows the frame's cursor.
    virtual void MouseEnter(VClic& click);
    virtual void MouseMove(VClic& click) { MouseEnter(click); }
    virtual void MouseLeave() {}
    [[nodiscard]] virtual bool WantsMouseDrag() const { return false; }
    virtual void DispatchMouseDrag(VClic& click) { MouseDrag(click); }
    virtual void MouseDrag(VClic&) {}
    /// Between `NotifyTrackingBegins` and `NotifyTrackingEnds`, the frame captures the mouse.
    void NotifyTrackingBegins() { Notify(this, notice::kCaptureMouse); }
    void NotifyTrackingEnds() { Notify(this, notice::kReleaseMouse); }

    [[nodiscard]] virtual VPoint GetMousePosition() const;
    /// The topmost visible frame that contains the point.
    [[nodiscard]] virtual VFrame* HitTest(const VPoint& point);
    /// The topmost visible frame at a point that is known to lie in this one.
    [[nodiscard]] virtual VFrame* FindFrameAt(const VPoint& point, bool mouse_enabled_only);

    [[nodiscard]] virtual CursorID GetCursorAt(const VPoint&) { return cursor_; }
    [[nodiscard]] virtual CursorID GetCursor() const { return cursor_; }
    virtual void SetCursor(CursorID cursor) { cursor_ = cursor; }
    /// A view draws the feedback of its active dragger over its sub-frames.
    void SetActiveDragger(VDragger* dragger) { active_dragger_ = dragger; }
    [[nodiscard]] VDragger* GetActiveDragger() const { return active_dragger_; }

    /// Shows the 'XMNU' menu at a point of the frame. A choice acts through its command.
    virtual void PopUpMenu(VResourceFile_base* file, int16_t menu_id, const VPoint& point, bool small_font);

    // Drag and drop

    /// Null for a frame that takes no drops.
    [[nodiscard]] virtual const VDragDropProperties* GetDragDropProperties(VDragDropDragger&, const VPoint&) {
        return nullptr;
    }
    [[nodiscard]] virtual VFrame* FindDropFrame(VDragDropDragger& drag, const VPoint& point);
    [[nodiscard]] virtual bool AcceptsDrag(VDragDropDragger& drag, const VPoint& point);
    virtual void TrackDrag(VDragDropDragger&, const VPoint&, int32_t /*state*/) {}
    virtual void DragLeave(VDragDropDragger&, const VPoint&) {}

    // Keys and the focus

    /// Offers the key to the frame, then along its next key targets.
    KeyResult DispatchKeyDown(VKeySwitch& key);
    virtual KeyResult KeyDown(VKeySwitch&) { return KeyResult::kNotHandled; }
    void SetNextKeyTarget(VFrame* target) { next_key_target_ = target; }
    [[nodiscard]] VFrame* GetNextKeyTarget() const { return next_key_target_; }

    /// Joins or leaves the chain that Tab walks.
    virtual void SetFocusable(bool focusable);
    [[nodiscard]] bool IsFocusable() const { return focusable_; }
    [[nodiscard]] bool HasFocus() const { return has_focus_; }
    [[nodiscard]] virtual bool CanTakeFocus() const { return shown_ && focusable_ && !hidden_; }
    [[nodiscard]] virtual bool CanLoseFocus() { return true; }
    /// Whether the frame has the focus afterwards.
    virtual bool RequestFocus();
    virtual void GainFocus();
    virtual void LoseFocus(VFrame* next);
    virtual void MakeDefaultFocus();
    [[nodiscard]] virtual VFrame* GetDefaultFocus();
    [[nodiscard]] virtual VFrame* GetFocusFrame();
    [[nodiscard]] virtual VFocusMgr* GetFocusMgr();
    /// While it watches, the frame's `FocusChanged` hears of every move of the focus.
    virtual void WatchFocusChanges(bool watch);
    virtual void FocusChanged(VFrame* /*previous*/, VFrame* /*next*/) {}
    virtual void FocusIdle() {}
    virtual void MarkModified() {}

    /// Sets the input method's font, and puts its composition window at the caret.
    virtual void SetCompositionFont(const VStringView& face, int32_t points, bool bold, bool italic,
                                    const VPoint& caret);

    // Idle time and activation

    virtual void DispatchIdle(bool after_user_event) { Idle(after_user_event); }
    virtual void Idle(bool /*after_user_event*/) {}
    virtual void ActivateAll(bool active) { ActivateChanged(active); }
    virtual void ActivateChanged(bool /*active*/) {}

    // The edit commands, which the area asks of the focus frame

    [[nodiscard]] virtual bool TakesEditCommands() const { return false; }
    [[nodiscard]] virtual EditFlags GetEditFlags() { return 0; }
    [[nodiscard]] virtual bool AcceptsScrapKind(OSType) { return false; }
    [[nodiscard]] virtual std::wstring GetUndoText();
    [[nodiscard]] virtual std::wstring GetRedoText();

    // Commands by number. Without such a command: no effect, false, 0 or empty.

    void SetCommandEnabled(CommandID id, bool enabled, RedrawMode mode = RedrawMode::kInvalidate);
    [[nodiscard]] bool IsCommandEnabled(CommandID id) const;
    void SetCommandTitle(CommandID id, const VStringView& title);
    [[nodiscard]] std::wstring GetCommandTitle(CommandID id) const;
    void SetCommandValueLong(CommandID id, int32_t value, RedrawMode mode = RedrawMode::kInvalidate);
    [[nodiscard]] int32_t GetCommandValueLong(CommandID id) const;
    void SetCommandValueString(CommandID id, const VStringView& value,
                               RedrawMode mode = RedrawMode::kInvalidate);
    [[nodiscard]] std::wstring GetCommandValueText(CommandID id) const;

protected:
    /// The body of `Clone` for a class that is made by `Frame(parent, arguments...)`.
    template <typename Frame, typename... Arguments>
    Frame* CloneAs(VView* parent, Arguments... arguments) const {
        auto* copy = new Frame(parent, arguments...);
        copy->CopyFrom(*this);
        return copy;
    }

    /// False when the frame is out of sight or outside the painter's clip.
    [[nodiscard]] bool NeedsDrawing(VPainter& painter) const;
    /// Sends a turn of the wheel up as a whole scroll gesture.
    void SendWheelScroll(const VClic& click);

    // Top frames take their geometry and state from outside the tree.
    int32_t left_ = 0;
    int32_t top_ = 0;
    int32_t width_ = 0;
    int32_t height_ = 0;
    int32_t window_x_ = 0;
    int32_t window_y_ = 0;
    bool shown_ = true;
    bool focusable_ = false;
    bool has_focus_ = false;

private:
    friend class VView;

    static constexpr int32_t kNoComposition = -1;

    void JoinParent();
    void PlaceCompositionWindow() const;
    void CompleteComposition() const;

    VView* parent_;
    VWeakRef<VFrame> next_key_target_;
    VDragger* active_dragger_ = nullptr;
    std::unique_ptr<VString> title_;
    int32_t id_ = 0;
    int32_t composition_x_ = kNoComposition;
    int32_t composition_y_ = kNoComposition;
    CursorID cursor_ = cursor::kDefault;
    LookKind look_ = LookKind::kInherited;
    bool user_visible_ = true;
    bool hidden_ = false;
    bool transparent_ = false;
    bool mouse_enabled_ = true;
    bool closing_ = false;
    bool redraw_requested_ = false;
};

/// Shuts the frame down, which deletes its sub-frames, and deletes it. Null is ignored.
void DeleteFrame(VFrame* frame);

struct VFrameDeleter {
    void operator()(VFrame* frame) const { DeleteFrame(frame); }
};

/// Owns the top of a frame tree, or a sub-frame that goes before its parent is shut down.
template <typename Frame>
using VOwnedFrame = std::unique_ptr<Frame, VFrameDeleter>;

}  // namespace oldpack
