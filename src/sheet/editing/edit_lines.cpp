// Columns and rows come and go: with all that follows them in the sheet, and what takes this back.

#include "sheet/editing/edit_lines.h"

#include <algorithm>
#include <optional>
#include <ranges>
#include <vector>

#include "model/borders/edge_list.h"
#include "model/cells/cell_names.h"
#include "model/formula/dependencies/dependency_manager.h"
#include "model/formula/repeats.h"
#include "sheet/content/follow_change.h"
#include "sheet/content/given_style.h"
#include "sheet/content/header.h"
#include "sheet/content/open_document.h"
#include "sheet/content/resize_lines.h"
#include "sheet/editing/edit_scope.h"
#include "sheet/editing/grid_size.h"
#include "sheet/editing/store_in_sheet.h"
#include "sheet/editing/undo_cell_name.h"
#include "sheet/editing/undo_looks.h"
#include "sheet/gate/user_actions.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/links/sheet_links.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/printing/sheet_printing.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"
#include "sheet/undo/undo_selection.h"

namespace {

tsRange CellsOf(const tsLineSpan& lines) {
    return tsRange::OfLines(lines.axis, lines.first, lines.Last());
}

bool HoldAnything(const tsTessera& sheet, const tsLineSpan& lines) {
    for (const auto [position, cell] : sheet.CellsIn(CellsOf(lines))) {
        if (cell->IsFilled(sheet)) return true;
    }
    const auto is_among = [&](const auto& link) {
        return lines.first <= link->GetColumn() && link->GetColumn() <= lines.Last();
    };
    const std::shared_ptr<tsLinkedRange>& list = sheet.Links().GetRange();
    return !sheet.CellNames().GetNamesIn({CellsOf(lines)}).empty() ||
           (list && lines.axis == Axis::kColumns && std::ranges::any_of(list->GetColumns(), is_among));
}

/// How many lines are frozen as titles. They come back as long as nobody has frozen others since.
class tsFormerTitles {
public:
    tsFormerTitles(const tsTessera& sheet, Axis axis)
        : axis_(axis), former_(sheet.Settings().frozen[axis]), left_(former_) {}
    void NoteAfter(const tsTessera& sheet) { left_ = sheet.Settings().frozen[axis_]; }
    /// Whether the sheet has as many as the change has left.
    [[nodiscard]] bool AreLeft(const tsTessera& sheet) const {
        const tsFrozenLines& frozen = sheet.Settings().frozen[axis_];
        return frozen.count == left_.count && frozen.freezing == former_.freezing;
    }
    MAY_RUN_HOST void PutBack(tsTessera& sheet) const {
        // The last title may have taken the split with it.
        if (!sheet.IsFrozen() || sheet.GetPaneCount(axis_) < 2) return;
        sheet.Settings().frozen[axis_].count = former_.count;
        sheet.UpdateFrozenArea(axis_);
    }

private:
    Axis axis_;
    tsFrozenLines former_;
    tsFrozenLines left_;
};

/// Lines that are about to be inserted. They go again if they hold nothing.
class tsUndoInsertLines final : public tsUndo {
public:
    tsUndoInsertLines(tsTessera& sheet, const tsLineSpan& lines, AdjustSelection adjust)
        : tsUndo(tsUndoAction::kInsert), inserted_(lines), adjust_(adjust), titles_(sheet, lines.axis) {}
    void NoteAfter(tsTessera& sheet) {
        book_after_ = sheet.UndoMgr().GetLines();
        titles_.NoteAfter(sheet);
    }
    bool MovesCells() const override { return true; }

