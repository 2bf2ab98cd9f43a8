// How a sheet's printed page is divided, in pixels of the screen.
#pragma once

#include "graphics/geometry/rect.h"
#include "sheet/printing/print_settings.h"

namespace oldpack {
class VPrintSession;
}
class tsTessera;

/// From hundredths of a millimetre, rounded to whole millimetres, to pixels of the screen.
[[nodiscard]] int32_t PageLengthToPixels(int32_t length);

/// The paper of the sheet's print session, which this makes.
[[nodiscard]] VExtent GetPageSize(tsTessera& sheet);

struct tsPageLayout {
    VExtent paper;
    /// Across, the margins; down, all that the printer reaches. The header and the footer lie at its ends.
    VRect bands;
    int32_t header_height;
    int32_t footer_height;
    /// For the headers, the titles and the cells.
    VRect body;
    /// The width of the row headers and the height of the column headers.
    PerAxis<int32_t> headers;
};

/// With the settings' style, which is complete, and the sheet's own choice of headers.
[[nodiscard]] tsPageLayout LayOutPage(const tsTessera& sheet, const tsPrintSettings& settings,
                                      const VPrintSession& session);
