#pragma once

#include <cstdint>

class tsTessera;

struct tsPrintRequest {
    bool page_setup = false;
    bool print_dialog = false;
    /// The one page to print, or that the dialog offers; 0 for the session's range.
    int32_t page = 0;
    bool with_cells = true;
};

/// Prints the print area on the sheet's session. The first use of that begins with the page set-up, unless
/// the host is printing. A cancelled dialog ends it quietly; all else throws `tsLanguageError`.
void PrintSheet(tsTessera& sheet, const tsPrintRequest& request = {});
