// What an event of the host goes through, and an area's idle work.

#include "area/sheet_area.h"
#include "core/is_one_of.h"
#include "core/may_run_host.h"
#include "core/scope_exit.h"
#include "host/engine/engine.h"
#include "host/system/system.h"
#include "model/formula/own_changes.h"
#include "model/host_refusals.h"
#include "sheet/editing/sort_cells.h"
#include "sheet/events/language_errors.h"
#include "sheet/gate/user_actions.h"
#include "sheet/gate/user_messages.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/linked_data.h"
#include "sheet/shared_state.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

namespace {

using enum AreaEvent;

/// Events in which nobody does anything.
constexpr bool IsQuiet(AreaEvent code) {
    return code == kIdle || code == kUpdate;
}

constexpr bool IsKey(AreaEvent code) {
    return IsOneOf(code, {kKeyDown, kAutoKey, kKeyUp});
}

/// Events in which somebody does something, and waits for it. An alert within another one may bring that
/// about again, and so itself.
constexpr bool IsPersonsAct(AreaEvent code) {
    return IsOneOf(code, {kMouseDown, kMouseUp, kKeyDown, kAutoKey, kDrop, kUndo, kCut, kCopy, kPaste, kClear,
                          kSelectAll, kRedo});
}

/// Whether somebody comes back from a form, or from its buttons. Within an event, that is from a dialog or an
/// alert. To look again after each would run formulas' methods again, which may alert too.
bool IsReturn(const tsSheetOwner& area, AreaEvent code) {
    return code == kTakeFocus && !StOwnChanges::AreUnderWay() && !area.Turn()->IsUnderWay(tsActor::kPerson);
}

/// Takes up what has changed elsewhere.
MAY_RUN_HOST void HearReports(AreaEvent code) {
    if (code == kIdle) tsLinkedData::HearDueReports();
    if (!IsQuiet(code)) tsLinkedData::HearAllReports();
}

/// Ends a word whose cell has gone, unless its person may be typing on.
void EndLostWord(AreaEvent code, uint32_t area) {
    tsLostEntries& lost = tsSharedState::Get().LostEntries();
    if (IsKey(code)) return;
    if (IsPersonsAct(code)) {
        lost.EndWordFrom(area);
    } else {
        lost.EndWordAfterPause();
    }
}

/// Gives back what somebody has entered and is nowhere now, or tells that the host has not taken all. False
/// if there is nothing to tell.
MAY_RUN_HOST bool TellOfLosses(const StHostRefusals& refusals) {
    const std::wstring lost = tsSharedState::Get().LostEntries().Take();
    if (!lost.empty()) {
        GiveBackEntry(refusals.Any() ? tsMessage::kEntryNotTaken : tsMessage::kEntryNotKept, VText(lost));
    } else if (refusals.Any()) {
        gEngine->Alert(MessageText(tsMessage::kHostTookNotAll));
    }
    return !lost.empty() || refusals.Any();
}

}  // namespace

void tsPlugIn::HandleAreaEvent(AreaParameters& parameters) {
    const AreaEvent code = AreaEventOf(*parameters.event);
    const bool is_deaf = GetSheet() && (IsQuiet(code) ? GetSheet()->Links().IsCallingHost()
                                                      : GetSheet()->Editor().IsPassingClick());
    if (is_deaf) return;
    const bool is_return = IsReturn(*this, code);
    const StTurn persons_turn(*this, tsActor::kPerson);
    const ScopeExit handled([this, outer = std::exchange(is_key_, IsKey(code))] { is_key_ = outer; });

    if (is_return) tsLinkedData::ReportChangesOfRelations();
    HearReports(code);
    // A list waits for the form that has its record. The program goes on at once, and may read a total.
    if (is_return && GetSheet()) GetSheet()->Links().RefreshIfDue();
    if (HasClosed()) return;
    const StHostRefusals refusals;
    // What a program has led to since the last event: the key was not meant for what is there now.
    if (is_key_ && TellOfLosses(refusals)) return Answer(*parameters.event, AreaAnswer::kUsed);
    if (GetSheet() && !IsQuiet(code)) GetSheet()->Editor().EventBegins();
    if (!is_key_ && code != kIdle) SettleCommandStates();
    if (code == kGeometryChanged || code == kClose) CommitEdit();

    const auto handle = [&] { VPlugIn::HandleAreaEvent(parameters); };
    IsPersonsAct(code) ? static_cast<void>(AlertingOfErrors(handle)) : handle();
    if (StOwnChanges::HasHostRun()) tsLinkedData::NoteRound();
    RunQueuedCallbacks();
    EndLostWord(code, GetAreaReference());
    std::ignore = TellOfLosses(refusals);
}

