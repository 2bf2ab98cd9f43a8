// The size of the grid, its columns and rows, and the shifting of cells along them.

#include "commands/area_locker.h"
#include "commands/command_groups.h"
#include "commands/line_sizes.h"
#include "commands/sheet_property.h"
#include "model/allowed_names.h"
#include "sheet/content/sheet_document.h"
#include "sheet/content/work_limit.h"
#include "sheet/controls/cell_control.h"
#include "sheet/editing/edit_lines.h"
#include "sheet/editing/move_cells.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/undo/undo_manager.h"

namespace {

// Programs pass these numbers in argument 5 of InsertCells and DeleteCells, so the order must stay
// as it is: 0 is right, 1 down, 2 left and 3 up.
enum class Shift : int32_t { kRight, kDown, kLeft, kUp };

/// What programs are told for a line that starts in the linked range, whatever becomes of the others.
void RequireUnlinkedLine(const tsAreaLocker& sheet, Axis axis, int32_t line) {
    const bool is_linked = axis == Axis::kColumns ? sheet->IsLinkedColumn(line) : sheet->IsLinkedRow(line);
    sheet.Require(!is_linked, kErrorTouchesLinkedRange);
}

void SetLineCount(const tsAreaLocker& sheet, Axis axis, int32_t count) {
    // A count of 0 is allowed and leaves a grid without lines on that axis.
    sheet.Require(IsBetween(count, 0, kMostLines), OutsideErrorOf(axis));
    // An entry under way is finished while the grid still has its old size.
    sheet->FinishFormula();
    // A program sets up its sheets in this way, and no person should come back to what was before.
    std::optional<StUndoSuspension> unrecorded;
    // With nothing to undo or redo, recording is off until this function returns. If there are
    // steps already, the change is recorded along with them. The optional keeps the suspension
    // alive beyond this line.
    if (!sheet->UndoMgr().CanUndo() && !sheet->UndoMgr().CanRedo()) unrecorded.emplace(sheet->UndoMgr());
    sheet->SetLineCount(axis, count);
    sheet.Refresh();
}

void SetSheetProperty(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const int32_t value = call.Long(3);
    // The number from the program may match no case. It then falls out of the switch and reaches
    // the error at the end.
    switch (tsSheetProperty{call.Long(2)}) {
        case tsSheetProperty::kColumnCount: return SetLineCount(sheet, Axis::kColumns, value);
        case tsSheetProperty::kRowCount: return SetLineCount(sheet, Axis::kRows, value);
        // RaiseError does not return, which is why no break is needed before the next case.
        case tsSheetProperty::kPictureCount: sheet->RaiseError(kErrorReadOnlyOption);
        case tsSheetProperty::kRestricted:
            sheet->AllowedNames().SetRestriction(value != 0);
            FollowAllowedNames(*sheet);
            return sheet->SetModified();
        case tsSheetProperty::kModified:
            // Must come before SetModified, which replaces the state that is read here. If a
            // program clears the mark on a changed sheet, this keeps the fact that the document is
            // ahead of its file, and a later call does not take it back.
            sheet->Document().is_ahead_of_file |= sheet->IsModified();
            return sheet->SetModified(call.Byte(3) != 0);
    }
    sheet->RaiseError(kErrorBadSelector);
}

void GetSheetProperty(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    switch (tsSheetProperty{call.Long(2)}) {
        case tsSheetProperty::kColumnCount: return call.ReturnLong(sheet->GetColumnCount());
        case tsSheetProperty::kRowCount: return call.ReturnLong(sheet->GetRowCount());
        case tsSheetProperty::kPictureCount: return call.ReturnLong(sheet->Pictures().GetCount());
        case tsSheetProperty::kRestricted: return call.ReturnLong(sheet->AllowedNames().IsRestricted());
        case tsSheetProperty::kModified: return call.ReturnLong(sheet->IsModified());
    }
    sheet->RaiseError(kErrorBadSelector);
}

template <Axis axis>
void InsertLines(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const int32_t before = call.Long(2);
    const int32_t count = call.Long(3);
    const int32_t existing = sheet->Lines(axis).GetCount();
    // A grid without lines accepts a place of 1 or more; otherwise the place must be an existing
    // line. To add lines behind the last one, a program has to change the count instead.
    RequireDirectly(before >= 1 && (before <= existing || existing == 0), OutsideErrorOf(axis));
    // Keeps the grid within kMostLines: with 10 lines and a place of 4, the count may be at most
    // kMostLines - 10.
    sheet.Require(IsBetween(count, 1, kMostLines - std::max(before, existing)), kErrorBadInsertCount);
    RequireUnlinkedLine(sheet, axis, before);
    // In an empty grid, a place of 5 becomes min(5, 0 + 1) = 1. With 10 lines, a place of 4 stays
    // 4.
    InsertLinesAsEdit(*sheet, {axis, std::min(before, existing + 1), count}, AdjustSelection::kYes);
    sheet.Refresh();
}

template <Axis axis>
void DeleteLines(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const int32_t first = call.Long(2);
    const int32_t count = call.Long(3);
    RequireDirectly(count >= 0 && AreLinesInGrid(*sheet, axis, first, count), OutsideErrorOf(axis));
    // A row below the last record row is not refused as linked, even though the linked range may
    // count it as its own.
    const bool awaits_record = axis == Axis::kRows && first > sheet->GetRecordRows().Last();
    if (!awaits_record) RequireUnlinkedLine(sheet, axis, first);
    if (count == 0) return;  // A program that counts what is too much may find nothing.
    DeleteLinesAsEdit(*sheet, {axis, first, count});
    sheet.Refresh();
}

template <Axis axis>
void SetLinesSize(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const int32_t first = call.Long(2);
    const int32_t last = call.Long(3);
    RequireDirectly(IsBetween(call.Integer(4), 0, kLargestLineSize), SizeErrorOf(axis));
    const bool sets_default = first == 0 && last == 0;
    RequireDirectly(sets_default || (first >= 1 && IsBetween(last, first, sheet->Lines(axis).GetCount())),
                    OutsideErrorOf(axis));
    ResizeLines(*sheet, axis, first, last, call.Integer(4));
}

template <Axis axis>
void GetLineSize(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    RequireDirectly(IsBetween(call.Long(2), 0, sheet->Lines(axis).GetCount()), OutsideErrorOf(axis));
    // Asked for without zoom, so a program reads the same number at whatever scale the sheet is
    // shown.
    call.ReturnLong(sheet->Lines(axis).GetSize(call.Long(2), Zoom::kUnzoomed));
}

template <Axis axis>
void SetLineTitle(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const int32_t line = sheet.CheckedLine(axis, call.Long(2));
    const VText title = call.Text(3);
    // An empty text passes no title at all, which is different from a title that is blank.
    sheet->SetLineTitle(axis, line, title.IsEmpty() ? nullptr : &title, /*own_title=*/axis == Axis::kColumns);
    sheet->RequestRedraw();
}

// Returns the title by value, so the sheet is let go before the caller hands the text back.
VText TitleOfLine(const tsCommandCall& call, Axis axis) {
    const tsAreaLocker sheet(call);
    return sheet->GetLineTitle(axis, sheet.CheckedLine(axis, call.Long(2)));
}

// The column command gives its title through argument 3, while the row command returns it as its
// result.
void GetColumnTitle(tsCommandCall& call) {
    call.SetText(3, TitleOfLine(call, Axis::kColumns));
}

void GetRowTitle(tsCommandCall& call) {
    call.ReturnText(TitleOfLine(call, Axis::kRows));
}

/// `across` and `down` are the two directions that the command takes.
void ShiftCells(const tsCommandCall& call, Shift across, Shift down) {
    const tsAreaLocker sheet(call);
    const tsCellPosition cell = call.Cell(2);
    const int32_t count = call.Long(4);
    // Any number can arrive here. The check below leaves just the two directions of the command,
    // so the switch has no need of a default.
    const Shift shift{call.Long(5)};
    sheet->CheckCellBounds(cell);
    sheet.Require(!sheet->IsLinkedCell(cell), kErrorTouchesLinkedRange);
    sheet.Require(shift == across || shift == down, kErrorBadChoice);
    const Axis axis = shift == across ? Axis::kColumns : Axis::kRows;
    const int32_t last = sheet->Lines(axis).GetCount();
    // At least the last line must stay behind the cells that are shifted past: from column 3 of
    // 10, the count may be at most 7.
    sheet.Require(IsBetween(count, 0, last - cell[axis]), OutsideErrorOf(axis));
    if (count == 0) return;

    const auto from = [&](int32_t first, int32_t end) {
        return tsRange::OfCell(cell).WithSpan(axis, first, end);
    };
    // What lies `count` lines further on, up to the edge. From column 3 of 10 with a count of 2,
    // these are columns 5 to 10.
    const tsRange behind = from(cell[axis] + count, last);
    const auto move = [&](const tsRange& block, tsCellPosition target, tsMoveKind kind) {
        MoveCells(*sheet, block, target, kind, tsUndoAction::kMovedCells);
    };
    switch (shift) {
        case Shift::kRight:
            // Inserting moves the block that starts at the cell to where `behind` starts: in the
            // example, columns 3 to 10 are moved to column 5.
            move(from(cell.column, last), behind.TopLeft(), tsMoveKind::kInsertShiftRight);
            break;
        case Shift::kDown: move(from(cell.row, last), behind.TopLeft(), tsMoveKind::kInsertShiftDown); break;
        // Deleting goes the other way: columns 5 to 10 are moved to column 3, over the cells that
        // are to go.
        case Shift::kLeft: move(behind, cell, tsMoveKind::kDeleteShiftLeft); break;
        case Shift::kUp: move(behind, cell, tsMoveKind::kDeleteShiftUp); break;
    }
    sheet.Refresh();
}

// The two directions are given as the one along columns first and the one along rows second, since
// ShiftCells picks the axis by that order.
void InsertCells(tsCommandCall& call) {
    ShiftCells(call, Shift::kRight, Shift::kDown);
}

void DeleteCells(tsCommandCall& call) {
    ShiftCells(call, Shift::kLeft, Shift::kUp);
}

}  // namespace

tsCommandGroup LineCommands() {
    static constexpr tsCommandHandler kHandlers[] = {
        {"SetSheetProperty", SetSheetProperty},
        {"GetSheetProperty", GetSheetProperty},
        {"InsertColumns", InsertLines<Axis::kColumns>},
        {"DeleteColumns", DeleteLines<Axis::kColumns>},
        {"SetColumnsWidth", SetLinesSize<Axis::kColumns>},
        {"GetColumnWidth", GetLineSize<Axis::kColumns>},
        {"SetColumnTitle", SetLineTitle<Axis::kColumns>},
        {"GetColumnTitle", GetColumnTitle},
        {"InsertRows", InsertLines<Axis::kRows>},
        {"DeleteRows", DeleteLines<Axis::kRows>},
        {"SetRowsHeight", SetLinesSize<Axis::kRows>},
        {"GetRowHeight", GetLineSize<Axis::kRows>},
        {"SetRowTitle", SetLineTitle<Axis::kRows>},
        {"GetRowTitle", GetRowTitle},
        {"InsertCells", InsertCells},
        {"DeleteCells", DeleteCells},
    };
    return kHandlers;
}
