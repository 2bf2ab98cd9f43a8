/*
 * Swaps a half-typed entry into its cell, or has the links show it in place of the host's data,
 * and undoes this on destruction. `Put` or `Show` comes first, as `place_` decides what there is
 * to take back; `Follow` keeps `cell_` right when lines move meanwhile.
 */
#include "sheet/input/placed_entry.h"

#include <exception>

#include "sheet/content/follow_change.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"

tsPlacedEntry::~tsPlacedEntry() {
    if (place_ == Place::kNone) return;
    try {
        TakeBack();
    } catch (const std::exception&) {
        // There is no memory to tell the formulas. The cell is as it was.
    }
}

void tsPlacedEntry::Put(std::unique_ptr<tsCellData> content) {
    kept_ = std::move(content);
    place_ = Place::kSheet;
    Exchange();
}

void tsPlacedEntry::Show(tsHostState entry) {
    place_ = Place::kHost;
    sheet_.Links().ShowEntry(std::move(entry));
}

void tsPlacedEntry::GrowRow(int32_t height) {
    const int32_t row = cell_.row;
    const bool may_grow =
        sheet_.LineOptions(Axis::kRows).auto_fit && sheet_.IsRowShown(row) && !sheet_.HasNoHeight(row);
    if (!may_grow || height <= sheet_.GetRowHeight(row, Zoom::kUnzoomed)) return;
    const VCellLine* stored = sheet_.Rows().GetStoredLine(row);
    // A row without a stored line gets the default size back, not the number it happened to
    // measure.
    row_height_ = stored ? stored->GetSize() : kDefaultSize;
    sheet_.SetLineSize(Axis::kRows, row, height);
}

void tsPlacedEntry::Follow(const tsSheetChange& change) {
    const tsCellPosition cell = PositionAfter(cell_, change).value_or(kNoCell);
    // The kept content is outside the sheet, so its formula has to be adjusted here.
    if (place_ == Place::kSheet && kept_ && cell.IsCell()) FollowInContent(sheet_, *kept_, cell, change);
    if (cell == cell_) return;
    // Other records may show in the rows by now.
    if (place_ == Place::kHost) sheet_.Links().ShowEntry({});
    // An entry in the sheet moves along, from row 5 to row 6 if a row is inserted above; one shown
    // for the host ends with any move.
    if (place_ == Place::kHost || !cell.IsCell()) place_ = Place::kNone;
    cell_ = cell;
}

void tsPlacedEntry::Exchange() {
    const bool was_modified = sheet_.IsModified();
    // A swap, so a second call restores the cell. The modified flag is put back because this is no
    // edit.
    kept_ = sheet_.SetCell(cell_, std::move(kept_));
    sheet_.SetModified(was_modified);
    sheet_.ContentChanged(tsRange::OfCell(cell_));
}

void tsPlacedEntry::TakeBack() {
    if (row_height_) sheet_.SetLineSize(Axis::kRows, cell_.row, *row_height_);
    // Somebody may have looked at the window.
    sheet_.RequestRedraw();
    place_ == Place::kSheet ? Exchange() : sheet_.Links().ShowEntry({});
}
