// Which of a sheet area's commands are enabled, and the values that they show.

#include "area/sheet_area.h"
#include "dialogs/search/replace_dialog.h"
#include "dialogs/search/search_dialog.h"
#include "host/plugin_strings.h"
#include "host/system/system.h"
#include "model/cells/cell_names.h"
#include "sheet/gate/edit_gate.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/links/sheet_links.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/printing/sheet_printing.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"
#include "views/bars/tool_bar.h"

namespace {

using namespace area_command;

// In ticks of `VSystem::GetTicks`. It holds back idle time alone; `FindCommand` does not wait for
// it.
constexpr uint32_t kDeferredUpdateDelay = 6;

/// One pass over the commands.
class StateUpdate {
public:
    StateUpdate(tsTessera& sheet, RedrawMode mode) : sheet_(sheet), mode_(mode) {}

    void Run() {
        UpdateDocumentCommands();
        UpdateSelectionCommands();
        UpdateViewCommands();
        // Alignment and number format follow the selection's style, but font, face, locking and
        // hiding that of the current cell.
        ShowSelectionStyle(sheet_.GetSelectionStyle());
        ShowCurrentStyle(sheet_.GetCellStyle(sheet_.GetCurrentCell()));
        TitlePageBreak(kColumnPageBreak, Axis::kColumns, tsMessage::kInsertPageBreak,
                       tsMessage::kRemovePageBreak);
        TitlePageBreak(kRowPageBreak, Axis::kRows, tsMessage::kInsertRowPageBreak,
                       tsMessage::kRemoveRowPageBreak);
        sheet_.SetCommandTitle(command_id::kUndo, sheet_.GetUndoText());
        sheet_.SetCommandTitle(command_id::kRedo, sheet_.GetRedoText());
        Enable({command_id::kUndo}, sheet_.UndoMgr().CanUndo());
        Enable({command_id::kRedo}, sheet_.UndoMgr().CanRedo());
        // Comes last because it quotes another command's title, which the lines above may just
        // have changed, such as that of `kColumnPageBreak`.
        UpdateRepeatCommand();
    }

private:
    // `applies` can take a command away but not force it on: what the sheet forbids stays disabled
    // even where a caller passes true. `ExecuteAreaCommand` puts the same question to the sheet
    // while locks hold.
    void Enable(std::initializer_list<CommandID> commands, bool applies) {
        for (const CommandID command : commands) {
            sheet_.SetCommandEnabled(command, applies && sheet_.IsAreaCommandAllowed(command), mode_);
        }
    }

    // Includes both ends and relies on consecutive numbers. A new command numbered between them is
    // switched along with the rest.
    void EnableRun(CommandID first, CommandID last, bool applies) {
        for (CommandID command = first; command <= last; ++command) Enable({command}, applies);
    }

    void Show(CommandID command, int32_t value) { sheet_.SetCommandValueLong(command, value, mode_); }
    void ShowText(CommandID command, const VStringView& text) {
        sheet_.SetCommandValueString(command, text, mode_);
    }

    void UpdateDocumentCommands() {
        Enable({kSave, kHideColumns, kShowColumns, kHideRows, kShowRows}, true);
        Enable({kClearSavedSelection, kRestoreSelection}, !sheet_.SavedSelection().IsEmpty());
        Enable({kClearPrintArea, kSelectPrintArea}, !sheet_.Printing().IsPrintAreaEmpty());
        Show(kAutoRecalc, sheet_.IsAutoRecalc());
        Enable({kFindAgain}, tsSearchDialog::HasCriteria());
        Enable({kReplaceAgain}, tsReplaceDialog::HasCriteria());
        Enable({kGoToName}, !sheet_.CellNames().IsEmpty());
        const tsSheetLinks& links = sheet_.Links();
        Show(kLinkRecords, links.GetSource() == tsLinkedSource::kRecords);
        Show(kLinkArrays, links.GetSource() == tsLinkedSource::kArrays);
        Enable({kLinkedRange}, links.GetRange() != nullptr);
    }

