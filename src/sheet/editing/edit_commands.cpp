/*
 * Carries the edit commands into the sheet, and tells which of them are available and how Undo and
 * Redo read in the menu. `Notify` passes a command to an active text editor if there is one, then
 * to a callback of the area, and otherwise runs it here with its errors reported. Selected
 * pictures go before selected cells when cutting, clearing or setting the flags. Undo and Redo
 * share one function, which watches for refusals of the host to tell whether the step came back.
 */
#include "sheet/editing/edit_commands.h"

#include "host/plugin_strings.h"
#include "host/scrap/clip_scrap.h"
#include "host/system/system.h"
#include "model/host_refusals.h"
#include "sheet/editing/clipboard.h"
#include "sheet/events/language_errors.h"
#include "sheet/gate/user_actions.h"
#include "sheet/gate/user_messages.h"
#include "sheet/input/cell_text_edit.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/shared_state.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

namespace {

constexpr int16_t kMenuTextList = 12277;
constexpr int16_t kActionList = 12278;

/// Items of `kMenuTextList`.
struct MenuTexts {
    int16_t nothing;
    int16_t prefix;
};
// Without a step to take back, Undo reads as item 1. With one it reads as item 3 followed directly
// by the step's entry in `kActionList`, so any space between the two has to be part of the texts.
constexpr MenuTexts kUndoTexts{1, 3};
constexpr MenuTexts kRedoTexts{2, 4};

std::wstring MenuText(MenuTexts texts, const tsUndoStep* step) {
    if (!step) return PlugInString(kMenuTextList, texts.nothing);
    return PlugInString(kMenuTextList, texts.prefix) +
           PlugInString(kActionList, static_cast<int16_t>(step->GetActionId()));
}

// Empty if there is no area to ask. Callers take an empty result as a reason to do nothing.
MAY_RUN_HOST std::optional<tsContentFlags> AskContentFlags(tsTessera& sheet, tsMessage prompt) {
    tsSheetOwner* area = sheet.GetArea();
    return area ? area->AskContentFlags(prompt) : std::nullopt;
}

MAY_RUN_HOST void Paste(tsTessera& sheet, const tsContentFlags& what) {
    if (!LeaveHiddenCell(sheet)) return;
    LeaveHiddenSelection(sheet);
    PasteClipboard(sheet, what);
}

/// Undo or Redo. Names what was to come back, which may be nowhere else.
MAY_RUN_HOST void RunHistory(tsTessera& sheet, void (tsUndoMgr::*run)()) {
    bool has_run = false;
    {
        const StHostRefusals refusals;
        (sheet.UndoMgr().*run)();
        // Read while `refusals` still lives. One refusal makes the whole run count as failed,
        // though parts of the step may be back by then, so the entry bar and the modified mark are
        // updated in either case.
        has_run = !refusals.Any();
    }
    // The step may have taken the font of the command to repeat out of the document.
    const uint16_t font = sheet.GetRepeatCommand().style.font.id;
    if (font != kIdNotSet && !sheet.Styles().fonts.FindById(font)) sheet.SetRepeatCommand({});
    sheet.UpdateEntryBar();
    sheet.SetModified();
    if (has_run) return;
    // The shared state gives up the lost entry only if a person is told of it. Otherwise it is
    // left there, and `lost` stays empty.
    const std::wstring lost =
        sheet.Turn().IsPersonTold() ? tsSharedState::Get().LostEntries().Take() : std::wstring();
    if (!lost.empty()) return GiveBackEntry(tsMessage::kNotPutBack, VText(lost));
    TellWhyNot(sheet, MessageText(tsMessage::kHostDataHasChanged));
}

MAY_RUN_HOST void RunEditCommand(tsTessera& sheet, CommandID command) {
    switch (command) {
        case command_id::kUndo: return RunHistory(sheet, &tsUndoMgr::Undo);
        case command_id::kRedo: return RunHistory(sheet, &tsUndoMgr::Redo);
        case command_id::kCut: return DoCut(sheet);
        case command_id::kCopy: CopySelection(sheet); return;
        case command_id::kPaste: return DoPaste(sheet);
        case command_id::kClear: return ClearSelectionOrPictures(sheet);
        case command_id::kSelectAll: return SelectEverything(sheet);
    }
}

}  // namespace

