/*
 * Reads cells, styles, links and values of a `tsTessera` through free functions, and lets a few of
 * them act on the sheet: they draw a cell's text, invalidate it or record a formula for undo. Many
 * simply pass the call on to the sheet. The scans for numbers and stored cells go straight to a
 * column's cell list and fill a buffer that the caller owns. The lookups of host values first try
 * the entry that the sheet's links show now, and ask the host only when that entry is for
 * something else.
 */
#include "model/sheet_access.h"

#include "host/engine/engine.h"
#include "model/formula/formula_cell.h"
#include "model/formula/host_access.h"
#include "model/styles/display_format.h"
#include "sheet/editing/store_in_sheet.h"
#include "sheet/links/linked_content.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/variable_name.h"
#include "sheet/shared_state.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

namespace {

/// Whether a cell lies in what a pane shows of its row, or its text may run into that.
bool MayReach(const tsTessera& sheet, tsCellPosition position, const VRect& cell, const VRect& shown) {
    // Text can only come in from the side on which the cell lies. A cell that ends at 100, where
    // the shown part starts at 100, is before it, so the neighbour in the next column decides; for
    // a cell beyond the right edge it is the one in the column before.
    const bool is_before = cell.Right() <= shown.left;
    if (!is_before && cell.left < shown.Right()) return true;
    const tsCellData* next = sheet.GetCellData({position.column + (is_before ? 1 : -1), position.row});
    // Only the nearest neighbour is looked at. A filled one stops the text, while an empty one may
    // let it run on, so the answer can be true for a text that is too short.
    return !next || next->IsEmpty();
}

}  // namespace

