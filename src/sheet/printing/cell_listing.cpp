/*
 * Prints a sheet's formulas and cell names as lines of text, each with its cell in bold before it.
 * PrintCellListing runs the dialogs, then lets ListCells feed a Listing, which breaks texts into
 * lines and counts pages. Pages before the chosen range are laid out but not drawn, so that page
 * numbers stay the same whatever range is printed. Once the last page of the range is full, Add
 * answers false and the listing stops.
 */
#include "sheet/printing/cell_listing.h"

#include "graphics/painter/painter.h"
#include "model/cells/cell_names.h"
#include "sheet/gate/user_messages.h"
#include "sheet/input/output.h"
#include "sheet/printing/page_layout.h"
#include "sheet/printing/sheet_job.h"
#include "sheet/printing/sheet_printing.h"
#include "sheet/tessera.h"
#include "views/grid/a1_notation.h"

namespace {

// Its width sets how far the texts are indented from the references.
constexpr wchar_t kWidestReference[] = L"AAAA9999 :  ";
constexpr int32_t kLinesBeforeNames = 2;

/// Lays lines out on pages, and draws those of the job's range.
class Listing {
public:
    // The first page is begun here already, because its painter is needed to measure the font
    // before any line can be laid out.
    explicit Listing(tsSheetJob& job) : job_(job), painter_(job.BeginPage()) {
        const VPageRecord page = job.Session().GetPageOfDevice();
        const VPageMargins& edge = page.printer_margins;
        corner_ = {PageLengthToPixels(edge.left), PageLengthToPixels(edge.top)};
        painter_.SetLookFont(LookFont::kSerif);
        // At least 1, since the page height is divided by it below.
        line_height_ = std::max(painter_.GetLineHeight(), 1);
        reference_width_ = TruncateToPixel(painter_.GetStringWidth(kWidestReference));
        text_width_ =
            std::max(PageLengthToPixels(page.paper.width - edge.left - edge.right) - reference_width_, 1);
        lines_per_page_ =
            std::max(PageLengthToPixels(page.paper.height - edge.top - edge.bottom) / line_height_, 1);
        // The page counts as full at first, so the first line goes through TurnPage and `page_`
        // becomes 1. A listing without lines stays at 0 pages.
        lines_used_ = lines_per_page_;
    }

    /// A long text takes several lines. False once the last page is full.
    bool Add(tsCellPosition cell, const VStringView& text) {
        std::wstring reference = MakeCellName(cell) + L" :";
        for (const TextBlock::Line& line : painter_.BreakText(text, text_width_).lines) {
            if (lines_used_ >= lines_per_page_ && !TurnPage()) return false;
            ++lines_used_;
            if (page_ >= job_.GetFirstPage()) DrawLine(reference, line.text);
            // Only the first line of a text carries the reference, also when that line fell on a
            // page that is not drawn.
            reference.clear();
        }
        return true;
    }

    // The gap may run past the end of the page. Add therefore compares with >=, and TurnPage drops
    // what is left of the gap.
    void SkipLines(int32_t count) { lines_used_ += count; }
    [[nodiscard]] uint32_t GetPageCount() const { return page_; }

private:
    bool TurnPage() {
        if (page_ >= job_.GetLastPage()) return false;
        // A new page is begun only when leaving one that was printed. For a range of 3 to 4,
        // `page_` goes from 0 to 3 without a call, as the constructor began the page that page 3
        // uses. The turn from 3 to 4 begins another, and the turn after 4 is refused.
        if (page_ >= job_.GetFirstPage()) job_.BeginPage().SetLookFont(LookFont::kSerif);
        ++page_;
        lines_used_ = 0;
        return true;
    }

    void DrawLine(const VStringView& reference, const VStringView& text) {
        // Add has already counted this line, so `lines_used_` is 1 for the first, which puts the
        // baseline inside its line: with a height of 16 and a descent of 3, 13 pixels below the
        // corner.
        const int32_t baseline = corner_.y + lines_used_ * line_height_ - painter_.GetFontDescent();
        painter_.SetFontBold(true);
        painter_.MoveTo(corner_.x, baseline);
        painter_.DrawString(reference);
        // Bold has to be off for the text, and for the next one that Add measures.
        painter_.SetFontBold(false);
        painter_.MoveTo(corner_.x + reference_width_, baseline);
        painter_.DrawString(text);
    }

    tsSheetJob& job_;
    VPainter& painter_;
    VPoint corner_;
    int32_t line_height_;
    int32_t reference_width_;
    int32_t text_width_;
    int32_t lines_per_page_;
    int32_t lines_used_;
    uint32_t page_ = 0;
};

void ListCells(tsTessera& sheet, Listing& listing) {
    for (const auto [position, cell] : sheet.AllCells()) {
        // Formulas in cells styled as hidden are left out, but only while the locks hold.
        const bool is_secret =
            sheet.Turn().DoLocksHold() && sheet.GetCellStyle(position).hidden == tsFlag::kOn;
        if (!cell->IsFormula() || is_secret) continue;
        if (!listing.Add(position, cell->GetEditText(sheet, position).value_or(VText()))) return;
    }
    listing.SkipLines(kLinesBeforeNames);
    for (const tsCellName& name : sheet.CellNames().GetNames()) {
        if (!listing.Add(name.cell, name.name)) return;
    }
}

}  // namespace

void PrintCellListing(tsTessera& sheet) {
    const StOutput output(sheet);
    // A reference to the sheet's own pointer, so a session made here is there for the next
    // listing, which then skips the page set-up.
    std::shared_ptr<VPrintSession>& kept = sheet.Printing().ListingSession();
    const bool first_use = !kept;
    if (first_use) kept = std::make_shared<VPrintSession>();
    tsSheetJob job(sheet, kept);
    if (first_use && !job.Session().DoPageSetupDialog()) return ReportDialogOutcome(sheet, false);

    // The number of pages is known only after the lines have been laid out.
    job.Session().SetPageCount(VPrintSession::kAllPages);
    if (!job.RunPrintDialog() || !job.SettleOutputFile()) return;
    // Has to come before the listing, which asks the job for its first and last page at each turn.
    job.TakePageRange();
    Listing listing(job);
    ListCells(sheet, listing);
    // The count includes pages before the range, so it can be compared with the page numbers that
    // the user chose.
    job.RequirePage(listing.GetPageCount());
    job.Finish();
}
