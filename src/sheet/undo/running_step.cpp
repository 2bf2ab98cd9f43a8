/*
 * Collects what a running step changes, selects and shows, and puts it into effect in End. Each
 * changed or shown cell is stored with the count of moves before it, by which it is followed to
 * its present place. End fits the rows, then selects or shows, then tells the host, and last
 * recalculates volatile cells; on the way it checks again that the document is still open, and
 * stops if not.
 */
#include "sheet/undo/running_step.h"

#include <ranges>
#include <utility>

#include "model/formula/own_changes.h"
#include "sheet/content/fit_rows.h"
#include "sheet/events/host_hooks.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

StRunningStep::StRunningStep(tsTessera& sheet)
    : sheet_(sheet),
      moves_(sheet),
      former_selection_(sheet.GetSelection(), sheet.GetCurrentCell()),
      is_heard_(sheet.Turn().AreMethodsCalled() && FindEventMethod(sheet, tsHostEvent::kCellChanged)) {}

bool StRunningStep::Keeps(tsCellPosition cell) const {
    // The cell of which the host is being told may be overwritten, and so may the others while no
    // program is at work or own changes are under way.
    if (cell == told_ || !sheet_.Turn().IsProgramAtWork() || StOwnChanges::AreUnderWay()) return false;
    const tsCellData* data = sheet_.GetCellData(cell);
    return data && data->GetAuthor() == tsAuthor::kPerson;
}

void StRunningStep::Select(VCellRangeList ranges, tsCellPosition current) {
    selection_ = std::move(ranges);
    selected_ = current;
    // A cell shown before the selection no longer counts; one shown after it takes the place of
    // the current cell given here.
    shown_.reset();
}

std::vector<tsCellPosition> StRunningStep::FindCells() const {
    std::vector<tsCellPosition> cells;
    cells.reserve(cells_.size());
    // The last that the edit has changed came back first.
    for (const auto& [cell, move_count] : cells_ | std::views::reverse) {
        if (const std::optional<tsCellPosition> now = moves_.Follow(cell, move_count)) cells.push_back(*now);
    }
    return cells;
}

void StRunningStep::End() {
    if (!moves_.IsStillOpen()) return;
    VCellRangeList cells;
    for (const tsCellPosition cell : FindCells()) cells.push_back(tsRange::OfCell(cell));
    GrowRowsToFit(sheet_, std::move(cells));
    const std::optional<tsCellPosition> shown =
        shown_ ? moves_.Follow(shown_->cell, shown_->move_count) : std::nullopt;
    if (!selection_.empty()) {
        sheet_.SetSelectionList(std::move(selection_), SelectionChange::kReplace, shown.value_or(selected_),
                                RedrawMode::kNow);
        sheet_.ScrollToCurrentCell();
    } else if (shown) {
        sheet_.SetCurrentCell(*shown, ScrollIntoView::kYes, RedrawMode::kInvalidate);
    }
    if (!moves_.IsStillOpen()) return;
    if (is_heard_) {
        // The places are looked up afresh, so that moves made since the rows were fitted are
        // followed too.
        for (const tsCellPosition cell : FindCells()) sheet_.NoteChangedCell(cell);
        sheet_.SendCellChangedEvents();
    }
    // The methods may have changed what these read.
    if (moves_.IsStillOpen()) sheet_.RecalcVolatileCells();
}
