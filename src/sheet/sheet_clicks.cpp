// What the sheet does with clicks in its cells and headers.

#include "core/may_run_host.h"
#include "host/system/system.h"
#include "sheet/content/open_document.h"
#include "sheet/dragging/cell_dragging.h"
#include "sheet/editing/clipboard.h"
#include "sheet/editing/line_looks.h"
#include "sheet/editing/sort_cells.h"
#include "sheet/gate/locks.h"
#include "sheet/gate/user_actions.h"
#include "sheet/input/formula_pointing.h"
#include "sheet/input/key_scrolling.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/links/column_control.h"
#include "sheet/links/sheet_links.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"
#include "views/grid/cell_scrolled_view.h"

namespace {

/// The cell that a press means. The second press of a double click means that of the first, wherever the
/// entry that this has ended has sent it.
tsCellPosition MeantBy(const VClic& click, tsCellPosition under_mouse, const tsPersonsPlace& place) {
    const bool goes_on = click.IsDoubleClick() && under_mouse.IsCell() && place.last_clicked_cell.IsCell() &&
                         click.GetTime() - place.last_click_time < VSystem::GetDoubleClickTime();
    return goes_on ? place.last_clicked_cell : under_mouse;
}

/// A cell of a line that is meant as a whole: beside the entry, so that it is sorted with that.
tsCellPosition CellInLine(const tsTessera& sheet, Axis axis, int32_t line) {
    return tsCellPosition::Along(axis, line, std::max(sheet.GetCurrentCell()[Across(axis)], 1));
}

/// One press in a part of a pane, in that part's content coordinates. Every call of the host may remove the
/// pane, and move what is meant.
class Press {
public:
    Press(tsTessera& sheet, VCellScrolledView& view, const VClic& click, tsCellPosition meant)
        : sheet_(sheet),
          editor_(sheet.Editor()),
          settings_(sheet.Settings()),
          place_(sheet.PersonsPlace()),
          view_(&view),
          click_(click),
          meant_(sheet, meant) {}

    MAY_RUN_HOST void InCell() {
        if (click_.IsMouseUp() || !meant_.Now().IsCell()) return;
        if (!click_.IsDoubleClick()) editor_.ClickBegins();
        if (!click_.IsContextClick() && HandleFrozenPane()) return;
        if (OfferToHost(meant_.Now()) || sheet_.Pictures().Click(*view_, click_) || !view_) return;
        NoteClicked(meant_.Now());
        if (PickReference()) return;

        if (!FinishEntry()) return editor_.CurrentCellMoved();
        if (!view_ || !meant_.Now().IsCell()) return;
        NoteClicked(meant_.Now());
        if (OfferToColumnControl()) return;
        if (!click_.IsContextClick() && IsAmong(settings_.edit_start_actions)) {
            Edit();
        } else if (sheet_.Dragging().ClickStartsDrag(click_) && Drag()) {
            return;
        } else if (IsAmong(settings_.allowed_actions)) {
            Select();
        }
    }

    MAY_RUN_HOST void InHeader(Axis axis) {
        const bool hits_line = meant_.Now().IsCell();
        if (click_.IsMouseUp() || (hits_line && PickReference())) return;
        sheet_.StoreEntry();
        if (!hits_line || !view_ || !meant_.Now().IsCell()) return;
        if (!click_.IsContextClick()) {
            if (const std::optional<VLineResize> resize = sheet_.TrackLineResize(*view_, click_))
                return Resize(axis, *resize);
        }

        if (OfferToHost(GetTitle(axis)) || !meant_.Now().IsCell()) return;
        NoteClicked(GetTitle(axis));
        if (axis == Axis::kColumns && settings_.sort_by_title_click != tsLinkedSortMode::kNever) {
            PressTitle();
        } else {
            SelectLines(axis);
        }
    }

private:
    [[nodiscard]] bool IsUnderMouse(tsCellPosition cell) const {
        return sheet_.GetCellAt(click_.x, click_.y, Zoom::kZoomed) == cell;
    }
    void NoteClicked(tsCellPosition cell) {
        place_.last_clicked_cell = cell;
        place_.last_click_time = click_.GetTime();
    }
    /// False if the person has been told that the entry is not stored, or that the record which they mean
    /// cannot be found.
    [[nodiscard]] MAY_RUN_HOST bool FinishEntry() {
        // What stands beside the records stays in its row.
        if (sheet_.IsLinkedCell(meant_.Now()) && IsAmong(settings_.allowed_actions))
            return editor_.FinishEntryBefore(meant_);
        editor_.FinishEntry();
        return true;
    }

    [[nodiscard]] bool IsAmong(int32_t actions) const { return (GetClickKind(click_) & actions) != 0; }
    [[nodiscard]] SelectionKind GetMode() const { return sheet_.Options().selection_mode; }

