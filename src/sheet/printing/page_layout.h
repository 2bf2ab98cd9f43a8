// How a sheet's printed page is divided, in pixels of the screen.
#pragma once

#include "graphics/geometry/rect.h"
#include "sheet/printing/print_settings.h"

namespace oldpack {
class VPrintSession;
}
class tsTessera;

/// A length in hundredths of a millimetre, rounded to whole millimetres, in pixels of the screen.
[[nodiscard]] int32_t PageLengthToPixels(int32_t length);

/// The size of the paper in the sheet's print session, which is made if there is none.
[[nodiscard]] VExtent GetPageSize(tsTessera& sheet);

/// The parts of a page.
struct tsPageLayout {
    VExtent paper;
    /// Where the header, the body and the footer lie: within the margins across, and down all that the
    /// printer reaches. The header and the footer are at its ends.
    VRect bands;
    int32_t header_height;
    int32_t footer_height;
    /// The room for the headers, the titles and the cells.
    VRect body;
    /// The width of the row headers and the height of the column headers.
    PerAxis<int32_t> headers;
};

/// Divides a page of the session's paper. `settings` have a complete style. Whether there are headers is the
/// sheet's own choice.
[[nodiscard]] tsPageLayout LayOutPage(const tsTessera& sheet, const tsPrintSettings& settings,
                                      const VPrintSession& session);
