// A sheet area's life, its events and its idle work.

#include "area/sheet_area.h"

#include "area/area_turn.h"
#include "area/border_menu.h"
#include "area/doc_mgr.h"
#include "area/file_menu.h"
#include "documents/templates/area_template.h"
#include "graphics/painter/painter.h"
#include "host/engine/engine.h"
#include "host/plugin_strings.h"
#include "host/scrap/clip_scrap.h"
#include "host/system/system.h"
#include "model/host_syntax.h"
#include "sheet/events/queued_callback.h"
#include "sheet/gate/user_actions.h"
#include "sheet/input/input_control.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/links/sheet_links.h"
#include "sheet/shared_state.h"
#include "sheet/tessera.h"
#include "views/bars/tool_bar.h"
#include "views/windows/window.h"

namespace {

/// That of the area's interface resources.
constexpr int32_t kFrameID = 12462;
constexpr uint32_t kRefreshDelay = 6;

constexpr int16_t kExpansionTitleList = 12264;
constexpr int16_t kExpandTitle = 1;
constexpr int16_t kCollapseTitle = 2;

}  // namespace

tsPlugIn::tsPlugIn(int32_t kind, AreaParameters& parameters) : tsSheetOwner(kind, parameters) {
    SetID(kFrameID);
    const auto [width, height] = tsSharedState::Get().GetDefaultAreaSize();
    SetMinimumSize(width, height);
}

tsPlugIn::tsPlugIn(int32_t kind) : tsSheetOwner(kind) {
    SetID(kFrameID);
}

// The sheet leaves while the area is still whole.
tsPlugIn::~tsPlugIn() {
    VPlugIn::Shutdown();
}

tsPlugIn& tsPlugIn::MakeOffScreen() {
    auto area = std::make_unique<tsPlugIn>(kSheetAreaKind);
    area->CreateContent();
    return *area.release();
}

tsPlugIn* tsPlugIn::Find(uint32_t reference) {
    return static_cast<tsPlugIn*>(tsSharedState::FindArea(reference));
}

std::wstring tsPlugIn::GetTemplatePrefix() const {
    return (IsOffScreen() || FillsWindow() ? L"Tessera" : GetObjectName()) + L"_";
}

std::unique_ptr<VPlugInDocMgr> tsPlugIn::CreateDocMgr() {
    return std::make_unique<tsDocMgr>(this);
}

void tsPlugIn::InitContent(std::span<const uint8_t> data) {
    SetFocusable(true);
    gClipScrap->RegisterFlavor(tsTessera::kKind);
    SetTabCyclesInside(true);
    MakeSheet();
    SetRefreshDelay(kRefreshDelay);
    stored_data_.assign(data.begin(), data.end());
    LoadInterface(GetObjectName());
    InitCommands();
    // Newer hosts go on to ask for the document, and so does every host for one that lies in a field.
    if (gEngine->GetHostVersion() < kHostSendsReloadEvent && !GetDocMgr().IsBound())
        static_cast<void>(LoadAreaTemplate(*GetSheet(), GetTemplatePrefix()));
    InitTitle();
}

void tsPlugIn::CreateContent() {
    MakeSheet();
    LoadInterface(GetObjectName());
    SetTitleText(tsSharedState::Get().MakeNewAreaTitle());
    ApplyTitle();
    RequestCommandUpdate();
}

void tsPlugIn::MakeSheet() {
    tsTessera& sheet = MakeSubFrame<tsTessera>();
    SetContentView(&sheet);
    sheet.MakeDefaultFocus();
    sheet.ResetToNewDocument();
}

void tsPlugIn::InitCommands() {
    tsTessera& sheet = *GetSheet();
    sheet.UpdateStyleSheetCommand();
    const tsBorderLine& line = sheet.Settings().current_border_line;
    SetCommandValueLong(area_command::kBorderLineStyle, line.style);
    SetCommandValueLong(area_command::kBorderLineColor, static_cast<int32_t>(GetBorderColorCode(line)));
    SetCommandEnabled(area_command::kTemplates, !FillsWindow());
    UpdateCommands();
}

void tsPlugIn::InitTitle() {
    if (FillsWindow()) {
        SetTitleText(GetWindow()->GetTitle()->ToWide());
        SetCommandEnabled(command_id::kToggleExpansion, false);
    } else {
        SetTitleText(GetObjectName());
    }
    ApplyTitle();
}

