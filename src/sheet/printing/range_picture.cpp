/*
 * Records a range as a picture by laying it out with `tsPrintedCells` and drawing that into a
 * recorder. The range is first shortened to a limit on each axis, and the result is given up if
 * that would lose visible content.
 */
#include "sheet/printing/range_picture.h"

#include <algorithm>

#include "graphics/painter/painter_guards.h"
#include "graphics/painter/picture_recorder.h"
#include "graphics/pictures/emf_data.h"
#include "sheet/printing/printed_cells.h"
#include "sheet/tessera.h"

namespace {

constexpr int32_t kLongestSide = 2048;

/// Whether the range holds something to show beyond the lines that are drawn.
bool CutsContent(const tsTessera& sheet, const tsRange& drawn, const tsRange& range) {
    // A range without content counts as ending at 0, so nothing can be cut. If row 100 is the last
    // one drawn and content ends at 120, the answer is yes, unless rows 101 to 120 are all hidden.
    const tsCellPosition content = sheet.GetContentExtent(&range).value_or(tsCellPosition{0, 0});
    return std::ranges::any_of(kBothAxes, [&](Axis axis) {
        const int32_t last = std::min(content[axis], range.Last(axis));
        return drawn.Last(axis) < last && sheet.Lines(axis).SkipHidden(drawn.Last(axis) + 1, 1) <= last;
    });
}

}  // namespace

std::unique_ptr<VImageData> GetRangePicture(tsTessera& sheet, const tsRange& range) {
    tsRange drawn = range;
    for (const Axis axis : kBothAxes) {
        const VGridLines& lines = sheet.Lines(axis);
        const int32_t limit = AddPixels(lines.GetStart(range.First(axis), Zoom::kUnzoomed), kLongestSide);
        // The line at the limit is kept whole, so the picture can be somewhat longer than
        // `kLongestSide`.
        drawn.Last(axis) = std::min(range.Last(axis), lines.LineAtClamped(limit, Zoom::kUnzoomed));
    }
    if (!drawn.IsEmpty() && CutsContent(sheet, drawn, range)) return nullptr;

    const tsPrintedCells cells(sheet, drawn,
                               {.room = {kLargestPosition, kLargestPosition},
                                .grid = sheet.Settings().grid_lines_shown,
                                .handles_behind = tsShowHandles::kYes});
    const VRect bounds(0, 0, cells.GetSize().horizontal + kPageAllowance,
                       cells.GetSize().vertical + kPageAllowance);
    VPictureRecorder recorder(nullptr, bounds, true);
    recorder.SetFillBackColor(LookColor::kWhite);
    recorder.EraseRect(bounds);
    {
        // Moves the cells in by the margin, leaving room for borders and for the first grid lines
        // at -1.
        const StOrigin origin(recorder, kBorderMargin, kBorderMargin);
        cells.Draw(recorder);
    }
    return recorder.GetPictureData();
}
