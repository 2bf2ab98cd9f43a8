/*
 * Brings back the linked range as it was before it lost columns or ended. The constructor clones
 * the range and notes the revision of the links. Run moves the clone past later insertions and
 * deletions, adds a step for the way back, and puts the clone in place.
 */
#include "sheet/links/undo_linked_range.h"

#include "sheet/content/follow_change.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

namespace {

/// Linked columns stay where they are when cells move among them.
void Follow(tsLinkedRange& range, const tsSheetChange& change) {
    // Rows move and resize the range as a whole, while columns are treated one by one.
    const tsLineSpan& lines = *LinesOf(change);
    if (lines.axis == Axis::kRows) {
        const tsLineSpan rows = SpanAfter(range.GetRows(), change);
        range.SetFirstRow(rows.first);
        return range.SetRowCount(rows.count);
    }
    const bool are_deleted = std::holds_alternative<tsDeletion>(change);
    // The loop goes over a copy of the list, since RemoveColumn changes the original. Deleting
    // columns 4 and 5 removes those linked there, then passes a shift of -2 from column 4.
    for (const auto& column : tsLinkedColumns(range.GetColumns())) {
        if (are_deleted && column->GetColumn() >= lines.first && column->GetColumn() <= lines.Last())
            range.RemoveColumn(*column);
    }
    range.ShiftColumns(lines.first, are_deleted ? -lines.count : lines.count);
}

}  // namespace

tsUndoLinkedRange::tsUndoLinkedRange(tsTessera& sheet)
    : tsUndo(tsUndoAction::kNone), revision_(sheet.Links().GetRevision()) {
    if (const auto& range = sheet.Links().GetRange()) range_ = range->Clone();
}

std::optional<tsMessage> tsUndoLinkedRange::Run(tsTessera& sheet) {
    tsSheetLinks& links = sheet.Links();
    if (links.GetRevision() != revision_) return {};
    for (const tsSheetChange& change : sheet.UndoMgr().ChangesSince(*this)) {
        if (range_) Follow(*range_, change);
    }
    if (range_ && range_->IsEmpty()) range_ = nullptr;
    // This must come before the exchange, because the new step clones the range that is still in
    // place.
    sheet.UndoMgr().Add<tsUndoLinkedRange>();
    // The clone's filled count dates from when the step was made, so the present range's count
    // replaces it.
    if (range_ && links.GetRange())
        range_->SetCounts(range_->GetRowCount(), links.GetRange()->GetFilledCount());
    links.ExchangeRange(std::move(range_));
    sheet.RecalcLinkedDependents(1, kEndOfSheet);
    // Rows must not come or go in the middle of a step.
    links.RefreshLater();
    sheet.MarkChanged();
    return {};
}
