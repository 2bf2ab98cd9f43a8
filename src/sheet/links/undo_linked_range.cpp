#include "sheet/links/undo_linked_range.h"

#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"
#include "sheet/undo/follow_change.h"

tsUndoLinkedRange::tsUndoLinkedRange(tsTessera& sheet)
    : tsUndoSwap(tsUndoAction::kNone), revision_(sheet.Links().GetRevision()) {
    if (const auto& range = sheet.Links().GetRange()) range_ = range->Clone();
}

// Linked columns stay where they are when cells move among them.
void tsUndoLinkedRange::Follow(tsTessera&, const tsSheetChange& change) {
    const tsLineSpan* lines = LinesOf(change);
    if (!range_ || !lines) return;
    if (lines->axis == Axis::kRows) {
        const tsLineSpan rows = SpanAfter(range_->GetRows(), change);
        range_->SetFirstRow(rows.first);
        return range_->SetRowCount(rows.count);
    }
    const bool are_deleted = std::holds_alternative<tsDeletion>(change);
    for (const auto& column : tsLinkedColumns(range_->GetColumns())) {
        const bool has_gone =
            are_deleted && column->GetColumn() >= lines->first && column->GetColumn() <= lines->Last();
        if (has_gone) range_->RemoveColumn(*column);
    }
    range_->ShiftColumns(lines->first, are_deleted ? -lines->count : lines->count);
    if (range_->IsEmpty()) range_ = nullptr;
}

void tsUndoLinkedRange::Swap(tsTessera& sheet) {
    tsSheetLinks& links = sheet.Links();
    if (links.GetRevision() != revision_) return;
    const int32_t filled_count = links.GetRange() ? links.GetRange()->GetFilledCount() : 0;
    range_ = links.ExchangeRange(std::move(range_));
    if (range_) range_->SetCounts(range_->GetRowCount(), filled_count);
    sheet.RecalcLinkedDependents(1, kEndOfSheet);
    // Rows must not come or go in the middle of a step.
    links.RefreshLater();
    sheet.MarkChanged();
}
