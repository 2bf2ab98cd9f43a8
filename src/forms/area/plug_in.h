#pragma once

#include <memory>
#include <optional>
#include <span>
#include <string>

#include "forms/area/area_dialog.h"
#include "forms/area/user_command.h"
#include "graphics/shapes/region.h"
#include "host/package/area_object.h"
#include "views/bars/dock_view.h"
#include "views/commands/command_mgr.h"
#include "views/commands/shortcut.h"
#include "views/input/mouse_frames.h"

struct HostDropRecord;

namespace oldpack {

class VFrameTextEdit;
class VInterfaceStore;
class VMacResFile;
class VMemResFile;
class VPlugInDocMgr;
class VScreenPainter;
struct VRedrawNowParam;

/// An area: the rectangle of a host form in which the plug-in draws and takes input, or the same without a
/// form. It turns the host's events into calls on its frames, and keeps their focus, commands and shortcuts.
/// Each group of members is defined in the file that its heading names.
class VPlugIn : public VDockView, public IAreaObject {
public:
    /// An area that is too small for its content can ask the host for a window of its own.
    enum class SizeState { kTooSmall, kNormal, kExpanding, kCollapsing, kExpanded };

    /// Keeps an area alive while a host method, which may dispose of it, runs further down the stack.
    class Use {
    public:
        explicit Use(VPlugIn& area) : area_(area) { ++area_.use_count_; }
        Use(const Use&) = delete;
        Use& operator=(const Use&) = delete;
        ~Use();

    private:
        VPlugIn& area_;
    };

    // ---- Life and identity: plug_in.cpp ----

    /// In a form, in the window of the host's current port.
    VPlugIn(int32_t kind, AreaParameters& parameters);
    /// An area off screen.
    explicit VPlugIn(int32_t kind);
    /// In a dialog, which may be null. The package does not know such an area.
    VPlugIn(IAreaDialog* dialog, std::wstring_view name, AreaParameters& parameters);
    ~VPlugIn() override;

    void Shutdown() override;
    /// Takes the area from the package and the window at once; shuts it down and deletes it when no `Use`
    /// is left.
    void Dispose() override;
    [[nodiscard]] bool HasClosed() const override { return closed_; }

    [[nodiscard]] OSType GetKind() const override { return FourCC("PLUG"); }
    [[nodiscard]] int32_t GetAreaKind() const { return kind_; }
    [[nodiscard]] uint32_t GetAreaReference() const override { return reference_; }
    /// Sets the reference; for the dialog that owns the area.
    void SetAreaReference(uint32_t reference) { reference_ = reference; }
    [[nodiscard]] VWindow* GetWindow() const override { return window_.get(); }
    /// The name of the area's kind, and that of its object in the form.
    [[nodiscard]] const std::wstring& GetAreaName() const { return area_name_; }
    [[nodiscard]] const std::wstring& GetObjectName() const { return object_name_; }
    /// Whether the object's name is that of an interprocess variable.
    [[nodiscard]] bool IsInterprocess() const { return interprocess_; }
    [[nodiscard]] bool IsOffScreen() const { return off_screen_; }
    [[nodiscard]] int32_t GetHostProcess() const { return host_process_; }
    /// The table of the form. Negative for an area that is a window's whole content.
    [[nodiscard]] int16_t GetTable() const { return table_; }
    [[nodiscard]] bool FillsWindow() const { return table_ < 0; }
    /// The form's page with the area: 0 for every page, negative outside a form with pages.
    [[nodiscard]] int16_t GetFormPage() const { return form_page_; }

    /// Makes and binds the manager on first use.
    [[nodiscard]] VPlugInDocMgr& GetDocMgr();
    /// Builds the content of an off-screen area.
    virtual void CreateContent() {}

    /// The title that `ApplyTitle` shows.
    [[nodiscard]] const std::wstring& GetTitleText() const { return title_text_; }
    void SetTitleText(std::wstring_view text) { title_text_ = text; }
    void ApplyTitle();
    void SetTitle(const VStringView& title) override;

    void SetMinimumSize(uint16_t width, uint16_t height);
    [[nodiscard]] SizeState GetSizeState() const { return size_state_; }
    /// Ask the host to enlarge the area, or to put it back. The host answers with its show-or-hide event.
    void RequestExpand();
    void RequestCollapse();

    // ---- Commands, shortcuts, bars and the focus: plug_in_commands.cpp ----

