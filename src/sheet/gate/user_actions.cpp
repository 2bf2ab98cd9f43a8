/*
 * Keeps a person's actions on cells that show, and finds the nearest such cell where the current
 * one is hidden or lost. `SeesSelection` brings this together: it moves the current cell out of
 * hidden lines, then the selection to that cell. `LoseCurrentCell` and `ReplaceLostCurrentCell`
 * are a pair that shares `lost_current_cell`, the first noting a place and the second returning to
 * it.
 */
#include "sheet/gate/user_actions.h"

#include <algorithm>

#include "host/system/system.h"
#include "model/host_refusals.h"
#include "sheet/tessera.h"
#include "views/input/click.h"

namespace {

/// Zero when all are hidden.
int32_t FindShownLine(const VGridLines& lines, int32_t line) {
    line = std::min(line, lines.GetShownCount());
    const int32_t next = lines.SkipHidden(line, 1);
    return next <= lines.GetShownCount() ? next : lines.SkipHidden(line, -1);
}

/// Whether there is a selection, and nothing of it shows.
bool IsSelectionHidden(const tsTessera& sheet) {
    return sheet.HasSelection() && FindShownCell(sheet, sheet.GetSelection()) == kChooseCell;
}

/// Who may not gets to no other cell than the program's.
bool MayChooseCell(const tsTessera& sheet) {
    return sheet.Options().selection_mode != SelectionKind::kNothing && sheet.Settings().allowed_actions != 0;
}

}  // namespace

int32_t GetClickKind(const VClic& click) {
    using namespace click_kind;
    const int32_t held = (click.IsAltKeyDown() ? kWithAlt : 0) |
                         (click.IsControlKeyDown() ? kWithControl : 0) |
                         (click.IsShiftKeyDown() ? kWithShift : 0);
    // Keys held together add up, and `kPlain` stands only for none. A double click shifts all of
    // it by one bit, so the bit above each single click's constant must stay free for it.
    return (held != 0 ? held : kPlain) << (click.IsDoubleClick() ? 1 : 0);
}

bool MeansShownCells(tsTessera& sheet) {
    return sheet.Turn().IsPersons() ||
           (sheet.Turn().IsHostsMenus() && !sheet.PersonsPlace().is_programs_selection);
}

void LeaveHiddenLine(tsTessera& sheet, Axis axis) {
    tsCellPosition cell = sheet.GetCurrentCell();
    const int32_t shown = FindShownLine(sheet.Lines(axis), cell[axis]);
    // With all lines of the axis hidden, `shown` is 0 and the cell stays where it is.
    if (!cell.IsCell() || shown < 1 || shown == cell[axis]) return;
    cell[axis] = shown;
    // To replace the selection by itself would tell the host's methods of no current cell first.
    const tsRange selected = sheet.HasSelection() ? sheet.GetSelection().front() : tsRange::OfCell(cell);
    sheet.SetSelection(selected, SelectionChange::kAdd, cell, RedrawMode::kInvalidate);
    sheet.ScrollToCurrentCell();
}

bool LeaveHiddenCell(tsTessera& sheet) {
    const auto is_hidden = [&sheet] {
        const tsCellPosition cell = sheet.GetCurrentCell();
        return cell.IsCell() && FindShownCell(sheet, {tsRange::OfCell(cell)}) != cell;
    };
    if (!MeansShownCells(sheet) || !is_hidden()) return true;
    if (!MayChooseCell(sheet)) return false;
    for (const Axis axis : kBothAxes) LeaveHiddenLine(sheet, axis);
    // Asked again, because the cell has not moved out if an axis has no shown line.
    return !is_hidden();
}

void LeaveHiddenSelection(tsTessera& sheet) {
    const tsCellPosition cell = sheet.GetCurrentCell();
    if (!MeansShownCells(sheet) || !cell.IsCell() || sheet.IsCellSelected(cell) || !IsSelectionHidden(sheet))
        return;
    sheet.SelectCell(cell, SelectionChange::kReplace, cell, RedrawMode::kNow);
}

bool SeesSelection(tsTessera& sheet) {
    if (!MeansShownCells(sheet) || !IsSelectionHidden(sheet)) return true;
    // The cell goes first, since the selection then moves to wherever the current cell is. The
    // answer stays false even if both have moved: the command must not act on cells that came into
    // view only now.
    if (LeaveHiddenCell(sheet)) LeaveHiddenSelection(sheet);
    sheet.Turn().IsPersonTold() ? VSystem::Beep() : StHostRefusals::Note();
    return false;
}

bool HasPlaceForCells(const tsTessera& sheet) {
    if (!sheet.Turn().DoLocksHold() || sheet.HasCurrentCell()) return true;
    return MayChooseCell(sheet) && FindShownCell(sheet, {tsRange::OfCell({1, 1})}) != kChooseCell;
}

// One test for each range is enough: if its first shown column or row lies beyond it, none within
// it shows. Earlier ranges win, and `kChooseCell` means that there is no such cell.
tsCellPosition FindShownCell(const tsTessera& sheet, const VCellRangeList& ranges) {
    for (const tsRange& range : ranges) {
        const tsCellPosition first{sheet.Columns().SkipHidden(range.left, 1),
                                   sheet.Rows().SkipHidden(range.top, 1)};
        if (sheet.ClipToGrid(range).Contains(first)) return first;
    }
    return kChooseCell;
}

tsCellPosition FindLastCell(const tsTessera& sheet) {
    const tsCellPosition extent = sheet.GetUsedExtent();
    const tsCellPosition last = extent.IsCell() ? extent : tsCellPosition{1, 1};
    const tsCellPosition shown = FindShownNear(sheet, last);
    // A program gets the last used cell even if it is hidden.
    return sheet.Turn().IsPersons() && shown.IsCell() ? shown : last;
}

tsCellPosition FindShownNear(const tsTessera& sheet, tsCellPosition cell) {
    for (const Axis axis : kBothAxes) cell[axis] = FindShownLine(sheet.Lines(axis), cell[axis]);
    return cell.IsCell() ? cell : kNoCell;
}

void GoToCell(tsTessera& sheet, tsCellPosition cell) {
    // Where no actions are allowed, the current cell may still move within the selection.
    if (sheet.Settings().allowed_actions != 0 || sheet.IsCellSelected(cell))
        sheet.SetCurrentCell(cell, ScrollIntoView::kNo, RedrawMode::kNow);
}

void LoseCurrentCell(tsTessera& sheet, Axis axis, int32_t next) {
    tsCellPosition cell = sheet.GetCurrentCell();
    cell[axis] = next;
    sheet.SetCurrentCell(kNoCell, ScrollIntoView::kNo, RedrawMode::kNone);
    // The place was read before the cell was given up, and is noted only if the sheet really has
    // no current cell now.
    if (!sheet.HasCurrentCell()) sheet.PersonsPlace().lost_current_cell = cell;
}

void ReplaceLostCurrentCell(tsTessera& sheet) {
    if (sheet.HasCurrentCell() || !sheet.PersonsPlace().lost_current_cell.IsCell()) return;
    // The shown cell is sought only now, since lines may have gone or been hidden after the place
    // was noted.
    const tsCellPosition cell = FindShownNear(sheet, sheet.PersonsPlace().lost_current_cell);
    if (cell.IsCell()) sheet.SetCurrentCell(cell, ScrollIntoView::kNo, RedrawMode::kNow);
}
