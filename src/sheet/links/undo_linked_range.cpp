#include "sheet/links/undo_linked_range.h"

#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"

tsUndoLinkedRange::tsUndoLinkedRange(tsTessera& sheet) : tsUndoSwap(tsUndoAction::kNone) {
    if (const auto& range = sheet.Links().GetRange()) range_ = range->Clone();
}

void tsUndoLinkedRange::Swap(tsTessera& sheet) {
    range_ = sheet.Links().ExchangeRange(std::move(range_));
    sheet.RecalcLinkedDependents(1, kEndOfSheet);
    // Rows must not come or go in the middle of a step.
    sheet.Links().RefreshLater();
    sheet.MarkChanged();
}
