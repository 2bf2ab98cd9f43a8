/*
 * Handles clicks on the corner between the headers. A click first stores a pending entry and is
 * then offered to the host; if the host does not take it, the sheet is selected, or its used lines
 * are fitted after a double click. Fitting computes the formulas, collects the lines worth
 * measuring and resizes them as one undo step.
 */
#include "sheet/controls/top_left.h"

#include "model/formula/calc_request.h"
#include "sheet/content/compute_formulas.h"
#include "sheet/content/resize_lines.h"
#include "sheet/editing/line_looks.h"
#include "sheet/sheet_owner.h"
#include "sheet/undo/undo_manager.h"
#include "views/input/click.h"

namespace {

/// Leaves out the empty rows that have the default height, unless fitting would give those another.
MAY_RUN_HOST std::vector<int32_t> LinesToFit(tsTessera& sheet, Axis axis, const tsRange& used) {
    std::vector<int32_t> lines;
    const auto add_all = [&](const tsRange& range) {
        // The counter has 64 bits, so it can step past a last line of INT32_MAX without
        // overflowing.
        for (int64_t line = range.First(axis); line <= range.Last(axis); ++line)
            lines.push_back(static_cast<int32_t>(line));
    };
    const int32_t empty_row_height = sheet.GetDefaultRowHeight(1, 0, 0);
    // Columns are all measured. So are the rows if an empty one would be fitted to another height
    // than row 0 reports.
    if (axis == Axis::kColumns || empty_row_height != sheet.GetRowHeight(0, Zoom::kUnzoomed)) {
        add_all(used);
        return lines;
    }
    if (const tsRange linked = sheet.GetLinkedExtent().Intersection(used); !linked.IsEmpty()) add_all(linked);
    for (const auto [row, stored] : sheet.Rows().GetStoredLines().Between(used.top, used.bottom))
        lines.push_back(row);
    for (const auto [position, cell] : sheet.CellsIn(used)) lines.push_back(position.row);
    // A row turns up once for each of its cells, and again if it is linked or has a stored line.
    // Sorting brings the duplicates together, as `std::unique` drops only neighbours: 3, 5, 3
    // becomes 3, 5.
    std::ranges::sort(lines);
    lines.erase(std::unique(lines.begin(), lines.end()), lines.end());
    return lines;
}

MAY_RUN_HOST void FitUsedLines(tsTessera& sheet) {
    const StCalcRequest request;
    // Formulas come first, so that the used extent and the sizes are taken from their results.
    ComputeFormulas(sheet, {tsRange::WholeSheet()});
    const tsCellPosition first = sheet.GetFirstUsedCell();
    const tsCellPosition last = sheet.GetUsedExtent();
    // An unused sheet leaves before the undo group is opened.
    if (!last.IsCell()) return;
    // One group covers both axes, under the action for columns.
    const StUndoGroup step(sheet.UndoMgr(), ResizeActionOf(Axis::kColumns));
    for (const Axis axis : kBothAxes) {
        const StResizeLines batch(sheet, axis);
        tsLineResizer resizer(sheet, axis);
        // The lines are collected before the first of them is resized, so resizing cannot disturb
        // the loop.
        for (const int32_t line : LinesToFit(sheet, axis, tsRange::Between(first, last))) {
            const int32_t size = axis == Axis::kColumns ? sheet.GetDefaultColumnWidth(line, 1, last.row)
                                                        : sheet.GetDefaultRowHeight(line, 1, last.column);
            resizer.Resize(line, size);
        }
        sheet.MarkChanged();
    }
}

MAY_RUN_HOST void SelectWholeSheet(tsTessera& sheet) {
    if (sheet.Settings().allowed_actions != 0 && sheet.IsAreaCommandAllowed(command_id::kSelectAll))
        sheet.Notify(nullptr, command_id::kSelectAll);
}

}  // namespace

void tsTopLeft::Draw(VPainter& painter) {
    DrawPart(painter, LookPart::kGridHeader);
}

bool tsTopLeft::MouseDown(VClic& click) {
    // A host method may start a new document, which has a corner of its own.
    tsTessera& sheet = sheet_;
    // An entry still being typed is stored before the host hears of the click and before anything
    // is measured. From here on only the local reference is used, as this corner may be gone.
    sheet.StoreEntry();
    const tsHostEvent event = click.IsContextClick()  ? tsHostEvent::kContextClick
                              : click.IsDoubleClick() ? tsHostEvent::kDoubleClick
                                                      : tsHostEvent::kClick;
    if (!sheet.CallHostAreaEvent(event)) {
        if (click.IsDoubleClick()) {
            FitUsedLines(sheet);
        } else {
            SelectWholeSheet(sheet);
        }
    }
    return true;
}

bool tsTopLeft::ContextMouseDown(VClic& click) {
    if (!click.IsContextClick()) return false;
    // The corner belongs to no cell. This is noted before the event, so it is in place when the
    // host's method runs.
    if (tsSheetOwner* area = sheet_.GetArea()) area->NoteContextClick(kNoCell);
    sheet_.CallHostAreaEvent(tsHostEvent::kContextClick);
    return true;
}
