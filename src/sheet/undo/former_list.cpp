#include "sheet/undo/former_list.h"

#include <algorithm>

#include "sheet/links/rows_in_use.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"

tsFormerList::tsFormerList(tsTessera& sheet, int32_t growth) : sheet_(sheet), growth_(growth) {}

bool tsFormerList::Enter() {
    if (growth_ == 0) return true;
    range_ = sheet_.Links().GetRange();
    if (!range_) return false;
    row_count_ = range_->GetRowCount();
    filled_count_ = range_->GetFilledCount();
    const int32_t former_count = row_count_ - growth_;
    if (former_count < 0) return false;

    if (growth_ > 0) {
        const tsLineSpan gained{Axis::kRows, range_->GetFirstRow() + former_count, growth_};
        if (CountRowsFilled(sheet_, gained) > 0) return false;
        pictures_.Remember(sheet_, gained);
        for (const auto [row, record] :
             sheet_.Lines(Axis::kRows).GetRecords().Between(gained.first, gained.Last()))
            lines_.push_back(std::make_unique<tsUndoDeleteLine>(sheet_, Axis::kRows, row));
        if (const tsCellPosition current = sheet_.GetCurrentCell();
            current.row >= gained.first && current.row <= gained.Last())
            current_cell_ = current;
    }
    references_.Run(sheet_, [&] { sheet_.Links().ResizeList(former_count); });
    return true;
}

int32_t tsFormerList::Leave() {
    tsSheetLinks& links = sheet_.Links();
    // The step may have put another list, or none, in its place.
    if (growth_ == 0 || links.GetRange() != range_) return 0;
    const tsLineSpan list = *links.GetRows();
    const int32_t row_count = growth_ > 0 ? std::max(list.count, row_count_)
                                          : CountRowsInUse(sheet_, list, std::max(row_count_, 1));
    references_.Run(sheet_, [&] { links.ResizeList(row_count); });
    range_->FitRows(row_count, std::min(filled_count_, row_count));
    if (row_count - list.count == growth_) {
        pictures_.Restore(sheet_);
        for (const auto& line : lines_) line->Undo(sheet_);
        if (current_cell_.IsCell() && !sheet_.GetCurrentCell().IsCell())
            sheet_.SetCurrentCell(current_cell_, ScrollIntoView::kNo, RedrawMode::kNone);
    }
    sheet_.RecalcLinkedDependents(1, kEndOfSheet);
    return row_count - list.count;
}
