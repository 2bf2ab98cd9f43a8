/*
 * Counts a stretch of cells into a tally and rereads as little as it can. Count first tries to
 * prolong its latest answer; what is left is read directly if it is short, or else put together
 * from remembered runs of 32-cell blocks. Cells are handled as places, numbered down each column
 * and then on to the next, with ends exclusive. Reading stops at the first cell that is not
 * settled, and what came before it still counts.
 */
#include "model/formula/memos/cell_strip.h"

#include <algorithm>

#include "model/formula/formula_cell.h"

namespace {

/// False for a cell that has to be read by itself.
bool AddCell(tsTessera& sheet, const sheet_access::StoredCell& stored, tsTally& tally) {
    const auto& [position, cell] = stored;
    if (!IsSettled(*cell)) return false;
    if (cell->IsEmpty()) return true;
    // A text is counted by its kind alone, which saves copying it.
    const bool is_text = cell->GetValueKind(sheet, position) == ValueKind::kString;
    tally.AddValue(is_text ? tsOperand() : tsOperand::Adopt(cell->GetValueCopy(sheet, position)));
    return true;
}

}  // namespace

std::optional<tsCellPosition> tsCellStrip::Count(tsTessera& sheet, tsCellPosition first, tsCellPosition last,
                                                 tsTally& tally) {
    const Place begin = PlaceOf(first);
    const Place end = PlaceOf(last) + 1;
    // What was remembered without squares cannot supply them later, so all of it goes. Afterwards
    // squares are kept even for callers that do not ask for them.
    if (tally.has_squares && !latest_.has_squares) {
        groups_.clear();
        latest_first_ = -1;
    }
    // Most columns are counted only once, and need not be remembered.
    const bool is_first = latest_first_ < 0;
    // An answer can grow but not shrink. After rows 1 to 100 of a column, rows 1 to 200 read only
    // the last 100, while rows 1 to 50 begin anew.
    if (latest_first_ != begin || latest_end_ > end) {
        latest_first_ = latest_end_ = begin;
        latest_ = {.has_squares = tally.has_squares || latest_.has_squares};
    }
    const bool is_short = end - latest_end_ <= kBlockSize;
    latest_end_ = is_first || is_short ? AddCells(sheet, latest_end_, end, latest_)
                                       : AddRemembered(sheet, latest_end_, end, latest_);
    tally.Add(latest_);
    if (latest_end_ == end) return last;
    // Cells before the unsettled one have been added, so the caller can go on right behind the
    // answer.
    return latest_end_ > begin ? std::optional(CellAt(latest_end_ - 1)) : std::nullopt;
}

tsCellStrip::Place tsCellStrip::AddRemembered(tsTessera& sheet, Place first, Place end, tsTally& tally) {
    while (first < end) {
        if (!groups_.contains(first - first % kGroupSize)) {
            const Place stored = NextStored(sheet, first, end);
            if (stored == end) return end;
            // Goes back to the start of the block with the stored cell, so that AddBlocks can take
            // it whole, but never before what has already been added.
            first = std::max(first, stored - stored % kBlockSize);
        }
        if (const Place next = AddBlocks(sheet, first, end, tally); next > first) {
            first = next;
            continue;
        }
        // Reads up to the next block border. From 5 to 100, places 5 to 31 are read singly, then
        // blocks 1 and 2 are taken, and then 96 to 99 singly.
        const Place wanted = std::min(first - first % kBlockSize + kBlockSize, end);
        first = AddCells(sheet, first, wanted, tally);
        if (first < wanted) return first;
    }
    return first;
}

