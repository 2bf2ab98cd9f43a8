/*
 * Decides which lines go on which page. The functions measure runs of lines on one axis, ending a
 * run where the room ends or a page break is set. tsPagination cuts the columns and the rows of
 * each range separately with them and keeps only these runs; GetPage combines one of each into the
 * cells of a page.
 */
#include "sheet/printing/pagination.h"

#include <algorithm>

#include "core/is_between.h"
#include "sheet/tessera.h"

tsTitleSpan TitlesOnPage(const tsTessera& sheet, Axis axis, tsTitleSpan titles, int32_t room) {
    // Cut to the grid first: titles 3 to 5 become 3 to 4 in a grid of 4 lines. With only 2 lines
    // the first lies past the last, and there are none.
    titles.last = std::min(titles.last, sheet.Lines(axis).GetShownCount());
    if (!IsBetween(titles.first, 1, titles.last)) return {};
    const int32_t left = SubtractPixels(room, TitlesSize(sheet, axis, titles));
    return left >= sheet.Lines(axis).GetSize(0, Zoom::kUnzoomed) ? titles : tsTitleSpan();
}

int32_t TitlesSize(const tsTessera& sheet, Axis axis, tsTitleSpan titles) {
    if (titles.first == 0) return 0;
    const VGridLines& lines = sheet.Lines(axis);
    return lines.GetEnd(titles.last, Zoom::kUnzoomed) - lines.GetStart(titles.first, Zoom::kUnzoomed);
}

int32_t LastLineWithin(const tsTessera& sheet, Axis axis, int32_t first, int32_t room) {
    if (room < 0) return first;
    const VGridLines& lines = sheet.Lines(axis);
    const int32_t beyond =
        lines.LineAt(AddPixels(lines.GetStart(first, Zoom::kUnzoomed), room), Zoom::kUnzoomed);
    return std::max(first, beyond == 0 ? lines.GetShownCount() : beyond - 1);
}

int64_t NextPageStart(const tsTessera& sheet, Axis axis, int32_t first, int32_t room, tsTitleSpan titles) {
    // Is never before `first`, so the result is always past `first` and callers that loop over
    // pages come to an end.
    int32_t last = LastLineWithin(sheet, axis, first, room);
    if (first < titles.first && titles.first - 1 <= last)
        last = LastLineWithin(sheet, axis, first, AddPixels(room, TitlesSize(sheet, axis, titles)));
    for (const auto [line, stored] : sheet.Lines(axis).GetStoredLines().Between(first, last)) {
        if (line > first && !IsBetween(line, titles.first, titles.last) && sheet.HasPageBreak(axis, line))
            return line;
    }
    return int64_t{last} + 1;
}

PerAxis<int32_t> MeasurePrintBlock(const tsTessera& sheet, const VRect& place) {
    PerAxis<int32_t> size;
    for (const Axis axis : kBothAxes) {
        const VGridLines& lines = sheet.Lines(axis);
        const int32_t first = lines.LineAtClamped(StartOf(place, axis), Zoom::kUnzoomed);
        int32_t last = lines.LineAtClamped(EndOf(place, axis) - 1, Zoom::kUnzoomed);
        for (const auto [line, stored] : lines.GetStoredLines().Between(first + 1, last)) {
            if (sheet.HasPageBreak(axis, line)) last = std::min(last, line - 1);
        }
        size[axis] = lines.GetEnd(last, Zoom::kUnzoomed) - lines.GetStart(first, Zoom::kUnzoomed);
    }
    return size;
}

tsPagination::tsPagination(const tsTessera& sheet, std::span<const tsRange> ranges,
                           PerAxis<tsTitleSpan> titles, PerAxis<int32_t> room) {
    for (const tsRange& range : ranges) {
        // Page numbers run on from range to range: after a first range of 3 by 2 pages, the second
        // starts at 7.
        CutRange cut{page_count_ + 1, {}};
        for (const Axis axis : kBothAxes)
            cut.pages[axis] =
                Cut(sheet, axis, {range.First(axis), range.Last(axis)}, titles[axis], room[axis]);
        const size_t count = page_count_ + cut.pages.horizontal.size() * cut.pages.vertical.size();
        // Checked while the count is still a size_t, before it is narrowed to 32 bits.
        RequireDirectly(count <= kMostPages, kErrorCommandFailed);
        page_count_ = static_cast<int32_t>(count);
        ranges_.push_back(std::move(cut));
    }
}

std::vector<tsPagination::Lines> tsPagination::Cut(const tsTessera& sheet, Axis axis, Lines range,
                                                   tsTitleSpan titles, int32_t room) {
    // Every page shows the titles whole, also the one that has them in their place.
    if (IsBetween(range.last, titles.first, titles.last)) range.last = titles.last;
    const VGridLines& lines = sheet.Lines(axis);
    std::vector<Lines> pages;
    // Lets one page more than the limit through, so that the constructor sees the excess and
    // throws, without cutting the whole range.
    for (int64_t next = range.first; next <= range.last && pages.size() <= kMostPages;) {
        // Hidden lines are skipped before a page starts, so that a hidden stretch makes no page of
        // its own.
        const int32_t first = lines.SkipHidden(static_cast<int32_t>(next), 1);
        if (first > std::min(range.last, lines.GetShownCount())) break;
        if (IsBetween(first, titles.first, titles.last)) {
            next = int64_t{titles.last} + 1;
            continue;
        }
        // A page is never filled to its last pixel.
        next = NextPageStart(sheet, axis, first, room - 1, titles);
        pages.push_back({first, static_cast<int32_t>(std::min<int64_t>(next - 1, range.last))});
    }
    // An empty run, whose last line is before its first, keeps the count on each axis at 1 or
    // more. GetPage divides by it, and the other axis still gets its pages.
    if (pages.empty()) pages.push_back({range.first, range.first - 1});
    return pages;
}

tsRange tsPagination::GetPage(int32_t number) const {
    // The range is the last one that starts at or before `number`, which must lie between 1 and
    // the page count, or there may be no such range.
    const CutRange& cut = *std::prev(std::ranges::upper_bound(ranges_, number, {}, &CutRange::first_page));
    const size_t index = number - cut.first_page;
    // The remainder picks the columns and the quotient the rows. In a range 3 pages wide that
    // starts at page 7, page 11 has index 4: the second run of columns and the second of rows.
    const Lines columns = cut.pages.horizontal[index % cut.pages.horizontal.size()];
    const Lines rows = cut.pages.vertical[index / cut.pages.horizontal.size()];
    return {columns.first, rows.first, columns.last, rows.last};
}
