/*
 * Counts the scopes that are replacing a sheet's document, and has the last one tell the host of
 * the new one.
 */
#include "sheet/content/replacing_document.h"

StReplacingDocument::StReplacingDocument(tsTessera& sheet) : sheet_(&sheet), former_(sheet) {
    ++sheet.Document().replacements;
}

StReplacingDocument::~StReplacingDocument() {
    // The count goes down first, as it must even when the sheet has kept its document.
    if (!sheet_ || --sheet_->Document().replacements > 0 || former_.IsStillInSheet()) return;
    try {
        const tsOpenDocument document(*sheet_);
        sheet_->CallHostAreaEvent(tsHostEvent::kCurrentCellChanged, sheet_->GetCurrentCell());
        if (document.IsStillOpen()) sheet_->CallHostAreaEvent(tsHostEvent::kSelectionChanged);
    } catch (const std::exception&) {
        // There is no memory to tell it.
    }
}
