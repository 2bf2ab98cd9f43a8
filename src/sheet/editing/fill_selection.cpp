/*
 * Repeats the first line of the current range over the lines after it, contents first and styles
 * after. FillCurrentRange settles the range, asks the gate and opens the Undo step. FillRange then
 * goes crosswise through the range and has FillLine copy one source cell at a time over its
 * targets. FillStyles treats the whole target range at the end, because the contents are copied
 * without their styles.
 */
#include "sheet/editing/fill_selection.h"

#include "model/cells/cell_empty.h"
#include "model/cells/cell_value.h"
#include "model/host_refusals.h"
#include "model/sheet_value.h"
#include "sheet/content/given_style.h"
#include "sheet/content/work_limit.h"
#include "sheet/editing/edit_scope.h"
#include "sheet/editing/store_in_sheet.h"
#include "sheet/editing/undo_looks.h"
#include "sheet/links/linked_content.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"

namespace {

/// A copy of the content without the style; null for a position without content.
MAY_RUN_HOST std::unique_ptr<tsCellData> ContentToRepeat(tsTessera& sheet, tsCellPosition source) {
    // A linked source is repeated as a constant of its present value, and the link itself is not
    // copied.
    if (sheet.IsLinkedCell(source)) {
        std::unique_ptr<VValue> value = ConvertToSheetValue(GetPlainValue(sheet, source));
        if (!value || value->GetKind() == ValueKind::kEmpty) return nullptr;
        return std::make_unique<tsCellValue>(std::move(value));
    }
    const tsCellData* data = sheet.GetCellData(source);
    if (!data || data->IsEmpty()) return nullptr;
    std::unique_ptr<tsCellData> copy = data->Clone();
    copy->SetStyleObject(nullptr);
    return copy;
}

void Store(StEdit& edit, tsCellPosition cell, const tsCellData& content) {
    if (!edit.GetSheet().IsLinkedCell(cell)) StoreInSheet(edit, cell, content.Clone());
}

/// `targets` are the cells of one line that follow the source.
MAY_RUN_HOST void FillLine(StEdit& edit, tsCellPosition source, const tsRange& targets, Axis along) {
    tsTessera& sheet = edit.GetSheet();
    // Has to exist before the source is read: it tells a source that is really empty from one
    // whose data the host refused. In the second case the targets keep what they have.
    const StUnreadData unread;
    if (const std::unique_ptr<tsCellData> content = ContentToRepeat(sheet, source)) {
        for (int32_t place = targets.First(along); place <= targets.Last(along); ++place) {
            Store(edit, VCellPosition::Along(along, place, source[Across(along)]), *content);
        }
        return;
    }
    // What the host does not give is not empty.
    if (unread.Any()) return StHostRefusals::Note();
    // An empty source empties its targets, but only cells that exist and have content are touched.
    for (const auto [position, cell] : sheet.CellsIn(targets)) {
        if (!cell->IsEmpty()) Store(edit, position, tsCellEmpty());
    }
}

/// Neighbouring lines of the same style take it together, so that they share one range style.
void FillStyles(tsTessera& sheet, const tsRange& targets, Axis along) {
    const Axis across = Across(along);
    const tsLocks locks(sheet);
    const auto style_of = [&](int32_t line) {
        const tsCellPosition source = VCellPosition::Along(along, targets.First(along) - 1, line);
        tsCellStyle style = GetGivenStyle(sheet, source);
        // What only the defaults hide is to stay hidden too.
        if (sheet.GetCellStyle(source).hidden == tsFlag::kOn) style.hidden = tsFlag::kOn;
        return style.style_sheet == kIdNotSet ? style : locks.KeepOpen(style);
    };
    // Each round takes the longest run of neighbouring lines with equal styles. With styles A, A,
    // B in columns 2 to 4, the first round applies A to columns 2 and 3, the second applies B to
    // column 4.
    for (int32_t first = targets.First(across), last = 0; first <= targets.Last(across); first = last + 1) {
        const tsCellStyle style = style_of(first);
        for (last = first; last < targets.Last(across) && style_of(last + 1) == style;) ++last;
        // A style that matches the default is not applied, unless it hides: that flag may come
        // from the defaults alone and still has to reach the targets.
        if (style.hidden == tsFlag::kOn || !CellStyleMatches(style, sheet.Styles().default_cell)) {
            sheet.ApplyStyle(targets.WithSpan(across, first, last), style);
        }
    }
}

MAY_RUN_HOST void FillRange(StEdit& edit, const tsRange& range, Axis along) {
    tsTessera& sheet = edit.GetSheet();
    const Axis across = Across(along);
    const int32_t sources = range.First(along);
    const tsRange targets = range.WithSpan(along, sources + 1, range.Last(along));
    const StPrefetchedRows prefetched(sheet, range.WithSpan(along, sources, sources));

    edit.Add(targets);
    const StRecorded<tsUndoStyle> recorded(sheet.UndoMgr(), VCellRangeList{range});
    for (int32_t line = range.First(across); line <= range.Last(across); ++line) {
        FillLine(edit, VCellPosition::Along(along, sources, line), targets.WithSpan(across, line, line),
                 along);
    }
    FillStyles(sheet, targets, along);
    sheet.SetModified();
}

}  // namespace

void FillCurrentRange(tsTessera& sheet, Axis along) {
    // Comes before the range is read, since storing the entry or replacing a lost current cell may
    // change which range is current.
    StEdit edit(sheet);
    const tsRange range =
        tsLocks(sheet).WithoutTitles(sheet.ClipToGrid(sheet.GetCurrentRange().value_or(tsRange())));
    // Filling down, a range of row 3 alone gives targets from row 4 to row 3, which are empty, so
    // a single line ends below without an Undo step.
    const tsRange targets = range.WithSpan(along, range.First(along) + 1, range.Last(along));
    if (range.IsEmpty() || targets.IsEmpty() ||
        !edit.Begin(tsEditGate(sheet).WhyNotChange({targets}), tsUndoAction::kFill))
        return;
    RequireManageable(sheet, CellCount(range));
    FillRange(edit, range, along);
}
