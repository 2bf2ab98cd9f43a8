// The commands that enter, clear, fill, move, sort and select cells.

#include "area/routines/routine.h"
#include "core/may_run_host.h"
#include "dialogs/names/cell_name_dialog.h"
#include "dialogs/names/goto_name_dialog.h"
#include "dialogs/search/replace_dialog.h"
#include "dialogs/search/search_dialog.h"
#include "dialogs/sorting/sort_dialog.h"
#include "sheet/editing/clear_cells.h"
#include "sheet/editing/copied_cells.h"
#include "sheet/editing/edit_commands.h"
#include "sheet/editing/fill_selection.h"
#include "sheet/editing/move_selection.h"
#include "sheet/editing/repeat_command.h"
#include "sheet/editing/sort_cells.h"
#include "sheet/gate/edit_gate.h"
#include "sheet/gate/locks.h"
#include "sheet/gate/user_actions.h"
#include "sheet/gate/user_messages.h"
#include "sheet/input/input_editor.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/links/sheet_links.h"
#include "sheet/pictures/picture_list.h"
#include "views/commands/command.h"
#include "views/input/key_switch.h"

namespace {

using namespace area_command;
using Request = tsAreaRequest;

void PassToFocus(Request& request) {
    // With no focused frame, the area's default one gets the command. With neither, nothing
    // happens, but the command still counts as taken.
    VFrame* focus = request.area.GetFocusFrame();
    if (!focus) focus = request.area.GetDefaultFocus();
    if (focus) focus->Notify(request.sender, request.command);
}

MAY_RUN_HOST void SelectAll(Request& request) {
    // Unlike the commands of PassToFocus, this one goes straight to the sheet, wherever the focus
    // is.
    request.sheet.Notify(request.sender, request.command);
}

template <bool tsContentFlags::*kPart>
MAY_RUN_HOST void ClearOnly(Request& request) {
    // The four parts start as false, and the pointer to member then switches on the wanted one.
    // For kClearValues, values becomes true while formulas, styles and borders stay.
    tsContentFlags what{.values = false, .other_contents = false, .styles = false, .borders = false};
    what.*kPart = true;
    ClearSelection(request.sheet, what);
}

MAY_RUN_HOST void ClearAll(Request& request) {
    // Selected pictures take precedence: with even one of them, the cells keep everything they
    // have.
    if (request.sheet.Pictures().CountSelected() > 0) return request.sheet.Pictures().DeleteSelected();
    ClearSelection(request.sheet, {});
}

MAY_RUN_HOST void ClearSpecial(Request& request) {
    const auto what = request.area.AskContentFlags(tsMessage::kChooseWhatToClear);
    // Without an answer nothing is cleared, though the command still counts as taken.
    if (what) ClearSelection(request.sheet, *what);
}

template <Axis kAlong>
MAY_RUN_HOST void Fill(Request& request) {
    // With no selection the command is reported as not taken. Otherwise the axis gives the
    // direction: kRows for filling down, kColumns for filling right.
    request.taken = request.sheet.HasSelection();
    if (request.taken) FillCurrentRange(request.sheet, kAlong);
}

MAY_RUN_HOST void MoveBlock(Request& request) {
    request.taken = MoveBlockToCurrentCell(request.sheet);
}

/// A person hears of records beside the cells before choosing keys, and also when there is nothing to sort.
/// The blank cells below, as in a whole column, stay where they are.
MAY_RUN_HOST bool MaySort(tsTessera& sheet, const tsRange& cells) {
    const tsEditGate gate(sheet);
    // The titles are left out before the range is trimmed to its used cells, so the gate judges
    // just the rest. MayEdit turns its reason into the answer.
    return MayEdit(sheet, gate.WhyNotSort(TrimToUsedCells(sheet, tsLocks(sheet).WithoutTitles(cells))));
}

template <bool kAscending>
MAY_RUN_HOST void SortByCurrentColumn(Request& request) {
    tsTessera& sheet = request.sheet;
    // Several ranges, or none, leave the sheet as it is, and taken stays true, unlike in Fill.
    if (sheet.GetSelection().size() != 1) return;
    const tsRange range = sheet.GetSelection().front();
    if (!MaySort(sheet, range)) return;
    // The single key is the current cell's column, wherever the range begins. With the current
    // cell in column 3, sorting in ascending order uses {3, true}.
    const tsSortKey keys[] = {{sheet.GetCurrentCell().column, kAscending}};
    SortLines(sheet, Axis::kRows, range, keys);
    sheet.MarkChanged();
}

MAY_RUN_HOST void SortByChosenKeys(Request& request) {
    // Without a first range, a default one goes to the check, so that a refusal comes before the
    // dialog opens in that case too. The axis, range and keys for sorting are then those of the
    // dialog.
    if (!MaySort(request.sheet, request.sheet.GetSelectionRange(1).value_or(tsRange()))) return;
    tsSortDialog dialog(request.sheet);
    if (request.area.RunDialog(dialog))
        SortLines(request.sheet, dialog.GetAxis(), dialog.GetRange(), dialog.GetKeys());
}

/// A row of a linked list takes its record along, as for a click there.
MAY_RUN_HOST void GoTo(tsTessera& sheet, tsCellPosition cell) {
    sheet.SetCurrentCell(cell, ScrollIntoView::kYes, RedrawMode::kInvalidate);
    // The sheet is asked for its current cell again, so the record belongs to the cell that is
    // current after the move, even if that is not the one passed in.
    sheet.Links().LoadRecordOf(sheet.GetCurrentCell());
}

MAY_RUN_HOST void GoToName(Request& request) {
    tsGotoNameDialog dialog(request.sheet.CellNames());
    if (request.area.RunDialog(dialog)) GoTo(request.sheet, dialog.GetCell());
}

MAY_RUN_HOST void GoToLastCell(Request& request) {
    // Where the end of the grid is no cell, there is no last cell to go to.
    if (!request.sheet.GetGridEnd().IsCell()) return;
    GoTo(request.sheet, FindLastCell(request.sheet));
}

MAY_RUN_HOST void CancelEntry(Request& request) {
    request.sheet.Editor().CancelEntry();
}

MAY_RUN_HOST void AcceptEntry(Request& request) {
    // An edited entry bar is accepted by handing the sheet an Enter key, so the entry takes the
    // path of a typed key. Otherwise the editor is simply told to finish.
    if (request.sheet.Editor().IsEntryBarEdited()) {
        VKeySwitch enter(0, key::kEnter);
        request.sheet.KeyDown(enter);
    } else {
        request.sheet.Editor().FinishEntry();
    }
}

MAY_RUN_HOST void StoreBarText(Request& request) {
    tsTessera& sheet = request.sheet;
    const tsInputEditor* entry = sheet.Editor().GetEntryEditor();
    // This needs both a current cell and an open entry editor; if either is missing, the command
    // is not taken.
    request.taken = sheet.GetCurrentCell().IsCell() && entry;
    // A locked cell keeps its value, yet the command counts as taken by then. The locks matter
    // only while the current turn holds to them, so the same call can store the text in another
    // turn.
    if (!request.taken || (sheet.Turn().DoLocksHold() && !sheet.Editor().IsCurrentCellEditable())) return;
    sheet.SetCellValue(sheet.GetCurrentCell(), std::make_unique<VText>(entry->GetText()));
    sheet.RequestRedraw();
}

/// The document keeps it for a person's exports. A method that puts the selection back after its work must
/// not have a record stored that somebody only looks at.
void KeepSavedSelection(tsTessera& sheet) {
    if (sheet.Turn().IsPersons()) sheet.SetModified();
}

// The flags decide what happens before a routine runs. Undo and redo have kAtAnyTime, 1 | 2 = 3,
// so neither the entry nor a hidden selection is touched. The three entry commands have 1 | 8 = 9:
// ending the entry beforehand would take away the very text they work on. Filling, moving and
// sorting have 4, so the entry is stored first, and a person has to see some of the selected
// cells.
constexpr tsAreaRoutine kRoutines[] = {
    {command_id::kUndo, PassToFocus, kAtAnyTime},
    {command_id::kRedo, PassToFocus, kAtAnyTime},
    {command_id::kCut, PassToFocus, kWhileTyping},
    {command_id::kCopy, PassToFocus, kWhileTyping},
    {command_id::kPaste, PassToFocus, kWhileTyping},
    {command_id::kClear, PassToFocus, kWhileTyping},
    {command_id::kSelectAll, SelectAll, kWhileTyping},

    {kCancelEntry, CancelEntry, kWhileTyping | kForEntry},
    {kAcceptEntry, AcceptEntry, kWhileTyping | kForEntry},
    {kEntry, StoreBarText, kWhileTyping | kForEntry},

    {kRepeat, [](Request& r) MAY_RUN_HOST { RepeatLastCommand(r.sheet); }, kWhileTyping},
    {kSaveSelection,
     [](Request& r) {
         r.sheet.SaveSelection();
         KeepSavedSelection(r.sheet);
     },
     kWhileTyping},
    {kClearSavedSelection,
     [](Request& r) {
         // Dropping the saved selection changes what the document keeps, just as saving one does,
         // so a person's command marks it as modified too.
         r.sheet.SavedSelection().DeleteAll();
         KeepSavedSelection(r.sheet);
     },
     kWhileTyping},

    {kPasteSpecial, [](Request& r) MAY_RUN_HOST { PasteSpecial(r.sheet); }},

    {kClearFormulas, ClearOnly<&tsContentFlags::other_contents>},
    {kClearValues, ClearOnly<&tsContentFlags::values>},
    {kClearStyles, ClearOnly<&tsContentFlags::styles>},
    {kClearBorders, ClearOnly<&tsContentFlags::borders>},
    {kClearAll, ClearAll},
    {kClearSpecial, ClearSpecial},

    {kFillDown, Fill<Axis::kRows>, kNeedsShownCells},
    {kFillRight, Fill<Axis::kColumns>, kNeedsShownCells},
    {kMoveCells, MoveBlock, kNeedsShownCells},
    {kSort, SortByChosenKeys, kNeedsShownCells},
    {kSortAscending, SortByCurrentColumn<true>, kNeedsShownCells},
    {kSortDescending, SortByCurrentColumn<false>, kNeedsShownCells},

    {kRestoreSelection, [](Request& r) MAY_RUN_HOST { r.sheet.RestoreSelection(); }},
    {kGoToLastCell, GoToLastCell},
    {kGoToName, GoToName},
    {kCellNames, [](Request& r) { r.area.RunDialog(tsCellNameDialog(r.sheet)); }},

    {kFind, [](Request& r) { r.area.RunDialog(tsSearchDialog(r.sheet)); }},
    {kFindAgain, [](Request& r) { tsSearchDialog::FindAgain(r.sheet); }},
    {kReplace, [](Request& r) { r.area.RunDialog(tsReplaceDialog(r.sheet)); }},
    {kReplaceAgain, [](Request& r) { tsReplaceDialog::ReplaceAgain(r.sheet); }},
};

}  // namespace

// The table and this span are constants, set up before any code runs, so the initialization of
// other globals may already read them.
const std::span<const tsAreaRoutine> kEditRoutines = kRoutines;
