// The commands that insert, delete, size, hide and show columns and rows.

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

#include "area/routines/routine.h"
#include "core/may_run_host.h"
#include "dialogs/lines/col_row_size_dialog.h"
#include "dialogs/lines/shift_cells_dialogs.h"
#include "model/formula/calc_request.h"
#include "sheet/content/compute_formulas.h"
#include "sheet/content/open_document.h"
#include "sheet/content/resize_lines.h"
#include "sheet/content/work_limit.h"
#include "sheet/editing/edit_lines.h"
#include "sheet/editing/line_looks.h"
#include "sheet/editing/move_selection.h"
#include "sheet/gate/user_actions.h"
#include "sheet/undo/undo_manager.h"

namespace {

using namespace area_command;
using Request = tsAreaRequest;

/// With any other number of ranges, the command is not taken.
std::optional<tsRange> SingleRange(Request& request) {
    request.taken = request.sheet.GetSelection().size() == 1;
    return request.taken ? request.sheet.GetSelectionRange(1) : std::nullopt;
}

/// The axis whose whole lines make up the range; the columns for the whole sheet.
std::optional<Axis> WholeLinesOf(const tsRange& range) {
    for (const Axis axis : {Axis::kColumns, Axis::kRows}) {
        if (range.IsWholeLines(axis)) return axis;
    }
    return std::nullopt;
}

tsLineSpan SpanOf(const tsRange& range, Axis axis) {
    return {axis, range.First(axis), range.Last(axis) - range.First(axis) + 1};
}

/// Asks along which axis the neighbours of deleted or inserted cells are to move, and has that done. The
/// host's program may have moved the selected cells meanwhile.
void ShiftCells(Request& request, tsShiftCellsDialog&& dialog, decltype(InsertAndShift)& shift) {
    const auto range = request.area.RunDialog(dialog) ? SingleRange(request) : std::nullopt;
    if (range) shift(request.sheet, *range, dialog.GetAxis());
}

MAY_RUN_HOST void InsertLinesAt(tsTessera& sheet, const tsRange& range, Axis axis) {
    if (range.Last(axis) == kEndOfSheet) return;
    const tsLineSpan span = SpanOf(range, axis);
    // The grid would insert fewer lines than the formulas and names move by, and than undo deletes.
    if (span.count >= kEndOfSheet - sheet.Lines(axis).GetCount()) sheet.RaiseError(kErrorBadInsertCount);
    InsertLinesAsEdit(sheet, span, AdjustSelection::kNo);
}

template <Axis kAxis>
MAY_RUN_HOST void InsertLines(Request& request) {
    if (const auto range = SingleRange(request)) InsertLinesAt(request.sheet, *range, kAxis);
}

MAY_RUN_HOST void InsertCells(Request& request) {
    const auto range = SingleRange(request);
    if (!range) return;
    const auto axis = WholeLinesOf(*range);
    if (!axis) return ShiftCells(request, tsInsertCellsDialog(), InsertAndShift);
    // Inserting whole lines is another command, which the host's program may have forbidden or replaced.
    const CommandID command = *axis == Axis::kColumns ? kInsertColumns : kInsertRows;
    request.taken = request.area.ExecuteAreaCommand(request.sender, command, 0);
}

MAY_RUN_HOST void DeleteCells(Request& request) {
    const auto range = SingleRange(request);
    if (!range) return;
    const auto axis = WholeLinesOf(*range);
    if (!axis) return ShiftCells(request, tsDeleteCellsDialog(), DeleteAndShift);
    DeleteLinesAsEdit(request.sheet, SpanOf(*range, *axis));
    ReplaceLostCurrentCell(request.sheet);
}

/// Zoomed. The whole sheet counts as having the default size.
int32_t CommonSizeOfSelection(tsTessera& sheet, Axis axis) {
    const VGridLines& lines = sheet.Lines(axis);
    std::optional<int32_t> common;
    for (const tsRange& selected : sheet.GetSelection()) {
        const tsRange range = selected.IsWholeSheet() ? tsRange() : sheet.ClipToGrid(selected);
        RequireManageableLines(sheet, range.First(axis), range.Last(axis));
        for (int32_t line = range.First(axis); line <= range.Last(axis); ++line) {
            const int32_t size = lines.GetSize(line, Zoom::kZoomed);
            if (common.value_or(size) != size) return tsColRowSizeDialog::kNoSize;
            common = size;
        }
    }
    return common.value_or(tsColRowSizeDialog::kNoSize);
}

int16_t ToDialogSize(int32_t size) {
    return static_cast<int16_t>(std::min<int32_t>(size, std::numeric_limits<int16_t>::max()));
}

/// The user sees and enters zoomed sizes.
template <Axis kAxis>
MAY_RUN_HOST void ChooseSize(Request& request) {
    constexpr double kPercent = 100;
    tsTessera& sheet = request.sheet;
    const int16_t common = ToDialogSize(CommonSizeOfSelection(sheet, kAxis));
    const int16_t standard = ToDialogSize(sheet.Lines(kAxis).GetSize(0, Zoom::kZoomed));
    tsColRowSizeDialog dialog(common, standard, kAxis == Axis::kColumns);
    const bool is_chosen = request.area.RunDialog(dialog) && dialog.GetValue() != tsColRowSizeDialog::kNoSize;
    // The sizes that the dialog shows are rounded: what the user leaves as it is would change.
    if (is_chosen && dialog.GetValue() != common) {
        const auto size =
            static_cast<int32_t>(std::lround(dialog.GetValue() * kPercent / sheet.GetZoomPercent()));
        sheet.SetSelectedLinesSize(kAxis, dialog.GetValue() == standard
                                              ? sheet.Lines(kAxis).GetSize(0, Zoom::kUnzoomed)
                                              : std::max(size, 1));
    }
}

template <Axis kAxis>
MAY_RUN_HOST void UseDefaultSize(Request& request) {
    tsTessera& sheet = request.sheet;
    if (sheet.HasSelection())
        sheet.SetSelectedLinesSize(kAxis, sheet.Lines(kAxis).GetSize(0, Zoom::kUnzoomed));
}

/// Around the selection; of several ranges only the cells with values count.
MAY_RUN_HOST std::optional<tsRange> BoxToFit(tsTessera& sheet) {
    const VCellRangeList selection = sheet.GetSelection();
    std::optional<tsRange> box;
    for (const tsRange& selected : selection) {
        tsRange range = sheet.ClipToGrid(selected);
        if (selection.size() > 1) range = sheet.GetValueBounds(range);
        if (!range.IsEmpty()) box = box ? box->Union(range) : range;
    }
    return box;
}

template <Axis kAxis>
MAY_RUN_HOST void FitToContents(Request& request) {
    tsTessera& sheet = request.sheet;
    const StCalcRequest calculation;
    const tsOpenDocument document(sheet);
    auto box = BoxToFit(sheet);
    if (!box) return;
    box = sheet.ClipToGrid(ComputeFormulas(sheet, {*box}).front());
    if (!document.IsStillOpen() || box->IsEmpty()) return;
    RequireManageableLines(sheet, box->First(kAxis), box->Last(kAxis));

    const StUndoGroup step(sheet.UndoMgr(), ResizeActionOf(kAxis));
    const StResizeLines batch(sheet, kAxis);
    tsLineResizer resizer(sheet, kAxis);
    for (int32_t line = box->First(kAxis); line <= box->Last(kAxis); ++line) {
        const int32_t size = kAxis == Axis::kColumns
                                 ? sheet.GetDefaultColumnWidth(line, box->top, box->bottom)
                                 : sheet.GetDefaultRowHeight(line, box->left, box->right);
        resizer.Resize(line, size);
    }
    sheet.MarkChanged();
}

template <Axis kAxis, bool kShown>
MAY_RUN_HOST void ShowLines(Request& request) {
    tsTessera& sheet = request.sheet;
    const tsOpenDocument document(sheet);
    std::vector<tsLineSpan> spans;
    for (const tsRange& selected : sheet.GetSelection()) {
        const tsRange range = sheet.ClipToGrid(selected);
        if (range.IsEmpty()) continue;
        if (!kShown) RequireManageableLines(sheet, range.First(kAxis), range.Last(kAxis));
        spans.push_back(SpanOf(range, kAxis));
    }
    ::ShowLines(sheet, spans, kShown);
    // The host hears of the cell that becomes the current one.
    if (document.IsStillOpen()) sheet.UpdateEntryBar();
}

constexpr tsAreaRoutine kRoutines[] = {
    {kInsertCells, InsertCells, kNeedsShownCells},
    {kInsertColumns, InsertLines<Axis::kColumns>},
    {kInsertRows, InsertLines<Axis::kRows>},
    {kDeleteCells, DeleteCells, kNeedsShownCells},

    {kColumnWidth, ChooseSize<Axis::kColumns>, kWhileTyping},
    {kFitColumns, FitToContents<Axis::kColumns>, kWhileTyping},
    {kDefaultColumnWidth, UseDefaultSize<Axis::kColumns>, kWhileTyping},
    {kRowHeight, ChooseSize<Axis::kRows>, kWhileTyping},
    {kFitRows, FitToContents<Axis::kRows>, kWhileTyping},
    {kDefaultRowHeight, UseDefaultSize<Axis::kRows>, kWhileTyping},

    {kHideColumns, ShowLines<Axis::kColumns, false>},
    {kShowColumns, ShowLines<Axis::kColumns, true>, kAtAnyTime},
    {kHideRows, ShowLines<Axis::kRows, false>},
    {kShowRows, ShowLines<Axis::kRows, true>, kAtAnyTime},
};

}  // namespace

const std::span<const tsAreaRoutine> kLineRoutines = kRoutines;