tsCellStrip::Place tsCellStrip::AddBlocks(tsTessera& sheet, Place first, Place end, tsTally& tally) {
    if (first % kBlockSize > 0 || end - first < kBlockSize) return first;
    const Place group_first = first - first % kGroupSize;
    const auto read = [&](int32_t block) {
        const Place begin = group_first + block * kBlockSize;
        std::optional cells(tsTally{.has_squares = tally.has_squares});
        // A block with an unsettled cell is not remembered, as its tally would lack the rest.
        if (AddCells(sheet, begin, begin + kBlockSize, *cells) < begin + kBlockSize) cells.reset();
        return cells;
    };
    Group& group = groups_[group_first];
    const auto block = static_cast<int32_t>((first - group_first) / kBlockSize);
    // Rounds down, so a block that reaches beyond `end` is left out.
    const auto last = static_cast<int32_t>(std::min<Place>((end - group_first) / kBlockSize, kBlocksInGroup));
    // A run that fails for one unsettled cell is tried again at half the length, and blocks that
    // were read on the way are remembered.
    for (int32_t length = Group::LongestFrom(block, last); length > 0; length /= 2) {
        if (const tsTally* known = group.Find(block, length, read)) {
            tally.Add(*known);
            return first + length * kBlockSize;
        }
    }
    return first;
}

tsCellStrip::Place tsCellStrip::AddCells(tsTessera& sheet, Place first, Place end, tsTally& tally) const {
    while (first < end) {
        const auto [column, row] = CellAt(first);
        // The place where the next column starts, or `end` if that is nearer. With a height of 10,
        // place 23 is the fourth cell of its column, which ends before 30.
        const Place column_end = std::min(first - (row - top_) + height_, end);
        const auto bottom = static_cast<int32_t>(row + (column_end - first) - 1);
        sheet_access::StoredCell room[kBlockSize];
        const auto cells = sheet_access::FirstCellsIn(sheet, {column, row, column, bottom}, room);
        if (cells.empty()) {
            first = NextStored(sheet, column_end, end);
            continue;
        }
        double numbers[kBlockSize];
        size_t count = 0;
        const auto unread = std::ranges::find_if_not(cells, [&](const sheet_access::StoredCell& stored) {
            const std::optional<double> number = stored.cell->PeekNumber();
            if (number) numbers[count++] = *number;
            return number || AddCell(sheet, stored, tally);
        });
        // The numbers ahead of an unread cell have to be added before returning, since the answer
        // says that they are counted.
        tally.AddNumbers({numbers, count});
        if (unread != cells.end()) return PlaceOf(unread->position);
        // A full room may mean that more cells follow in this column; a partly filled one means
        // that there are none.
        first = cells.size() < std::size(room) ? column_end : PlaceOf(cells.back().position) + 1;
    }
    return first;
}

tsCellStrip::Place tsCellStrip::NextStored(tsTessera& sheet, Place first, Place end) const {
    if (first >= end) return end;
    const tsCellPosition from = CellAt(first);
    const tsCellPosition last = CellAt(end - 1);
    const auto bottom = static_cast<int32_t>(top_ + height_ - 1);
    sheet_access::StoredCell found =
        sheet_access::FirstCellIn(sheet, {from.column, from.row, from.column, bottom});
    // First the rest of the starting column, then all rows of the columns to its right. The cell
    // found may lie below the last place, hence the limit to `end`.
    if (!found.cell && from.column < last.column)
        found = sheet_access::FirstCellIn(sheet, {from.column + 1, top_, last.column, bottom});
    return found.cell ? std::min(PlaceOf(found.position), end) : end;
}

void tsCellStrip::Forget(tsCellPosition cell) {
    if (cell.row < top_ || cell.row >= top_ + height_) return;
    const Place place = PlaceOf(cell);
    if (place >= latest_first_ && place < latest_end_) {
        // latest_first_ stays, so the next count from there is not taken for a first one and can
        // use the remembered blocks.
        latest_end_ = latest_first_;
        latest_ = {.has_squares = latest_.has_squares};
    }
    if (const auto group = groups_.find(place - place % kGroupSize); group != groups_.end())
        group->second.Forget(static_cast<int32_t>(place % kGroupSize / kBlockSize));
}