    /// From the copy of the interface resources that is stored under the name, by default the area's.
    void LoadInterface(std::wstring_view name = {});
    /// Stores that copy with the present arrangement of the bars.
    void SaveInterface(std::wstring_view name = {});
    [[nodiscard]] VCommandMgr& Commands() { return commands_; }
    [[nodiscard]] VCommand* FindCommand(CommandID id) const override { return commands_.GetCommand(id); }
    [[nodiscard]] const VShortcut* FindShortcut(CommandID id) const override;
    [[nodiscard]] VUserCommandList& UserCommands() { return user_commands_; }
    [[nodiscard]] const VUserCommand* FindUserCommand(uint32_t number) const {
        return user_commands_.Find(number);
    }
    /// Enables and titles the edit commands for the focus frame, and answers those that apply.
    EditFlags UpdateEditCommands(RedrawMode mode);
    /// Whether the area has the command and it is enabled. An edit command is held against the focus frame
    /// and the clipboard as they are now.
    [[nodiscard]] bool CanRunCommand(CommandID id);

    [[nodiscard]] bool CanBeSeen() const override { return !off_screen_; }
    bool Notify(VObject* sender, int32_t code, VNoticeArgument argument = {}) override;
    [[nodiscard]] bool IsActive() const override;
    [[nodiscard]] bool HasFocus() const override { return has_focus_; }
    /// Whether the area has the focus in the active window.
    [[nodiscard]] bool TakesKeys() const { return has_focus_ && IsActive(); }
    void SetFocusable(bool focusable) override { focusable_ = focusable; }
    void GainFocus() override;
    void LoseFocus(VFrame* next) override;
    [[nodiscard]] bool CanLoseFocus() override;

    // ---- Geometry and drawing: plug_in_drawing.cpp ----

    void SetPosition(int32_t left, int32_t top, RedrawMode mode) override;
    [[nodiscard]] bool ContainsParentPoint(const VPoint& point) const override;
    /// The point is in window coordinates.
    [[nodiscard]] VFrame* FindFrameAt(const VPoint& point, bool mouse_enabled_only) override;
    void Draw(VPainter& painter) override;
    void DoDraw(VPainter& painter) override;
    VPainter* BeginDraw() override;
    void EndDraw() override;
    void GetVisibleRegion(VRegion& region) const override;
    /// Both collect rectangles, of which the window is told at the next refresh.
    void InvalidateRectLater(const VRect& rect) override;
    void InvalidateFrameLater(VFrame& frame) override;
    /// Whether the look draws the background. Otherwise it is erased.
    void SetLookBackground(bool through_look) { look_background_ = through_look; }

    // ---- The host's events: plug_in_events.cpp, plug_in_input.cpp ----

    void HandleAreaEvent(AreaParameters& parameters) override;
    bool DispatchClick(VClic& click) override;
    void DispatchMouseWheel(VClic& click) override { PassWheelToSubFrame(click); }
    /// The key of the latest key event.
    [[nodiscard]] const VKeySwitch& GetCurrentKey() const { return current_key_; }

    // ---- The host's drags: plug_in_drags.cpp ----

    /// Asks the host whether the area takes the drag.
    [[nodiscard]] bool AcceptsDrag(VDragDropDragger& drag, const VPoint& point) override;

protected:
    [[nodiscard]] virtual std::unique_ptr<VPlugInDocMgr> CreateDocMgr();
    /// `data` is what the form editor stored with the area, if that is of an accepted type and version.
    virtual void InitContent(std::span<const uint8_t> /*data*/) {}
    /// Without `allow_cancel` the area closes whatever this answers.
    [[nodiscard]] virtual bool CanClose(bool /*allow_cancel*/) { return true; }
    virtual void WillClose() {}
    /// Called when the area's window is no longer the active one.
    virtual void Deactivated() {}
    /// Draws what stands in place of the content while the area is too small.
    virtual void DrawPlaceholder(VPainter&) {}
    virtual void Expanded() {}
    virtual void Collapsed() {}
    /// Takes the commands that the area itself does not know, and `notice::kClose`.
    virtual bool DoNotification(VObject* /*sender*/, int32_t /*code*/, VNoticeArgument) { return true; }
    /// Takes a command of `UserCommands` in place of `DoNotification`.
    virtual bool RunUserCommand(const VUserCommand&, VNoticeArgument) { return false; }
    /// Called when a drag starts from the area.
    virtual void BeginDrag(VDragDropDragger&) {}
    /// Takes what is dropped. `DragLeave` follows.
    virtual void Drop(VDragDropDragger&, const HostDropRecord&) {}
    /// The host's request to redraw an area of `page` while it shows `shown_page`.
    virtual bool FlushPendingRedraw(uint32_t /*page*/, uint32_t /*shown_page*/) { return false; }
    /// Whether the key of a missing or disabled command is left to the host.
    [[nodiscard]] virtual bool IsUnavailableCommand(CommandID) const { return false; }

    void SetRefreshDelay(uint32_t ticks) { refresh_delay_ = ticks; }
    void SetTabCyclesInside(bool inside) { tab_cycles_inside_ = inside; }

private:
    static constexpr uint32_t kStandardRefreshDelay = 2;
    static constexpr int32_t kDialogKind = 0;

