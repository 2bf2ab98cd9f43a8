/*
 * Sets linked lists back to earlier row counts around the run of an undo step and gives them their
 * present counts again afterwards. tsFormerLists makes one tsFormerList for each list of the sheet
 * and sorts them by falling number. Enter takes them in that order and Leave in the reverse, so an
 * older list puts back a newer one that began among its rows before that one's turn comes. Enter
 * keeps what lies in the rows about to go, and Leave works from that state, so the two belong
 * together around a single step.
 */
#include "sheet/undo/former_list.h"

#include <algorithm>
#include <functional>
#include <utility>

#include "sheet/content/work_limit.h"
#include "sheet/editing/move_cells.h"
#include "sheet/links/rows_in_use.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"
#include "sheet/undo/content_records.h"
#include "sheet/undo/follow_change.h"

namespace {

/// From the last row to those that wait at the end of the grid. No step shifts cells as far.
constexpr int32_t kRowsBetween = kMostLines / 64;

/// The records go along, and so does all that refers to them.
void MoveRows(tsTessera& sheet, int32_t first, int32_t count, int32_t target) {
    const int32_t columns = sheet.GetColumnCount();
    MoveCellsData(sheet,
                  {{1, first, columns, first + count - 1}, {1, target, columns, target + count - 1}, {}});
}

bool AreSame(const tsEdgeList& borders, const tsEdgeList& others) {
    const auto list = [](const tsEdgeList& edges, Axis between) {
        std::vector<tsRangeEdge> all;
        edges.GetEdges(between).ForEach([&](const tsRangeEdge& edge) { all.push_back(edge); });
        return all;
    };
    return std::ranges::all_of(kBothAxes,
                               [&](Axis axis) { return list(borders, axis) == list(others, axis); });
}

/// What has moved a list from `first_row`, if that was above it.
tsSheetChange MoveOf(int32_t first_row, int32_t distance) {
    // A list that began in row 10 and moved by -3 has lost rows 7 to 9 above it; one that moved by
    // 3 has had rows 10 to 12 inserted.
    if (distance < 0) return tsDeletion{{Axis::kRows, first_row + distance, -distance}};
    return tsInsertion{{Axis::kRows, first_row, distance}};
}

}  // namespace

tsFormerList::tsFormerList(tsTessera& sheet, uint32_t list, int32_t growth, int32_t idle_growth)
    : sheet_(sheet), list_(list), growth_(growth), idle_growth_(idle_growth) {}

// Defined here because the header only declares tsCellData, and destroying the kept cells needs
// the whole type.
tsFormerList::~tsFormerList() = default;

// A list with 8 rows after a growth of 3 goes back to 5, and what is in its last 3 rows is kept.
// After a growth of -2 it gets 10, with nothing to keep. If the list is not found, or has grown by
// more rows than it has, the step is refused unless the growth is 0.
bool tsFormerList::Enter(bool moves_cells) {
    tsSheetLinks& links = sheet_.Links();
    const std::optional<tsLineSpan> rows = links.FindList(list_);
    if (!rows) return growth_ == 0;
    first_row_ = rows->first;
    row_count_ = rows->count;
    was_present_ = links.IsPresentList(list_);
    if (was_present_) filled_count_ = links.GetRange()->GetFilledCount();
    const int32_t former_count = row_count_ - growth_;
    if (growth_ == 0 || former_count < 0) return growth_ == 0;

    if (growth_ > 0) {
        const tsLineSpan gained{Axis::kRows, rows->first + former_count, growth_};
        // Copies would not follow cells that the step moves, so rows in use are moved away as they
        // are. That has to come before KeepRows, which then keeps just what the move has left
        // there.
        const bool is_in_use = moves_cells && CountRowsInUse(sheet_, *rows, former_count) > former_count;
        if (is_in_use && !MoveAway(gained)) return false;
        KeepRows(gained);
    }
    chosen_ = tsChosenRanges::Of(sheet_);
    if (!moves_cells) borders_ = sheet_.Edges();
    references_.Run(sheet_, ResizeOf(*rows, former_count), [&] { links.ResizeList(list_, former_count); });
    former_chosen_ = tsChosenRanges::Of(sheet_);
    former_borders_ = sheet_.Edges();
    return true;
}

