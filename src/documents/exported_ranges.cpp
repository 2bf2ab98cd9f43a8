/*
 * Turns an export scope into concrete ranges and limits how many empty positions they hold; the
 * count relies on ranges whose open ends already stop at the used extent.
 */
#include "documents/exported_ranges.h"

#include "sheet/content/compute_formulas.h"
#include "sheet/content/work_limit.h"
#include "sheet/tessera.h"

namespace {

uint64_t CountEmptyPositions(const tsTessera& sheet, const tsRange& range) {
    // Each position in the linked extent counts as filled, so only cells outside it are subtracted
    // one by one: 100 positions with 6 linked and 3 cells elsewhere leave 91.
    const tsRange linked = sheet.GetLinkedExtent().Intersection(range);
    uint64_t empty = CellCount(range) - (linked.IsEmpty() ? 0 : CellCount(linked));
    for (const auto [position, cell] : sheet.CellsIn(range)) empty -= linked.Contains(position) ? 0 : 1;
    return empty;
}

}  // namespace

std::vector<tsRange> GetExportedRanges(tsTessera& sheet, tsExportScope scope) {
    const bool is_part = scope == tsExportScope::kExportRanges && !sheet.SavedSelection().IsEmpty();
    std::vector<tsRange> ranges = ComputeFormulas(
        sheet, is_part ? sheet.SavedSelection().GetRanges() : std::vector{tsRange::WholeSheet()});
    // Taken after the formulas are computed, so it is the extent they leave behind.
    const tsCellPosition last_used = sheet.GetUsedExtent();
    for (tsRange& range : ranges) {
        for (const Axis axis : kBothAxes) {
            if (range.Last(axis) == kEndOfSheet) range.Last(axis) = last_used[axis];
        }
        range = sheet.ClipToGrid(range);
    }
    std::erase_if(ranges, [](const tsRange& range) { return range.IsEmpty(); });
    return ranges;
}

void RequireFewEmptyPositions(tsTessera& sheet, const std::vector<tsRange>& ranges) {
    uint64_t empty = 0;
    // The total runs on from range to range, so the limit holds for their sum.
    for (const tsRange& range : ranges) RequireManageable(sheet, empty += CountEmptyPositions(sheet, range));
}
