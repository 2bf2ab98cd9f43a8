#include "sheet/links/undo_linked_range.h"

#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"

tsUndoLinkedRange::tsUndoLinkedRange(tsTessera& sheet)
    : tsUndoSwap(tsUndoAction::kNone), revision_(sheet.Links().GetRevision()) {
    if (const auto& range = sheet.Links().GetRange()) range_ = range->Clone();
}

void tsUndoLinkedRange::Swap(tsTessera& sheet) {
    tsSheetLinks& links = sheet.Links();
    if (links.GetRevision() != revision_) return;
    const int32_t filled_count = links.GetRange() ? links.GetRange()->GetFilledCount() : 0;
    range_ = links.ExchangeRange(std::move(range_));
    if (range_) range_->FitRows(range_->GetRowCount(), filled_count);
    sheet.RecalcLinkedDependents(1, kEndOfSheet);
    // Rows must not come or go in the middle of a step.
    links.RefreshLater();
    sheet.MarkChanged();
}