    void UpdateSelectionCommands() {
        const VCellRangeList& ranges = sheet_.GetSelection();
        const bool any = !ranges.empty();
        Enable({kSaveSelection, kSetPrintArea, kClearFormulas, kClearStyles, kClearBorders, kClearSpecial,
                kDisplayFormat, kImportFields, kCellStyle},
               any);
        EnableRun(kColumnWidth, kDefaultRowHeight, any);
        EnableRun(kAlignStandard, kLastBorderPreset, any);

        // Linked cells bar clearing values and filling, as soon as the selection touches them.
        const bool writable = any && !sheet_.SelectionTouchesLinkedRange();
        Enable({kClearValues, kFillDown, kFillRight}, writable);
        // Selected pictures are enough, even if no cell is selected or the cells are linked.
        Enable({kClearAll}, writable || sheet_.Pictures().CountSelected() > 0);

        const bool single = ranges.size() == 1;
        Enable({kSort, kSortDescending, kSortAscending}, single);
        // `single` must be tested first: an empty selection has no `front()`.
        Enable({kInsertCells, kInsertColumns, kInsertRows, kDeleteCells},
               single && !HasCornerOnRecord(ranges.front()));
        Enable({kMoveCells}, ranges.size() == 2);
    }

    /// Whatever else stands in their way, these commands tell when they run.
    [[nodiscard]] bool HasCornerOnRecord(const tsRange& range) const {
        const tsEditGate gate(sheet_);
        // Looks at the four corners and not between them. For columns 2 to 4 and rows 3 to 5,
        // these are (2, 3), (4, 3), (2, 5) and (4, 5), column first.
        return gate.IsRecord(range.TopLeft()) || gate.IsRecord({range.right, range.top}) ||
               gate.IsRecord({range.left, range.bottom}) || gate.IsRecord(range.BottomRight());
    }

    void UpdateViewCommands() {
        const tsSheetSettings& settings = sheet_.Settings();
        Show(kShowColumnHeaders, sheet_.AreColumnHeadersShown());
        Show(kShowRowHeaders, sheet_.AreRowHeadersShown());
        Show(kShowGridLines, settings.grid_lines_shown);
        Show(kShowVerticalScrollBars, sheet_.HasScrollBars(Axis::kRows));
        Show(kShowHorizontalScrollBars, sheet_.HasScrollBars(Axis::kColumns));
        Show(kShowPageBreaks, settings.page_breaks_shown);
        Show(kShowReferences, settings.references_shown);
        Show(kShowPictures, settings.pictures_shown);
        Show(kZoom, sheet_.GetZoomPercent());

        // True if at least one axis is split in two and neither into more: counts of 1 and 2 will
        // do, 1 and 1 or 2 and 3 will not. After that, exactly one of the two commands below
        // applies.
        const bool can_freeze =
            std::max(sheet_.GetPaneCount(Axis::kColumns), sheet_.GetPaneCount(Axis::kRows)) == 2;
        Enable({kFreezePanes}, can_freeze && !sheet_.IsFrozen());
        Enable({kUnfreezePanes}, can_freeze && sheet_.IsFrozen());
    }

    // A format without a button gives `kNone`, so that the group does not go on showing the
    // previous one.
    static CommandID FormatButtonOf(uint16_t format) {
        const auto button = std::ranges::find(kFormatButtons, format, &FormatButton::format);
        return button == std::end(kFormatButtons) ? command_id::kNone : button->command;
    }

    void ShowSelectionStyle(const tsCellStyle& style) {
        // Relies on the alignment commands being numbered in the order of the style's values, from
        // `kAlignStandard` for 0. A value that leads past `kAlignRight` has no button here and
        // shows as `kNone`.
        const CommandID alignment = kAlignStandard + static_cast<int32_t>(style.placement.horizontal);
        Show(kAlignment, alignment <= kAlignRight ? alignment : command_id::kNone);

        const uint16_t format = style.formats.numeric;
        Show(kNumberFormat, FormatButtonOf(format));
        // Custom formats are shown by their text, looked up by number in the document; one that is
        // not in the list leaves the field blank. The other formats are picked by number from the
        // command's own choices.
        if (format == kNoFormat || format >= kFirstCustomFormat) {
            ShowText(kDisplayFormat, TextOr(sheet_.Styles().custom_formats, format, L""));
        } else if (VCommand* command = sheet_.FindCommand(kDisplayFormat)) {
            command->SetValueFromChoice(nullptr, format, mode_);
        }
    }

    static std::wstring TextOr(const tsTextList& list, uint16_t id, std::wstring otherwise) {
        const VText* text = list.FindById(id);
        return text ? text->ToWide() : std::move(otherwise);
    }

