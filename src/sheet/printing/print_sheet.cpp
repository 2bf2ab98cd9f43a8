#include "sheet/printing/print_sheet.h"

#include <algorithm>

#include "core/scope_exit.h"
#include "host/engine/engine.h"
#include "model/formula/calc_request.h"
#include "sheet/editing/user_messages.h"
#include "sheet/printing/page_setup.h"
#include "sheet/printing/sheet_job.h"
#include "sheet/printing/sheet_pages.h"
#include "sheet/printing/sheet_printing.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"

namespace {

bool ChoosePages(tsTessera& sheet, tsSheetJob& job, int32_t offered_page) {
    if (offered_page > 0) {
        job.Session().SetFirstPage(offered_page);
        job.Session().SetLastPage(offered_page);
    }
    if (!job.RunPrintDialog()) return false;
    sheet.SetModified();
    return true;
}

}  // namespace

void PrintSheet(tsTessera& sheet, const tsPrintRequest& request) {
    sheet.EndEditing(tsEditEnd::kStore);
    tsSheetPages::RequireContent(sheet);

    const bool first_use = !sheet.Printing().FindPrintSession();
    if (first_use) sheet.SetModified();
    tsSheetJob job(sheet, sheet.Printing().HoldPrintSession());
    VPrintSession& session = job.Session();
    session.SetPrinterName(gEngine->GetCurrentPrinterName());
    if ((request.page_setup || (first_use && !gEngine->IsHostPrinting())) && !RunPageSetup(sheet)) return;

    const tsPrintSettings& settings = sheet.Printing().Settings();
    const bool counted =
        request.print_dialog || request.page > 0 || settings.UsesPageCount() || settings.compact;
    tsSheetPages pages(sheet, session, counted);
    // What somebody chooses in the dialog is for this job. Pages would be missing from a program's next one.
    const ScopeExit restore([&, first = session.GetFirstPage(), last = session.GetLastPage()] {
        if (!request.print_dialog) return;
        session.SetFirstPage(first);
        session.SetLastPage(last);
    });
    session.SetPageCount(counted ? pages.GetPageCount() : VPrintSession::kAllPages);
    if (request.print_dialog && !ChoosePages(sheet, job, request.page)) return;
    if (!job.SettleOutputFile()) return;
    // Rows may have come while either dialog was open, and the first lets the user change the paper. A
    // formula that fails is not tried again as its page is drawn: its method may insert a row each time, and
    // the last ones would be missing on paper.
    job.RequireDocument();
    const StCalcRequest calculation;
    pages.FitTo(session);

    const auto count = static_cast<uint32_t>(pages.GetPageCount());
    uint32_t first = request.page;
    uint32_t last = request.page;
    if (request.page == 0 || request.print_dialog) {
        job.TakePageRange();
        first = job.GetFirstPage();
        last = job.GetLastPage();
        if (counted && last > count) session.SetLastPage(VPrintSession::kAllPages);
    }

    for (uint32_t page = first; page <= std::min(last, count); ++page)
        pages.DrawPage(job.BeginPage(session.GetDocumentName()), static_cast<int32_t>(page),
                       request.with_cells);
    job.Finish();
    if (first > 1 || last < count) ReportDialogOutcome(sheet, true);
}
