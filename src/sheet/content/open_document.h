#pragma once

#include "sheet/content/sheet_document.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"

/// The document that a sheet has now. A method of the host may open another one or close the form whenever it
/// has its turn, and what has been begun before is not meant for that. The sheet outlives a form that closes
/// in the midst of a command, but nobody keeps its document then.
class tsOpenDocument {
public:
    explicit tsOpenDocument(const tsTessera& sheet)
        : sheet_(sheet), number_(sheet.Document().serial_number) {}

    [[nodiscard]] bool IsStillOpen() const {
        const tsSheetOwner* area = sheet_.GetArea();
        return IsStillInSheet() && !(area && area->HasClosed());
    }
    /// Also after the form has closed. Whoever saves or prints the document asks this, as it may lie nowhere
    /// else.
    [[nodiscard]] bool IsStillInSheet() const {
        return !sheet_.IsClosing() && sheet_.Document().serial_number == number_;
    }

private:
    const tsTessera& sheet_;
    uint32_t number_;
};
