#include "sheet/printing/sheet_pages.h"

#include <algorithm>

#include "graphics/painter/computing_painter.h"
#include "graphics/painter/offscreen_painter.h"
#include "graphics/painter/painter_guards.h"
#include "graphics/pictures/pict_data.h"
#include "graphics/pictures/picture.h"
#include "graphics/print/print_session.h"
#include "host/engine/engine.h"
#include "host/plugin_strings.h"
#include "model/styles/styled_text.h"
#include "sheet/printing/page_breaks.h"
#include "sheet/printing/printed_cells.h"
#include "sheet/printing/sheet_printing.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"
#include "values/date.h"
#include "values/hour.h"

namespace {

/// In pixels: a preview's bitmap takes 256 MB at most.
constexpr int64_t kLargestPicture = 1 << 26;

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

std::vector<tsRange> tsSheetPages::GetRangesToPrint(const tsTessera& sheet) {
    const tsRangeList& print_area = sheet.Printing().Settings().print_area;
    if (!print_area.IsEmpty()) return print_area.GetRanges();
    const std::optional<tsCellPosition> last = sheet.GetContentExtent();
    RequireDirectly(last && last->IsCell(), kErrorNothingToPrint);
    return {{1, 1, last->column, last->row}};
}

tsSheetPages::tsSheetPages(tsTessera& sheet, const VPrintSession& session, bool ask_about_empty)
    : sheet_(sheet), settings_(sheet.Printing().Settings()), facts_(FactsOfNow(sheet)) {
    MergeCellStyle(settings_.style, sheet.Styles().default_header);
    ranges_ = ChooseRanges(ask_about_empty);
    FitTo(session);
}

void tsSheetPages::FitTo(const VPrintSession& session) {
    MeasurePage(session);
    PerAxis<int32_t> room;
    for (const Axis axis : kBothAxes) {
        const tsTitleSpan titles = settings_.titles[axis] =
            TitlesInGrid(sheet_, axis, settings_.titles[axis]);
        room[axis] = SubtractPixels(SizeOf(body_, axis), headers_[axis] + TitlesSize(sheet_, axis, titles));
        RequireDirectly(room[axis] > 0, kErrorBadPrintOption);
    }
    pagination_ = tsPagination(sheet_, ranges_, settings_.titles, room);
    facts_.page_count = GetPageCount();
}

void tsSheetPages::MeasurePage(const VPrintSession& session) {
    paper_ = {PageLengthToPixels(session.GetPaperSize().width),
              PageLengthToPixels(session.GetPaperSize().height)};

    // The margins keep their size on the paper when the print is scaled.
    const VPageMargins edge = session.GetPrinterMargins();
    const auto unreachable = [](int32_t length) { return PageLengthToPixels(length) + 1; };
    const auto margin = [&](int16_t wanted, int32_t printer_length) {
        return std::max(wanted * kActualScale / session.GetScale(), unreachable(printer_length));
    };
    const int32_t left = margin(settings_.margins.left, edge.left);
    const int32_t top = margin(settings_.margins.top, edge.top);
    const int32_t width = paper_.width - left - margin(settings_.margins.right, edge.right);
    const int32_t height = paper_.height - top - margin(settings_.margins.bottom, edge.bottom);
    bands_ = VRect::Signed(left, unreachable(edge.top), width,
                           paper_.height - unreachable(edge.top) - unreachable(edge.bottom));

    VComputingPainter painter;
    const int32_t header = settings_.GetHeaderHeight(sheet_.Styles().fonts, painter);
    const int32_t footer = settings_.GetFooterHeight(sheet_.Styles().fonts, painter);
    body_ =
        VRect::Signed(left, top + header, width - kPageAllowance, height - kPageAllowance - header - footer);
    headers_ = GetPrintedHeaderSizes(sheet_);
}

std::vector<tsRange> tsSheetPages::ChooseRanges(bool ask_about_empty) const {
    std::optional<bool> wants_empty;
    if (!ask_about_empty) wants_empty = true;

    std::vector<tsRange> chosen;
    for (tsRange range : GetRangesToPrint(sheet_)) {
        range = sheet_.ClipToGrid(range);
        if (range.IsEmpty()) continue;
        const tsCellPosition last = sheet_.GetContentExtent(&range).value_or(tsCellPosition{0, 0});
        const tsRange used = range.Intersection({1, 1, last.column, last.row});
        if (!used.IsEmpty()) {
            chosen.push_back(settings_.compact ? used : range);
            continue;
        }
        if (!wants_empty) wants_empty = gEngine->Confirm(MessageText(tsMessage::kPrintEmptyRanges));
        if (*wants_empty) chosen.push_back(range);
    }
    return chosen;
}

void tsSheetPages::DrawPage(VPainter& painter, int32_t number, bool with_cells) const {
    const StClip paper(painter, {{}, paper_});
    DrawBand(painter, Band::kHeader, number);
    DrawBand(painter, Band::kFooter, number);

    const tsPrintedCells cells(sheet_, pagination_.GetPage(number),
                               {.titles = settings_.titles,
                                .headers = headers_,
                                .room = {body_.width, body_.height},
                                .grid = settings_.print_grid,
                                .with_cells = with_cells});
    const VPoint centering{HalfOf(body_.width - cells.GetSize().horizontal),
                           HalfOf(body_.height - cells.GetSize().vertical)};
    const StOrigin origin(painter, body_.Position() + (settings_.centered ? centering : VPoint()));
    cells.Draw(painter);
}

void tsSheetPages::DrawBand(VPainter& painter, Band band, int32_t page_number) const {
    using enum tsPageTextPosition;
    const bool is_header = band == Band::kHeader;
    const tsFontNameList& fonts = sheet_.Styles().fonts;
    const int32_t height =
        is_header ? settings_.GetHeaderHeight(fonts, painter) : settings_.GetFooterHeight(fonts, painter);
    if (height == 0) return;
    const int32_t top = is_header ? bands_.top : bands_.Bottom() - height;

    painter.SetPenMode(PenMode::kCopy);
    const ColorRef color = settings_.style.back_color.even;
    if (color != kColorNotSet && color != kTransparentColor && color != kWhiteRGB) {
        painter.SetFillPattern(Pattern::kSolid);
        painter.SetFillColorRGB(color);
        painter.PaintRect({bands_.left, is_header ? top : top + 1, bands_.width, height - 1});
    }
    if (settings_.page_border) {
        painter.SetPenPattern(Pattern::kSolid);
        painter.SetPenColor(LookColor::kBlack);
        painter.SetPenSize(1);
        painter.DrawLineBy(bands_.left, is_header ? top + height : top, bands_.width, 0);
    }

    tsPageFacts facts = facts_;
    facts.page_number = page_number;
    const auto draw = [&](tsPageTextPosition position, auto start_of) {
        const std::optional<VText> text = settings_.GetExpandedText(position, facts);
        if (!text) return;
        painter.MoveTo(start_of(painter.GetStringWidth(*text)), top + painter.GetFontAscent());
        painter.DrawString(*text);
    };
    draw(is_header ? kTopLeft : kBottomLeft, [&](float) { return bands_.left; });
    draw(is_header ? kTopCenter : kBottomCenter,
         [&](float width) { return bands_.left + HalfOf(bands_.width) - HalfOf(TruncateToPixel(width)); });
    draw(is_header ? kTopRight : kBottomRight,
         [&](float width) { return TruncateToPixel(bands_.Right() - width); });
}

std::unique_ptr<VPicture> tsSheetPages::MakePicture(int32_t number) const {
    if (number < 1 || number > GetPageCount() || int64_t{paper_.width} * paper_.height > kLargestPicture)
        return nullptr;
    VOffscreenPainter painter(paper_.width, paper_.height);
    painter.EraseRect({{}, paper_});
    DrawPage(painter, number);
    std::unique_ptr<VPictData> data = painter.GetPICTData();
    return data ? std::make_unique<VPicture>(std::move(data)) : nullptr;
}
