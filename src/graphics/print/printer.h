#pragma once

#include <optional>
#include <string>
#include <vector>

#include "abi/win32.h"
#include "graphics/print/page_record.h"
#include "host/system/owned_dc.h"

// After windows.h, which it needs.
#include <commdlg.h>

namespace oldpack {

/// What a printer makes of its paper, in hundredths of a millimetre.
struct PrinterMeasures {
    uint16_t horizontal_resolution;
    uint16_t vertical_resolution;
    VExtent paper;
    VPoint printable_corner;
    VExtent printable_size;
};

/// Nothing for a device without a resolution.
[[nodiscard]] std::optional<PrinterMeasures> MeasureDevice(HDC device);

/// A printer of Windows with its settings: the record that its driver defines. The ANSI forms are used
/// throughout, because documents store that record.
class VPrinter {
public:
    /// Nothing when there is no such printer, or its driver gives no record.
    static std::optional<VPrinter> OpenDefault();
    static std::optional<VPrinter> Open(std::string name);

    /// Chooses another printer. The record stays as it is.
    void SetName(std::string name) { name_ = std::move(name); }

    /// The public fields. The driver's private bytes follow them.
    [[nodiscard]] DEVMODEA& Record() { return *reinterpret_cast<DEVMODEA*>(record_.data()); }
    [[nodiscard]] const DEVMODEA& Record() const {
        return *reinterpret_cast<const DEVMODEA*>(record_.data());
    }
    [[nodiscard]] bool Has(DWORD field) const { return (Record().dmFields & field) != 0; }
    /// Stores `value` and marks the field as set.
    void Set(DWORD field, short& setting, int32_t value);
    /// Takes the settings that both records have, but not the other's printer.
    void MergeSettings(const DEVMODEA& other);
    /// Lets the driver check the record, and complete what depends on changed fields.
    void ApplyDocumentProperties();

    /// The sizes of the paper are at actual size, and turned as the record says.
    [[nodiscard]] bool IsLandscape() const { return Record().dmOrientation == DMORIENT_LANDSCAPE; }
    [[nodiscard]] int16_t GetScale() const;
    [[nodiscard]] VExtent GetPaperSize() const;
    void SetCustomPaperSize(VExtent size);
    /// What the printer makes of the paper at actual size.
    [[nodiscard]] std::optional<PrinterMeasures> Measure() const;

    [[nodiscard]] OwnedDC CreateContext() const;

    /// Run a common dialog on this printer. When the user accepts, this becomes the printer and the
    /// settings that were chosen.
    bool RunDialog(PAGESETUPDLGA& dialog);
    bool RunDialog(PRINTDLGA& dialog);

private:
    VPrinter(std::string name, std::vector<uint8_t> record)
        : name_(std::move(name)), record_(std::move(record)) {}

    /// The printer with the record that its driver gets. A paper of a size of its own is paper 0 here and in
    /// documents, and the standard paper of that size for the driver. If there is none, the record names no
    /// paper at all, since some drivers take the size only then.
    [[nodiscard]] VPrinter ForDriver() const;
    void NameCustomPaper();
    /// The size of a paper without a code, unturned.
    [[nodiscard]] VExtent OwnPaperSize() const;

    template <class Dialog>
    bool RunDialog(Dialog& dialog, BOOL(WINAPI* run)(Dialog*));

    std::string name_;
    std::vector<uint8_t> record_;  ///< Never shorter than a `DEVMODEA`.
};

}  // namespace oldpack
