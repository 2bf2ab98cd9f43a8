/*
 * Keeps the page settings and the printer's DEVMODE record in step, and stores that record along
 * with the settings. The flag from_printer_ gives the direction: when it is set, SyncWithPrinter
 * reads the page from the record, otherwise it writes the page into the record and has the driver
 * check it. ValidateSettings sets the flag; the root's job setters and SetPageRecord clear it. The
 * context for measuring is made on demand and dropped by each sync and by a change of printer
 * name, scale or orientation.
 */
#include "graphics/print/print_session.h"

#include <cstring>
#include <utility>

#include "graphics/print/print_job.h"
#include "values/streams/stream.h"
#include "values/strings/byte_string.h"

namespace oldpack {
namespace {

constexpr int32_t kLongestPrinterName = 254;
constexpr size_t kLongestOutputPath = 255;
/// The public fields of a printer's record are what documents store.
constexpr int32_t kStoredRecordSize = 156;
// The record is copied to and from streams as raw bytes, so its size in memory has to be the
// stored one.
static_assert(sizeof(DEVMODEA) == kStoredRecordSize);
/// The version of the stored form that has a spare number before the record and spare bytes after it.
constexpr int32_t kPaddedVersion = 1;

std::string ToPrinterName(const VStringView& name) {
    return std::string(VAnsiStr<kLongestPrinterName>(name.View()).View());
}

/// The lengths of the padded version may be in either byte order.
int32_t ReadPaddedLength(VStream& stream) {
    // A length of 156 is 0x0000009C. Read in the wrong order it arrives as 0x9C000000, whose top
    // byte is set, so it is swapped back to 156.
    constexpr uint32_t kTopByte = 0xFF000000;
    const uint32_t length = stream.GetUnsignedLong();
    return static_cast<int32_t>(length & kTopByte ? ByteSwapped(length) : length);
}

short OrientationOf(bool landscape) {
    return landscape ? DMORIENT_LANDSCAPE : DMORIENT_PORTRAIT;
}

bool IsColorMode(int32_t mode) {
    return mode == DMCOLOR_MONOCHROME || mode == DMCOLOR_COLOR;
}

}  // namespace

VPrintSession::VPrintSession() {
    UsePrinter(VPrinter::OpenDefault());
}

VPrintSession::VPrintSession(const VStringView& printer_name) {
    UsePrinter(VPrinter::Open(ToPrinterName(printer_name)));
}

// EndJob also gives back the host's print job that StartJob took; without a running job it does
// nothing.
VPrintSession::~VPrintSession() {
    EndJob(true);
}

void VPrintSession::UsePrinter(std::optional<VPrinter> printer) {
    printer_ = std::move(printer);
    // Must be set before the reset below, whose virtual SyncWithPrinter then reads the page from
    // the new record. The root's version is called by name because this class's ResetToDefaults
    // would come back here without end.
    from_printer_ = HasPrinter();
    VPrintSession_Root::ResetToDefaults();
}

void VPrintSession::ResetToDefaults() {
    UsePrinter(VPrinter::OpenDefault());
}

void VPrintSession::SetPrinterName(const VStringView& name) {
    if (printer_) printer_->SetName(ToPrinterName(name));
    info_dc_.reset();
}

// Settings

void VPrintSession::SetCopies(int32_t copies) {
    // An equal count leaves before the root's setter can clear from_printer_.
    if (copies == job_.copies) return;
    // PutPageInRecord leaves the copies out, so they enter the record here.
    if (printer_) printer_->Set(DM_COPIES, printer_->Record().dmCopies, copies);
    VPrintSession_Root::SetCopies(copies);
}

void VPrintSession::SetScale(int32_t percent) {
    // The root ignores a scale out of range, which shows as an unchanged one. Otherwise it has
    // already rescaled paper and margins; the page taken from the printer below replaces the paper
    // and the printer's margins, while the user's margins stay as rescaled.
    const int16_t previous = page_.scale;
    VPrintSession_Root::SetScale(percent);
    if (!printer_ || page_.scale == previous) return;
    printer_->Set(DM_SCALE, printer_->Record().dmScale, page_.scale);
    info_dc_.reset();
    // What is rescaled over and over shrinks a little each time.
    TakePageFromPrinter();
}

void VPrintSession::SetLandscape(bool landscape) {
    // The exchange stores the new orientation first, so it is kept even without a printer.
    if (std::exchange(page_.landscape, landscape) == landscape || !printer_) return;
    printer_->Set(DM_ORIENTATION, printer_->Record().dmOrientation, OrientationOf(landscape));
    info_dc_.reset();
    page_.paper = ToLogical(printer_->GetPaperSize());
}

int32_t VPrintSession::GetPaperSource() const {
    return printer_ && printer_->Has(DM_DEFAULTSOURCE) ? printer_->Record().dmDefaultSource : DMBIN_AUTO;
}

void VPrintSession::SetPaperSource(int32_t bin) {
    // Numbers from DMBIN_USER up are bins that a driver defines itself.
    const bool known = (bin >= DMBIN_FIRST && bin <= DMBIN_LAST) || bin >= DMBIN_USER;
    if (known && printer_) printer_->Set(DM_DEFAULTSOURCE, printer_->Record().dmDefaultSource, bin);
}

int32_t VPrintSession::GetColorMode() const {
    const bool known = printer_ && printer_->Has(DM_COLOR) && IsColorMode(printer_->Record().dmColor);
    return known ? printer_->Record().dmColor : kUnknownMode;
}

void VPrintSession::SetColorMode(int32_t mode) {
    if (!printer_) return;
    short& color = printer_->Record().dmColor;
    // Any other mode, kUnknownMode included, sets the colour to the value it already has.
    printer_->Set(DM_COLOR, color, IsColorMode(mode) ? mode : color);
}

int32_t VPrintSession::GetDuplex() const {
    return printer_ && printer_->Has(DM_DUPLEX) ? printer_->Record().dmDuplex : kUnknownMode;
}

void VPrintSession::SetDuplex(int32_t mode) {
    if (printer_) printer_->Set(DM_DUPLEX, printer_->Record().dmDuplex, mode);
}

void VPrintSession::SetOutput(PrintOutput kind, const VStringView& path) {
    if (kind != PrintOutput::kPrinter && kind != PrintOutput::kFile) return;
    output_kind_ = kind;
    // The path is kept for either kind, cut to its first 255 characters.
    output_path_ = path.View().substr(0, kLongestOutputPath);
}

// The page and the printer

void VPrintSession::ValidateSettings() {
    from_printer_ = true;
    SyncWithPrinter();
}

void VPrintSession::SyncWithPrinter() {
    if (printer_) {
        if (from_printer_) {
            TakePageFromPrinter();
        } else {
            // The page is not read back after the check, so it keeps its own values even where the
            // driver changes the record.
            PutPageInRecord();
            CheckRecord();
        }
    }
    info_dc_.reset();
    // The next painter to name itself then gets true from SetFontOwner and knows that its font is
    // not in the new context.
    font_owner_ = nullptr;
    // Comes last, because it raises the margins to the printer's, which may just have been read.
    VPrintSession_Root::SyncWithPrinter();
}

void VPrintSession::TakePageFromPrinter() {
    // The copies need no measuring, so they follow the record even when Measure fails and the rest
    // of the page stays as it was.
    job_.copies = printer_->Record().dmCopies;
    const std::optional<PrinterMeasures> measures = printer_->Measure();
    if (!measures) return;
    page_.landscape = printer_->IsLandscape();
    page_.paper_code = printer_->Record().dmPaperSize;
    // The scale has to be in place before the calls of ToLogical below, which use it.
    page_.scale = printer_->GetScale();
    page_.horizontal_resolution = measures->horizontal_resolution;
    page_.vertical_resolution = measures->vertical_resolution;

    const VExtent paper = printer_->GetPaperSize();
    const VRect printable(measures->printable_corner, measures->printable_size);
    page_.paper = ToLogical(paper);
    // The right and lower margins are what remains beyond the printable area: on paper 21000 wide,
    // an area from 600 with a width of 19800 ends at 20400 and leaves 600.
    page_.printer_margins =
        ToLogical(VPageMargins{printable.left, printable.top, SubtractPixels(paper.width, printable.Right()),
                               SubtractPixels(paper.height, printable.Bottom())});
}

void VPrintSession::CheckRecord() {
    // The host's job is held until the driver has answered.
    if (const StPrinterAccess access(*this); access) printer_->ApplyDocumentProperties();
}

void VPrintSession::PutPageInRecord() {
    info_dc_.reset();
    DEVMODEA& record = printer_->Record();
    record.dmOrientation = OrientationOf(page_.landscape);
    record.dmScale = page_.scale;
    record.dmPaperSize = page_.paper_code;
    // The record describes the sheet itself, so the logical size is turned back: at half the
    // actual scale, a page 42000 wide is a sheet of 21000.
    if (page_.paper_code == kCustomPaper) printer_->SetCustomPaperSize(GetPhysicalPaperSize());
}

HDC VPrintSession::GetInfoDC() const {
    // A context that could not be made stays null, so the next call tries again.
    if (!info_dc_ && printer_) info_dc_ = printer_->CreateContext();
    return info_dc_.get();
}

bool VPrintSession::SetFontOwner(const VPainter* painter) {
    return std::exchange(font_owner_, painter) != painter;
}

// The stored printer record

bool VPrintSession::ReadBlock(VStream& stream, OSType tag, int32_t version) {
    if (tag != kWindowsRecordTag) {
        const bool known = VPrintSession_Root::ReadBlock(stream, tag, version);
        // Without a printer there is no other page that could take the place of the stored one.
        if (known && !printer_) ValidateSettings();
        return known;
    }
    int32_t length = stream.GetLong();
    // In the padded version the number just read was the spare one, and the true length follows
    // it. After the record come spare bytes with a length of their own, which are read only to
    // move past them.
    if (version == kPaddedVersion) length = ReadPaddedLength(stream);
    std::vector<uint8_t> record = ReadRecordBytes(stream, length);
    if (version == kPaddedVersion) ReadRecordBytes(stream, ReadPaddedLength(stream));
    if (stream.Ok()) AdoptStoredRecord(std::move(record));
    // True even when the bytes ran out, since the tag was known; the failure shows in the stream.
    return true;
}

void VPrintSession::AdoptStoredRecord(std::vector<uint8_t> bytes) {
    // Too short to fill the public fields. A longer record is accepted, and with a printer only
    // its first 156 bytes are used.
    if (bytes.size() < kStoredRecordSize) return ResetToDefaults();
    if (printer_) {
        DEVMODEA stored;
        std::memcpy(&stored, bytes.data(), sizeof stored);
        printer_->MergeSettings(stored);
        CheckRecord();
    } else {
        KeepForeignRecord(kWindowsRecordTag, std::move(bytes));
    }
    // With a printer, this brings the merged and checked settings into the page.
    ValidateSettings();
}

void VPrintSession::WriteBlocks(VStream& stream) const {
    VPrintSession_Root::WriteBlocks(stream);
    if (!printer_) return;
    stream.PutLong(kWindowsRecordTag);
    // Length, then bytes, is the form without padding that ReadBlock takes.
    stream.PutLong(kStoredRecordSize);
    stream.PutBlock(&printer_->Record(), kStoredRecordSize);
}

}  // namespace oldpack
