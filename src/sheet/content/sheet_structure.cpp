#include "model/borders/edge_list.h"
#include "model/cells/cell_names.h"
#include "model/formula/dependencies/dependency_manager.h"
#include "sheet/content/cell_moves.h"
#include "sheet/content/given_style.h"
#include "sheet/content/open_document.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/input/user_actions.h"
#include "sheet/links/sheet_links.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/printing/print_area_record.h"
#include "sheet/printing/sheet_printing.h"
#include "sheet/tessera.h"
#include "sheet/undo/content_records.h"
#include "sheet/undo/line_records.h"
#include "sheet/undo/undo_manager.h"

void tsTessera::InsertLines(Axis axis, int32_t before, int32_t count, AdjustSelection adjust) {
    if (count < 1) return;
    undo_->RequireMemory();
    EndEditing(tsEditEnd::kStore);
    const tsLineSpan inserted{axis, std::clamp(before, 1, Lines(axis).GetCount() + 1), count};
    Recalculate(tsRecalculation::kPending);

    // Appended lines push nothing on, not even what has been given to lines that the grid lacks.
    if (inserted.first <= Lines(axis).GetCount()) MoveLooksApart(inserted);
    MoveCellsApart(inserted, adjust);
    SpreadCellStyles(inserted, inserted.Last() + 1);

    // Titles that reach into a linked list keep their number of lines while its records come and go.
    int32_t& frozen = settings_.frozen[axis].count;
    if (links_->GetResizedListStart() == 0 && inserted.Last() + 1 < frozen) frozen += count;
    UpdateFrozenArea(axis);
}

void tsTessera::InsertRowsLikeAbove(int32_t before, int32_t count) {
    if (before < 2 || count < 1) return;
    undo_->RequireMemory();
    EndEditing(tsEditEnd::kStore);
    Recalculate(tsRecalculation::kPending);

    // A range grows when lines are inserted at its last one.
    MoveLooksApart({Axis::kRows, before - 1, count});
    const tsLineSpan inserted{Axis::kRows, before, count};
    MoveCellsApart(inserted, AdjustSelection::kYes);
    SpreadCellStyles(inserted, before - 1);
}

void tsTessera::MoveLooksApart(const tsLineSpan& inserted) {
    edges_->InsertLines(inserted);
    styles_.range_styles.InsertLines(inserted);
    printing_->Settings().InsertLines(inserted);
    saved_selection_.InsertLines(inserted);
}

void tsTessera::MoveCellsApart(const tsLineSpan& inserted, AdjustSelection adjust) {
    const bool are_appended = inserted.first > Lines(inserted.axis).GetCount();
    cell_names_->InsertLines(inserted);
    pictures_->InsertLines(inserted);
    VCellView::InsertLines(inserted.axis, inserted.first, inserted.count, adjust);
    links_->LinesInserted(inserted);
    for (const auto [position, cell] : AllCells()) cell->InsertLines(*this, position, inserted);
    if (!are_appended) undo_->NoteMove(tsInsertion{inserted});
    dependencies_->RecalcAdjustedFormulas();
    SetModified();
}

void tsTessera::SpreadCellStyles(const tsLineSpan& inserted, int32_t model_line) {
    constexpr int32_t kMostColumnsStyledSingly = 256;
    for (const auto [position, cell] : CellsIn(tsRange::OfLines(inserted.axis, model_line, model_line))) {
        tsStyleRef style = cell->GetStyleObject();
        if (!style) continue;
        if (style->GetStyle().style_sheet != kIdNotSet)
            style = MakeRef<tsStyleObject>(GetGivenStyle(*this, position));

        const tsRange cells =
            tsRange::OfCell(position).WithSpan(inserted.axis, inserted.first, inserted.Last());
        if (inserted.axis == Axis::kRows || inserted.count > kMostColumnsStyledSingly) {
            ApplyStyleToRange(cells, style);
            continue;
        }
        for (int32_t column = cells.left; column <= cells.right; ++column) {
            ApplyStyleToRange(tsRange::OfCell({column, position.row}), style);
        }
    }
}

