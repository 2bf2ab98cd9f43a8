#include "sheet/printing/print_sheet.h"

#include <algorithm>

#include "core/scope_exit.h"
#include "host/engine/engine.h"
#include "model/formula/calc_request.h"
#include "sheet/gate/user_messages.h"
#include "sheet/printing/page_setup.h"
#include "sheet/printing/sheet_job.h"
#include "sheet/printing/sheet_pages.h"
#include "sheet/printing/sheet_printing.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"

void PrintSheet(tsTessera& sheet, tsPrintMode mode) {
    const bool asks = mode == tsPrintMode::kWithDialog;
    sheet.EndEditing(tsEditEnd::kStore);
    tsSheetPages::RequireContent(sheet);

    const bool first_use = !sheet.Printing().FindPrintSession();
    if (first_use) sheet.SetModified();
    tsSheetJob job(sheet, sheet.Printing().HoldPrintSession());
    VPrintSession& session = job.Session();
    session.SetPrinterName(gEngine->GetCurrentPrinterName());
    if (first_use && !gEngine->IsHostPrinting() && !RunPageSetup(sheet)) return;

    const tsPrintSettings& settings = sheet.Printing().Settings();
    const bool counted = asks || settings.UsesPageCount() || settings.compact;
    tsSheetPages pages(sheet, session, counted);
    // What somebody chooses in the dialog is for this job. Pages would be missing from a program's next one.
    const ScopeExit restore([&, first = session.GetFirstPage(), last = session.GetLastPage()] {
        if (!asks) return;
        session.SetFirstPage(first);
        session.SetLastPage(last);
    });
    session.SetPageCount(counted ? pages.GetPageCount() : VPrintSession::kAllPages);
    if (asks) {
        if (!job.RunPrintDialog()) return;
        sheet.SetModified();
    }
    if (!job.SettleOutputFile()) return;
    // Rows may have come while either dialog was open, and the first lets the user change the paper. A
    // formula that fails is not tried again as its page is drawn: its method may insert a row each time, and
    // the last ones would be missing on paper.
    job.RequireDocument();
    const StCalcRequest calculation;
    pages.FitTo(session);

    const auto count = static_cast<uint32_t>(pages.GetPageCount());
    job.TakePageRange();
    const uint32_t first = job.GetFirstPage();
    const uint32_t last = job.GetLastPage();
    if (counted && last > count) session.SetLastPage(VPrintSession::kAllPages);

    for (uint32_t page = first; page <= std::min(last, count); ++page)
        pages.DrawPage(job.BeginPage(session.GetDocumentName()), static_cast<int32_t>(page));
    job.Finish();
    if (first > 1 || last < count) ReportDialogOutcome(sheet, true);
}
