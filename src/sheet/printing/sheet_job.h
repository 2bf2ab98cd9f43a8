#pragma once

#include <memory>
#include <optional>
#include <string>
#include <utility>

#include "core/framework.h"
#include "graphics/print/print_session.h"
#include "sheet/content/open_document.h"

class tsTessera;

/// One use of a sheet's print session: its dialog, then its pages. It holds the host's print job meanwhile,
/// and abandons a job that was not finished. Whatever the printer refuses raises a language error.
class tsSheetJob {
public:
    /// Takes the host's print job. Raises `kErrorCommandFailed` without a printer.
    tsSheetJob(tsTessera& sheet, std::shared_ptr<VPrintSession> session);
    ~tsSheetJob();

    [[nodiscard]] VPrintSession& Session() const { return *session_; }
    /// Runs the print dialog. False when cancelled. The choice to print to a file holds for this job alone.
    bool RunPrintDialog();
    /// Asks for the file of a job that lacks one, for this job alone. False when cancelled.
    bool SettleOutputFile();

    /// Raises `kErrorCommandFailed` if a formula's host method has put another document into the sheet.
    void RequireDocument() const;
    /// Fixes the session's range of pages.
    void TakePageRange();
    /// Raises `kErrorNothingToPrint` if the range begins after the last page. Not so for a document without
    /// pages.
    void RequirePage(uint32_t page_count) const;
    [[nodiscard]] uint32_t GetFirstPage() const { return first_page_; }
    [[nodiscard]] uint32_t GetLastPage() const { return last_page_; }

    /// Starts the job or its next page, and answers the painter for it. An empty name stands for the
    /// plug-in's.
    VPainter& BeginPage(std::wstring_view job_name = {});
    /// Has the job printed.
    void Finish();

private:
    void Require(bool succeeded) const;

    tsTessera& sheet_;
    tsOpenDocument document_;
    std::shared_ptr<VPrintSession> session_;
    StPrinterAccess access_;
    /// What the session printed to before the user chose otherwise.
    std::optional<std::pair<PrintOutput, std::wstring>> former_output_;
    uint32_t first_page_ = 0;
    uint32_t last_page_ = 0;
    VPainter* painter_ = nullptr;  ///< Null unless the job runs.
};
