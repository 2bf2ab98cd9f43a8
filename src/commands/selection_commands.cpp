// The current cell and the selection.

#include "commands/area_locker.h"
#include "commands/array_arguments.h"
#include "commands/command_groups.h"
#include "sheet/controls/cell_list.h"
#include "sheet/events/host_hooks.h"
#include "sheet/input/sheet_editor.h"

namespace {

// A step is 1 or -1 along the axis; the other axis stays as it is.
struct Direction {
    Axis axis;
    int32_t step;
};

/// By the numbers that programs give them.
constexpr Direction kDirections[] = {
    {Axis::kColumns, 1}, {Axis::kRows, 1}, {Axis::kColumns, -1}, {Axis::kRows, -1}};

// Valid numbers are 0 to 3; 2, for example, is one column back. The caller chooses the error,
// because the two commands that take a direction report a bad one differently.
Direction CheckedDirection(const tsAreaLocker& sheet, int16_t number, TSLanguageErrorKind error) {
    sheet.Require(number >= 0 && number < std::ssize(kDirections), error);
    return kDirections[number];
}

void GetCurrentCell(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    // A cell takes up two arguments, here 2 and 3, and a range four. That is why the argument
    // after a cell at 2 is number 4, and the one after a range at 2 is number 6.
    call.SetCell(2, sheet->GetCurrentCell());
}

void GetPreviousCell(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    call.SetCell(2, sheet->HostHooks().previous_current_cell);
}

void SetCurrentCell(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    // Must come before the change, so that a cell outside the sheet raises an error and the
    // current cell stays.
    sheet->CheckCellBounds(call.Cell(2));
    // RedrawMode::kNone puts off the drawing, and Refresh then does it once. The other commands
    // here that move the cell or change the selection do the same.
    sheet->SetCurrentCell(call.Cell(2), ScrollIntoView::kYes, RedrawMode::kNone);
    sheet.Refresh();
}

void MoveCurrentCell(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const Direction direction = CheckedDirection(sheet, call.Integer(2), kErrorBadDirection);
    const VCellMove move{.axis = direction.axis, .skip_hidden = false};
    // The move itself carries just the axis, so the sign of the step decides which of the two
    // functions is called.
    if (direction.step > 0) {
        sheet->MoveToNextCell(move, RedrawMode::kNone);
    } else {
        sheet->MoveToPreviousCell(move, RedrawMode::kNone);
    }
    sheet.Refresh();
}

void FindNextEmptyCell(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const Direction direction = CheckedDirection(sheet, call.Integer(2), kErrorBadChoice);
    // The cell found is written to arguments 3 and 4, after the direction.
    call.SetCell(3, sheet->FindNextEmptyCell(direction.axis, direction.step));
}

void EndEditing(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    sheet->Editor().FinishEntry();
    LeaveCellList(*sheet);
}

void RefuseEntry(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    // Just sets a flag; nothing is undone or redrawn here.
    sheet->PersonsPlace().entry_refused = true;
}

SelectionChange CheckedChange(const tsAreaLocker& sheet, int16_t mode) {
    const SelectionChange change{mode};
    // The comparison relies on kReplace being the lowest and kRemove the highest of the changes.
    sheet.Require(change >= SelectionChange::kReplace && change <= SelectionChange::kRemove,
                  kErrorBadSelectionAction);
    return change;
}

// A range may run to the end of the sheet, so kEndOfSheet is refused only as its left or top.
// Whether right and bottom are valid is left to IsRangeInGrid.
tsRange CheckedRange(const tsAreaLocker& sheet, const tsRange& range) {
    sheet.Require(sheet->IsRangeInGrid(range) && range.left != kEndOfSheet && range.top != kEndOfSheet,
                  kErrorBadRange);
    return range;
}

void ClearCurrentCell(tsTessera& sheet) {
    sheet.SetCurrentCell(kNoCell, ScrollIntoView::kNo, RedrawMode::kNone);
}

/// `current` is for a range that is not removed.
void Select(const tsAreaLocker& sheet, const tsRange& range, SelectionChange change,
            tsCellPosition current = kChooseCell) {
    const bool removes = change == SelectionChange::kRemove;
    // Taking the current cell out of the selection also ends its being current. This is tested and
    // done before the selection changes, while the current cell is still the old one.
    if (removes && range.Contains(sheet->GetCurrentCell())) ClearCurrentCell(*sheet);
    sheet->SetSelection(range, change, removes ? kChooseCell : current, RedrawMode::kNone);
    sheet.Refresh();
}

void SelectCell(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const SelectionChange change = CheckedChange(sheet, call.Integer(4));
    sheet->CheckCellBounds(call.Cell(2));
    // No current cell is given, so kChooseCell leaves the choice to SetSelection.
    Select(sheet, tsRange::OfCell(call.Cell(2)), change);
}

void SelectRange(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const SelectionChange change = CheckedChange(sheet, call.Integer(6));
    Select(sheet, CheckedRange(sheet, call.Range(2)), change);
}

template <Axis axis>
void SelectLines(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const SelectionChange change = CheckedChange(sheet, call.Integer(4));
    const int32_t first = sheet.CheckedLine(axis, call.Long(2));
    sheet.Require(IsBetween(call.Long(3), first, sheet->Lines(axis).GetCount()), OutsideErrorOf(axis));
    const tsRange lines = tsRange::OfLines(axis, first, call.Long(3));
    // The first cell of the lines becomes current, unless they are being removed; then Select
    // ignores it.
    Select(sheet, lines, change, lines.TopLeft());
}

void SelectAll(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    // 0 selects everything and 1 removes everything. Other numbers are refused before Flag turns
    // the argument into a yes or no.
    sheet.Require(IsBetween(call.Integer(2), 0, 1), kErrorBadSelectionAction);
    Select(sheet, tsRange::WholeSheet(), call.Flag(2) ? SelectionChange::kRemove : SelectionChange::kReplace);
}

/// Arguments 2 to 5: the lefts, tops, rights and bottoms of ranges.
void CheckBoundArrays(tsTessera& sheet, const tsCommandCall& call) {
    // All four are checked before the first is read or written, so a wrong one cannot leave the
    // work half done.
    for (const int argument : {2, 3, 4, 5}) CheckNumericArray(sheet, call.Array(argument));
}

VCellRangeList ReadRanges(const tsAreaLocker& sheet, const tsCommandCall& call) {
    CheckBoundArrays(*sheet, call);
    const VSelectionBounds bounds{ReadLongs(call.Array(2)), ReadLongs(call.Array(3)),
                                  ReadLongs(call.Array(4)), ReadLongs(call.Array(5))};
    // The lefts set the count, and the other three arrays have to match it. Empty arrays raise an
    // error of their own.
    const size_t count = bounds.lefts.size();
    sheet.Require(count > 0, kErrorBadArraySize);
    sheet.Require(
        bounds.tops.size() == count && bounds.rights.size() == count && bounds.bottoms.size() == count,
        kErrorArraySizesDiffer);
    VCellRangeList ranges;
    for (size_t i = 0; i < count; ++i) {
        // Elements with the same index make one range: lefts 1, 4, tops 1, 2, rights 2, 4 and
        // bottoms 3, 5 give columns 1 to 2 in rows 1 to 3, and column 4 in rows 2 to 5. A single
        // bad range raises the error before the selection is touched.
        ranges.push_back(
            CheckedRange(sheet, {bounds.lefts[i], bounds.tops[i], bounds.rights[i], bounds.bottoms[i]}));
    }
    return ranges;
}

void SelectRanges(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const SelectionChange change = CheckedChange(sheet, call.Integer(6));
    VCellRangeList ranges = ReadRanges(sheet, call);
    // Has to be worked out before SetSelectionList, which takes the ranges over by move and may
    // change the current cell. One range that contains the cell is enough.
    const bool removes_current =
        change == SelectionChange::kRemove && std::ranges::any_of(ranges, [&](const tsRange& range) {
            return range.Contains(sheet->GetCurrentCell());
        });
    sheet->SetSelectionList(std::move(ranges), change, kChooseCell, RedrawMode::kNone);
    if (removes_current) ClearCurrentCell(*sheet);
    sheet.Refresh();
}

void ListSelectedRanges(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    CheckBoundArrays(*sheet, call);
    VSelectionBounds bounds = sheet->GetSelectionBounds();
    // Inside, a range can end at kEndOfSheet, which programs should not see. With 10 columns such
    // a right bound is answered as 10, and bottoms are treated likewise with the row count.
    std::ranges::replace(bounds.rights, kEndOfSheet, sheet->GetColumnCount());
    std::ranges::replace(bounds.bottoms, kEndOfSheet, sheet->GetRowCount());
    // The four arrays run in parallel, so one index describes one range, as in ReadRanges.
    StoreLongs(bounds.lefts, call.Array(2));
    StoreLongs(bounds.tops, call.Array(3));
    StoreLongs(bounds.rights, call.Array(4));
    StoreLongs(bounds.bottoms, call.Array(5));
}

void IsCellSelected(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    sheet->CheckCellBounds(call.Cell(2));
    call.ReturnLong(sheet->IsCellSelected(call.Cell(2)));
}

void IsRangeSelected(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    // An invalid range raises an error instead of answering that it is not selected.
    call.ReturnLong(sheet->IsRangeSelected(CheckedRange(sheet, call.Range(2))));
}

void IsColumnSelected(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    call.ReturnLong(sheet->IsColumnSelected(sheet.CheckedLine(Axis::kColumns, call.Long(2))));
}

// Unlike a column, a row counts as selected as soon as all its cells are.
void IsRowSelected(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const int32_t row = sheet.CheckedLine(Axis::kRows, call.Long(2));
    // The row is tested as a range from column 1 to the last column, so cells selected one by one
    // can add up to a selected row.
    call.ReturnLong(sheet->IsRangeSelected({1, row, sheet->GetColumnCount(), row}));
}

void IsAllSelected(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    // Asks about the same range that SelectAll selects.
    call.ReturnLong(sheet->IsRangeSelected(tsRange::WholeSheet()));
}

}  // namespace

tsCommandGroup SelectionCommands() {
    // SelectColumns and SelectRows are one template with different axes, whereas IsColumnSelected
    // and IsRowSelected are separate functions because they test differently.
    static constexpr tsCommandHandler kHandlers[] = {
        {"GetCurrentCell", GetCurrentCell},
        {"EndEditing", EndEditing},
        {"FindNextEmptyCell", FindNextEmptyCell},
        {"SetCurrentCell", SetCurrentCell},
        {"MoveCurrentCell", MoveCurrentCell},
        {"GetPreviousCell", GetPreviousCell},
        {"RefuseEntry", RefuseEntry},
        {"SelectCell", SelectCell},
        {"IsCellSelected", IsCellSelected},
        {"SelectRange", SelectRange},
        {"IsRangeSelected", IsRangeSelected},
        {"SelectRanges", SelectRanges},
        {"ListSelectedRanges", ListSelectedRanges},
        {"SelectColumns", SelectLines<Axis::kColumns>},
        {"IsColumnSelected", IsColumnSelected},
        {"SelectRows", SelectLines<Axis::kRows>},
        {"IsRowSelected", IsRowSelected},
        {"SelectAll", SelectAll},
        {"IsAllSelected", IsAllSelected},
    };
    return kHandlers;
}
