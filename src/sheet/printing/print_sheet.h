#pragma once

#include <cstdint>

#include "core/may_run_host.h"

class tsTessera;

/// How a sheet is to be printed.
struct tsPrintRequest {
    bool page_setup = false;  ///< Begins with the page set-up.
    bool dialog = false;
    int32_t page =
        0;  ///< The page that the dialog offers or that is printed alone; 0 for the session's range.
    bool cells = true;  ///< Without them, a page has its texts, titles, borders and pictures.
};

/// Prints the print area on the sheet's session. The first use of that begins with the page set-up, unless
/// the host is printing. A cancelled dialog ends it quietly; all else throws `tsLanguageError`.
MAY_RUN_HOST void PrintSheet(tsTessera& sheet, const tsPrintRequest& request = {});