    MAY_RUN_HOST std::optional<tsMessage> Run(tsTessera& sheet) override {
        const bool had_titles = titles_.AreLeft(sheet);
        bool has_deleted = false;
        const std::vector<tsNumberedLines> numbers = book_after_->GetNumbers(inserted_);
        for (const tsLineSpan& lines :
             sheet.UndoMgr().GetLines()->Find(inserted_.axis, numbers) | std::views::reverse) {
            if (HoldAnything(sheet, lines)) continue;
            sheet.DeleteLines(lines.axis, lines.first, lines.count, adjust_);
            has_deleted = true;
        }
        if (!has_deleted) return {};
        if (had_titles) titles_.PutBack(sheet);
        sheet.MarkChanged();
        return {};
    }

private:
    tsLineSpan inserted_;
    AdjustSelection adjust_;
    VRef<tsLineBook> book_after_;
    tsFormerTitles titles_;
};

/// Lines that are about to go. They come back to their place, bare, and with them what had been chosen for
/// printing and exports, unless somebody has chosen anew.
class tsUndoDeleteLines final : public tsUndo {
public:
    /// `are_guarded`: a lock keeps persons from what they hold, and from bringing that back.
    tsUndoDeleteLines(tsTessera& sheet, const tsLineSpan& lines, AdjustSelection adjust, bool are_guarded)
        : tsUndo(tsUndoAction::kNone),
          deleted_(lines),
          adjust_(adjust),
          are_guarded_(are_guarded),
          titles_(sheet, lines.axis),
          print_area_(sheet.Printing().Settings().print_area),
          saved_selection_(sheet.SavedSelection()),
          list_(sheet.Links().GetRows()),
          links_revision_(sheet.Links().GetRevision()) {}
    void NoteAfter(tsTessera& sheet) { titles_.NoteAfter(sheet); }
    bool MovesCells() const override { return true; }
    MAY_RUN_HOST std::optional<tsMessage> Run(tsTessera& sheet) override;

private:
    tsLineSpan deleted_;
    AdjustSelection adjust_;
    bool are_guarded_;
    tsFormerTitles titles_;
    tsRangeList print_area_;
    tsRangeList saved_selection_;
    std::optional<tsLineSpan> list_;  ///< The rows of the linked range.
    uint32_t links_revision_;
};

std::optional<tsMessage> tsUndoDeleteLines::Run(tsTessera& sheet) {
    if (are_guarded_ && sheet.Turn().DoLocksHold()) return tsMessage::kCellsAreLocked;
    tsUndoMgr& undo = sheet.UndoMgr();
    const bool had_titles = titles_.AreLeft(sheet);
    tsRangeList& print_area = sheet.Printing().Settings().print_area;
    tsRangeList area_left = print_area_;
    tsRangeList selection_left = saved_selection_;
    FollowLines(area_left, undo.ChangesSince(*this));
    FollowLines(selection_left, undo.ChangesSince(*this));
    // Somebody may have chosen only one of them anew.
    const bool had_print_area = print_area == area_left;
    const bool had_selection = sheet.SavedSelection() == selection_left;
    undo.BringBack(deleted_.axis, GetBook()->GetNumbers(deleted_), [&](const tsLineSpan& lines) MAY_RUN_HOST {
        if (lines.first > sheet.Lines(deleted_.axis).GetCount() + 1)
            sheet.SetLineCount(deleted_.axis, lines.first - 1);
        const StRecorded<tsUndoInsertLines> recorded(undo, lines, adjust_);
        sheet.InsertLines(deleted_.axis, lines.first, lines.count, adjust_);
    });
    if (had_titles) titles_.PutBack(sheet);
    FollowLines(print_area_, undo.ChangesSince(*this));
    FollowLines(saved_selection_, undo.ChangesSince(*this));
    if (had_print_area) print_area = print_area_;
    if (had_selection) sheet.SavedSelection() = saved_selection_;
    // Rows that were the linked range's own have pushed it too far.
    for (const tsSheetChange& change : undo.ChangesSince(*this)) {
        if (list_) list_ = SpanAfter(*list_, change);
    }
    if (list_ && sheet.Links().GetRevision() == links_revision_) {
        // It keeps those that have come with records since.
        if (const auto present = sheet.Links().GetRows(); present && present->count > 0) {
            const tsLineSpan own = list_->count > 0 ? *list_ : *present;
            const int32_t first = std::min(own.first, present->first);
            list_ = {Axis::kRows, first, std::max(own.Last(), present->Last()) - first + 1};
        }
        sheet.Links().PutBackRows(*list_);
    }
    sheet.MarkChanged();
    return {};
}

/// All that is theirs but their contents, which come back before it: the looks may lock the cells.
class tsUndoDeletedLooks final : public tsUndo {
public:
    tsUndoDeletedLooks(tsTessera& sheet, const tsLineSpan& lines);
    bool IsWorthAStep() const override { return false; }
    MAY_RUN_HOST std::optional<tsMessage> Run(tsTessera& sheet) override;

private:
    struct Header {
        int32_t line;
        int32_t size;
        bool shown;
        tsHeaderSettings settings;
    };

