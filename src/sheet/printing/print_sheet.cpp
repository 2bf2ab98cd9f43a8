#include "sheet/printing/print_sheet.h"

#include <algorithm>

#include "core/scope_exit.h"
#include "host/engine/engine.h"
#include "host/plugin_strings.h"
#include "model/formula/calc_request.h"
#include "model/host_refusals.h"
#include "sheet/area_command.h"
#include "sheet/gate/user_messages.h"
#include "sheet/input/output.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/printing/page_setup.h"
#include "sheet/printing/sheet_job.h"
#include "sheet/printing/sheet_pages.h"
#include "sheet/printing/sheet_printing.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"

namespace {

/// The first job of a sheet begins with it. Where a person may not do that, the printer's own paper serves.
bool SetUpPage(tsTessera& sheet) {
    const bool is_forbidden =
        sheet.Turn().DoLocksHold() && !sheet.IsAreaCommandAllowed(area_command::kPageSetup);
    return is_forbidden || RunPageSetup(sheet);
}

}  // namespace

void PrintSheet(tsTessera& sheet, const tsPrintRequest& request) {
    const bool asks = request.dialog;
    const StOutput output(sheet);
    tsSheetPages::RequireContent(sheet);

    const bool first_use = !sheet.Printing().FindPrintSession();
    if (first_use) sheet.SetModified();
    tsSheetJob job(sheet, sheet.Printing().GetPrintSession());
    VPrintSession& session = job.Session();
    session.SetPrinterName(gEngine->GetCurrentPrinterName());
    const bool sets_up = request.page_setup || (first_use && !gEngine->IsHostPrinting());
    if (sets_up && !SetUpPage(sheet)) return;

    const tsPrintSettings& settings = sheet.Printing().Settings();
    const bool counted = asks || request.page > 0 || settings.UsesPageCount() || settings.compact;
    tsSheetPages pages(sheet, session, counted);
    // What somebody chooses in the dialog is for this job. A program's next one would lack pages, or
    // come several times.
    const ScopeExit restore(
        [&, first = session.GetFirstPage(), last = session.GetLastPage(), copies = session.GetCopies()] {
            if (!asks && request.page == 0) return;
            session.SetFirstPage(first);
            session.SetLastPage(last);
            session.SetCopies(copies);
        });
    session.SetPageCount(counted ? pages.GetPageCount() : VPrintSession::kAllPages);
    if (request.page > 0) {
        session.SetFirstPage(request.page);
        session.SetLastPage(request.page);
    }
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
    const StUnreadData unread;
    sheet.Pictures().RefreshFromSources(tsFetchedSize::kAsGiven);
    pages.FitTo(session);

    const auto count = static_cast<uint32_t>(pages.GetPageCount());
    job.TakePageRange();
    const uint32_t first = job.GetFirstPage();
    const uint32_t last = job.GetLastPage();
    job.RequirePage(count);
    if (counted && last > count) session.SetLastPage(VPrintSession::kAllPages);

    // A document of the host's own has other pages, too, and is not given up for what is missing on one.
    const bool is_hosts_document = gEngine->IsHostPrinting();
    bool prints_without = false;
    for (uint32_t page = first; page <= std::min(last, count); ++page) {
        pages.DrawPage(job.BeginPage(session.GetDocumentName()), static_cast<int32_t>(page), request.cells);
        if (prints_without || is_hosts_document || !unread.Any()) continue;
        RequireDirectly(asks, kErrorCommandFailed);
        prints_without = gEngine->Confirm(MessageText(tsMessage::kPrintWithoutAll));
        if (!prints_without) return;
    }
    job.Finish();
    RequireDirectly(prints_without || !unread.Any(), kErrorCommandFailed);
    if (first > 1 || last < count) ReportDialogOutcome(sheet, true);
}
