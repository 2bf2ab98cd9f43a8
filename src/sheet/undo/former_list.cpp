#include "sheet/undo/former_list.h"

#include <algorithm>

#include "sheet/links/rows_in_use.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"

tsFormerList::tsFormerList(tsTessera& sheet, int32_t growth) : sheet_(sheet), growth_(growth) {}

bool tsFormerList::Enter() {
    range_ = sheet_.Links().GetRange();
    if (!range_) return growth_ == 0;
    row_count_ = range_->GetRowCount();
    filled_count_ = range_->GetFilledCount();
    const int32_t former_count = row_count_ - growth_;
    if (growth_ == 0 || former_count < 0) return growth_ == 0;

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
    if (!range_ || links.GetRange() != range_) return 0;
    const int32_t count = range_->GetRowCount();
    const int32_t present_count = CountPresentRows();
    if (growth_ == 0 && present_count == count) return 0;
    references_.Run(sheet_, [&] { links.ResizeList(present_count); });
    range_->FitRows(present_count, std::min(filled_count_, present_count));
    if (present_count - count == growth_) {
        pictures_.Restore(sheet_);
        for (const auto& line : lines_) line->Undo(sheet_);
        if (current_cell_.IsCell() && !sheet_.GetCurrentCell().IsCell())
            sheet_.SetCurrentCell(current_cell_, ScrollIntoView::kNo, RedrawMode::kNone);
    }
    sheet_.RecalcLinkedDependents(1, kEndOfSheet);
    return present_count - count;
}

int32_t tsFormerList::CountPresentRows() const {
    const tsLineSpan list = *sheet_.Links().GetRows();
    // The step may have deleted rows that await a record.
    if (growth_ == 0) return std::max(list.count, filled_count_);
    if (growth_ > 0) return std::max(list.count, row_count_);
    return CountRowsInUse(sheet_, list, std::max(row_count_, 1));
}
