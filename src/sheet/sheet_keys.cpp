// What the sheet does with the focus, and with the keys that it gets, itself or from its editors.

#include "core/framework.h"
#include "core/may_run_host.h"
#include "host/engine/engine.h"
#include "sheet/area_command.h"
#include "sheet/content/open_document.h"
#include "sheet/controls/cell_control.h"
#include "sheet/editing/clear_cells.h"
#include "sheet/gate/user_actions.h"
#include "sheet/gate/user_messages.h"
#include "sheet/input/cell_text_edit.h"
#include "sheet/input/key_scrolling.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"
#include "views/grid/next_cell.h"
#include "views/input/key_switch.h"

namespace {

using enum KeyResult;

/// With Ctrl, an arrow moves pictures by this many pixels.
constexpr int32_t kLargePictureStep = 10;
/// A key passes so many cells that the host refuses. Where it refuses all of a large sheet, that has to end.
constexpr int kMostRefusals = 256;

struct Arrow {
    Axis axis;
    int32_t step;
};

std::optional<Arrow> ArrowOf(const VKeySwitch& key) {
    switch (key.GetKey()) {
        case key::kLeft: return Arrow{Axis::kColumns, -1};
        case key::kRight: return Arrow{Axis::kColumns, 1};
        case key::kUp: return Arrow{Axis::kRows, -1};
        case key::kDown: return Arrow{Axis::kRows, 1};
        default: return std::nullopt;
    }
}

/// Tab with Ctrl or Alt moves the host's focus.
std::optional<KeyResult> FocusMoveOf(const VKeySwitch& key) {
    if (key.GetKey() != key::kTab || !(key.IsControlKeyDown() || key.IsAltKeyDown())) return std::nullopt;
    return key.IsShiftKeyDown() ? kFocusPrevious : kFocusNext;
}

bool MayBeShortcut(const VKeySwitch& key) {
    return key.IsControlKeyDown() || key.IsAltKeyDown() ||
           (key.GetKey() >= key::kF1 && key.GetKey() <= key::kF12);
}

/// One press of a key in a sheet.
class KeyPress {
public:
    KeyPress(tsTessera& sheet, const VKeySwitch& key) : sheet_(sheet), editor_(sheet.Editor()), key_(key) {}

    /// A key that leads to a cell which the host refuses is pressed again, until it comes round.
    MAY_RUN_HOST KeyResult Handle() {
        const KeyResult result = HandleOnce();
        const tsCellPosition first_refused = sheet_.GetCurrentCell();
        for (int refusals = 0; std::exchange(led_to_refusal_, false) && refusals < kMostRefusals;
             ++refusals) {
            if (editor_.OfferKeyToHost(key_)) break;
            HandleOnce();
            if (sheet_.GetCurrentCell() == first_refused) break;
        }
        return result;
    }

private:
    MAY_RUN_HOST KeyResult HandleOnce() {
        if (key_.GetCharacter() == L'=' && key_.GetModifiers() == KeyModifiers{.control = true})
            return Recalculate();
        if (sheet_.Pictures().CountSelected() > 0) return HandleForPictures();
        if (editor_.IsOpen() && EndEdit()) return kHandled;
        if (Scroll()) return kHandled;
        return IsNavigationKey() ? Navigate() : HandleForCurrentCell();
    }

    MAY_RUN_HOST KeyResult Recalculate() {
        editor_.FinishEntry();
        if (sheet_.IsCommandEnabled(area_command::kRecalculate)) {
            sheet_.Recalculate(tsRecalculation::kAll);
            return kHandled;
        }
        const bool for_host = gEngine->KeepsKeysOfDisabledCommands() &&
                              !sheet_.IsAreaCommandAllowed(area_command::kRecalculate);
        return for_host ? kNotHandled : kHandled;
    }

