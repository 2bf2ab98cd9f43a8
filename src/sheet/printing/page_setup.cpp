/*
 * Runs the page set-up dialog on the sheet's print session and carries the margins there and back.
 * The sheet keeps them in pixels and the session as paper lengths, so they are converted before
 * the dialog and again after it. The sheet's settings change only if the user accepts and the same
 * document is still open.
 */
#include "sheet/printing/page_setup.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "graphics/geometry/units.h"
#include "graphics/graphics.h"
#include "graphics/print/print_session.h"
#include "sheet/content/open_document.h"
#include "sheet/gate/user_messages.h"
#include "sheet/printing/page_layout.h"
#include "sheet/printing/sheet_printing.h"
#include "sheet/tessera.h"

namespace {

/// In hundredths of a millimetre, rounded to whole millimetres.
int32_t ToLength(int16_t pixels) {
    // At 96 dots per inch, 48 pixels are 12.7 mm, which gives 13 mm or 1300.
    return std::lround(pixels * kMillimetresPerInch / gScreenDpiX) * kUnitsPerMillimetre;
}

// Capped before the cast, as a longer length would not fit the 16 bits of a margin.
int16_t ToPixels(int32_t length) {
    return static_cast<int16_t>(
        std::min<int32_t>(PageLengthToPixels(length), std::numeric_limits<int16_t>::max()));
}

}  // namespace

bool RunPageSetup(tsTessera& sheet) {
    const tsOpenDocument document(sheet);
    // Shares ownership, so the session outlives the dialog even if the sheet lets go of it
    // meanwhile.
    const std::shared_ptr<VPrintSession> held = sheet.Printing().GetPrintSession();
    VPrintSession& session = *held;
    tsPrintMargins& margins = sheet.Printing().Settings().margins;
    session.SetPhysicalMargins({.left = ToLength(margins.left),
                                .top = ToLength(margins.top),
                                .right = ToLength(margins.right),
                                .bottom = ToLength(margins.bottom)});

    // The document is checked after the dialog, since it may be replaced while that is open. In
    // that case the choice counts as not accepted, and no margin is written.
    const bool accepted = session.DoPageSetupDialog() && document.IsStillInSheet();
    if (accepted) {
        const VPageMargins chosen = session.GetPhysicalMargins();
        margins = {ToPixels(chosen.left), ToPixels(chosen.top), ToPixels(chosen.right),
                   ToPixels(chosen.bottom)};
        sheet.MarkChanged();
    }
    ReportDialogOutcome(sheet, accepted);
    return accepted;
}