VFrame* tsPlugIn::CreateBarControl(VToolBar& bar, OSType type, const VControlSource& source) {
    if (type == tsInputControl::kItemType) {
        return &bar.MakeSubFrame<tsInputControl>(source.painter, area_command::kEntry, *GetSheet());
    }
    if (type == tsBorderMenuChooser::kItemType && CanBeSeen())
        return &bar.MakeSubFrame<tsBorderMenuChooser>(source);
    return nullptr;
}

bool tsPlugIn::CanClose(bool allow_cancel) {
    tsTessera* sheet = GetSheet();
    return !sheet || SaveIfWanted(*sheet, allow_cancel);
}

void tsPlugIn::WillClose() {
    gClipScrap->UnregisterFlavor(tsTessera::kKind);
    SaveInterface(GetObjectName());
}

void tsPlugIn::HandleAreaEvent(AreaParameters& parameters) {
    const AreaEvent code = AreaEventOf(*parameters.event);
    const bool is_deaf =
        IsQuiet(code) ? GetSheet() && GetSheet()->Links().IsCallingHost() : IsDoing(Activity::kEditorClick);
    if (is_deaf) return;
    const tsAreaTurn turn(*this, code);
    if (HasClosed()) return;
    if (code != AreaEvent::kIdle) SettleCommandStates();
    if (code == AreaEvent::kGeometryChanged || code == AreaEvent::kClose) CommitEdit();
    turn.Handle([&] { VPlugIn::HandleAreaEvent(parameters); });
    RunQueuedCallbacks();
    turn.TellOfLosses(GetSheet());
}

bool tsPlugIn::Notify(VObject* sender, int32_t code, VNoticeArgument argument) {
    if (code > command_id::kNone && GetAsker() == tsAsker::kPerson) {
        // The states of menus and bars may be older than what the host's program forbids.
        if (IsUnavailableCommand(area_command::ChosenOf(code, argument.Number()))) return true;
        // All others reach the executor, which asks for methods itself.
        if (code == command_id::kToggleExpansion && RunCommandCallback(code)) return true;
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

void tsPlugIn::CommitEdit() {
    if (tsTessera* sheet = GetSheet()) sheet->Editor().FinishEntry();
}

void tsPlugIn::LoseFocus(VFrame* next) {
    CommitEdit();
    VPlugIn::LoseFocus(next);
}

void tsPlugIn::Deactivated() {
    // A field in a floating bar has taken the keyboard. Typing goes on after the choice there, as in any bar.
    const VFrame* focus = GetFocusFrame();
    if (!focus || focus->GetNativeWindow() == GetNativeWindow()) CommitEdit();
}

void tsPlugIn::FollowExpansion(bool expanded) {
    SetCommandTitle(command_id::kToggleExpansion,
                    PlugInString(kExpansionTitleList, expanded ? kCollapseTitle : kExpandTitle));
    CommitEdit();
    if (tsTessera* sheet = GetSheet()) sheet->Editor().RebuildEntryEditor();
    SetCommandEnabled(area_command::kShowMenuBar, !expanded);
}

void tsPlugIn::DrawPlaceholder(VPainter& painter) {
    const std::wstring prefix = IsInterprocess() ? gHostSyntax.interprocess_prefix : L"";
    painter.SetLookFont(LookFont::kControl);
    painter.DrawTextInRect(prefix + GetObjectName(), HorizontalAlign::kCenter, VerticalAlign::kCenter,
                           GetLocalBounds(), false);
}

void tsPlugIn::DispatchIdle(bool after_user_event) {
    // This comes before every click, also before one in a floating bar.
    if (after_user_event) {
        SetBarSwitchValues();
        // The clipboard changes without a word.
        UpdateEditCommands(RedrawMode::kInvalidate);
    }
    if (!after_user_event && GetSheet()) {
        ReportContextClick();
        GetSheet()->Links().RefreshIfDue();
        if (GetSheet() && !IsBusy()) ReplaceLostCurrentCell(*GetSheet());
        SettleCommandStatesIfDue();
        if (NeedsRedraw() && (GetTable() == 0 || GetDisplayMode() == gEngine->CallService80())) Redraw();
    }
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
    if (GetAsker() == tsAsker::kProgram && GetSheet() && GetSheet()->IsReady()) {
        SetRedrawRequested(true);
    } else {
        VPlugIn::InvalidateInWindow(window, rect, validate);
    }
}