int32_t tsFormerList::Leave() {
    const int32_t former_idle_growth = std::exchange(idle_growth_, 0);
    tsSheetLinks& links = sheet_.Links();
    const std::optional<tsLineSpan> rows = links.FindList(list_);
    // The step may have put another list, or none, in its place.
    const bool is_same = links.IsPresentList(list_) == was_present_;
    // While cells wait at the end of the grid it goes on even if the list has been replaced, since
    // they have to come back.
    if (!rows || (!is_same && spare_rows_ == 0)) return 0;
    const int32_t present_count =
        spare_rows_ > 0 ? rows->count + growth_ : CountPresentRows(*rows, former_idle_growth);
    if (growth_ == 0 && present_count == rows->count) return 0;
    const int32_t distance = rows->first - first_row_;
    if (distance != 0) {
        for (tsChosenRanges* choice : {&chosen_, &former_chosen_})
            choice->Follow(MoveOf(first_row_, distance));
    }
    const tsChosenRanges found = tsChosenRanges::Of(sheet_);
    const std::optional<tsEdgeList> borders = distance == 0 ? FindPresentBorders(*rows) : std::nullopt;
    references_.Run(sheet_, ResizeOf(*rows, present_count), [&] { links.ResizeList(list_, present_count); });
    if (growth_ != 0 && present_count == row_count_) {
        chosen_.Choose(sheet_, former_chosen_, found);
        if (borders) sheet_.Edges() = *borders;
    }
    // A method of the host that hears of the rows may have ended the list.
    if (was_present_ && links.IsPresentList(list_))
        links.GetRange()->SetCounts(present_count, std::min(filled_count_, present_count));
    // What was kept fits exactly growth_ rows. With a growth of 3, a list that goes from 5 rows to
    // 8 gets it back.
    if (present_count - rows->count == growth_) RestoreRows(distance);
    if (spare_rows_ > 0) MoveBack(rows->first + rows->count);
    sheet_.RecalcLinkedDependents(1, kEndOfSheet);
    return present_count - rows->count;
}

// If the step has changed no borders, the kept ones hold as they are. Otherwise they must equal
// the former ones with growth_ rows inserted at the list's last row, row 4 for rows 2 to 4; then
// the same insertion into what the step has left gives the answer. In an empty list the last row
// would lie above the first, so the first is taken.
std::optional<tsEdgeList> tsFormerList::FindPresentBorders(const tsLineSpan& former) const {
    if (!borders_ || AreSame(sheet_.Edges(), former_borders_)) return borders_;
    if (growth_ <= 0) return std::nullopt;
    const auto grow = [&](tsEdgeList borders) {
        borders.InsertLines({Axis::kRows, std::max(former.first, former.Last()), growth_});
        return borders;
    };
    if (!AreSame(*borders_, grow(former_borders_))) return std::nullopt;
    return grow(sheet_.Edges());
}

bool tsFormerList::MoveAway(const tsLineSpan& gained) {
    if (sheet_.GetRowCount() > kMostLines - kRowsBetween - gained.count) return false;
    spare_rows_ = kRowsBetween + gained.count;
    sheet_.SetRowCount(sheet_.GetRowCount() + spare_rows_);
    MoveRows(sheet_, gained.first, gained.count, sheet_.GetRowCount() - gained.count + 1);
    return true;
}

// Counts from the end of the grid, because the list's resizes in between have changed the row
// count but not what lies below the waiting rows.
void tsFormerList::MoveBack(int32_t first_row) {
    MoveRows(sheet_, sheet_.GetRowCount() - growth_ + 1, growth_, first_row);
    sheet_.SetRowCount(sheet_.GetRowCount() - spare_rows_);
}

void tsFormerList::KeepRows(const tsLineSpan& gained) {
    pictures_.Remember(sheet_, gained);
    for (const auto [row, record] :
         sheet_.Lines(Axis::kRows).GetRecords().Between(gained.first, gained.Last()))
        headers_[row] = sheet_.GetHeaderSettings(Axis::kRows, row);
    for (const auto [position, cell] :
         sheet_.CellsIn(tsRange::OfLines(Axis::kRows, gained.first, gained.Last()))) {
        if (IsWorthRecording(sheet_, *cell)) cells_.push_back({position, cell->Clone()});
    }
    names_ = sheet_.CellNames().GetNamesIn({tsRange::OfLines(Axis::kRows, gained.first, gained.Last())});
    for (const tsListRows& list : sheet_.Links().GetLists()) {
        if (list.number > list_ && list.rows.first >= gained.first && list.rows.first <= gained.Last())
            lists_within_.push_back(list);
    }
    if (const tsCellPosition current = sheet_.GetCurrentCell();
        current.row >= gained.first && current.row <= gained.Last())
        current_cell_ = current;
}

