/*
 * Prints a sheet in bands that the caller asks for, keeping the place between calls as the last
 * printed row. GetPrintHeight with `restart` resets that place, computes the sheet and measures
 * how far drawn text runs past the used cells. Each PrintRows then computes the remaining rows,
 * picks those that fit, moves the place on and draws them. Since rows may move between calls and
 * while formulas run, FollowRows has to come before the place is used.
 */
#include "sheet/printing/band_printer.h"

#include <algorithm>
#include <utility>

#include "graphics/painter/painter_guards.h"
#include "model/formula/calc_request.h"
#include "sheet/content/compute_formulas.h"
#include "sheet/printing/pagination.h"
#include "sheet/printing/printed_cells.h"
#include "sheet/printing/sheet_printing.h"
#include "sheet/tessera.h"
#include "sheet/view/text_range.h"

void tsBandPrinter::FollowRows() {
    if (moves_ && last_printed_row_ > 0) {
        // The printed rows are followed as one span from row 1, and its new end is the place to go
        // on from. A span of which nothing is left starts the printing over at row 1.
        const tsLineSpan printed = moves_->Follow(tsLineSpan{Axis::kRows, 1, last_printed_row_});
        last_printed_row_ = printed.count > 0 ? printed.first + printed.count - 1 : 0;
    }
    // Recording starts afresh, or the next call would apply the same moves a second time.
    moves_.emplace(sheet_);
}

tsCellPosition tsBandPrinter::GetLastCell() const {
    // An empty sheet counts as used up to {0, 0}, so without spill there is no row to print. With
    // 20 used rows, a spill of 3 and 22 shown rows, the last row is 22.
    const tsCellPosition used = sheet_.GetContentExtent().value_or(tsCellPosition{0, 0});
    return {std::min(used.column + spill_.horizontal, sheet_.Columns().GetShownCount()),
            std::min(used.row + spill_.vertical, sheet_.Rows().GetShownCount())};
}

int32_t tsBandPrinter::GetPrintHeight(bool restart) {
    FollowRows();
    const StCalcRequest request;
    if (restart) {
        last_printed_row_ = 0;
        former_room_ = kLargestPosition;
        // Computing comes before measuring, because new values can change both the used and the
        // drawn extent.
        ComputeFormulas(sheet_, {tsRange::WholeSheet()});
        const tsCellPosition used = sheet_.GetContentExtent().value_or(tsCellPosition{0, 0});
        const tsCellPosition drawn = GetDrawnExtent(sheet_).value_or(used);
        // Kept as a distance and not as a cell, so that the end moves along when the used extent
        // grows or shrinks between bands.
        spill_ = {drawn.column - used.column, drawn.row - used.row};
    }
    const int32_t last_row = GetLastCell().row;
    const int32_t rows = last_printed_row_ >= last_row
                             ? 0
                             : sheet_.GetRowBottom(last_row, Zoom::kUnzoomed) -
                                   sheet_.GetRowTop(last_printed_row_ + 1, Zoom::kUnzoomed);
    return rows + kPageAllowance + GetPrintedHeaderSizes(sheet_).vertical;
}

int32_t tsBandPrinter::PrintRows(VPainter& painter, VExtent size) {
    FollowRows();
    // A formula that fails is tried again for each band, and its method may insert a row whenever it runs.
    const StCalcRequest request;
    // Rows above are already printed, so only those from the next one on are computed.
    ComputeFormulas(sheet_, {tsRange::OfLines(Axis::kRows, last_printed_row_ + 1, kEndOfSheet)});
    // The place is followed again because the formulas just computed may have moved rows.
    FollowRows();

    const PerAxis<int32_t> headers = GetPrintedHeaderSizes(sheet_);
    const tsCellPosition end = GetLastCell();
    const PerAxis<int32_t> room = {std::max(SubtractPixels(size.width, kPageAllowance), 0),
                                   std::max(SubtractPixels(size.height, kPageAllowance), 0)};

    // Bottom 0 leaves the band without rows, which stays so when everything has been printed.
    tsRange band{1, 1, end.column, 0};
    if (last_printed_row_ < end.row) {
        band.top = std::min(sheet_.Rows().SkipHidden(last_printed_row_ + 1, 1), end.row);
        const int32_t room_for_rows = room.vertical - headers.vertical;
        band.bottom = std::min(LastLineWithin(sheet_, Axis::kRows, band.top, room_for_rows), end.row);
        // A row that does not fit waits for the next band. But if the last one had no more room than this,
        // the next will hardly have more, and the row is cut off.
        const int32_t former_room = std::exchange(former_room_, room_for_rows);
        // With a row of 150 pixels, room for 100 and 300 in the band before, the row waits. If the
        // next band has 100 again, 100 < 100 fails and the row is printed cut off, so the paging
        // cannot wait forever on equal frames. After a restart the former room is the largest
        // position, so a row too high for the first band waits once.
        const bool waits =
            sheet_.GetRowHeight(band.top, Zoom::kUnzoomed) > room_for_rows && room_for_rows < former_room;
        // LastLineWithin answers at least `band.top`, so a waiting row has to be taken out here.
        // Hidden rows skipped before it still count as printed.
        if (waits) band.bottom = band.top - 1;
        last_printed_row_ = std::max(last_printed_row_, band.bottom);
        // Texts may have come since the first band.
        const tsRange rows = tsRange::OfLines(Axis::kRows, band.top, band.bottom);
        if (!waits) band.right = std::max(band.right, GetDrawnExtent(sheet_, &rows).value_or(end).column);
    }

    const StOrigin origin(painter, kBorderMargin, kBorderMargin);
    tsPrintedCells(
        sheet_, band,
        {.headers = headers, .room = room, .grid = sheet_.Printing().Settings().print_grid, .as_band = true})
        .Draw(painter);
    return last_printed_row_;
}
