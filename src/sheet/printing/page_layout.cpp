/*
 * Turns paper lengths into screen pixels and divides a page into bands and body. LayOutPage takes
 * the paper, the printer's margins and the scale from the session, widens the wanted margins to
 * what the printer can reach, and takes the header and footer heights off the rest. The results
 * are in the same pixels as the sheet's lines, so they can be set against line sizes directly.
 */
#include "sheet/printing/page_layout.h"

#include <algorithm>

#include "graphics/geometry/units.h"
#include "graphics/graphics.h"
#include "graphics/painter/computing_painter.h"
#include "graphics/print/print_session.h"
#include "sheet/printing/printed_cells.h"
#include "sheet/printing/sheet_printing.h"
#include "sheet/tessera.h"

namespace {

VExtent ToPixels(VExtent paper) {
    return {PageLengthToPixels(paper.width), PageLengthToPixels(paper.height)};
}

}  // namespace

int32_t PageLengthToPixels(int32_t length) {
    constexpr double kCentimetresPerMillimetre = 0.1;
    // Adding half a unit before the division rounds to the nearest millimetre: 1270 becomes 13,
    // and 1240 becomes 12. At 96 dots per inch, 13 mm are 49.1 pixels, which are cut to 49.
    const int32_t millimetres = AddPixels(length, kUnitsPerMillimetre / 2) / kUnitsPerMillimetre;
    return TruncateToPixel(millimetres * kCentimetresPerMillimetre * gScreenDpiX / kCentimetresPerInch);
}

VExtent GetPageSize(tsTessera& sheet) {
    return ToPixels(sheet.Printing().GetPrintSession()->GetPaperSize());
}

tsPageLayout LayOutPage(const tsTessera& sheet, const tsPrintSettings& settings,
                        const VPrintSession& session) {
    const VPageRecord page = session.GetPageOfDevice();
    const VExtent paper = ToPixels(page.paper);

    // The margins keep their size on the paper when the print is scaled.
    const VPageMargins& edge = page.printer_margins;
    // One pixel more, because the conversion cuts off fractions and could otherwise end just
    // inside the strip that the printer cannot reach.
    const auto unreachable = [](int32_t length) { return PageLengthToPixels(length) + 1; };
    // At half the actual scale a wanted margin of 40 pixels becomes 80, which measures the same on
    // paper once printed. The printer's own margin is the least that is given.
    const auto margin = [&](int16_t wanted, int32_t printer_length) {
        return std::max(wanted * kActualScale / page.scale, unreachable(printer_length));
    };
    const int32_t left = margin(settings.margins.left, edge.left);
    const int32_t top = margin(settings.margins.top, edge.top);
    const int32_t width = paper.width - left - margin(settings.margins.right, edge.right);
    const int32_t height = paper.height - top - margin(settings.margins.bottom, edge.bottom);

    // The first lines of a table lie beyond its cells, and the printer has to reach them.
    const auto cells_from = [&](int32_t wanted, int32_t printer_length) {
        return std::max(wanted, unreachable(printer_length) + kBorderMargin);
    };

    VComputingPainter painter;
    // Both heights depend on the fonts, and the body can be placed only when they are known.
    const int32_t header = settings.GetHeaderHeight(sheet.Styles().fonts, painter);
    const int32_t footer = settings.GetFooterHeight(sheet.Styles().fonts, painter);
    // The bands ignore the wanted margins at top and bottom, while the body keeps to them. With a
    // paper height of 1000, margins of 80 and a header and footer of 20 each, the body gets 800
    // less the page allowance, and starts at 100 unless the printer needs more.
    return {.paper = paper,
            .bands = VRect::Signed(left, unreachable(edge.top), width,
                                   paper.height - unreachable(edge.top) - unreachable(edge.bottom)),
            .header_height = header,
            .footer_height = footer,
            .body = VRect::Signed(cells_from(left, edge.left), cells_from(top + header, edge.top),
                                  width - kPageAllowance, height - kPageAllowance - header - footer),
            .headers = GetPrintedHeaderSizes(sheet)};
}
