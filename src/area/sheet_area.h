#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "core/framework.h"
#include "core/may_run_host.h"
#include "model/cells/range.h"
#include "sheet/area_command.h"
#include "sheet/sheet_owner.h"

namespace oldpack {
class VArrayString;
class VDialOrbis;
class VEngineCallback;
}  // namespace oldpack

/// The plug-in's one kind of area.
inline constexpr int32_t kSheetAreaKind = 1;

/// The area that shows a sheet. Each group of members is defined in the file that its heading names.
class tsPlugIn : public tsSheetOwner {
public:
    enum class Signatures { kDrag, kDrop };

    /// The host's first and third event flag for the area.
    struct HostFlags {
        bool first = false;
        bool third = false;
    };

    // ---- Life: sheet_area.cpp ----

    /// An area in a form, which gets its sheet with its first event.
    tsPlugIn(int32_t kind, AreaParameters& parameters);
    /// An off-screen area. `CreateContent` follows, and `Dispose` ends it.
    explicit tsPlugIn(int32_t kind);
    ~tsPlugIn() override;
    /// A new off-screen area with its sheet, which lives until its `Dispose`.
    [[nodiscard]] MAY_RUN_HOST static tsPlugIn& MakeOffScreen();
    /// The sheet area of that reference; null when no live one has it.
    [[nodiscard]] static tsPlugIn* Find(uint32_t reference);

    /// What the names begin with under which the area's templates are stored.
    [[nodiscard]] std::wstring GetTemplatePrefix() const;

    void NoteContextClick(tsCellPosition cell) override { context_click_ = cell; }

    MAY_RUN_HOST void CreateContent() override;
    MAY_RUN_HOST void LoseFocus(VFrame* next) override;
    VFrame* CreateBarControl(VToolBar& bar, OSType type, const VControlSource& source) override;

    // ---- Events and idle work: area_events.cpp ----

    MAY_RUN_HOST void HandleAreaEvent(AreaParameters& parameters) override;
    [[nodiscard]] bool IsTypedIn() const override;
    /// What a person chooses comes through here, from whichever menu, bar or key.
    MAY_RUN_HOST bool Notify(VObject* sender, int32_t code, VNoticeArgument argument = {}) override;
    bool DispatchClick(VClic& click) override;
    MAY_RUN_HOST void DispatchIdle(bool after_user_event) override;
    void InvalidateInWindow(HWND window, const VRect& rect, bool validate) override;

    // ---- Running commands: area_executor.cpp ----

    MAY_RUN_HOST bool ExecuteAreaCommand(VObject* sender, CommandID command, int32_t parameter = 0) override;
    [[nodiscard]] bool HasCommandCallback(CommandID command) const override;
    /// Calls the host method that takes the command's place; false when there is none.
    MAY_RUN_HOST bool RunCommandCallback(CommandID command);
    /// Runs a command's dialog, and answers whether it was confirmed. What is done in it is a person's,
    /// whoever has opened it; a program learns from the status variable whether they have confirmed it.
    bool RunDialog(VDialOrbis& dialog);
    bool RunDialog(VDialOrbis&& dialog) { return RunDialog(dialog); }
    [[nodiscard]] std::optional<tsContentFlags> AskContentFlags(tsMessage prompt) override;
    [[nodiscard]] std::optional<int16_t> AskTable(int16_t offered) override;
    void EditPicture(tsPicture& picture) override;

    // ---- Command states and bars: command_states.cpp ----

    /// Notes that the states of commands are out of date. They are worked out when a command is looked up,
    /// and before the area draws or takes a click; idle time does so too, after `DeferCommandUpdate` only
    /// when that is due.
    void UpdateCommands(RedrawMode mode = RedrawMode::kLater) {
        stale_states_ = mode;
        states_due_.reset();
    }
    void RequestCommandUpdate() override { UpdateCommands(RedrawMode::kInvalidate); }
    void DeferCommandUpdate();
    [[nodiscard]] VCommand* FindCommand(CommandID id) const override;

