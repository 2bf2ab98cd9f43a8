/*
 * Keeps one bounding rectangle for each aspect and another for moved cells. The factories build on
 * each other: a shift is a move plus line settings, and those are sizes plus titles. A rectangle
 * may take in cells between the added ranges that nobody has added.
 */
#include "sheet/undo/reach.h"

#include <algorithm>

namespace {

void Extend(tsRange& bounds, const tsRange& range) {
    if (!range.IsEmpty()) bounds = bounds.IsEmpty() ? range : bounds.Union(range);
}

}  // namespace

tsReach tsReach::OfLines(Axis axis, int32_t first, int32_t last) {
    tsReach reach = OfSizes(axis, first, last);
    reach.Add(AspectOfLines(axis), reach[AspectOfSizes(axis)]);
    return reach;
}

tsReach tsReach::OfSizes(Axis axis, int32_t first, int32_t last) {
    // Line 0 is the default size, which any line may follow.
    return tsReach(AspectOfSizes(axis),
                   first < 1 ? tsRange::WholeSheet() : tsRange::OfLines(axis, first, last));
}

tsReach tsReach::OfMove(const tsRange& cells) {
    tsReach reach;
    for (const tsAspect aspect :
         {tsAspect::kContents, tsAspect::kStyles, tsAspect::kBorders, tsAspect::kNames})
        reach.Add(aspect, cells);
    reach.moved_ = cells;
    return reach;
}

tsReach tsReach::OfShift(const tsLineSpan& lines) {
    tsReach reach = OfMove(tsRange::OfLines(lines.axis, lines.first, lines.Last()));
    reach.Add(OfLines(lines.axis, lines.first, lines.Last()));
    // For rows 3 to 4 the aspects cover those two, but the moved cells run from row 3 to the end.
    reach.moved_.Last(lines.axis) = kEndOfSheet;
    return reach;
}

void tsReach::Add(tsAspect aspect, const tsRange& range) {
    Extend(ranges_[static_cast<size_t>(aspect)], range);
}

void tsReach::Add(const tsReach& other) {
    for (size_t aspect = 0; aspect < kAspectCount; ++aspect) Extend(ranges_[aspect], other.ranges_[aspect]);
    Extend(moved_, other.moved_);
}

// A range that several aspects share comes once for each: a plain OfMove gives the same cells four
// times.
VCellRangeList tsReach::ListRanges() const {
    VCellRangeList ranges;
    std::ranges::copy_if(ranges_, std::back_inserter(ranges),
                         [](const tsRange& range) { return !range.IsEmpty(); });
    return ranges;
}

bool tsReach::Covers(tsAspect aspect, const tsRange& range) const {
    // As soon as some cells move, this holds for whatever aspect and range is asked for.
    return !moved_.IsEmpty() || (*this)[aspect].ContainsRange(range);
}