namespace sheet_access {

tsTessera& SheetOf(VCellView& grid) {
    // The cast is not checked, so the grid must really be a `tsTessera`.
    return static_cast<tsTessera&>(grid);
}

tsTessera* FindSheetByAreaName(std::wstring_view name, const tsTessera& reader) {
    return tsSharedState::FindSheetByName(name, reader);
}

uint32_t GetAreaReference(tsTessera& sheet) {
    return sheet.GetAreaReference();
}

tsSheetExtent GetExtent(tsTessera& sheet) {
    // Without its columns: formulas ask this again and again.
    const std::shared_ptr<tsLinkedRange>& range = sheet.Links().GetRange();
    // Without linked records, the linked part keeps its defaults and only the end of the grid
    // counts.
    if (!range || range->IsEmpty()) return {sheet.GetGridEnd(), {}};
    const int32_t records = range->GetLastRecord();
    return {sheet.GetGridEnd(),
            {range->GetFirstRow(), records > 0 ? range->RowOfRecord(records) : 0,
             range->GetRowCount() > 0 ? range->GetLastRow() : 0}};
}

tsCellData* GetCell(tsTessera& sheet, tsCellPosition position) {
    return sheet.GetCellData(position);
}

tsCellData* GetContent(tsTessera& sheet, tsCellPosition position) {
    return sheet.GetContent(position);
}

StoredCell FirstCellIn(tsTessera& sheet, const tsRange& range) {
    // The range must hold at least one cell, as the first one is taken without a test for the end.
    const auto [position, cell] = *sheet.CellsIn(range);
    return {position, cell};
}

int32_t LastStoredRow(tsTessera& sheet, tsCellPosition cell) {
    const VCellColumn* column = sheet.GetColumnRecord(cell.column);
    if (!column) return 0;
    // The bound is moved one row on so that the cell's own row counts too: with cells stored in
    // rows 2 and 7, row 7 gives 7 and row 5 gives 2.
    const auto [row, stored] = column->GetCellList().FindPrevious(MovedBound(cell.row, 1));
    return stored ? row : 0;
}

// Reads only the column `cells.left`, downwards, and stops at the first stored cell that has no
// number to give. If the stored cells hold 5, 6, a text and 8 in rows 1 to 4, the run has a count
// of 2 and a last row of 2.
NumberRun PeekNumbers(tsTessera& sheet, const tsRange& cells, std::span<double> numbers) {
    NumberRun run;
    const VCellColumn* column = sheet.GetColumnRecord(cells.left);
    if (!column) return run;
    column->GetCellList().VisitBetween(cells.top, cells.bottom, [&](int32_t row, const VCell& cell) {
        const std::optional<double> number = static_cast<const tsCellData&>(cell).PeekNumber();
        if (!number) return false;
        numbers[run.count++] = *number;
        run.last_row = row;
        // The test for a full buffer comes after the number is stored, so `numbers` must have room
        // for at least one.
        return run.count < numbers.size();
    });
    return run;
}

// Takes stored cells of whatever content, from the column `cells.left` only. The result is a view
// into `room`, so it lasts no longer than that, and `room` must not be empty.
std::span<const StoredCell> FirstCellsIn(tsTessera& sheet, const tsRange& cells, std::span<StoredCell> room) {
    const VCellColumn* column = sheet.GetColumnRecord(cells.left);
    if (!column) return {};
    size_t count = 0;
    column->GetCellList().VisitBetween(cells.top, cells.bottom, [&](int32_t row, VCell& cell) {
        room[count++] = {{cells.left, row}, static_cast<tsCellData*>(&cell)};
        return count < room.size();
    });
    return room.first(count);
}

const tsCellNameList& GetCellNames(tsTessera& sheet) {
    return sheet.CellNames();
}

void GetCellText(tsTessera& sheet, tsCellPosition position, VString& text) {
    text = sheet.GetCellText(position);
}

const tsDocumentStyles& GetStyles(tsTessera& sheet) {
    return sheet.Styles();
}

tsCellStyle GetCellStyle(tsTessera& sheet, tsCellPosition position) {
    return sheet.GetCellStyle(position);
}

int32_t GetCellSize(tsTessera& sheet, tsCellPosition position, Axis axis) {
    const VGridLines& lines = sheet.Lines(axis);
    const VCellLine* line = lines.GetStoredLine(position[axis]);
    return line && line->GetSize() != kDefaultSize ? line->GetSize() : lines.GetSize(0, Zoom::kUnzoomed);
}

void FormatValue(tsTessera& sheet, const tsStyleFormats& formats, const VValue& value, VString& text) {
    tsValueFormatter(formats, sheet.Styles().custom_formats).FormatCellValue(value, text);
}

void DrawCellText(const tsCellDrawing& drawing, const VValue& value) {
    drawing.sheet.DrawCellText(drawing, value);
}

tsRange GetLinkedExtent(tsTessera& sheet) {
    return sheet.GetLinkedExtent();
}

bool IsLinkedColumn(tsTessera& sheet, int32_t column) {
    // A linked column counts only once the linked extent has rows.
    return sheet.IsLinkedColumn(column) && sheet.GetLinkedExtent().bottom > 0;
}

tsTally CountLinked(tsTessera& sheet, const tsRange& cells, LinkedAggregate aggregate) {
    return tsLinkedContent::Count(sheet, cells, aggregate);
}

std::vector<tsHeldValue> GetLinkedValues(tsTessera& sheet, const tsRange& cells) {
    return tsLinkedContent::GetValues(sheet, cells);
}

std::unique_ptr<VValue> GetVariableValue(tsTessera& sheet, const VString& name, VariableScope scope) {
    const tsHostState& entry = sheet.Links().GetShownEntry();
    // The key is made from name and scope together, and both must fit the shown entry. The caller
    // gets a clone, so the entry keeps its own value.
    const bool is_shown = !entry.IsNothing() && entry.own == tsVariableName{name, scope}.GetKey();
    return is_shown ? entry.value->Clone() : host_access::GetVariableValue(name, scope);
}

std::unique_ptr<VValue> GetFieldValue(tsTessera& sheet, HostField field) {
    const tsHostState& entry = sheet.Links().GetShownEntry();
    // The same field is not enough: the table's selected record must also be the one of the entry,
    // or the value would belong to another record. No selected record counts as 0.
    const bool is_shown = entry.fields && entry.fields->own == field &&
                          gEngine->GetSelectedRecordNumber(field.table).Or(0) == entry.place;
    return is_shown ? entry.value->Clone() : host_access::GetFieldValue(field);
}

const tsAllowedNames& GetAllowedNames(tsTessera& sheet) {
    return sheet.AllowedNames();
}

tsDependencyManager& GetDependencies(tsTessera& sheet) {
    return sheet.Dependencies();
}

bool IsAutoRecalc(tsTessera& sheet) {
    return sheet.IsAutoRecalc();
}

void InvalidateCell(tsTessera& sheet, tsCellPosition position) {
    if (!sheet.GetNativeWindow()) return;
    const VRect cell = sheet.GetCellRect(position, Zoom::kZoomed);
    for (const VSplittedPane* pane : sheet.GetPanes()) {
        VScrolledView* view = pane->GetScrolledView();
        if (!view) continue;
        const VRect shown = view->GetVisibleContent();
        // The cell's text may have run into any other one of its row.
        const VRect row(shown.left, cell.top, shown.width, cell.height);
        // Each call to the system takes time, and a long row has thousands of cells out of sight.
        if (!VRect(shown).Intersect(row).IsEmpty() && MayReach(sheet, position, cell, shown))
            view->InvalidateRect(row, RedrawMode::kInvalidate);
    }
}

void RecordForUndo(tsTessera& sheet, tsCellPosition position, const tsCellFormula& formula) {
    // Outside a recorded step nothing is kept. The undo step gets a clone, as `formula` stays with
    // the caller.
    if (sheet.UndoMgr().IsRecording() && sheet.UndoMgr().IsInStep())
        RecordFormula(sheet, position, formula.Clone());
}

}  // namespace sheet_access