    tsLineSpan deleted_;
    std::vector<Header> headers_;
    std::vector<tsCellName> names_;
    tsEdgeList borders_;  ///< Like the range styles, those of the whole sheet, which cost nothing to keep.
    tsRangeStyleList styles_;
    std::vector<tsStyleCell> own_styles_;
};

tsUndoDeletedLooks::tsUndoDeletedLooks(tsTessera& sheet, const tsLineSpan& lines)
    : tsUndo(tsUndoAction::kNone),
      deleted_(lines),
      names_(sheet.CellNames().GetNamesIn({CellsOf(lines)})),
      borders_(sheet.Edges()),
      styles_(sheet.Styles().range_styles),
      own_styles_(sheet.SaveCellStyles(CellsOf(lines))) {
    for (const auto [line, stored] :
         sheet.Lines(lines.axis).GetStoredLines().Between(lines.first, lines.Last()))
        headers_.push_back(
            {line, stored->GetSize(), stored->IsShown(), sheet.GetHeaderSettings(lines.axis, line)});
}

std::optional<tsMessage> tsUndoDeletedLooks::Run(tsTessera& sheet) {
    const tsSheetChanges& changes = sheet.UndoMgr().ChangesSince(*this);
    const VCellRangeList cells = RangesAfter(VCellRangeList{CellsOf(deleted_)}, changes);
    FollowLines(borders_, changes);
    FollowLines(styles_, changes);
    if (cells.empty()) return {};
    const auto place_of = [&](tsCellPosition cell) { return PositionAfter(cell, changes).value_or(kNoCell); };
    // Redo takes the names and locks off again before it empties the cells.
    const StRecordedLooks looks(sheet.UndoMgr(), cells);
    const StRecorded<tsUndoCellName> names(sheet.UndoMgr(), cells);
    for (const tsRange& range : cells) {
        sheet.ClearStyles(range);
        sheet.Styles().range_styles.CopyFrom(styles_, range);
        sheet.Edges().CopyFrom(borders_, range);
    }
    for (const auto& [cell, style] : own_styles_) sheet.SetCellStyleObject(place_of(cell), style);
    for (const tsCellName& name : names_) {
        // A program may have given it to another cell since.
        if (!sheet.CellNames().FindCellByName(name.name))
            sheet.CellNames().Add({place_of(name.cell), name.name});
    }
    const Axis axis = deleted_.axis;
    {
        const StResizeLines batch(sheet, axis);
        for (const Header& header : headers_) {
            const int32_t line = LineAfter(axis, header.line, changes);
            sheet.ResizeLine(axis, line, header.size, tsFrozenLayout::kLeave);
            sheet.ShowLine(axis, line, header.shown, tsFrozenLayout::kLeave);
            sheet.SetHeaderSettings(axis, line, header.settings);
        }
    }
    sheet.RecalcVolatileCells();
    return {};
}

/// What the lines hold, and how they look. Whether a program takes something by itself that a lock guards.
bool RecordWhatGoes(tsTessera& sheet, const tsLineSpan& deleted) {
    const tsLocks locks(sheet, tsActor::kPerson);
    bool are_guarded = false;
    sheet.UndoMgr().Add<tsUndoDeletedLooks>(deleted);
    std::vector<tsCellPosition> filled;
    for (const auto [position, cell] : sheet.CellsIn(CellsOf(deleted))) {
        if (!cell->IsFilled(sheet)) continue;
        filled.push_back(position);
        are_guarded |= sheet.Turn().IsProgramByItself() && locks.Hold({tsRange::OfCell(position)});
    }
    StWrittenCells written(sheet, tsReport::kNo, tsFitRows::kNo);
    written.Add(CellsOf(deleted));
    // From the last, as the columns are then shortened, and filled again, at their end.
    for (const tsCellPosition cell : filled | std::views::reverse)
        StoreInSheet(written, cell, nullptr, tsMakeCurrent{cell == filled.front()});
    return are_guarded;
}

}  // namespace

