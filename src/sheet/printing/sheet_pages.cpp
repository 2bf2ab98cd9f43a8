/*
 * Divides the cells to be printed into pages, and draws these with any painter or into a picture.
 * `FitTo` computes the formulas, chooses the ranges and has `LayOut` measure them for the
 * session's paper; `Refresh` goes straight to `LayOut` while the sheet's change count is the same.
 * The drawing methods are const and read what the last layout left in `settings_`, `page_` and
 * `pagination_`, so a changed paper or setting shows only after another layout.
 */
#include "sheet/printing/sheet_pages.h"

#include "graphics/painter/offscreen_painter.h"
#include "graphics/painter/painter_guards.h"
#include "graphics/pictures/pict_data.h"
#include "graphics/pictures/picture.h"
#include "graphics/print/print_session.h"
#include "host/engine/engine.h"
#include "host/plugin_strings.h"
#include "model/formula/calc_request.h"
#include "model/styles/styled_text.h"
#include "sheet/content/compute_formulas.h"
#include "sheet/printing/printed_cells.h"
#include "sheet/printing/sheet_printing.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"
#include "sheet/view/text_range.h"
#include "values/date.h"
#include "values/hour.h"

namespace {

/// In pixels: a preview's bitmap takes 256 MB at most.
constexpr int64_t kLargestPicture = 1 << 26;

// Called once, by the constructor. All pages therefore bear the same date and time, even after the
// pages are laid out again; only the page count is renewed.
tsPageFacts FactsOfNow(const tsTessera& sheet) {
    VDate today;
    today.SetToday();
    VHour now;
    now.SetNow();
    const VString* title = sheet.GetArea() ? sheet.GetArea()->GetTitle() : nullptr;
    return {
        .document_name = VText(title ? title->ToWide() : L""), .date = today.GetDate(), .time = now.Get()};
}

}  // namespace

void tsSheetPages::RequireContent(const tsTessera& sheet) {
    const tsRangeList& print_area = sheet.Printing().Settings().print_area;
    // A print area that is set but yields no ranges is an error, and does not fall back to the
    // whole sheet.
    if (!print_area.IsEmpty()) return RequireDirectly(!print_area.GetRanges().empty(), kErrorNothingToPrint);
    const std::optional<tsCellPosition> last = sheet.GetContentExtent();
    RequireDirectly(last && last->IsCell(), kErrorNothingToPrint);
}

tsSheetPages::tsSheetPages(tsTessera& sheet, const VPrintSession& session, bool ask_about_empty)
    : sheet_(sheet), facts_(FactsOfNow(sheet)) {
    // An answer given in advance: `ChooseRanges` then keeps empty ranges and does not ask.
    if (!ask_about_empty) wants_empty_ = true;
    FitTo(session);
}

void tsSheetPages::FitTo(const VPrintSession& session) {
    const StCalcRequest request;
    // While a dialog was open, rows may have come, and a program may have set other page texts.
    settings_ = sheet_.Printing().Settings();
    // Taken before the formulas are computed. If that raises the sheet's count, the next `Refresh`
    // reads the sheet again.
    change_count_ = sheet_.GetChangeCount();
    ranges_ = ChooseRanges();
    LayOut(session);
}

void tsSheetPages::Refresh(const VPrintSession& session) {
    change_count_ == sheet_.GetChangeCount() ? LayOut(session) : FitTo(session);
}

void tsSheetPages::LayOut(const VPrintSession& session) {
    // The style and titles of this copy are changed below to suit one paper. Each layout starts
    // from the sheet's own settings, or titles fitted to a small paper would carry over to a
    // larger one.
    settings_ = sheet_.Printing().Settings();
    MergeCellStyle(settings_.style, sheet_.Styles().default_header);
    page_ = LayOutPage(sheet_, settings_, session);
    PerAxis<int32_t> room;
    for (const Axis axis : kBothAxes) {
        // The room shrinks in steps: a body of 500 with headers of 40 leaves 460 to fit the titles
        // into, and titles of 60 then leave 400 for the cells of each page.
        room[axis] = SubtractPixels(SizeOf(page_.body, axis), page_.headers[axis]);
        RequireDirectly(room[axis] > 0, kErrorBadPrintOption);
        settings_.titles[axis] = TitlesOnPage(sheet_, axis, settings_.titles[axis], room[axis]);
        room[axis] -= TitlesSize(sheet_, axis, settings_.titles[axis]);
    }
    pagination_ = tsPagination(sheet_, ranges_, settings_.titles, room);
    facts_.page_count = GetPageCount();
}