    // plug_in.cpp
    VPlugIn(int32_t kind, AreaRole role);
    [[nodiscard]] std::shared_ptr<VWindow> ShareWindow(mac::Port port);
    void JoinHost(AreaParameters& parameters);
    void LeaveHost();
    void UpdateSizeState();
    bool BeginExpansion();
    void FinishExpansionChange();

    // plug_in_commands.cpp
    bool AskWhichBars(VArrayBoolean& shown, VArrayString& titles) override;
    [[nodiscard]] bool ListsMenuToolBar() const override { return !FillsWindow(); }
    [[nodiscard]] VInterfaceStore GetInterfaceStore(std::wstring_view name);
    [[nodiscard]] EditFlags GetApplicableEditFlags();
    bool RunCommand(VObject* sender, CommandID command, VNoticeArgument argument);
    void AskHostToRedraw(const VRedrawNowParam* request) const;
    bool AskHostForFocus();
    void FollowActivation(bool active);

    // plug_in_drawing.cpp
    [[nodiscard]] bool DrawsSizeBox() const { return FillsWindow() && !in_dialog_; }
    bool FollowHostBounds(const HostRect& bounds);
    void DrawUpdate(const HostRect& bounds);
    /// Has the painter draw off screen, so that nobody sees the white under cells that are being drawn.
    void BufferUpdate(VScreenPainter& painter) const;
    void CoverEditors(const VView& view);
    void UncoverEditors();
    void ScheduleRefresh();
    void RefreshIfDue();

    // plug_in_events.cpp
    void RouteEvent(AreaParameters& parameters);
    void OnInitialize(AreaParameters& parameters);
    void OnCreate(AreaParameters& parameters);
    void OnClose(EventRecord& event);
    void OnUpdate(AreaParameters& parameters);
    void OnShowOrHide(const EventRecord& event);
    void OnTakeFocus(EventRecord& event);
    void OnGiveUpFocus(EventRecord& event);
    void OnChangeFocus(EventRecord& event);
    void OnEditCommand(CommandID command);
    void OnDocumentEvent(EventRecord& event);
    void LoadBoundDocument();

    // plug_in_drags.cpp
    void OnBeginDrag(const EventRecord& event);
    void OnDragOver(EventRecord& event);
    void OnDragTracking(EventRecord& event);
    void OnDrop(const EventRecord& event);

    // plug_in_input.cpp
    void PrepareForInput();
    /// The click of an event, whose point is changed to window coordinates as well.
    [[nodiscard]] VClic MakeClick(EventRecord& event) const;
    void OnIdle();
    void OnMouseDown(EventRecord& event);
    void OnMouseUp(EventRecord& event);
    void OnMouseMoved(EventRecord& event);
    void OnMouseWheel(EventRecord& event);
    void OnKeyDown(EventRecord& event);
    void OnKeyUp();
    [[nodiscard]] KeyResult RunShortcut();

    int32_t kind_ = 0;
    uint32_t reference_ = 0;
    std::wstring area_name_;
    std::wstring object_name_;
    std::wstring title_text_;
    IAreaDialog* dialog_ = nullptr;
    int32_t host_process_;
    int16_t table_ = 0;
    int16_t form_page_ = -1;
    bool in_dialog_ = false;
    bool interprocess_ = false;
    bool off_screen_ = false;
    bool closed_ = false;
    bool disposed_ = false;
    int32_t use_count_ = 0;

    /// Shared by the areas of one host window.
    std::shared_ptr<VWindow> window_;
    std::unique_ptr<VFocusMgr> focus_mgr_;
    std::unique_ptr<VPlugInDocMgr> doc_mgr_;
    VCommandMgr commands_;
    VUserCommandList user_commands_;
    VShortcutList shortcuts_;
    VMacResFile* kind_file_ = nullptr;
    std::vector<uint8_t> interface_;
    /// Reads `interface_`. Bars and menus may come back to it.
    std::unique_ptr<VMemResFile> interface_file_;
    bool passing_edit_command_ = false;

    SizeState size_state_ = SizeState::kNormal;
    uint16_t minimum_width_ = 0;
    uint16_t minimum_height_ = 0;
    /// The text editors whose windows are hidden, since they would show through the placeholder.
    std::vector<VWeakRef<VFrameTextEdit>> covered_editors_;

    /// Set between `BeginDraw` and `EndDraw`.
    std::unique_ptr<VPainter> painter_;
    VRect visible_rect_;
    VRegion pending_region_;
    bool drawing_update_ = false;
    std::optional<uint32_t> refresh_deadline_;
    uint32_t refresh_delay_ = kStandardRefreshDelay;
    bool look_background_ = true;

    VMouseFrames mouse_frames_;
    VPoint last_mouse_point_;
    VKeySwitch current_key_;
    bool key_down_ = false;
    bool is_given_focus_ = false;  ///< By the host, since it has begun to lose it.
    bool tab_cycles_inside_ = false;
};

}  // namespace oldpack
