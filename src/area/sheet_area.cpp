// A sheet area's life.

#include "area/sheet_area.h"

#include "area/border_menu.h"
#include "area/doc_mgr.h"
#include "area/file_menu.h"
#include "documents/templates/area_template.h"
#include "graphics/painter/painter.h"
#include "host/engine/engine.h"
#include "host/plugin_strings.h"
#include "host/scrap/clip_scrap.h"
#include "model/host_syntax.h"
#include "sheet/events/queued_callback.h"
#include "sheet/input/input_control.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/shared_state.h"
#include "sheet/tessera.h"
#include "views/bars/tool_bar.h"
#include "views/windows/window.h"

namespace {

/// The frame id of the area's interface resources.
constexpr int32_t kFrameID = 12462;
constexpr uint32_t kRefreshDelay = 6;

// The string list with the two titles of the expansion command, followed by their positions in it.
// `FollowExpansion` picks one of them.
constexpr int16_t kExpansionTitleList = 12264;
constexpr int16_t kExpandTitle = 1;
constexpr int16_t kCollapseTitle = 2;

}  // namespace

// No sheet exists yet when this returns; `InitContent` makes it. Until then `GetSheet()` has
// nothing to give, which is why `CanClose` and `CommitEdit` test for null.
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
    // While this body runs, virtual calls still reach the overrides of this class, and members
    // such as `stored_data_` still exist. Neither would be true any more in the base class's
    // destructor.
    VPlugIn::Shutdown();
}

tsPlugIn& tsPlugIn::MakeOffScreen() {
    auto area = std::make_unique<tsPlugIn>(kSheetAreaKind);
    // The content is made while the `unique_ptr` still owns the area, so an exception here frees
    // it. Only afterwards is ownership let go, and the area then lives until its `Dispose`.
    area->CreateContent();
    return *area.release();
}

tsPlugIn* tsPlugIn::Find(uint32_t reference) {
    // The downcast relies on the plug-in having a single kind of area. A null result stays null
    // through it.
    return static_cast<tsPlugIn*>(tsSharedState::FindArea(reference));
}

std::wstring tsPlugIn::GetTemplatePrefix() const {
    // The underscore is added to either name: an area called Budget in a form gives `Budget_`,
    // while one that is off screen or fills its window gives `Tessera_`.
    return (IsOffScreen() || FillsWindow() ? L"Tessera" : GetObjectName()) + L"_";
}

std::unique_ptr<VPlugInDocMgr> tsPlugIn::CreateDocMgr() {
    return std::make_unique<tsDocMgr>(this);
}

void tsPlugIn::InitContent(std::span<const uint8_t> data) {
    SetFocusable(true);
    gClipScrap->RegisterFlavor(tsTessera::kKind);
    SetTabCyclesInside(true);
    // The sheet must come before the steps below, since `InitCommands`, the template call and
    // `CreateBarControl` all use `GetSheet()` without a test.
    MakeSheet();
    SetRefreshDelay(kRefreshDelay);
    // The bytes are copied because a span does not own them, and `ApplyStoredOptions` reads them
    // after this call.
    stored_data_.assign(data.begin(), data.end());
    LoadInterface(GetObjectName());
    InitCommands();
    // Newer hosts go on to ask for the document, and so does every host for one that lies in a field.
    if (gEngine->GetHostVersion() < kHostSendsReloadEvent && !GetDocMgr().IsBound())
        static_cast<void>(LoadAreaTemplate(*GetSheet(), GetTemplatePrefix()));
    InitTitle();
}

// The off-screen counterpart of `InitContent`: there are no stored options to keep and no template
// is loaded here, and the title comes from the shared state instead of a form object.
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
    // The border commands start with the style and color that the sheet's settings hold, so that
    // the controls agree with the line that would be drawn.
    const tsBorderLine& line = sheet.Settings().current_border_line;
    SetCommandValueLong(area_command::kBorderLineStyle, line.style);
    SetCommandValueLong(area_command::kBorderLineColor, static_cast<int32_t>(GetBorderColorCode(line)));
    SetCommandEnabled(area_command::kTemplates, !FillsWindow());
    UpdateCommands();
}

void tsPlugIn::InitTitle() {
    if (FillsWindow()) {
        SetTitleText(GetWindow()->GetTitle()->ToWide());
        // An area that fills its window has nothing left to expand into.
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
    // Types not handled here end up at null, and so does the border chooser when the area cannot
    // be seen.
    return nullptr;
}

bool tsPlugIn::CanClose(bool allow_cancel) {
    tsTessera* sheet = GetSheet();
    // An area without a sheet has nothing to save and may close. Otherwise `SaveIfWanted` decides.
    return !sheet || SaveIfWanted(*sheet, allow_cancel);
}

void tsPlugIn::WillClose() {
    gClipScrap->UnregisterFlavor(tsTessera::kKind);
    SaveInterface(GetObjectName());
}

void tsPlugIn::CommitEdit() {
    if (tsTessera* sheet = GetSheet()) sheet->Editor().FinishEntry();
}

void tsPlugIn::LoseFocus(VFrame* next) {
    // The entry is finished before the base class carries out the change of focus.
    CommitEdit();
    VPlugIn::LoseFocus(next);
}

void tsPlugIn::Deactivated() {
    // A field in a floating bar has taken the keyboard. Typing goes on after the choice there, as in any bar.
    const VFrame* focus = GetFocusFrame();
    // The entry is finished when nothing has the focus or when the focus lies in the area's own
    // native window. It stays open only if the focus frame belongs to another one.
    if (!focus || focus->GetNativeWindow() == GetNativeWindow()) CommitEdit();
}

void tsPlugIn::FollowExpansion(bool expanded) {
    // The title names what the command will do next, so an expanded area gets the collapse title.
    SetCommandTitle(command_id::kToggleExpansion,
                    PlugInString(kExpansionTitleList, expanded ? kCollapseTitle : kExpandTitle));
    CommitEdit();
    SetCommandEnabled(area_command::kShowMenuBar, !expanded);
}

void tsPlugIn::DrawPlaceholder(VPainter& painter) {
    const std::wstring prefix = IsInterprocess() ? gHostSyntax.interprocess_prefix : L"";
    painter.SetLookFont(LookFont::kControl);
    painter.DrawTextInRect(prefix + GetObjectName(), HorizontalAlign::kCenter, VerticalAlign::kCenter,
                           GetLocalBounds(), false);
}