void DoCut(tsTessera& sheet) {
    const bool cuts_cells = sheet.Pictures().CountSelected() == 0;
    // Default flags and no flags differ: without Shift, or with pictures selected, the cut goes
    // ahead with the defaults, while an empty answer to the question stops it.
    const auto what = cuts_cells && VSystem::IsShiftKeyDown()
                          ? AskContentFlags(sheet, tsMessage::kChooseWhatToCut)
                          : tsContentFlags();
    if (what && (!cuts_cells || SeesSelection(sheet))) CutSelection(sheet, *what);
}

void DoPaste(tsTessera& sheet) {
    tsSheetOwner* area = sheet.GetArea();
    // If the clipboard cannot say whether it has a cell block, it counts as having none, and Shift
    // makes no difference.
    if (!area || !VSystem::IsShiftKeyDown() || !gClipScrap->HasFlavor(kCellBlockFlavor).Or(false))
        return Paste(sheet, {});
    area->ExecuteAreaCommand(&sheet, area_command::kPasteSpecial);
}

void PasteSpecial(tsTessera& sheet) {
    if (const auto what = AskContentFlags(sheet, tsMessage::kChooseWhatToCopy)) Paste(sheet, *what);
}

void ClearSelectionOrPictures(tsTessera& sheet) {
    if (sheet.Pictures().CountSelected() > 0) return sheet.Pictures().DeleteSelected();
    // Without an area, selected cells stay as they are, since nobody can be asked what to clear.
    if (tsSheetOwner* area = sheet.GetArea()) area->ExecuteAreaCommand(&sheet, area_command::kClearSpecial);
}

bool tsTessera::Notify(VObject* sender, int32_t code, VNoticeArgument argument) {
    if (!command_id::IsEditCommand(code)) return VCellView::Notify(sender, code, argument);
    // While text is being edited, a command such as Cut or Undo is meant for that text and must
    // not reach the cells.
    if (tsFrameTextEdit* editor = editor_->GetActiveTextEditor())
        return editor->Notify(sender, code, argument);
    // A word whose cell has gone was meant, and not what is there now.
    if (Turn().EndsTyping() && tsSharedState::Get().LostEntries().EndWordFrom(GetAreaReference()))
        return true;
    tsSheetOwner* area = GetArea();
    // A callback for this command replaces the built-in one: its result is returned, and nothing
    // below runs.
    if (area && area->HasCommandCallback(code))
        return area->ExecuteAreaCommand(sender, code, argument.Number());

    // Undo and Redo work from recorded steps and not from the selection, so that may stay where it
    // is.
    if (code != command_id::kUndo && code != command_id::kRedo) LeaveHiddenSelection(*this);
    RunReportingErrors(*this, [&]() MAY_RUN_HOST { RunEditCommand(*this, code); });
    if (area) area->RequestCommandUpdate();
    return true;
}

EditFlags tsTessera::GetEditFlags() {
    using namespace edit_flag;
    const bool has_pictures = pictures_->CountSelected() > 0;
    EditFlags flags = kPaste;
    if (has_pictures || HasSelection()) {
        flags |= kCopy | kSelectAll;
        // Selected pictures are what would be cut or cleared, so linked cells in the selection do
        // not matter then. If only cells are selected and they touch the linked range, Copy and
        // Select All are added but not Cut and Clear. With nothing selected, Paste is left,
        // whatever the clipboard holds, beside Undo and Redo.
        if (has_pictures || !SelectionTouchesLinkedRange()) flags |= kCut | kClear;
    }
    return flags | (undo_->CanUndo() ? kUndo : 0) | (undo_->CanRedo() ? kRedo : 0);
}

bool tsTessera::AcceptsScrapKind(OSType kind) {
    return kind == kCellBlockFlavor || kind == FourCC("TEXT") || kind == FourCC("PICT");
}

std::wstring tsTessera::GetUndoText() {
    return MenuText(kUndoTexts, undo_->GetNextUndo());
}

std::wstring tsTessera::GetRedoText() {
    return MenuText(kRedoTexts, undo_->GetNextRedo());
}