// Kept rows are numbered as before the step, hence the distance. Cells and names are moved out of
// the record, so this can run only once. A current cell that the step has set takes precedence
// over the kept one.
void tsFormerList::RestoreRows(int32_t distance) {
    pictures_.Restore(sheet_, distance);
    for (const auto& [row, header] : headers_) sheet_.SetHeaderSettings(Axis::kRows, row + distance, header);
    for (auto& [position, data] : cells_)
        sheet_.SetCell({position.column, position.row + distance}, std::move(data));
    for (auto& [cell, name] : names_)
        sheet_.CellNames().Add({{cell.column, cell.row + distance}, std::move(name)});
    for (tsListRows& list : lists_within_) list.rows.first += distance;
    sheet_.Links().PutBack(lists_within_);
    if (current_cell_.IsCell() && !sheet_.GetCurrentCell().IsCell())
        sheet_.SetCurrentCell({current_cell_.column, current_cell_.row + distance}, ScrollIntoView::kNo,
                              RedrawMode::kNone);
}

int32_t tsFormerList::CountPresentRows(const tsLineSpan& list, int32_t former_idle_growth) {
    if (growth_ > 0) return std::max(list.count, row_count_);
    // The step may have deleted rows that await a record.
    if (growth_ == 0 && former_idle_growth == 0) return std::max(list.count, filled_count_);
    // Say a list has 6 rows after a growth of -1, with an idle growth of -2: 6 + 1 - 2 = 5, so the
    // sixth row is there just for what the step has put in it. If it is still in use it stays, and
    // the idle growth is noted again as 5 - 7 = -2, 7 being the former count.
    const int32_t idle_count =
        std::max(std::min(row_count_, row_count_ - growth_ + former_idle_growth), filled_count_);
    const int32_t count = CountRowsInUse(sheet_, list, idle_count);
    if (count > idle_count) idle_growth_ = idle_count - list.count;
    return count;
}

tsFormerLists::tsFormerLists(tsTessera& sheet, const tsListGrowth& growth, const tsListGrowth& idle_growth)
    : sheet_(sheet), rows_cut_(std::max(-growth.Of(kGridRows), 0)) {
    // Once the growth of the grid and of each list found is taken away, nothing may be left. A
    // rest belongs to a list that the sheet does not have, and Enter then refuses.
    tsListGrowth unknown = growth;
    unknown -= tsListGrowth(kGridRows, growth.Of(kGridRows));
    for (const auto& [list, rows] : sheet.Links().GetLists()) {
        const int32_t gained = growth.Of(list);
        lists_.push_back({list, std::make_unique<tsFormerList>(sheet, list, gained, idle_growth.Of(list))});
        unknown -= tsListGrowth(list, gained);
    }
    are_known_ = unknown.IsEmpty();
    // A list may have begun among the rows that an older one has left.
    std::ranges::sort(lists_, std::greater(), &Former::list);
}

bool tsFormerLists::Enter(bool moves_cells) {
    if (!are_known_) return false;
    for (const auto& [list, rows] : lists_) {
        // The list that refuses is not counted in entered_, so Leave gives back only those before
        // it.
        if (!rows->Enter(moves_cells)) {
            Leave();
            return false;
        }
        ++entered_;
    }
    spare_rows_ = std::min(rows_cut_, kMostLines - sheet_.GetRowCount());
    if (spare_rows_ > 0) sheet_.SetRowCount(sheet_.GetRowCount() + spare_rows_);
    return true;
}

int32_t tsFormerLists::CutSpareRows() {
    const int32_t count = std::min(std::exchange(spare_rows_, 0), sheet_.GetRowCount());
    if (count <= 0) return 0;
    const tsLineSpan spare{Axis::kRows, sheet_.GetRowCount() - count + 1, count};
    // Where the step has led the person.
    const int32_t current = sheet_.GetCurrentCell().row - spare.first + 1;
    // With 40 spare rows in a grid of 140, they begin at row 101, and a current cell in row 110
    // makes 10 the count to start from. If 10 are kept, the grid ends at row 110 and the answer is
    // 30.
    const int32_t kept = CountRowsInUse(sheet_, spare, std::clamp(current, 0, count));
    if (kept < count) sheet_.SetRowCount(spare.first - 1 + kept);
    return count - kept;
}

tsListGrowth tsFormerLists::GetIdleGrowth() const {
    tsListGrowth growth;
    for (const auto& [list, rows] : lists_) growth += tsListGrowth(list, rows->GetIdleGrowth());
    return growth;
}

// The grid's spare rows go first, because MoveBack looks for the waiting rows at the very end of
// the grid.
tsListGrowth tsFormerLists::Leave() {
    tsListGrowth growth(kGridRows, -CutSpareRows());
    for (; entered_ > 0; --entered_) {
        const auto& [list, rows] = lists_[entered_ - 1];
        growth += tsListGrowth(list, rows->Leave());
    }
    return growth;
}