    void ShowCurrentStyle(const tsCellStyle& style) {
        const tsDocumentStyles& styles = sheet_.Styles();
        ShowText(kFontName, TextOr(styles.fonts, style.font.id, L""));
        // From `kFontSizeNotSet` on, the number is no size to show, and the field stays blank.
        ShowText(kFontSize, style.font.size < kFontSizeNotSet ? std::to_wstring(style.font.size) : L"");
        ShowText(kStyleSheet, TextOr(styles.style_sheets, style.style_sheet, MessageText(tsMessage::kNone)));
        Show(kBold, static_cast<int32_t>(style.font.face[kFaceBold]));
        Show(kItalic, static_cast<int32_t>(style.font.face[kFaceItalic]));
        Show(kUnderline, static_cast<int32_t>(style.font.face[kFaceUnderline]));
        // Each pair tests for the opposite state, so a flag that is neither on nor off enables
        // both commands, and one that is on enables just the second.
        Enable({kLockCells}, style.locked != tsFlag::kOn);
        Enable({kUnlockCells}, style.locked != tsFlag::kOff);
        Enable({kHideContents}, style.hidden != tsFlag::kOn);
        Enable({kShowContents}, style.hidden != tsFlag::kOff);
    }

    // `ExecuteAreaCommand` forgets the last command before it runs another, so there is something
    // to repeat only if a command has been set since.
    void UpdateRepeatCommand() {
        const CommandID last = sheet_.GetRepeatCommand().command;
        const bool any = last != command_id::kNone;
        sheet_.SetCommandTitle(kRepeat, any ? MessageText(tsMessage::kRepeat) + sheet_.GetCommandTitle(last)
                                            : MessageText(tsMessage::kCannotRepeat));
        Enable({kRepeat}, any);
    }

    void TitlePageBreak(CommandID command, Axis axis, tsMessage insert, tsMessage remove) {
        const int32_t line = sheet_.GetCurrentCell()[axis];
        sheet_.SetCommandTitle(command,
                               MessageText(line > 0 && sheet_.HasPageBreak(axis, line) ? remove : insert));
    }

    tsTessera& sheet_;
    RedrawMode mode_;
};

}  // namespace

// Each call starts the wait anew, so a quick run of changes leads to one pass in idle time, after
// the last of them.
void tsPlugIn::DeferCommandUpdate() {
    stale_states_ = RedrawMode::kInvalidate;
    states_due_ = VSystem::GetTicks() + kDeferredUpdateDelay;
}

// Brings stale states up to date first, so whoever asks for a command finds its current value.
// This may change other commands too, though the method is const.
VCommand* tsPlugIn::FindCommand(CommandID id) const {
    // The entry bar follows every change of a cell, and has no state to work out.
    if (id != kEntry) SettleCommandStates();
    return VPlugIn::FindCommand(id);
}

void tsPlugIn::SettleCommandStates() const {
    tsTessera* sheet = GetSheet();
    // Without a sheet the states stay marked as stale, and a later call catches up.
    if (!stale_states_ || !sheet || HasClosed()) return;
    states_due_.reset();
    // The mark is taken off before the pass runs. Otherwise a `FindCommand` on this area during
    // the pass would start another, and so on without end.
    StateUpdate(*sheet, *std::exchange(stale_states_, std::nullopt)).Run();
}

void tsPlugIn::SettleCommandStatesIfDue() {
    // Without a due time, stale states are settled at once. Marked at tick 100, they are due at
    // 106: a call at 105 returns, one at 106 goes on.
    if (!stale_states_ || (states_due_ && VSystem::GetTicks() < *states_due_)) return;
    SettleCommandStates();
    UpdateEditCommands(RedrawMode::kInvalidate);
}

void tsPlugIn::SetBarSwitchValues() {
    for (const auto& [command, bar] : area_bar::kSwitches) SetCommandValueLong(command, IsBarShown(bar));
}

void tsPlugIn::ShowBar(int16_t bar, bool show) {
    // An entry under way in the bar is finished while the bar still shows. The bar is looked up
    // after that, so no pointer to it is held across `FinishEntry`.
    if (bar == area_bar::kEntry && !show && GetSheet() && GetSheet()->Editor().IsEntryBarEdited())
        GetSheet()->Editor().FinishEntry();
    VToolBar* found = FindBar(bar);
    // An area may lack this bar; an entry has been finished even so.
    if (!found) return;
    found->SetVisible(show);
    found->SetUserVisible(show);
    LayoutDockedViews();
    if (bar == area_bar::kEntry && GetSheet()) GetSheet()->UpdateEntryBar();
}

void tsPlugIn::ShowMenuToolBar(bool show) {
    ShowBar(area_bar::kMenu, show);
    ShowBar(area_bar::kMenuCompanion, show);
}