    KeyResult HandleForPictures() {
        tsPictureList& pictures = sheet_.Pictures();
        if (const std::optional<Arrow> arrow = ArrowOf(key_)) {
            const int32_t step = arrow->step * (key_.IsControlKeyDown() ? kLargePictureStep : 1);
            pictures.MoveSelected(arrow->axis == Axis::kColumns ? VPoint{step, 0} : VPoint{0, step},
                                  tsNudge::kYes);
            return kHandled;
        }
        if (key_.GetKey() == key::kBackspace || key_.GetKey() == key::kDelete) {
            pictures.DeleteSelected();
            return kHandled;
        }
        if (const std::optional<KeyResult> move = FocusMoveOf(key_)) return *move;
        if (key_.GetKey() == key::kTab && pictures.SelectOnly(nullptr)) sheet_.Invalidate();
        return kNotHandled;
    }

    /// Escape and Enter. False when the key, which Enter may have turned into another, goes on.
    MAY_RUN_HOST bool EndEdit() {
        if (key_.GetKey() == key::kEscape) {
            editor_.CancelEntry();
            return true;
        }
        if (key_.GetKey() != key::kEnter) return false;
        const tsEnterAction action = sheet_.Settings().enter_action;
        const bool leads_on = action == tsEnterAction::kTab || action == tsEnterAction::kReturn;
        if (leads_on) {
            const KeyCode code = action == tsEnterAction::kTab ? key::kTab : key::kReturn;
            key_ = VKeySwitch(0, code, key_.GetModifiers());
            if (IsNavigationKey() && sheet_.Options().selection_mode != SelectionKind::kNothing) return false;
        }
        editor_.FinishEntry();
        return !leads_on;
    }

    MAY_RUN_HOST bool Scroll() {
        const KeyCode code = key_.GetKey();
        const tsSheetEnd end =
            code == key::kHome || code == key::kPageUp ? tsSheetEnd::kFirst : tsSheetEnd::kLast;
        if (code == key::kPageUp || code == key::kPageDown) {
            ScrollPageTowards(sheet_, end);
            return true;
        }
        if (code != key::kHome && code != key::kEnd) return false;

        sheet_.StoreEntry();
        if (!key_.IsControlKeyDown()) {
            ScrollRowsTo(sheet_, end);
        } else if (end == tsSheetEnd::kFirst) {
            ScrollToOrigin(sheet_);
        } else {
            GoToLastUsedCell(sheet_);
        }
        return true;
    }

    // ---- Keys that act on the current cell

    MAY_RUN_HOST KeyResult HandleForCurrentCell() {
        if (WalksFixedSelection()) {
            StPlace ahead(sheet_, FindCellAhead());
            if (editor_.FinishEntryBefore(ahead)) GoTo(ahead.NowOrNext());
            return kHandled;
        }
        if (editor_.GetActiveTextEditor() || !sheet_.HasCurrentCell()) return kNotHandled;

        if (IsForControl() && WorkControl(sheet_, key_)) return kHandled;
        if (key_.GetKey() == key::kBackspace) {
            editor_.EditCellErased();
        } else if (key_.GetKey() == key::kDelete) {
            LeaveHiddenSelection(sheet_);
            EmptySelection(sheet_);
        } else if (StartsEditing()) {
            editor_.EditCellWithKey(key_);
        } else if (MayBeShortcut(key_)) {
            return kNotHandled;
        }
        return kHandled;
    }

    [[nodiscard]] bool StartsEditing() const {
        const int32_t action = key_.GetKey() == key::kEnter ? edit_start::kEnter
                               : TypesCharacter(key_)       ? edit_start::kTyping
                                                            : 0;
        return !key_.IsControlKeyDown() && (sheet_.Settings().edit_start_actions & action) != 0;
    }

    /// Delete means all selected cells.
    [[nodiscard]] bool IsForControl() const {
        const tsCellData* content = sheet_.GetCellData(sheet_.GetCurrentCell());
        if (!content || !content->HasCellControl(sheet_)) return false;
        return key_.GetKey() == key::kBackspace || StartsEditing() ||
               (key_.GetKey() == key::kDelete && sheet_.ClassifySelection() == SelectionKind::kOneCell);
    }

