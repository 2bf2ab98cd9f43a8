#pragma once

#include <memory>

#include "core/may_run_host.h"
#include "sheet/printing/print_settings.h"

namespace oldpack {
class VPrintSession;
}
class tsTessera;

/// What a sheet keeps for printing.
class tsSheetPrinting {
public:
    explicit tsSheetPrinting(tsTessera& sheet);
    ~tsSheetPrinting();

    /// The print settings. A change made here asks for no redraw.
    [[nodiscard]] tsPrintSettings& Settings() { return settings_; }
    [[nodiscard]] const tsPrintSettings& Settings() const { return settings_; }
    /// Replaces the settings, and requests a redraw. Whether the document counts as modified is the caller's
    /// affair.
    void SetPrintSettings(const tsPrintSettings& settings);

    [[nodiscard]] bool IsPrintAreaEmpty() const { return settings_.print_area.IsEmpty(); }
    void SetPrintAreaFromSelection();
    void ClearPrintArea();
    MAY_RUN_HOST void SelectPrintArea();

    /// The session for the sheet's pages, which is made for the host's current printer when it is first asked
    /// for. A job holds it, as a host method may clear the sheet meanwhile.
    [[nodiscard]] const std::shared_ptr<VPrintSession>& GetPrintSession();
    /// The sheet's print session; null until there is one.
    [[nodiscard]] VPrintSession* FindPrintSession() const { return session_.get(); }
    void SetPrintSession(std::unique_ptr<VPrintSession> session);

    /// The session for cell listings, which no document stores; null until the first listing sets it.
    [[nodiscard]] std::shared_ptr<VPrintSession>& ListingSession() { return listing_session_; }
    void DeleteSessions();

private:
    tsTessera& sheet_;
    tsPrintSettings settings_;
    std::shared_ptr<VPrintSession> session_;
    std::shared_ptr<VPrintSession> listing_session_;
};
