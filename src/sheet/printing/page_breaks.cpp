#include "sheet/printing/page_breaks.h"

#include <algorithm>

#include "graphics/painter/painter.h"
#include "sheet/printing/page_layout.h"
#include "sheet/printing/pagination.h"
#include "sheet/printing/sheet_printing.h"
#include "sheet/tessera.h"

namespace {

constexpr int32_t kBreakLineReach = 1;  ///< On both sides of the border that it marks.
constexpr double kBreakLineWidth = 2 * kBreakLineReach + 1;

/// The first line that begins farther out than `line`. Zooming out can leave any number without size.
int32_t NextLineFartherOut(const VGridLines& lines, int32_t line, Zoom zoom) {
    const int32_t at_same_place = lines.LineAt(lines.GetStart(line, zoom), zoom);
    return at_same_place == 0 ? kEndOfSheet : std::max(line, at_same_place) + 1;
}

/// Lines that are not stored make pages of one length. From the page of `length` lines that starts at
/// `start`, the last start of such a page before `limit`.
int64_t SkipEqualPages(const VGridLines& lines, int32_t start, int64_t length, int32_t limit) {
    const auto stored_lines = lines.GetStoredLines().Between(start, limit);
    if (stored_lines.begin() != stored_lines.end()) {
        const auto [line, stored] = *stored_lines.begin();
        limit = line;
    }
    return start + std::max<int64_t>((limit - 1 - start) / length, 1) * length;
}

void DrawBreaksOfAxis(const tsTessera& sheet, VPainter& painter, Axis axis, int32_t room, const VRect& area,
                      Zoom zoom) {
    const VGridLines& lines = sheet.Lines(axis);
    // The pen reaches into the area from a break just outside.
    const int32_t start = StartOf(area, axis) - kBreakLineReach;
    // A hidden line begins where the next one that shows does, so the search starts before them.
    const int32_t first = lines.LineAtClamped(start - 1, zoom);
    const int32_t last = lines.LineAtClamped(EndOf(area, axis) + kBreakLineReach, zoom);
    for (const int32_t line : FindPageBreaks(sheet, axis, room, last, first, zoom)) {
        const int32_t position = lines.GetStart(line, zoom);
        if (position < start) continue;
        if (axis == Axis::kColumns) {
            painter.DrawLine(position, area.top, position, area.Bottom());
        } else {
            painter.DrawLine(area.left, position, area.Right(), position);
        }
    }
}

}  // namespace

std::vector<int32_t> FindPageBreaks(const tsTessera& sheet, Axis axis, int32_t room, int32_t last,
                                    int32_t from, Zoom zoom) {
    const VGridLines& lines = sheet.Lines(axis);
    const tsTitleSpan titles = TitlesOnPage(sheet, axis, sheet.Printing().Settings().titles[axis], room);
    const int32_t room_beside_titles = SubtractPixels(room, TitlesSize(sheet, axis, titles));
    last = std::min(last, lines.GetShownCount());

    std::vector<int32_t> breaks;
    for (int64_t start = 1; start <= last;) {
        const auto line = static_cast<int32_t>(start);
        const bool past_titles = line > titles.last;
        start = NextPageStart(sheet, axis, line, past_titles ? room_beside_titles : room);
        if (line < from) {
            start =
                SkipEqualPages(lines, line, start - line, past_titles ? from : std::min(from, titles.last));
        } else if (line > 1 || sheet.HasPageBreak(axis, line) ||
                   lines.GetSize(line, Zoom::kUnzoomed) > room) {
            breaks.push_back(line);
            from = NextLineFartherOut(lines, line, zoom);
        }
    }
    return breaks;
}

void DrawPageBreaks(tsTessera& sheet, VPainter& painter, const VRect& area, Zoom zoom) {
    if (!sheet.Settings().page_breaks_shown) return;
    tsPrintSettings settings = sheet.Printing().Settings();
    MergeCellStyle(settings.style, sheet.Styles().default_header);
    const tsPageLayout page = LayOutPage(sheet, settings, *sheet.Printing().GetPrintSession());

    painter.SetPenSize(kBreakLineWidth);
    painter.SetPenPattern(Pattern::kGray);
    painter.SetPenColor(LookColor::kBlack);
    for (const Axis axis : kBothAxes) {
        // A page is never filled to its last pixel.
        const int32_t room = SubtractPixels(SizeOf(page.body, axis), page.headers[axis] + 1);
        DrawBreaksOfAxis(sheet, painter, axis, room, area, zoom);
    }
    painter.SetPenPattern(Pattern::kSolid);
}

void TogglePageBreakDisplay(tsTessera& sheet) {
    sheet.Settings().page_breaks_shown = !sheet.Settings().page_breaks_shown;
    sheet.RequestRedraw();
}
