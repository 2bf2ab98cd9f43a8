#pragma once

#include <memory>
#include <optional>

#include "graphics/print/print_session_root.h"
#include "graphics/print/printer.h"

namespace oldpack {

class VPainter;
class VPrintJob;

enum class PrintOutput : int32_t { kNone = 0, kPrinter = 1, kFile = 2 };

/// Page settings that are kept in step with a printer of Windows, the dialogs that change them, and the jobs
/// that print with them. Without a printer the settings still work, but no dialog shows and no job starts.
class VPrintSession final : public VPrintSession_Root {
public:
    static constexpr int32_t kUnknownMode = -1;

    // ---- Settings: print_session.cpp ----

    /// For the default printer. `LoadFromStream` may follow.
    VPrintSession();
    explicit VPrintSession(const VStringView& printer_name);
    /// Abandons a running job.
    ~VPrintSession() override;

    [[nodiscard]] bool HasPrinter() const { return printer_.has_value(); }
    /// The next dialog or job uses that printer with the present settings.
    void SetPrinterName(const VStringView& name);

    void SetCopies(int32_t copies) override;
    void SetScale(int32_t percent) override;
    void SetLandscape(bool landscape);
    /// A DMBIN_ number; others are ignored.
    [[nodiscard]] int32_t GetPaperSource() const;
    void SetPaperSource(int32_t bin);
    /// A DMCOLOR_ number, or `kUnknownMode`.
    [[nodiscard]] int32_t GetColorMode() const;
    void SetColorMode(int32_t mode);
    /// A DMDUP_ number, or `kUnknownMode`.
    [[nodiscard]] int32_t GetDuplex() const;
    void SetDuplex(int32_t mode);

    [[nodiscard]] PrintOutput GetOutputKind() const { return output_kind_; }
    [[nodiscard]] const std::wstring& GetOutputPath() const { return output_path_; }
    /// Kinds other than the printer and a file are ignored.
    void SetOutput(PrintOutput kind, const VStringView& path);

    void SyncWithPrinter() override;
    /// Takes the page from the printer's record.
    void ValidateSettings();
    /// Gives all settings their defaults, and goes back to the default printer.
    void ResetToDefaults() override;

    /// For measuring with the printer's fonts, until the settings change. Null without a printer.
    [[nodiscard]] HDC GetInfoDC() const;
    /// Notes whose font that context has; true when it was another's.
    bool SetFontOwner(const VPainter* painter);

    // ---- Dialogs and jobs: print_session_jobs.cpp ----

    /// The page of the device on which the next job draws: the host's while that prints, else the printer's.
    /// The settings may ask for paper, a scale or an orientation that it has not.
    [[nodiscard]] VPageRecord GetPageOfDevice() const;

    /// True when the user accepted. Neither shows while a job runs.
    bool DoPageSetupDialog();
    /// Null for `owner` stands for the main window. A user who turns to a file leaves its path empty.
    bool DoPrintDialog(HWND owner);

    /// The painter of all pages, which is the session's and lives until `EndJob`; null when no job started.
    /// It draws in pixels of the screen, from the corner of the paper. While the host prints, the pages join
    /// its document.
    VPainter* StartJob(const VStringView& document_name);
    /// Ends a page and, unless it was the last, begins the next with the painter's state reset. False when
    /// that fails.
    bool NextPage();
    /// Whether the printer took the whole document.
    bool EndJob(bool abort);

private:
    // print_session.cpp
    void UsePrinter(std::optional<VPrinter> printer);
    void TakePageFromPrinter();
    /// Orientation, scale and paper, whether the record marks them as set or not.
    void PutPageInRecord();
    /// Has the driver check the record, unless the host's print job is taken.
    void CheckRecord();
    bool ReadBlock(VStream& stream, OSType tag, int32_t version) override;
    void WriteBlocks(VStream& stream) const override;
    void AdoptStoredRecord(std::vector<uint8_t> bytes);

    // print_session_jobs.cpp
    template <class Dialog>
    bool RunDialog(Dialog& dialog);
    [[nodiscard]] std::unique_ptr<VPrintJob> MakeJob(const VStringView& document_name);

    std::optional<VPrinter> printer_;
    PrintOutput output_kind_ = PrintOutput::kNone;
    std::wstring output_path_;
    mutable OwnedDC info_dc_;
    const VPainter* font_owner_ = nullptr;
    std::unique_ptr<VPrintJob> running_job_;
};

}  // namespace oldpack