void InsertLinesAsEdit(tsTessera& sheet, tsLineSpan lines, AdjustSelection adjust) {
    StEdit edit(sheet);
    sheet.FinishFormula();
    lines.first = edit.Follow(tsLineSpan{lines.axis, lines.first, 1}).first;
    if (!edit.Begin(tsEditGate(sheet).WhyNotInsert(lines))) return;
    if (adjust == AdjustSelection::kNo) sheet.UndoMgr().Add<tsUndoSelection>(tsUndoAction::kInsert);
    const StRecorded<tsUndoInsertLines> recorded(sheet.UndoMgr(), lines, adjust);
    sheet.InsertLines(lines.axis, lines.first, lines.count, adjust);
    sheet.MarkChanged();
}

void DeleteLinesAsEdit(tsTessera& sheet, tsLineSpan lines) {
    StEdit edit(sheet);
    sheet.FinishFormula();
    lines = edit.Follow(lines);
    if (!edit.Begin(tsEditGate(sheet).WhyNotDelete(lines), tsUndoAction::kDelete)) return;
    sheet.UndoMgr().Add<tsUndoSelection>(tsUndoAction::kSelection);
    sheet.DeleteLines(lines.axis, lines.first, lines.count, AdjustSelection::kYes);
    sheet.MarkChanged();
}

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
    printing_->Settings().print_area.InsertLines(inserted);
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

    editor_->LoseEntryIn(tsRange::OfLines(axis, deleted.first, deleted.Last()));
    // The group stays open for the formulas whose references die.
    const StUndoGroup step(*undo_, tsUndoAction::kDelete);
    if (axis == Axis::kColumns) {
        // The rows of a linked range go with its last column, which may run a method of the host.
        links_->DeleteColumns(deleted);
        if (!moves.IsStillOpen()) return;
    }
    pictures_->LeaveLines(deleted);
    links_->RowsLeave(deleted, {&printing_->Settings().print_area, &saved_selection_});
    const bool are_guarded = undo_->IsRecording() && RecordWhatGoes(*this, deleted);
    // What a program cuts off without an Undo has its place again when the grid grows.
    const bool is_cut = !undo_->IsRecording() && deleted.Last() == Lines(axis).GetCount();
    const StRecorded<tsUndoDeleteLines> recorded(*undo_, deleted, adjust, are_guarded);

    cell_names_->FollowLines(tsDeletion{deleted});
    edges_->DeleteLines(deleted);
    styles_.range_styles.DeleteLines(deleted);
    pictures_->Follow(tsDeletion{deleted});
    printing_->Settings().print_area.DeleteLines(deleted);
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

void tsTessera::CellsHaveMoved(const tsSheetChange& change) {
    StCellMoves::Note(*this, change);
    tsRepeats::Follow(*this, change);
    tsCellPosition& clicked = persons_place_.last_clicked_cell;
    clicked = PositionAfter(clicked, change).value_or(kNoCell);

    const bool is_typed_in = editor_->IsEditingCell(GetCurrentCell());
    editor_->Follow(change);
    if (!is_typed_in || !editor_->IsOpen()) return;
    // Here, too, the current cell goes along without a word to the host, as it does when lines come or go.
    const tsCellPosition cell = editor_->GetCell();
    VCellView::StoreCurrentCell(cell);
    if (!IsCellSelected(cell))
        VCellView::SetSelection(tsRange::OfCell(cell), SelectionChange::kReplace, cell,
                                RedrawMode::kInvalidate);
}