bool tsPlugIn::IsTypedIn() const {
    return GetSheet() && GetSheet()->IsEditing();
}

bool tsPlugIn::Notify(VObject* sender, int32_t code, VNoticeArgument argument) {
    if (code > command_id::kNone) {
        // The states of menus and bars may be older than what the host's program forbids.
        if (IsUnavailableCommand(area_command::ChosenOf(code, argument.Number()))) return true;
        // Any other command reaches the executor, which asks for methods itself.
        if (IsOneOf(code, {command_id::kToggleExpansion, command_id::kChooseBars}) &&
            RunCommandCallback(code))
            return true;
    }
    return VPlugIn::Notify(sender, code, argument);
}

bool tsPlugIn::DoNotification(VObject* sender, int32_t code, VNoticeArgument argument) {
    return ExecuteAreaCommand(sender, code, argument.Number());
}

bool tsPlugIn::IsUnavailableCommand(CommandID command) const {
    return command > command_id::kNone && GetSheet() && !GetSheet()->IsAreaCommandAllowed(command);
}

bool tsPlugIn::DispatchClick(VClic& click) {
    const bool handled = VPlugIn::DispatchClick(click);
    RequestCommandUpdate();
    return handled;
}

void tsPlugIn::DispatchIdle(bool after_user_event) {
    // An idle event comes before every click, also before one in a floating bar. For a key, nothing has to
    // show.
    if (after_user_event && !is_key_) {
        SetBarSwitchValues();
        // The clipboard changes without a word.
        UpdateEditCommands(RedrawMode::kInvalidate);
    }
    if (!after_user_event && GetSheet()) {
        ReportContextClick();
        GetSheet()->Links().RefreshIfDue();
        if (GetSheet() && !IsBusy()) ReplaceLostCurrentCell(*GetSheet());
        SettleCommandStatesIfDue();
        if (NeedsRedraw() && (GetTable() == 0 || GetFormPage() == gEngine->GetShownFormPage())) Redraw();
    }
    if (GetSheet() && GetSheet()->PersonsPlace().pressed_title != 0 && !VSystem::IsLeftButtonDown())
        static_cast<void>(AlertingOfErrors([this]() MAY_RUN_HOST { SortByReleasedTitle(*GetSheet()); }));
    VPlugIn::DispatchIdle(after_user_event);
}

void tsPlugIn::ReportContextClick() {
    if (!context_click_ || VSystem::IsRightButtonDown()) return;
    // Forgotten first: the host method may let idle time pass.
    const tsCellPosition cell = *std::exchange(context_click_, std::nullopt);
    GetSheet()->CallHostAreaEvent(tsHostEvent::kContextClickEnded, cell);
}

bool tsPlugIn::NeedsRedraw() const {
    const tsTessera* sheet = GetSheet();
    return sheet && !IsBusy() && (IsRedrawRequested() || sheet->IsRedrawRequested());
}

void tsPlugIn::Redraw() {
    tsTessera& sheet = *GetSheet();
    InvalidateFrameLater(IsRedrawRequested() ? static_cast<VFrame&>(*this) : sheet);
    SetRedrawRequested(false);
    sheet.SetRedrawRequested(false);
    sheet.UpdateEntryBar();
}

bool tsPlugIn::FlushPendingRedraw(uint32_t page, uint32_t shown_page) {
    if (!HasClosed() && NeedsRedraw() && (page == 0 || page == shown_page)) Redraw();
    return false;
}

void tsPlugIn::InvalidateInWindow(HWND window, const VRect& rect, bool validate) {
    if (!Turn()->IsPersons() && GetSheet() && GetSheet()->IsReady()) {
        SetRedrawRequested(true);
    } else {
        VPlugIn::InvalidateInWindow(window, rect, validate);
    }
}
