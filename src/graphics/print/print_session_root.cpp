/*
 * Holds the page and job settings, converts them when the scale changes, and counts nested claims
 * on the host's print job. Changes to the paper or the whole page end in SyncWithPrinter, which is
 * virtual: a derived session first brings its printer in step, then the version here clamps the
 * margins and checks whether the page still matches the stored one.
 */
#include "graphics/print/print_session_root.h"

#include "graphics/geometry/units.h"
#include "graphics/graphics.h"
#include "host/engine/engine.h"

namespace oldpack {
namespace {

constexpr size_t kLongestDocumentName = 255;
constexpr int32_t kDefaultMarginStep = 500;

int32_t NextMarginStep(int32_t length) {
    // Goes strictly upward: 420 gives 500, but 500 gives 1000 and 0 gives 500.
    return AddPixels(length, kDefaultMarginStep) / kDefaultMarginStep * kDefaultMarginStep;
}

int32_t LengthOfPixels(int32_t pixels) {
    return TruncateToPixel(kUnitsPerCentimetre * (pixels * kCentimetresPerInch / gScreenDpiX));
}

}  // namespace

bool VPrintSession_Root::OpenPrinterAccess(bool take_job) {
    // Only the outermost claim asks the host, so take_job has no effect in a nested one. A refusal
    // leaves the count as it was and must not be closed.
    if (access_count_ == 0 && !gEngine->OpenHostPrintJob(take_job).granted) return false;
    ++access_count_;
    return true;
}

void VPrintSession_Root::ClosePrinterAccess() {
    if (access_count_ > 0 && --access_count_ == 0) gEngine->CloseHostPrintJob();
}

void VPrintSession_Root::ChangeJob(int32_t& setting, int32_t value) {
    setting = value;
    from_printer_ = false;
}

void VPrintSession_Root::SetDocumentName(const VStringView& name) {
    document_name_ = name.View().substr(0, kLongestDocumentName);
}

void VPrintSession_Root::SetPageRecord(const VPageRecord& page) {
    // Taken as physical lengths while the old scale still applies, then made logical again with
    // the new one, which is why page_.scale is settled in between.
    const VPageMargins unreachable = GetPhysicalPrinterMargins();
    page_ = page;
    if (page_.scale <= 0) page_.scale = kActualScale;
    page_.printer_margins = WiderMargins(page.printer_margins, ToLogical(unreachable));
    from_printer_ = false;
    SyncWithPrinter();
}

void VPrintSession_Root::SetScale(int32_t percent) {
    if (percent <= 0 || percent > INT16_MAX) return;
    // The old scale is needed for all three conversions, so it is replaced last. From 100 to 50
    // percent, a width of 21000 becomes 42000.
    page_.paper = Rescaled(page_.paper, page_.scale, percent);
    page_.printer_margins = Rescaled(page_.printer_margins, page_.scale, percent);
    page_.margins = Rescaled(page_.margins, page_.scale, percent);
    page_.scale = static_cast<int16_t>(percent);
}

VExtent VPrintSession_Root::GetPrintableSize() const {
    const VPageMargins& edge = page_.printer_margins;
    return {SubtractPixels(page_.paper.width, AddPixels(edge.left, edge.right)),
            SubtractPixels(page_.paper.height, AddPixels(edge.top, edge.bottom))};
}

void VPrintSession_Root::SetPaperSizeInPixels(VExtent size) {
    page_.paper_code = kCustomPaper;
    page_.paper = {LengthOfPixels(size.width), LengthOfPixels(size.height)};
    from_printer_ = false;
    SyncWithPrinter();
}

bool VPrintSession_Root::MarginsWithinPrinter() const {
    // The margins lie within the printer's when widening them changes nothing.
    return WiderMargins(page_.margins, page_.printer_margins) == page_.margins;
}

void VPrintSession_Root::ClampMargins() {
    page_.margins = WiderMargins(page_.margins, page_.printer_margins);
}

void VPrintSession_Root::SyncWithPrinter() {
    ClampMargins();
    VPageRecord stored = stored_page_;
    // The printer's margins are not stored.
    stored.printer_margins = page_.printer_margins;
    // Once the page differs from the stored one, the records kept for other platforms no longer
    // describe it and are dropped. Changing the page back does not restore them.
    if (!stored_page_valid_ || SameRecord(stored, page_)) return;
    foreign_records_.clear();
    stored_page_valid_ = false;
}

void VPrintSession_Root::ResetToDefaults() {
    page_ = {};
    page_.paper_code = kNoPaper;
    job_ = {};
    // Fills in the printer's margins, from which the defaults below are derived.
    SyncWithPrinter();
    const VPageMargins& edge = page_.printer_margins;
    page_.margins = {NextMarginStep(edge.left), NextMarginStep(edge.top), NextMarginStep(edge.right),
                     NextMarginStep(edge.bottom)};
}

void VPrintSession_Root::ClearSettings() {
    // The margins alone survive. Unlike ResetToDefaults, this does not sync with the printer.
    const VPageMargins margins = page_.margins;
    page_ = {};
    page_.margins = margins;
    job_ = {};
    from_printer_ = false;
    stored_page_valid_ = false;
    foreign_records_.clear();
}

}  // namespace oldpack