void tsTessera::DeleteLines(Axis axis, int32_t first, int32_t count, AdjustSelection adjust) {
    if (first < 1 || count < 1) return;
    // The host hears of these two, and must find the document whole. It may answer by opening another, or by
    // moving the lines.
    const tsOpenDocument document(*this);
    const StCellMoves moves(*this);
    EndEditing(tsEditEnd::kStore);
    tsLineSpan lines = moves.Follow({axis, first, count});
    const tsCellPosition current = GetCurrentCell();
    const bool loses_current =
        current.IsCell() && current[axis] >= lines.first && current[axis] - lines.first < lines.count;
    if (loses_current && adjust == AdjustSelection::kYes) LoseCurrentCell(*this, axis, lines.first);
    lines = moves.Follow({axis, first, count});

    if (!document.IsStillOpen() || lines.count < 1 || lines.first > Lines(axis).GetCount()) return;
    const tsLineSpan deleted{axis, lines.first,
                             std::min(lines.count, Lines(axis).GetCount() - lines.first + 1)};
    Recalculate(tsRecalculation::kPending);
    RecalcLineDependents(deleted);

    editor_->GiveWay(tsRange::OfLines(axis, deleted.first, deleted.Last()));
    // The group stays open for the records of the formulas whose references die.
    const StUndoGroup step(*undo_, tsUndoAction::kDelete);
    if (axis == Axis::kColumns) {
        // The rows of a linked range go with its last column, which may run a method of the host.
        links_->DeleteColumns(deleted);
        if (!document.IsStillOpen()) return;
    }
    if (undo_->IsRecording()) RecordDeletion(deleted);

    cell_names_->DeleteLines(deleted);
    edges_->DeleteLines(deleted);
    styles_.range_styles.DeleteLines(deleted);
    pictures_->DeleteLines(deleted);
    printing_->Settings().DeleteLines(deleted);
    saved_selection_.DeleteLines(deleted);
    VCellView::DeleteLines(axis, deleted.first, deleted.count, adjust);
    undo_->NoteMove(tsDeletion{deleted});
    links_->LinesDeleted(deleted);
    for (const auto [position, cell] : AllCells()) cell->DeleteLines(*this, position, deleted);
    dependencies_->RecalcAdjustedFormulas();
    styles_.line_styles[axis].RemoveIds(deleted.first, deleted.count);
    SetModified();

    if (int32_t& frozen = settings_.frozen[axis].count; deleted.first <= frozen) {
        if (links_->GetResizedListStart() == 0) frozen = std::max(deleted.first - 1, frozen - deleted.count);
        if (frozen == 0 && IsFrozen()) RemoveSplit(axis, 1);
        UpdateFrozenArea(axis);
    }
}

// Undone from the last to the first: the lines come back, then their contents, then all that follows by
// position.
void tsTessera::RecordDeletion(const tsLineSpan& deleted) {
    const VCellRangeList lines{tsRange::OfLines(deleted.axis, deleted.first, deleted.Last())};
    undo_->Add<tsUndoCellName>(lines);
    undo_->Add<tsUndoBorder>(lines);
    // Lines that come back take styles from the line behind them, which a program may have changed by then.
    const int32_t behind = deleted.Last() + 1;
    undo_->Add<tsUndoStyle>(VCellRangeList{tsRange::OfLines(deleted.axis, deleted.first, deleted.Last()),
                                           tsRange::OfLines(deleted.axis, behind, behind)});
    undo_->Add<tsUndoPrintArea>(deleted);
    for (const auto [line, record] :
         Lines(deleted.axis).GetRecords().Between(deleted.first, deleted.Last())) {
        undo_->Add<tsUndoDeleteLine>(deleted.axis, line);
    }
    std::vector<tsCellPosition> filled;
    for (const auto [position, cell] :
         CellsIn(tsRange::OfLines(deleted.axis, deleted.first, deleted.Last()))) {
        if (IsWorthRecording(*this, *cell)) filled.push_back(position);
    }
    for (const tsCellPosition cell : filled) {
        // Undo ends on the first and Redo on the last; nobody would see the others become current.
        undo_->Add<tsUndoCellValue>(cell, tsMakeCurrent{cell == filled.front() || cell == filled.back()});
    }
    undo_->Add<tsUndoDeleteLines>(deleted);
}