    // ---- Keys that move it

    [[nodiscard]] bool IsNavigationKey() const {
        const int32_t action = ArrowOf(key_)                   ? allowed_action::kArrows
                               : key_.GetKey() == key::kTab    ? allowed_action::kTab
                               : key_.GetKey() == key::kReturn ? allowed_action::kReturn
                                                               : 0;
        return (sheet_.Settings().allowed_actions & action) != 0;
    }

    /// A user who may not select at all still walks through the cells that the host's program has selected.
    [[nodiscard]] bool WalksFixedSelection() const {
        const SelectionKind kind = sheet_.ClassifySelection();
        return (key_.GetKey() == key::kTab || key_.GetKey() == key::kReturn) &&
               sheet_.Settings().allowed_actions == 0 && kind != SelectionKind::kNothing &&
               kind != SelectionKind::kOneCell;
    }

    MAY_RUN_HOST KeyResult Navigate() {
        if (sheet_.Options().selection_mode == SelectionKind::kNothing) return kNotHandled;
        const StPlace before(sheet_, sheet_.GetCurrentCell());
        const tsCellPosition next = FindCellAhead();
        StPlace ahead(sheet_, next);
        if (!editor_.FinishEntryBefore(ahead)) return Arrive();
        if (const std::optional<KeyResult> move = FocusMoveOf(key_)) return *move;
        if (key_.GetKey() == key::kReturn) sheet_.PersonsPlace().entry_refused = false;
        // A method has sorted the line into a hidden one. What is typed next would go into another unnoticed.
        const tsCellPosition meant = ahead.NowOrNext();
        if (meant.IsCell() && meant != next && FindShownNear(sheet_, meant) != meant)
            AlertUser(sheet_, tsMessage::kRecordsHaveMoved);
        GoTo(next.IsCell() ? FindShownNear(sheet_, ahead.NowOrNext()) : kNoCell);
        return sheet_.GetCurrentCell() == before.Now() ? kHandled : Arrive();
    }

    MAY_RUN_HOST KeyResult Arrive() {
        editor_.CurrentCellMoved();
        led_to_refusal_ = sheet_.PersonsPlace().entry_refused;
        return kHandled;
    }

    /// `kNoCell` for a key that leads to none.
    [[nodiscard]] tsCellPosition FindCellAhead() const {
        if (const std::optional<Arrow> arrow = ArrowOf(key_)) {
            const std::optional<Axis> whole_lines = LineAxisOf(sheet_.Options().selection_mode);
            const tsCellPosition cell = sheet_.GetCurrentCell();
            const std::optional<int32_t> line = NextLine(*arrow, cell[arrow->axis]);
            if (!line || (whole_lines && whole_lines != arrow->axis)) return kNoCell;
            return tsCellPosition::Along(arrow->axis, *line, std::max(cell[Across(arrow->axis)], 1));
        }
        const bool walks =
            key_.GetKey() == key::kReturn || (key_.GetKey() == key::kTab && !FocusMoveOf(key_));
        return walks ? FindNextCell(sheet_, GetWalk(), key_.IsShiftKeyDown() ? -1 : 1) : kNoCell;
    }

    [[nodiscard]] VCellMove GetWalk() const {
        return {.axis = key_.GetKey() == key::kTab ? Axis::kColumns : Axis::kRows,
                .scroll = ScrollIntoView::kNo};
    }

    /// An arrow leaves the selection, and the other keys walk through it. They begin one where there is none.
    void GoTo(tsCellPosition cell) {
        if (ArrowOf(key_)) {
            if (cell.IsCell()) sheet_.SelectCell(cell, SelectionChange::kReplace, cell, RedrawMode::kNow);
        } else if (cell.IsCell()) {
            sheet_.SetCurrentCell(cell, ScrollIntoView::kNo, RedrawMode::kNow);
        } else if (key_.IsShiftKeyDown()) {
            sheet_.MoveToPreviousCell(GetWalk(), RedrawMode::kNow);
        } else {
            sheet_.MoveToNextCell(GetWalk(), RedrawMode::kNow);
        }
        sheet_.ScrollToCurrentCell();
    }