    /// True when that is the end of it.
    MAY_RUN_HOST bool OfferToHost(tsCellPosition cell) {
        tsHostEvent event = click_.IsDoubleClick() ? tsHostEvent::kDoubleClick : tsHostEvent::kClick;
        if (click_.IsContextClick()) {
            event = tsHostEvent::kContextClick;
            if (tsSheetOwner* area = sheet_.GetArea()) area->NoteContextClick(cell);
        }
        return sheet_.CallHostAreaEvent(event, cell) || !view_;
    }

    bool PickReference() {
        if (!editor_.IsPointing()) return false;
        if (!click_.IsContextClick()) PickFormulaReference(sheet_, *view_, click_);
        return true;
    }

    // ---- Cells

    /// Where frozen lines are kept from editing, they act as headers. True when that is the end of it.
    MAY_RUN_HOST bool HandleFrozenPane() {
        if (editor_.CanEditInPane(&view_->GetPane())) return false;
        if (click_.IsDoubleClick()) return true;
        const VPaneIndex pane = view_->GetPane().GetIndex();
        sheet_.StoreEntry();
        // What is typed next goes to the cells behind the frozen ones.
        if (view_) sheet_.SetCurrentPane(*sheet_.GetLastPane());

        const auto is_frozen = [&](Axis axis) { return pane[axis] < sheet_.GetPaneCount(axis); };
        if (is_frozen(Axis::kColumns) && is_frozen(Axis::kRows)) {
            SelectEverything(sheet_);
        } else {
            const Axis frozen = is_frozen(Axis::kColumns) ? Axis::kColumns : Axis::kRows;
            const Axis axis = Across(frozen);
            tsCellPosition cell = meant_.Now();
            if (cell == kNoCell) return true;
            cell[frozen] = settings_.frozen[frozen].count + 1;
            sheet_.SelectLines(axis, cell[axis], 1, SelectionChange::kReplace, cell, RedrawMode::kNow);
        }
        sheet_.RequestRedraw();
        return true;
    }

    /// False unless the cell lies in a linked column that has a control.
    MAY_RUN_HOST bool OfferToColumnControl() {
        const tsCellPosition cell = meant_.Now();
        const std::shared_ptr<tsColumnControl> control =
            sheet_.IsLinkedCell(cell) ? sheet_.Links().GetColumn(cell.column)->GetColumnControl() : nullptr;
        if (!control) return false;
        sheet_.SetCurrentCell(cell, ScrollIntoView::kNo, RedrawMode::kNow);
        sheet_.Links().LoadRecordOf(cell);
        // Saving the entry may have moved the cell. The person can click again, where it is now.
        if (!IsUnderMouse(cell)) return true;
        const tsColumnClick press{sheet_, view_, click_, cell, sheet_.GetCellRect(cell, Zoom::kZoomed)};
        if (!control->HitTest(press.PointInCell(), press.rect.Size()) &&
            sheet_.Dragging().ClickStartsDrag(click_))
            Drag();
        control->Click(press);
        return true;
    }

    MAY_RUN_HOST void Edit() {
        sheet_.RequestFocus();
        const bool selectable = GetMode() != SelectionKind::kNothing &&
                                (settings_.allowed_actions != 0 || sheet_.IsCellSelected(meant_.Now()));
        if (!selectable || !editor_.CanEditCell(meant_.Now()) || !meant_.Now().IsCell()) return;
        sheet_.SetCurrentCell(meant_.Now(), ScrollIntoView::kNo, RedrawMode::kNow);
        editor_.EditCellAtClick(click_);
    }

    /// False when it was only a click.
    bool Drag() {
        sheet_.RequestFocus();
        return !view_ || !meant_.Now().IsCell() ||
               sheet_.Dragging().StartCellDrag(*view_, click_, meant_.Now());
    }

    MAY_RUN_HOST void Select() {
        sheet_.RequestFocus();
        const SelectionKind mode = GetMode();
        if (!view_ || mode == SelectionKind::kNothing || (click_.IsContextClick() && LineAxisOf(mode)))
            return;
        LeaveHiddenSelection(sheet_);
        const tsCellPosition cell = meant_.Now();
        if (!view_ || !cell.IsCell()) return;

        const bool selected = sheet_.IsCellSelected(cell);
        const bool toggles_lines = mode == SelectionKind::kRowBlocks || mode == SelectionKind::kColumnBlocks;
        if (click_.IsContextClick()) {
            if (!selected) sheet_.SelectCell(cell, SelectionChange::kReplace, cell, RedrawMode::kNow);
        } else if (selected && click_.IsControlKeyDown() && !toggles_lines) {
            sheet_.SelectCell(cell, SelectionChange::kRemove, kChooseCell, RedrawMode::kNow);
        } else {
            sheet_.TrackSelection(*view_, click_, cell, VDragger::ScrollSpeed::kGraded);
        }
        // The cell may have gone out of sight.
        if (!IsUnderMouse(cell)) sheet_.ScrollToCurrentCell();
        editor_.CurrentCellMoved();
    }

    // ---- Headers

