// The attributes of cells and ranges.

#include "commands/area_locker.h"
#include "commands/command_groups.h"
#include "commands/line_sizes.h"
#include "commands/style_attributes.h"
#include "sheet/content/fit_rows.h"
#include "sheet/content/given_style.h"
#include "sheet/undo/undo_manager.h"

namespace {

// Widths and heights belong to lines, not to cells. No axis sends the attribute down the style
// path, both when setting and when getting.
std::optional<Axis> SizedAxisOf(tsAttribute attribute) {
    if (attribute == tsAttribute::kColumnWidth) return Axis::kColumns;
    if (attribute == tsAttribute::kRowHeight) return Axis::kRows;
    return std::nullopt;
}

void SetSizeOfLines(const tsAreaLocker& sheet, const tsRange& range, Axis axis, int32_t size) {
    sheet.Require(IsBetween(size, 0, kLargestLineSize), kErrorBadChoice);
    if (range.IsWholeLines(Across(axis))) return ResizeLines(*sheet, axis, 0, 0, size);
    // The range may reach beyond the grid, so its last line is clipped before the lines are
    // resized.
    ResizeLines(*sheet, axis, range.First(axis), sheet->ClipToGrid(range).Last(axis), size);
}

void SetStyleOfCells(tsTessera& sheet, const tsRange& range, tsAttribute attribute, int32_t value) {
    tsCellStyle style;
    // The style starts out empty and receives this one attribute. If it is still empty afterwards,
    // there is nothing to apply, and for `kStyleSheet` that means taking the style sheet off the
    // cells.
    SetStyleAttribute(sheet, style, attribute, value);
    if (!CellStyleIsEmpty(style)) {
        sheet.ApplyStyle(range, style);
        // Resolved first, so that a lock that comes from elsewhere than the style's own flags
        // counts as well.
        const tsCellStyle own = sheet.Styles().ResolveCellStyle(style);
        if (own.locked == tsFlag::kOn || own.hidden == tsFlag::kOn) sheet.UndoMgr().NoteNewLock(range);
    } else if (attribute == tsAttribute::kStyleSheet) {
        RemoveStyleSheet(sheet, range);
    }
    sheet.SetModified();
    // Comes after the style is applied, because the rows have to fit the wrapped text. Turning
    // wrapping off does not call this.
    if (style.wrap == tsFlag::kOn) GrowRowsToFit(sheet, {range});
}

void SetAttribute(const tsCommandCall& call, const tsRange& range, tsAttribute attribute, int32_t value) {
    const tsAreaLocker sheet(call);
    // Checked ahead of both paths, so a bad range changes neither sizes nor styles.
    sheet->CheckRangeBounds(range);
    if (const auto axis = SizedAxisOf(attribute)) {
        SetSizeOfLines(sheet, range, *axis, value);
    } else {
        SetStyleOfCells(*sheet, range, attribute, value);
    }
    sheet.Refresh();
}

int32_t GetAttribute(const tsCommandCall& call, const tsRange& range, tsAttribute attribute) {
    const tsAreaLocker sheet(call);
    sheet->CheckRangeBounds(range);
    if (const auto axis = SizedAxisOf(attribute)) {
        // Only the first line counts: for columns 2 to 5, the answer is the width of column 2,
        // whatever the others have.
        return sheet->Lines(*axis).GetSize(range.First(*axis), Zoom::kUnzoomed);
    }
    return GetStyleAttribute(*sheet, sheet->GetCommonStyle({range}), attribute);
}

void SetCellAttribute(tsCommandCall& call) {
    // A cell takes up arguments 2 and 3, so the attribute is argument 4. A range takes up 2 to 5,
    // which moves it to 6.
    SetAttribute(call, tsRange::OfCell(call.Cell(2)), tsAttribute{call.Long(4)}, call.Long(5));
}

void GetCellAttribute(tsCommandCall& call) {
    call.ReturnLong(GetAttribute(call, tsRange::OfCell(call.Cell(2)), tsAttribute{call.Long(4)}));
}

void SetRangeAttribute(tsCommandCall& call) {
    SetAttribute(call, call.Range(2), tsAttribute{call.Long(6)}, call.Long(7));
}

void GetRangeAttribute(tsCommandCall& call) {
    call.ReturnLong(GetAttribute(call, call.Range(2), tsAttribute{call.Long(6)}));
}

}  // namespace

tsCommandGroup AttributeCommands() {
    static constexpr tsCommandHandler kHandlers[] = {
        {"SetCellAttribute", SetCellAttribute},
        {"GetCellAttribute", GetCellAttribute},
        {"SetRangeAttribute", SetRangeAttribute},
        {"GetRangeAttribute", GetRangeAttribute},
    };
    return kHandlers;
}
