#include <ranges>

#include "model/borders/edge_list.h"
#include "model/cells/cell_names.h"
#include "model/formula/dependencies/dependency_manager.h"
#include "sheet/content/given_style.h"
#include "sheet/content/open_document.h"
#include "sheet/editing/content_records.h"
#include "sheet/editing/edit_lines.h"
#include "sheet/gate/user_actions.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/links/sheet_links.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/printing/sheet_printing.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

void tsTessera::InsertLines(Axis axis, int32_t before, int32_t count, AdjustSelection adjust) {
    if (count < 1) return;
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
    cell_names_->FollowLines(tsInsertion{inserted});
    pictures_->Follow(tsInsertion{inserted});
    VCellView::InsertLines(inserted.axis, inserted.first, inserted.count, adjust);
    links_->LinesInserted(inserted);
    const tsInsertion change{inserted, links_->GetResizedListStart()};
    for (const auto [position, cell] : AllCells()) cell->Follow(*this, position, change);
    if (!are_appended || undo_->IsBringingBack()) undo_->LinesInserted(inserted, change.list_start);
    if (!are_appended) CellsHaveMoved(tsInsertion{inserted});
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
    const StCellMoves moves(*this);
    const int32_t current = GetCurrentCell()[axis];
    // The host hears of this, and must find the document whole. It may answer by opening another, or by
    // moving the lines.
    if (adjust == AdjustSelection::kYes && current >= first && current - first < count)
        LoseCurrentCell(*this, axis, first);
    const tsLineSpan lines = moves.Follow({axis, first, count});

    if (!moves.IsStillOpen() || lines.count < 1 || lines.first > Lines(axis).GetCount()) return;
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
        if (!moves.IsStillOpen()) return;
    }
    pictures_->LeaveLines(deleted);
    if (undo_->IsRecording()) RecordWhatGoes(deleted);
    // What a program cuts off without a record has its place again when the grid grows.
    const bool is_cut = !undo_->IsRecording() && deleted.Last() == Lines(axis).GetCount();
    const StRecorded<tsUndoDeleteLines> recorded(*undo_, deleted, adjust);

    cell_names_->FollowLines(tsDeletion{deleted});
    edges_->DeleteLines(deleted);
    styles_.range_styles.DeleteLines(deleted);
    pictures_->Follow(tsDeletion{deleted});
    printing_->Settings().DeleteLines(deleted);
    saved_selection_.DeleteLines(deleted);
    VCellView::DeleteLines(axis, deleted.first, deleted.count, adjust);
    links_->LinesDeleted(deleted);
    const tsDeletion change{deleted, links_->GetResizedListStart()};
    for (const auto [position, cell] : AllCells()) cell->Follow(*this, position, change);
    if (!is_cut) undo_->LinesDeleted(deleted, change.list_start != 0);
    CellsHaveMoved(change);
    dependencies_->RecalcAdjustedFormulas();
    styles_.line_styles[axis].RemoveIds(deleted.first, deleted.count);
    SetModified();

    if (int32_t& frozen = settings_.frozen[axis].count; deleted.first <= frozen) {
        if (links_->GetResizedListStart() == 0) frozen = std::max(deleted.first - 1, frozen - deleted.count);
        if (frozen == 0 && IsFrozen()) RemoveSplit(axis, 1);
        UpdateFrozenArea(axis);
    }
}

void tsTessera::RecordWhatGoes(const tsLineSpan& deleted) {
    undo_->Add<tsUndoDeletedLooks>(deleted);
    std::vector<tsCellPosition> filled;
    for (const auto [position, cell] :
         CellsIn(tsRange::OfLines(deleted.axis, deleted.first, deleted.Last()))) {
        if (cell->IsFilled(*this)) filled.push_back(position);
    }
    // From the last, as the columns are then shortened, and filled again, at their end.
    for (const tsCellPosition cell : filled | std::views::reverse)
        StoreInSheet(*this, cell, nullptr, tsMakeCurrent{cell == filled.front()});
}

void tsTessera::CellsHaveMoved(const tsSheetChange& change) {
    StCellMoves::Note(*this, change);
    editor_->Follow(change);
}
