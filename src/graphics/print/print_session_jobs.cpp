// The print session's dialogs and jobs.
#include <algorithm>

#include "graphics/print/paper_sizes.h"
#include "graphics/print/print_job.h"
#include "graphics/print/print_session.h"
#include "host/engine/engine.h"
#include "host/engine/host_call.h"
#include "host/system/system.h"

namespace oldpack {
namespace {

constexpr size_t kLongestJobName = 249;
constexpr WORD kNoLastPage = 0xFFFF;

/// Dialogs count pages in 16 bits, in which `kAllPages` is the largest number.
WORD ToDialogPage(int32_t page) {
    // The cast to unsigned turns kAllPages, -1, into 4294967295, so it comes out as 65535, as does
    // 70000; 12 stays 12.
    return static_cast<WORD>(std::min<uint32_t>(page, kNoLastPage));
}

void SetPageNumbers(PRINTDLGA& dialog, const VPrintSession& session) {
    dialog.nMinPage = 1;
    dialog.nMaxPage = ToDialogPage(session.GetPageCount());
    // Each number is limited by the one before, which keeps first <= last <= maximum. With 10
    // pages and kAllPages as the last, 65535 becomes 10.
    dialog.nToPage = std::min(ToDialogPage(session.GetLastPage()), dialog.nMaxPage);
    dialog.nFromPage = std::min(ToDialogPage(session.GetFirstPage()), dialog.nToPage);
    // Still 65535 only when neither the last page nor the count gives a smaller limit. The first
    // page then stands in for it, so the default settings show 1 to 1.
    if (dialog.nToPage == kNoLastPage) dialog.nToPage = dialog.nFromPage;

    const bool some_pages = session.GetFirstPage() != 1 || session.GetLastPage() != VPrintSession::kAllPages;
    // Without this flag the dialog opens on all pages and the numbers above are only proposals.
    if (some_pages && VSystem::GetSystemVersion() != SystemVersion::kVista) dialog.Flags |= PD_PAGENUMS;
}

void AnnouncePrintDialog() {
    constexpr int64_t kPrintDialogCode = -43200;
    CallHost(Service::kAnnounceDialog, kPrintDialogCode);
}

}  // namespace

template <class Dialog>
bool VPrintSession::RunDialog(Dialog& dialog) {
    // On a copy: before and while the dialog shows, the host's methods may reset this session.
    std::optional<VPrinter> printer = printer_;
    // The copy replaces the session's printer only when the user accepts. After true, printer_
    // holds a value, which the callers rely on.
    if (!printer || !printer->RunDialog(dialog)) return false;
    printer_ = std::move(printer);
    return true;
}

bool VPrintSession::DoPageSetupDialog() {
    if (running_job_) return false;
    // Held until the function returns, so the host's job stays taken while the dialog shows.
    const StPrinterAccess access(*this);
    if (!access || !printer_) return false;

    const VExtent paper = GetPhysicalPaperSize();
    const VPageMargins margins = GetPhysicalMargins();
    PAGESETUPDLGA dialog = {};
    dialog.hwndOwner = gSystem->GetMainWindow();
    // With these flags paper and margins are in hundredths of a millimetre, as in the page record,
    // and the dialog starts from the margins given.
    dialog.Flags = PSD_MARGINS | PSD_INHUNDREDTHSOFMILLIMETERS;
    dialog.ptPaperSize = {paper.width, paper.height};
    dialog.rtMargin = {margins.left, margins.top, margins.right, margins.bottom};
    // Has to precede RunDialog, whose copy of the printer then carries the present page.
    PutPageInRecord();
    if (!RunDialog(dialog)) return false;

    const RECT& chosen = dialog.rtMargin;
    // The user may have changed the scale, and page_.scale is the old one until ValidateSettings,
    // so ToLogical would be wrong here. At half the actual scale a chosen margin of 1000 is stored
    // as 2000.
    page_.margins = Rescaled(VPageMargins{chosen.left, chosen.top, chosen.right, chosen.bottom}, kActualScale,
                             printer_->GetScale());
    // A code without a standard size says nothing of the sheet, so the dialog's measurements go
    // into the record before ValidateSettings reads it.
    if (!PaperSizeForCode(printer_->Record().dmPaperSize))
        printer_->SetCustomPaperSize({dialog.ptPaperSize.x, dialog.ptPaperSize.y});
    ValidateSettings();
    return true;
}

bool VPrintSession::DoPrintDialog(HWND owner) {
    if (running_job_) return false;
    const StPrinterAccess access(*this);
    if (!access || !printer_) return false;

    PRINTDLGA dialog = {};
    dialog.hwndOwner = owner ? owner : gSystem->GetMainWindow();
    // A window that keeps the mouse captured would go on receiving the input meant for the dialog.
    if (::GetCapture() == dialog.hwndOwner) ::ReleaseCapture();
    dialog.Flags = PD_NOSELECTION | PD_USEDEVMODECOPIESANDCOLLATE;
    if (output_kind_ == PrintOutput::kFile) dialog.Flags |= PD_PRINTTOFILE;
    SetPageNumbers(dialog, *this);
    dialog.nCopies = static_cast<WORD>(job_.copies);
    // PD_USEDEVMODECOPIESANDCOLLATE makes the record carry the copies. The user's number comes
    // back there too, and ValidateSettings takes it into job_.
    printer_->Record().dmCopies = static_cast<short>(job_.copies);
    PutPageInRecord();
    AnnouncePrintDialog();
    if (!RunDialog(dialog)) return false;

    ValidateSettings();
    // The dialog's page numbers count only if the user chose a range; otherwise the placeholders
    // from SetPageNumbers are dropped.
    const bool some_pages = dialog.Flags & PD_PAGENUMS;
    job_.first_page = some_pages ? dialog.nFromPage : 1;
    job_.last_page = some_pages ? dialog.nToPage : kAllPages;
    const bool to_file = dialog.Flags & PD_PRINTTOFILE;
    // Only a change of destination is stored. A file that stays the destination keeps its path,
    // and kNone stays kNone while the user prints to the printer.
    if (to_file != (output_kind_ == PrintOutput::kFile))
        SetOutput(to_file ? PrintOutput::kFile : PrintOutput::kPrinter, L"");
    return true;
}

VPageRecord VPrintSession::GetPageOfDevice() const {
    VPageRecord page = page_;
    const std::optional<HDC> host_device = gEngine->GetHostPrinterDC();
    // The host's device comes first even if its handle is null; the answer is then the plain
    // settings, as when measuring fails.
    const HDC device = host_device ? *host_device : GetInfoDC();
    const std::optional<PrinterMeasures> measures = device ? MeasureDevice(device) : std::nullopt;
    if (!measures) return page;
    if (host_device) page.scale = kActualScale;
    const VRect printable(measures->printable_corner, measures->printable_size);
    page.paper = measures->paper;
    page.printer_margins = {printable.left, printable.top,
                            SubtractPixels(page.paper.width, printable.Right()),
                            SubtractPixels(page.paper.height, printable.Bottom())};
    return page;
}

VPainter* VPrintSession::StartJob(const VStringView& document_name) {
    // OpenSession is matched by the CloseSession below when no job starts, and by the one in
    // EndJob otherwise.
    if (running_job_ || !OpenSession()) return nullptr;
    running_job_ = MakeJob(document_name);
    if (running_job_) return &running_job_->Painter();
    CloseSession();
    return nullptr;
}

std::unique_ptr<VPrintJob> VPrintSession::MakeJob(const VStringView& document_name) {
    // Pages 3 to 5 give 5 + 1 - 3 = 3. The sum is done in 64 bits because a last page of INT32_MAX
    // would overflow 32.
    const uint32_t page_count = job_.last_page == kAllPages
                                    ? UINT32_MAX
                                    : static_cast<uint32_t>(int64_t{job_.last_page} + 1 - job_.first_page);
    // In the host's document the name, the session's own printer and the output file play no part.
    if (const std::optional<HDC> host_device = gEngine->GetHostPrinterDC())
        return VPrintJob::Join(*host_device, page_count);
    return VPrintJob::Start(printer_ ? printer_->CreateContext() : nullptr, page_count,
                            std::wstring(document_name.View().substr(0, kLongestJobName)),
                            output_kind_ == PrintOutput::kFile ? std::optional(output_path_) : std::nullopt);
}

bool VPrintSession::NextPage() {
    return running_job_ && running_job_->NextPage();
}

bool VPrintSession::EndJob(bool abort) {
    if (!running_job_) return false;
    const bool taken = running_job_->End(abort);
    // The job, with any device it owns, goes before the host's print job is given back. The
    // painter from StartJob dies here.
    running_job_.reset();
    CloseSession();
    return taken;
}

}  // namespace oldpack