    [[nodiscard]] tsCellPosition GetTitle(Axis axis) const {
        return tsCellPosition::Along(axis, meant_.Now()[axis], 0);
    }

    MAY_RUN_HOST void Resize(Axis axis, VLineResize resize) {
        meant_.Set(tsCellPosition::Along(axis, resize.line, 0));
        const bool dragged = !click_.IsDoubleClick();
        if (!dragged && sheet_.CallHostAreaEvent(tsHostEvent::kDoubleClick, meant_.Now())) return;
        const tsCellPosition title = meant_.Now();
        if (title == kNoCell) return;
        resize.line = title[axis];
        if (resize.size == kSizeToFit) {
            resize.size = axis == Axis::kColumns ? sheet_.GetDefaultColumnWidth(resize.line, 1, kEndOfSheet)
                                                 : sheet_.GetDefaultRowHeight(resize.line, 1, kEndOfSheet);
            // The method of a formula has moved the line away from under the measure.
            if (meant_.Now() != title) return;
        }

        const tsHostEvent event =
            axis == Axis::kColumns ? tsHostEvent::kColumnsResized : tsHostEvent::kRowsResized;
        if (dragged && sheet_.IsLinesOnlySelection(axis) && sheet_.IsLineSelected(axis, resize.line)) {
            sheet_.SetSelectedLinesSize(axis, resize.size);
            sheet_.CallHostAreaEvent(event);
        } else if (resize.size != sheet_.Lines(axis).GetSize(resize.line, Zoom::kUnzoomed)) {
            sheet_.UndoMgr().Add<tsUndoLineSize>(axis, resize.line, resize.size);
            sheet_.ResizeLine(axis, resize.line, resize.size);
            if (dragged) sheet_.CallHostAreaEvent(event, title);
        }
        sheet_.MarkChanged();
    }

    void MakePaneCurrent() {
        if (!sheet_.IsCurrentPane(view_->GetPane())) sheet_.SetCurrentPane(view_->GetPane());
    }

    MAY_RUN_HOST void SelectLines(Axis axis) {
        const SelectionKind mode = GetMode();
        if (settings_.allowed_actions == 0 || mode == SelectionKind::kNothing ||
            mode == SelectionKind::kOneCell)
            return;
        MakePaneCurrent();
        LeaveHiddenSelection(sheet_);
        const tsCellPosition title = GetTitle(axis);
        if (!view_ || title == kNoCell) return;
        if (!click_.IsContextClick() || !sheet_.IsLineSelected(axis, title[axis]))
            sheet_.TrackSelection(*view_, click_, title);
        if (axis == Axis::kRows && editor_.CanEditInPane(sheet_.GetCurrentPane()))
            sheet_.Links().LoadRecordOf(sheet_.GetCurrentCell());
        LeaveTitle(axis);
        if (sheet_.IsFrozen() && sheet_.IsCellSelected(sheet_.GetCurrentCell())) FollowIntoPaneOfCell(sheet_);
    }

    /// Along the selected line to its first cell behind the frozen titles, where what is typed next would be
    /// lost.
    void LeaveTitle(Axis axis) {
        const tsCellPosition title = sheet_.GetCurrentCell();
        const tsLocks locks(sheet_);
        if (!title.IsCell() || !locks.HasTitles(tsRange::OfCell(title))) return;
        const tsRange line = locks.WithoutTitles(tsRange::OfLines(axis, title[axis], title[axis]));
        const tsCellPosition cell = FindShownCell(sheet_, {line});
        if (cell.IsCell() && !locks.HasTitles(tsRange::OfCell(cell)) && sheet_.IsCellSelected(cell))
            sheet_.SetCurrentCell(cell, ScrollIntoView::kNo, RedrawMode::kNow);
    }

    /// `SortByReleasedTitle` follows, once the button is up.
    void PressTitle() {
        if (click_.IsContextClick()) return;
        if (!click_.IsDoubleClick() && click_.GetModifiers() == KeyModifiers{}) MakePaneCurrent();
        place_.pressed_title = meant_.Now().column;
        sheet_.Invalidate(RedrawMode::kNow);
    }

    tsTessera& sheet_;
    tsSheetEditor& editor_;
    tsSheetSettings& settings_;
    tsPersonsPlace& place_;
    VWeakRef<VCellScrolledView> view_;
    const VClic& click_;
    StPlace meant_;
};

}  // namespace

void tsTessera::ClickCell(VCellScrolledView& view, VCellPosition cell, VClic& click) {
    Press(*this, view, click, MeantBy(click, cell, PersonsPlace())).InCell();
}

void tsTessera::ClickColumnHeader(VCellScrolledView& view, VCellPosition cell, VClic& click) {
    Press(*this, view, click, CellInLine(*this, Axis::kColumns, cell.column)).InHeader(Axis::kColumns);
}

void tsTessera::ClickRowHeader(VCellScrolledView& view, VCellPosition cell, VClic& click) {
    Press(*this, view, click, CellInLine(*this, Axis::kRows, cell.row)).InHeader(Axis::kRows);
}
