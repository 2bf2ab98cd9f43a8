#pragma once

#include <memory>

#include "core/may_run_host.h"
#include "sheet/printing/page_layout.h"
#include "sheet/printing/pagination.h"

namespace oldpack {
class VPicture;
}

/// The pages of a sheet's print area, as its print settings and a session's paper have them now. They are
/// laid out once, and can then be drawn in any order. Sizes are in pixels of the screen.
class tsSheetPages {
public:
    /// Throws `kErrorNothingToPrint` for an empty sheet without a print area.
    static void RequireContent(const tsTessera& sheet);

    /// Lays out the print area or, without one, the part of the sheet that shows something. With
    /// `ask_about_empty`, empty ranges are left out unless the user wants them. Throws `tsLanguageError`:
    /// `kErrorBadPrintOption` when the margins leave no room.
    MAY_RUN_HOST tsSheetPages(tsTessera& sheet, const VPrintSession& session, bool ask_about_empty);

    /// Lays the pages out again, for another paper and for the rows that there are by now.
    MAY_RUN_HOST void FitTo(const VPrintSession& session);
    /// Lays the pages out again, for another paper. The sheet is only read again if it has changed.
    MAY_RUN_HOST void Refresh(const VPrintSession& session);

    [[nodiscard]] int32_t GetPageCount() const { return pagination_.GetPageCount(); }
    /// Draws a page from the corner of the paper. Pages count from 1. Without `cells`, a page has its texts,
    /// titles, borders and pictures.
    void DrawPage(VPainter& painter, int32_t number, bool cells = true) const;
    /// A page as a picture; null for a number without a page, and for a page that is too large.
    [[nodiscard]] std::unique_ptr<VPicture> MakePicture(int32_t number) const;

private:
    enum class Band { kHeader, kFooter };

    [[nodiscard]] MAY_RUN_HOST std::vector<tsRange> ChooseRanges();
    void LayOut(const VPrintSession& session);
    void DrawBand(VPainter& painter, Band band, int32_t page_number) const;

    tsTessera& sheet_;
    tsPrintSettings settings_;  ///< With a complete style, and titles that the grid has.
    tsPageFacts facts_;
    std::optional<bool> wants_empty_;  ///< Not set until the user is asked.
    std::vector<tsRange> ranges_;
    uint64_t change_count_ = 0;  ///< That of the sheet when they were chosen.
    tsPageLayout page_;
    tsPagination pagination_;
};
