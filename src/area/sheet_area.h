#pragma once

#include <array>
#include <memory>
#include <optional>
#include <vector>

#include "core/framework.h"
#include "forms/area/plug_in.h"
#include "model/cells/range.h"
#include "sheet/events/area_command.h"

class tsCallback;
class tsTessera;

namespace oldpack {
class VArrayString;
class VEngineCallback;
}  // namespace oldpack

/// The area that shows a sheet. Each group of members is defined in the file that its heading names.
class tsPlugIn : public VPlugIn {
public:
    /// What can be going on in an area while the host calls into it again.
    enum class Activity {
        /// The area is busy: it puts off redrawing and queued call-backs, and runs no host method in place
        /// of a command.
        kLanguageCommand,
        kEditorClick,  ///< The sheet passes a click to its editor: only idle and update events count.
        kQueuedCallbacks,
    };

    /// Marks an activity, and keeps the area alive, for a scope. Scopes nest.
    class Scope {
    public:
        Scope(tsPlugIn& area, Activity activity) : use_(area), depth_(area.DepthOf(activity)) { ++depth_; }
        ~Scope() { --depth_; }

    private:
        Use use_;
        int32_t& depth_;
    };

    enum class Signatures { kDrag, kDrop };

    /// The host's first and third event flag for the area.
    struct HostFlags {
        bool first = false;
        bool third = false;
    };

    // ---- Life, events and idle work: sheet_area.cpp ----

    /// In a form. It gets its sheet with its first event.
    tsPlugIn(int32_t kind, AreaParameters& parameters);
    /// Off screen. `CreateContent` follows, and `Dispose` ends it.
    explicit tsPlugIn(int32_t kind);
    ~tsPlugIn() override;
    /// A new off-screen area with its sheet, which lives until its `Dispose`.
    [[nodiscard]] static tsPlugIn& MakeOffScreen();

    /// Null before the content is made.
    [[nodiscard]] tsTessera* GetSheet() const;
    tsPlugIn* AsSheetArea() override { return this; }
    [[nodiscard]] bool IsBusy() const { return IsDoing(Activity::kLanguageCommand); }
    [[nodiscard]] bool IsDoing(Activity activity) const { return depths_[static_cast<size_t>(activity)] > 0; }
    /// Begins the names under which the area's templates are stored.
    [[nodiscard]] std::wstring GetTemplatePrefix() const;

    /// The host hears of it at idle time, once the button is up. A header has 0 for its other line.
    void NoteContextClick(tsCellPosition cell) { context_click_ = cell; }

    void CreateContent() override;
    void HandleAreaEvent(AreaParameters& parameters) override;
    bool DispatchClick(VClic& click) override;
    void DispatchIdle(bool after_user_event) override;
    void LoseFocus(VFrame* next) override;
    void InvalidateInWindow(HWND window, const VRect& rect, bool validate) override;
    VFrame* CreateBarControl(VToolBar& bar, OSType type, const VControlSource& source) override;

    // ---- Running commands: area_executor.cpp ----

    /// True when a host method or a built-in routine took the command. `sender` may be null.
    bool ExecuteAreaCommand(VObject* sender, CommandID command, int32_t parameter = 0);

    // ---- Command states and bars: command_states.cpp ----

    /// These three only note that the states are out of date. They are worked out when a command is looked
    /// up, and before the area draws or takes input; idle time does so too, after a deferred request only
    /// when that is due.
    void UpdateCommands(RedrawMode mode = RedrawMode::kLater);
    void RequestCommandUpdate() { UpdateCommands(RedrawMode::kInvalidate); }
    void DeferCommandUpdate();
    [[nodiscard]] VCommand* FindCommand(CommandID id) const override;

    /// Shows or hides one of `area_bar`, if the area has it, without laying the bars out.
    void ShowBar(int16_t bar, bool show);
    void ShowMenuToolBar(bool show);

    // ---- Host methods and the values that the host keeps: area_host_services.cpp ----

    /// Runs after the present event, or the first later one that finds the area not busy.
    void QueueCallback(std::unique_ptr<tsCallback> callback);
    /// Whether a host method takes the command's place now: never while the area is busy.
    [[nodiscard]] bool HasCommandCallback(CommandID command) const;
    /// Calls that method; false when there is none.
    bool RunCommandCallback(CommandID command);

    void SetSignatures(Signatures which, const VArrayString& signatures);
    void GetSignatures(Signatures which, VArrayString& signatures) const;
    void SetHostOptionWord(uint32_t word);
    /// 0 when the host gives none.
    [[nodiscard]] uint32_t GetHostOptionWord() const;
    [[nodiscard]] HostFlags GetHostAreaFlags() const;

    // ---- The options that the form's designer chose: option_block.cpp ----

    /// Whether all five groups of options were found.
    bool ApplyOptions(std::span<const uint8_t> block);
    /// The same for the block that the host gave the area.
    bool ApplyStoredOptions() { return ApplyOptions(stored_data_); }

protected:
    [[nodiscard]] std::unique_ptr<VPlugInDocMgr> CreateDocMgr() override;
    void InitContent(std::span<const uint8_t> data) override;
    [[nodiscard]] bool CanClose(bool may_ask) override;
    void WillClose() override;
    void Deactivated() override;
    void DrawPlaceholder(VPainter& painter) override;
    void Expanded() override { FollowExpansion(true); }
    void Collapsed() override { FollowExpansion(false); }
    bool DoNotification(VObject* sender, int32_t code, VNoticeArgument argument) override;
    bool FlushPendingRedraw(uint32_t page, uint32_t shown_page) override;
    [[nodiscard]] bool IsUnavailableCommand(CommandID command) const override;

private:
    static constexpr size_t kActivityCount = 3;

    int32_t& DepthOf(Activity activity) { return depths_[static_cast<size_t>(activity)]; }

    // sheet_area.cpp
    void MakeSheet();
    void InitCommands();
    void InitTitle();
    void CommitEdit();
    void FollowExpansion(bool expanded);
    void ReportContextClick();
    [[nodiscard]] bool NeedsRedraw() const;
    void Redraw();

    // command_states.cpp
    void SettleCommandStates() const;
    void SettleCommandStatesIfDue();
    void SetBarSwitchValues();

    // area_host_services.cpp
    [[nodiscard]] VEngineCallback* FindCommandCallback(CommandID command) const;
    void RunQueuedCallbacks();

    std::array<int32_t, kActivityCount> depths_ = {};
    std::vector<uint8_t> stored_data_;
    std::vector<std::unique_ptr<tsCallback>> queued_callbacks_;
    std::optional<tsCellPosition> context_click_;
    /// Set while the command states are out of date: how their controls are to be redrawn.
    mutable std::optional<RedrawMode> stale_states_;
    mutable std::optional<uint32_t> states_due_;
};