    MAY_RUN_HOST void ShowBar(int16_t bar, bool show) override;
    MAY_RUN_HOST void ShowMenuToolBar(bool show) override;

    // ---- Host methods and the values that the host keeps: area_host_services.cpp ----

    void QueueCallback(std::unique_ptr<tsCallback> callback) override;
    MAY_RUN_HOST void RunQueuedCallbacks() override;

    void SetSignatures(Signatures which, const VArrayString& signatures);
    /// Reads the area's drag or drop signatures. False when the host does not tell them.
    bool GetSignatures(Signatures which, VArrayString& signatures) const;
    void SetHostOptionWord(uint32_t word) override;
    [[nodiscard]] uint32_t GetHostOptionWord() const override;
    [[nodiscard]] HostFlags GetHostAreaFlags() const;
    [[nodiscard]] bool IsDraggable() const override { return GetHostAreaFlags().first; }

    // ---- Drags, which the sheet deals with: area_drags.cpp ----

    [[nodiscard]] bool AcceptsDrag(VDragDropDragger& drag, const VPoint& point) override;
    void TrackDrag(VDragDropDragger& drag, const VPoint& point, int32_t state) override;
    MAY_RUN_HOST void DragLeave(VDragDropDragger& drag, const VPoint& point) override;

    // ---- The options that the form's designer chose: option_block.cpp ----

    /// Gives the sheet the options. False unless all five groups were found.
    MAY_RUN_HOST bool ApplyOptions(std::span<const uint8_t> block);
    MAY_RUN_HOST bool ApplyStoredOptions() override { return ApplyOptions(stored_data_); }

protected:
    [[nodiscard]] std::unique_ptr<VPlugInDocMgr> CreateDocMgr() override;
    MAY_RUN_HOST void InitContent(std::span<const uint8_t> data) override;
    [[nodiscard]] MAY_RUN_HOST bool CanClose(bool allow_cancel) override;
    void WillClose() override;
    MAY_RUN_HOST void Deactivated() override;
    void DrawPlaceholder(VPainter& painter) override;
    MAY_RUN_HOST void Expanded() override { FollowExpansion(true); }
    MAY_RUN_HOST void Collapsed() override { FollowExpansion(false); }
    MAY_RUN_HOST bool DoNotification(VObject* sender, int32_t code, VNoticeArgument argument) override;
    MAY_RUN_HOST void BeginDrag(VDragDropDragger& drag) override;
    void Drop(VDragDropDragger& drag, const HostDropRecord& record) override;
    MAY_RUN_HOST bool FlushPendingRedraw(uint32_t page, uint32_t shown_page) override;
    [[nodiscard]] bool IsUnavailableCommand(CommandID command) const override;

private:
    // sheet_area.cpp
    MAY_RUN_HOST void MakeSheet();
    void InitCommands();
    void InitTitle();
    MAY_RUN_HOST void CommitEdit();
    MAY_RUN_HOST void FollowExpansion(bool expanded);

    // area_events.cpp
    MAY_RUN_HOST void ReportContextClick();
    [[nodiscard]] bool NeedsRedraw() const;
    MAY_RUN_HOST void Redraw();

    // area_executor.cpp
    [[nodiscard]] VEngineCallback* FindCommandCallback(CommandID command) const;

    // command_states.cpp
    void SettleCommandStates() const;
    void SettleCommandStatesIfDue();
    void SetBarSwitchValues();

    std::vector<uint8_t> stored_data_;
    std::vector<std::unique_ptr<tsCallback>> queued_callbacks_;
    bool runs_callbacks_ = false;
    std::optional<tsCellPosition> context_click_;
    /// Set while the command states are out of date: how their controls are to be redrawn.
    mutable std::optional<RedrawMode> stale_states_;
    mutable std::optional<uint32_t> states_due_;
    bool is_key_ = false;  ///< The present event.
};