    /// The next shown line, unless that is beyond the grid, or leads from the scrolling lines into the frozen
    /// ones.
    [[nodiscard]] std::optional<int32_t> NextLine(Arrow arrow, int32_t from) const {
        const VGridLines& lines = sheet_.Lines(arrow.axis);
        if (arrow.step > 0 ? from >= lines.GetShownCount() : from <= 1) return std::nullopt;
        const int32_t line = lines.SkipHidden(from + arrow.step, arrow.step);
        if (line < 1 || line > lines.GetShownCount()) return std::nullopt;

        const bool enters_frozen =
            IsFrozenLine(sheet_, arrow.axis, line) && !IsFrozenLine(sheet_, arrow.axis, from);
        return enters_frozen ? std::nullopt : std::optional(line);
    }

    tsTessera& sheet_;
    tsSheetEditor& editor_;
    VKeySwitch key_;
    bool led_to_refusal_ = false;
};

/// The entry bar, a cell's editor, or any other frame that is not a sheet.
bool IsOtherKind(const VFrame* frame) {
    return frame && frame->GetKind() != tsTessera::kKind;
}

}  // namespace

KeyResult tsTessera::KeyDown(VKeySwitch& key) {
    if (editor_->OfferKeyToHost(key) || editor_->TypeKey(key)) return kHandled;
    // Idle time does so too, but somebody may type ahead.
    if (!HasCurrentCell()) ReplaceLostCurrentCell(*this);
    const KeyResult result = KeyPress(*this, key).Handle();
    // Like a click, any key may have changed what can be undone, copied or cleared.
    if (tsSheetOwner* area = GetArea()) area->RequestCommandUpdate();
    return result;
}

// ---- Editing by hand, and the focus

bool tsTessera::IsEditing() const {
    return editor_->IsOpen();
}

tsCellPosition tsTessera::GetEditedCell() const {
    return IsEditing() ? editor_->GetCell() : kNoCell;
}

bool tsTessera::HasKeyboard() const {
    const tsSheetOwner* area = GetArea();
    return (IsActive() || focus_kept_) && (!area || area->HasFocus());
}

void tsTessera::StoreEntry() {
    if (Turn().EndsTyping()) editor_->FinishEntry();
}

void tsTessera::FinishFormula() {
    editor_->FinishFormula();
}

void tsTessera::UpdateEntryBar() {
    editor_->UpdateEntryBar();
}

void tsTessera::GainFocus() {
    VCellView::GainFocus();
    if (!focus_kept_) {
        CallHostAreaEvent(tsHostEvent::kFocusGained);
        Invalidate();
    }
    focus_kept_ = false;
    editor_->ResumeTyping();
}

void tsTessera::LoseFocus(VFrame* next) {
    VCellView::LoseFocus(next);
    if (ready_) RequestRedraw();
    if (IsOtherKind(next)) {
        focus_kept_ = true;
        return;
    }
    editor_->FinishEntry();
    CallHostAreaEvent(tsHostEvent::kFocusLost);
}

void tsTessera::FocusChanged(VFrame* /*previous*/, VFrame* next) {
    if (IsOtherKind(next)) return;
    focus_kept_ = false;
    Invalidate(IsEditing() ? RedrawMode::kInvalidate : RedrawMode::kNow);
}

void tsTessera::ActivateChanged(bool active) {
    VCellView::ActivateChanged(active);
    // The current cell has its frame in the active window only.
    Invalidate();
    CallHostAreaEvent(active ? tsHostEvent::kFocusGained : tsHostEvent::kFocusLost);
}