std::vector<tsRange> tsSheetPages::ChooseRanges() {
    RequireContent(sheet_);
    const tsRangeList& print_area = sheet_.Printing().Settings().print_area;
    // Formulas come first, as their results decide how far the content reaches. They may run host
    // methods, so the print area is copied only afterwards, through a reference to the sheet's own
    // settings.
    ComputeFormulas(sheet_,
                    print_area.IsEmpty() ? VCellRangeList{tsRange::WholeSheet()} : print_area.GetRanges());
    settings_.print_area = print_area;
    if (settings_.print_area.IsEmpty()) {
        // A sheet can have content but draw nothing. It then prints its first cell, so that there
        // is a range to lay out.
        const tsCellPosition last = GetDrawnExtent(sheet_).value_or(tsCellPosition{1, 1});
        return {sheet_.ClipToGrid({1, 1, last.column, last.row})};
    }

    std::vector<tsRange> chosen;
    for (tsRange range : settings_.print_area.GetRanges()) {
        range = sheet_.ClipToGrid(range);
        if (range.IsEmpty()) continue;
        const tsCellPosition last =
            (settings_.compact ? GetDrawnExtent(sheet_, &range) : sheet_.GetContentExtent(&range))
                .value_or(tsCellPosition{0, 0});
        // For columns 2 to 6 and rows 1 to 20 with the last content in column 4 and row 9, this
        // gives columns 2 to 4 and rows 1 to 9. Compact printing takes that part, other printing
        // the whole range. Without content, the last cell is 0, 0 and the intersection is empty.
        const tsRange used = range.Intersection({1, 1, last.column, last.row});
        if (!used.IsEmpty()) {
            chosen.push_back(settings_.compact ? used : range);
            continue;
        }
        // Asked at the first empty range only. The answer holds for the other ranges and for later
        // layouts of these pages.
        if (!wants_empty_) wants_empty_ = gEngine->Confirm(MessageText(tsMessage::kPrintEmptyRanges));
        if (*wants_empty_) chosen.push_back(range);
    }
    return chosen;
}

void tsSheetPages::DrawPage(VPainter& painter, int32_t number, bool with_cells) const {
    const StClip paper(painter, {{}, page_.paper});
    DrawBand(painter, Band::kHeader, number);
    DrawBand(painter, Band::kFooter, number);

    const tsPrintedCells cells(sheet_, pagination_.GetPage(number),
                               {.titles = settings_.titles,
                                .headers = page_.headers,
                                .room = {page_.body.width, page_.body.height},
                                .grid = settings_.print_grid,
                                .contents = with_cells});
    // Half of what the cells leave free: in a body 500 wide, cells 300 wide move right by 100.
    const VPoint centering{HalfOf(page_.body.width - cells.GetSize().horizontal),
                           HalfOf(page_.body.height - cells.GetSize().vertical)};
    const StOrigin origin(painter, page_.body.Position() + (settings_.centered ? centering : VPoint()));
    cells.Draw(painter);
}

void tsSheetPages::DrawBand(VPainter& painter, Band band, int32_t page_number) const {
    using enum tsPageTextPosition;
    const bool is_header = band == Band::kHeader;
    // Not as the painter measures it: the line of the header must not lie below the cells.
    const int32_t height = is_header ? page_.header_height : page_.footer_height;
    // Without a height, the band has neither texts nor a border line.
    if (height == 0) return;
    SetPainterFromStyle(settings_.style.font, sheet_.Styles().fonts, painter);
    const int32_t top = is_header ? page_.bands.top : page_.bands.Bottom() - height;

    painter.SetPenMode(PenMode::kCopy);
    const ColorRef color = settings_.style.back_color.even;
    if (color != kColorNotSet && color != kTransparentColor && color != kWhiteRGB) {
        painter.SetFillPattern(Pattern::kSolid);
        painter.SetFillColorRGB(color);
        // The fill keeps clear of the border line. For a footer 20 high that ends at 800, the line
        // runs at 780 and the fill begins at 781.
        painter.PaintRect({page_.bands.left, is_header ? top : top + 1, page_.bands.width, height - 1});
    }
    if (settings_.page_border) {
        painter.SetPenPattern(Pattern::kSolid);
        painter.SetPenColor(LookColor::kBlack);
        painter.SetPenSize(1);
        painter.DrawLineBy(page_.bands.left, is_header ? top + height : top, page_.bands.width, 0);
    }

    // A copy, since `facts_` serves all pages and this method must not change it.
    tsPageFacts facts = facts_;
    facts.page_number = page_number;
    // The start depends on the width of the text, so each position passes a function that turns
    // the width into a left edge. A position without text draws nothing.
    const auto draw = [&](tsPageTextPosition position, auto start_of) {
        const std::optional<VText> text = settings_.GetExpandedText(position, facts);
        if (!text) return;
        painter.MoveTo(start_of(painter.GetStringWidth(*text)), top + painter.GetFontAscent());
        painter.DrawString(*text);
    };
    draw(is_header ? kTopLeft : kBottomLeft, [&](float) { return page_.bands.left; });
    draw(is_header ? kTopCenter : kBottomCenter, [&](float width) {
        // In a band from 0 to 500, a text 80 wide starts at 250 - 40 = 210.
        return page_.bands.left + HalfOf(page_.bands.width) - HalfOf(TruncateToPixel(width));
    });
    draw(is_header ? kTopRight : kBottomRight,
         [&](float width) { return TruncateToPixel(page_.bands.Right() - width); });
}

std::unique_ptr<VPicture> tsSheetPages::MakePicture(int32_t number) const {
    // The product is formed in 64 bits, as two large 32-bit sides could overflow. A paper of 8192
    // by 8192 pixels just reaches the limit and is still drawn.
    if (number < 1 || number > GetPageCount() ||
        int64_t{page_.paper.width} * page_.paper.height > kLargestPicture)
        return nullptr;
    VOffscreenPainter painter(page_.paper.width, page_.paper.height);
    // `DrawPage` paints no background of its own where there is nothing to show, so the bitmap is
    // cleared first.
    painter.EraseRect({{}, page_.paper});
    DrawPage(painter, number);
    std::unique_ptr<VPictData> data = painter.GetPICTData();
    return data ? std::make_unique<VPicture>(std::move(data)) : nullptr;
}
