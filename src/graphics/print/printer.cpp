/*
 * Keeps a Windows printer as a name and its driver's settings record, and passes both to the
 * spooler, device contexts and the common dialogs. Open lets the driver fill the record; setters
 * and merges then change it in place, and ApplyDocumentProperties has the driver check the result.
 * The driver gets the copy that ForDriver makes, in which a custom paper is put in terms it
 * accepts. NameCustomPaper turns that back after the driver or a dialog has written the record, so
 * it must follow each such write.
 */
#include "graphics/print/printer.h"

#include <winspool.h>

#include <algorithm>
#include <cstring>

#include "core/saturated.h"
#include "graphics/print/paper_sizes.h"
#include "host/system/modal_scope.h"
#include "host/system/system.h"

namespace oldpack {
namespace {

constexpr char kSpoolerDriver[] = "winspool";
constexpr int32_t kUnitsPerInch = 2540;
/// The record measures paper in tenths of a millimetre.
constexpr int32_t kUnitsPerTenth = 10;

struct PrinterCloser {
    void operator()(HANDLE printer) const { ::ClosePrinter(printer); }
};
using SpoolerHandle = std::unique_ptr<void, PrinterCloser>;

// An empty name gives a null handle without asking the spooler. The name isn't const because the
// Windows call takes a writable pointer.
SpoolerHandle OpenSpooler(std::string& name) {
    PRINTER_DEFAULTSA defaults = {nullptr, nullptr, PRINTER_ACCESS_USE};
    HANDLE printer = nullptr;
    return SpoolerHandle(!name.empty() && ::OpenPrinterA(name.data(), &printer, &defaults) ? printer
                                                                                           : nullptr);
}

/// The size of the driver's record; 0 when it has none.
size_t RecordSize(HANDLE printer, std::string& name) {
    // With a mode of 0 the call only returns the bytes needed, the driver's private ones included.
    // Failure is negative and becomes 0.
    return std::max<LONG>(::DocumentPropertiesA(nullptr, printer, name.data(), nullptr, nullptr, 0), 0);
}

// The dialogs want movable global memory. The caller owns the block, which is null if it could not
// be allocated.
HGLOBAL CopyToGlobal(const std::vector<uint8_t>& bytes) {
    const HGLOBAL block = ::GlobalAlloc(GHND, bytes.size());
    if (void* data = ::GlobalLock(block)) {
        std::memcpy(data, bytes.data(), bytes.size());
        ::GlobalUnlock(block);
    }
    return block;
}

/// Frees the block, which may be null.
std::vector<uint8_t> TakeGlobal(HGLOBAL block) {
    std::vector<uint8_t> bytes;
    if (!block) return bytes;
    if (const auto* data = static_cast<const uint8_t*>(::GlobalLock(block))) {
        // GlobalSize may be more than was asked for, so the result can have extra bytes at its
        // end.
        bytes.assign(data, data + ::GlobalSize(block));
        ::GlobalUnlock(block);
    }
    ::GlobalFree(block);
    return bytes;
}

/// A `DEVNAMES` with its texts. It tells a dialog the whole name, for which the record has no room.
std::vector<uint8_t> DeviceNamesFor(const std::string& name) {
    constexpr WORD kDeviceOffset = sizeof(DEVNAMES) + sizeof kSpoolerDriver;
    // The texts follow the 8-byte header: the driver with its null at 8, the device at 8 + 9 = 17.
    // A name of 5 characters puts the output text at 22, in a block of 23 bytes. That last zero
    // byte both ends the name and is the empty output text.
    const DEVNAMES header = {sizeof header, kDeviceOffset, static_cast<WORD>(kDeviceOffset + name.size()), 0};
    std::vector<uint8_t> bytes(header.wOutputOffset + 1);
    std::memcpy(bytes.data(), &header, sizeof header);
    std::ranges::copy(kSpoolerDriver, &bytes[header.wDriverOffset]);
    std::ranges::copy(name, &bytes[header.wDeviceOffset]);
    return bytes;
}

/// Empty when the bytes are no `DEVNAMES`.
std::string DeviceNameIn(const std::vector<uint8_t>& names) {
    if (names.size() < sizeof(DEVNAMES)) return {};
    const size_t offset = reinterpret_cast<const DEVNAMES*>(names.data())->wDeviceOffset;
    // An offset beyond the block gives an empty name, and a name without a null ends with the
    // block.
    const auto start = names.begin() + std::min(offset, names.size());
    return {start, std::find(start, names.end(), 0)};
}

short ToTenths(int32_t length) {
    // 21000 hundredths become 2100 tenths. A negative length becomes 0, and a huge one stops at
    // 32767, the most the field holds.
    return static_cast<short>(std::clamp(length / kUnitsPerTenth, 0, INT16_MAX));
}

}  // namespace

std::optional<VPrinter> VPrinter::OpenDefault() {
    // The entry is the printer, its driver and its port, with commas between them.
    char entry[256] = {};
    ::GetProfileStringA("windows", "device", "", entry, sizeof entry - 1);
    return Open(std::string(entry, std::strcspn(entry, ",")));
}

std::optional<VPrinter> VPrinter::Open(std::string name) {
    const SpoolerHandle spooler = OpenSpooler(name);
    const size_t size = spooler ? RecordSize(spooler.get(), name) : 0;
    if (size == 0) return std::nullopt;
    // The record gets at least the size of a DEVMODEA even if the driver asks for less, since
    // Record() gives access to all the public fields.
    VPrinter printer(name, std::vector<uint8_t>(std::max(size, sizeof(DEVMODEA))));
    if (::DocumentPropertiesA(nullptr, spooler.get(), name.data(), &printer.Record(), nullptr,
                              DM_OUT_BUFFER) != IDOK)
        return std::nullopt;
    return printer;
}

// The setting must be a field of this printer's own record, because the flag is raised there. The
// value is cut to 16 bits.
void VPrinter::Set(DWORD field, short& setting, int32_t value) {
    Record().dmFields |= field;
    setting = static_cast<short>(value);
}

void VPrinter::MergeSettings(const DEVMODEA& other) {
    DEVMODEA& own = Record();
    const auto merge = [&](DWORD field, auto& setting, const auto& value) {
        // Needs the flag in both records, so a setting that this driver doesn't declare is never
        // brought in. Copying bytes serves the numbers and the form name array alike.
        if (own.dmFields & other.dmFields & field) std::memcpy(&setting, &value, sizeof setting);
    };
    merge(DM_ORIENTATION, own.dmOrientation, other.dmOrientation);
    merge(DM_PAPERSIZE, own.dmPaperSize, other.dmPaperSize);
    merge(DM_PAPERLENGTH, own.dmPaperLength, other.dmPaperLength);
    merge(DM_PAPERWIDTH, own.dmPaperWidth, other.dmPaperWidth);
    merge(DM_SCALE, own.dmScale, other.dmScale);
    merge(DM_COPIES, own.dmCopies, other.dmCopies);
    merge(DM_DEFAULTSOURCE, own.dmDefaultSource, other.dmDefaultSource);
    merge(DM_PRINTQUALITY, own.dmPrintQuality, other.dmPrintQuality);
    merge(DM_COLOR, own.dmColor, other.dmColor);
    merge(DM_DUPLEX, own.dmDuplex, other.dmDuplex);
    merge(DM_YRESOLUTION, own.dmYResolution, other.dmYResolution);
    merge(DM_TTOPTION, own.dmTTOption, other.dmTTOption);
    merge(DM_COLLATE, own.dmCollate, other.dmCollate);
    merge(DM_FORMNAME, own.dmFormName, other.dmFormName);
    merge(DM_ICMMETHOD, own.dmICMMethod, other.dmICMMethod);
    merge(DM_ICMINTENT, own.dmICMIntent, other.dmICMIntent);
    merge(DM_MEDIATYPE, own.dmMediaType, other.dmMediaType);
    merge(DM_DITHERTYPE, own.dmDitherType, other.dmDitherType);
    // The other record's form name may fill the whole array without a null.
    own.dmFormName[CCHFORMNAME - 1] = 0;
}

// Does nothing if the printer can't be opened. The record is lengthened before ForDriver copies
// it, so the input and output records are equally long.
void VPrinter::ApplyDocumentProperties() {
    const SpoolerHandle spooler = OpenSpooler(name_);
    if (!spooler) return;
    // After `SetName` this may be another driver, with a longer record.
    record_.resize(std::max(record_.size(), RecordSize(spooler.get(), name_)));
    ::DocumentPropertiesA(gSystem->GetMainWindow(), spooler.get(), name_.data(), &Record(),
                          &ForDriver().Record(), DM_IN_BUFFER | DM_OUT_BUFFER);
    NameCustomPaper();
}

// Works on a copy, so the record kept here still says custom paper. A width of 2100 and a length
// of 2970 tenths look for a standard paper of 21000 by 29700 hundredths.
VPrinter VPrinter::ForDriver() const {
    VPrinter printer = *this;
    DEVMODEA& record = printer.Record();
    if (record.dmPaperSize != kCustomPaper) return printer;
    if (const std::optional<int16_t> standard = StandardPaperOfSize(OwnPaperSize())) {
        printer.Set(DM_PAPERSIZE, record.dmPaperSize, *standard);
    } else {
        record.dmFields &= ~DWORD{DM_PAPERSIZE};
    }
    return printer;
}

// Undoes the clearing of the paper flag in ForDriver. A record that names a paper, or lacks either
// dimension, is left alone.
void VPrinter::NameCustomPaper() {
    if (!Has(DM_PAPERSIZE) && Has(DM_PAPERWIDTH) && Has(DM_PAPERLENGTH))
        Set(DM_PAPERSIZE, Record().dmPaperSize, kCustomPaper);
}

int16_t VPrinter::GetScale() const {
    return Has(DM_SCALE) && Record().dmScale > 0 ? Record().dmScale : kActualScale;
}

VExtent VPrinter::GetPaperSize() const {
    // A known paper code wins over the width and length in the record, which count only without
    // one. A paper of 2100 by 2970 tenths in landscape gives 29700 by 21000.
    return Oriented(PaperSizeForCode(Record().dmPaperSize).value_or(OwnPaperSize()), IsLandscape());
}

VExtent VPrinter::OwnPaperSize() const {
    return {Record().dmPaperWidth * kUnitsPerTenth, Record().dmPaperLength * kUnitsPerTenth};
}

void VPrinter::SetCustomPaperSize(VExtent size) {
    // The record holds unturned sizes, so a landscape size is turned back here. The paper code
    // isn't touched, and a known one still decides in GetPaperSize.
    const VExtent unturned = Oriented(size, IsLandscape());
    Set(DM_PAPERWIDTH, Record().dmPaperWidth, ToTenths(unturned.width));
    Set(DM_PAPERLENGTH, Record().dmPaperLength, ToTenths(unturned.height));
}

std::optional<PrinterMeasures> MeasureDevice(HDC device) {
    const int32_t dpi_x = ::GetDeviceCaps(device, LOGPIXELSX);
    const int32_t dpi_y = ::GetDeviceCaps(device, LOGPIXELSY);
    if (dpi_x <= 0 || dpi_y <= 0) return std::nullopt;
    const auto length = [&](int index, int32_t dpi) {
        // 4960 pixels at 600 dpi give 4960 * 2540 / 600 = 20997. The product is taken in 64 bits,
        // as it outgrows 32 from about 845000 pixels.
        return Saturated(int64_t{::GetDeviceCaps(device, index)} * kUnitsPerInch / dpi);
    };
    return PrinterMeasures{
        .horizontal_resolution = static_cast<uint16_t>(dpi_x),
        .vertical_resolution = static_cast<uint16_t>(dpi_y),
        .paper = {length(PHYSICALWIDTH, dpi_x), length(PHYSICALHEIGHT, dpi_y)},
        .printable_corner = {length(PHYSICALOFFSETX, dpi_x), length(PHYSICALOFFSETY, dpi_y)},
        .printable_size = {length(HORZRES, dpi_x), length(VERTRES, dpi_y)}};
}

std::optional<PrinterMeasures> VPrinter::Measure() const {
    // Drivers differ in whether their measures follow the scale.
    VPrinter unscaled = ForDriver();
    // Assigned directly, not through Set, so the scale flag stays as it was.
    unscaled.Record().dmScale = kActualScale;
    const OwnedDC device(::CreateICA(kSpoolerDriver, name_.c_str(), nullptr, &unscaled.Record()));
    return device ? MeasureDevice(device.get()) : std::nullopt;
}

// Unlike Measure, this keeps the scale of the record. The context is null when Windows can't
// create it.
OwnedDC VPrinter::CreateContext() const {
    return OwnedDC(::CreateDCA(kSpoolerDriver, name_.c_str(), nullptr, &ForDriver().Record()));
}

template <class Dialog>
bool VPrinter::RunDialog(Dialog& dialog, BOOL(WINAPI* run)(Dialog*)) {
    auto& record_name = Record().dmDeviceName;
    std::ranges::fill(record_name, 0);
    // The zeroed array keeps a null after at most 31 characters of the name; the device names
    // carry all of it.
    name_.copy(reinterpret_cast<char*>(record_name), sizeof record_name - 1);

    dialog.lStructSize = sizeof dialog;
    dialog.hDevMode = CopyToGlobal(record_);
    dialog.hDevNames = CopyToGlobal(DeviceNamesFor(name_));
    const StModalScope modal(dialog.hwndOwner);
    const bool accepted = run(&dialog);
    // The dialog may have replaced either block, so both are read from the structure again. They
    // are freed even after a cancel, and the handles left in the structure must not be used.
    std::vector<uint8_t> record = TakeGlobal(dialog.hDevMode);
    std::string name = DeviceNameIn(TakeGlobal(dialog.hDevNames));
    // A cancelled dialog leaves the printer and its settings alone. Accepting without a record
    // returns true but also changes neither.
    if (!accepted || record.empty()) return accepted;

    record.resize(std::max(record.size(), sizeof(DEVMODEA)));
    record_ = std::move(record);
    NameCustomPaper();
    if (!name.empty()) name_ = std::move(name);
    return true;
}

bool VPrinter::RunDialog(PAGESETUPDLGA& dialog) {
    return RunDialog(dialog, ::PageSetupDlgA);
}

bool VPrinter::RunDialog(PRINTDLGA& dialog) {
    return RunDialog(dialog, ::PrintDlgA);
}

}  // namespace oldpack
