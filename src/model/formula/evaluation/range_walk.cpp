/*
 * Walks the cells that a range holds, column by column, and lets callers pass long stretches of
 * them at once. The constructor splits the range into pieces, so that stored cells and the records
 * of linked columns can be treated apart. After that a caller alternates `Current` and `Advance`:
 * the first finds a stop and sets `current_row_`, the second takes that row over into `passed_`.
 * Short cuts belong between the two. They move `current_row_` forward, and calling `Current` again
 * without `Advance` would work that row out anew and lose the move.
 */
#include "model/formula/evaluation/range_walk.h"

#include <algorithm>

#include "model/cells/cell_data.h"
#include "model/formula/dependencies/dependency_manager.h"
#include "model/formula/evaluation/fetched_columns.h"
#include "model/sheet_access.h"

namespace {

/// Fewer cells are not worth a short cut.
constexpr int32_t kStretch = tsRangeFolds::kShortest;

}  // namespace

// For a closed sheet there are no pieces, so the walk ends at once. Otherwise it starts one row
// above the first piece, as if that row had been dealt with.
tsRangeWalk::tsRangeWalk(const tsCellRange& range, Linked linked) : sheet_(range.sheet), linked_(linked) {
    if (!tsDependencyManager::IsSheetOpen(sheet_)) return;
    Split(range.bounds);
    if (!pieces_.empty()) passed_ = {pieces_[0].cells.left, pieces_[0].cells.top - 1};
}

// For rows 1 to 20 of columns 1 to 5, with linked columns 2 to 4 and linked rows 3 to 10, column 1
// comes first. A linked column 2 then gives rows 1 to 2, the records from row 3 on, and rows 11 to
// 20. Column 5 comes last.
void tsRangeWalk::Split(const tsRange& bounds) {
    const tsRange linked = sheet_access::GetLinkedExtent(*sheet_).Intersection(bounds);
    if (linked_ == Linked::kIgnore || linked.IsEmpty()) return AddPiece(bounds, Section::kStored);

    // Records may end before the linked rows do. With linked rows 3 to 10 and a last record in row
    // 8, rows 9 and 10 of a linked column are in no piece.
    const int32_t last_record = std::min(linked.bottom, sheet_access::GetExtent(*sheet_).linked_rows.last);
    const int32_t first = linked.top;
    const int32_t last = linked.bottom;
    AddPiece({bounds.left, bounds.top, linked.left - 1, bounds.bottom}, Section::kStored);
    for (int32_t column = linked.left; column <= linked.right; ++column) {
        if (!sheet_access::IsLinkedColumn(*sheet_, column)) {
            AddPiece({column, bounds.top, column, bounds.bottom}, Section::kStored);
            continue;
        }
        const tsRange records{column, first, column, last_record};
        // The two modes differ in order alone: either the records precede the cells above them, or
        // they follow in their natural place.
        if (linked_ == Linked::kAllAtOnce) AddPiece(records, Section::kLinked);
        AddPiece({column, bounds.top, column, first - 1}, Section::kAboveLinked);
        if (linked_ == Linked::kEachCell) AddPiece(records, Section::kLinked);
        if (last < bounds.bottom) AddPiece({column, last + 1, column, bounds.bottom}, Section::kStored);
    }
    AddPiece({linked.right + 1, bounds.top, bounds.right, bounds.bottom}, Section::kStored);
}

// Empty pieces arise where the linked columns touch an edge of the range. They are dropped here,
// so `Split` need not test for them.
void tsRangeWalk::AddPiece(const tsRange& cells, Section section) {
    if (!cells.IsEmpty()) pieces_.push_back({cells, section});
}

std::optional<tsRangeWalk::Stop> tsRangeWalk::Current() {
    if (!tsDependencyManager::IsSheetOpen(sheet_)) return std::nullopt;
    for (; piece_ < pieces_.size(); NextPiece()) {
        const auto& [cells, section] = pieces_[piece_];
        tsCellData* cell = nullptr;
        const tsHeldValue* linked_value = nullptr;
        if (section == Section::kLinked) {
            // A linked piece is one column wide, so the walk is through with it once its bottom
            // row has been passed.
            if (passed_.row >= cells.bottom) continue;
            current_row_ = passed_.row + 1;
            if (linked_ == Linked::kEachCell)
                linked_value = tsFetchedColumns::Find(*sheet_, {passed_.column, current_row_}, cells.bottom);
        } else if (cell = SeekStoredCell(cells); !cell) {
            continue;
        }
        return Stop{{sheet_, {passed_.column, current_row_}}, cell, section, cells.bottom, linked_value};
    }
    return std::nullopt;
}

// Looks first at the rest of the current column, then at the columns to its right. In a piece of
// columns 2 to 4 and rows 1 to 9, after row 5 of column 2, that is rows 6 to 9 of column 2, then
// columns 3 to 4 from row 1.
tsCellData* tsRangeWalk::SeekStoredCell(const tsRange& cells) {
    sheet_access::StoredCell next;
    if (passed_.row < cells.bottom) {
        next = sheet_access::FirstCellIn(*sheet_,
                                         {passed_.column, passed_.row + 1, passed_.column, cells.bottom});
    }
    if (!next.cell && passed_.column < cells.right) {
        next = sheet_access::FirstCellIn(*sheet_,
                                         cells.WithSpan(Axis::kColumns, passed_.column + 1, cells.right));
        // Starting above the piece in the new column makes `Stretch` count the blanks from that
        // column's top.
        passed_ = {next.position.column, cells.top - 1};
    }
    current_row_ = next.position.row;
    return next.cell;
}

// With no number taken the row stays put, and `Advance` goes on behind the current cell alone.
std::span<const double> tsRangeWalk::TakeNumbers(std::span<double> room) {
    const auto [count, last_row] = sheet_access::PeekNumbers(*sheet_, RestOfColumn(), room);
    if (count > 0) current_row_ = last_row;
    return room.first(count);
}

bool tsRangeWalk::Count(tsTally& tally) {
    tsColumnMemos* memos = BeginShortCut();
    return memos && EndFold(memos->folds.Count(pieces_[piece_].cells, Here(), tally));
}

// A match is reported without moving the walk. From row 5, with values below the key down to row
// 9, the match is row 10 and `current_row_` is still 5. Without a match the walk moves to row 9
// and `any` is true.
tsRangeWalk::Skip tsRangeWalk::SkipValuesBelow(const VValue& key) {
    if (pieces_[piece_].section == Section::kLinked) {
        const int32_t last_row =
            tsFetchedColumns::LastRowBelow(*sheet_, {passed_.column, current_row_}, key.GetReal());
        if (last_row < current_row_) return {};
        // What has been fetched may reach beyond the piece, but the walk must not.
        current_row_ = std::min(last_row, pieces_[piece_].cells.bottom);
        return {true};
    }
    tsColumnMemos* memos = BeginColumnShortCut();
    if (!memos) return {};
    const auto [last_row, ends_at_match] = memos->peaks.FindBelow(RestOfColumn(), key);
    if (ends_at_match) return {.match = tsCellPosition{passed_.column, last_row + 1}};
    return {EndShortCut(last_row)};
}

// From row 5, with the text absent down to row 9, the walk moves to row 9, row 10 is read by
// itself and row 11 may try again. If the text is in row 5 itself, nothing is skipped and row 6
// may try. With no answer from the memos, the rest of the column is read cell by cell.
bool tsRangeWalk::SkipTextsOtherThan(const VText& text) {
    tsColumnMemos* memos = BeginColumnShortCut();
    if (!memos) return false;
    const std::optional<int32_t> last_row = memos->texts.LastRowWithout(RestOfColumn(), text);
    const bool skipped = last_row && EndShortCut(*last_row);
    // Only the next cell has to be read by itself, or else all.
    next_short_cut_ = {passed_.column, last_row ? MovedBound(current_row_, skipped ? 2 : 1) : kEndOfSheet};
    return skipped;
}

tsRange tsRangeWalk::RestOfColumn() const {
    return {passed_.column, current_row_, passed_.column, pieces_[piece_].cells.bottom};
}

// The memos are asked for afresh at each try, because the sheet may have changed since the last
// one.
tsColumnMemos* tsRangeWalk::BeginShortCut() {
    if (pieces_[piece_].section == Section::kLinked || Here() < next_short_cut_) return nullptr;
    return &sheet_access::GetDependencies(*sheet_).CurrentMemos();
}

tsColumnMemos* tsRangeWalk::BeginColumnShortCut() {
    const bool is_long = pieces_[piece_].cells.bottom - current_row_ >= kStretch;
    return is_long ? BeginShortCut() : nullptr;
}

// A fold may end in a later column than it began, so both coordinates move. Successful or not, it
// puts off the next try, lest a failing one be repeated at each cell. Pieces with few rows wait
// for a number of columns instead of rows.
bool tsRangeWalk::EndFold(std::optional<tsCellPosition> last_covered) {
    if (last_covered) {
        passed_.column = last_covered->column;
        current_row_ = last_covered->row;
    }
    const tsRange& cells = pieces_[piece_].cells;
    const bool has_few_rows = cells.bottom - cells.top < kStretch;
    next_short_cut_ = has_few_rows ? tsCellPosition{MovedBound(passed_.column, kStretch), cells.top}
                                   : tsCellPosition{passed_.column, MovedBound(current_row_, kStretch + 1)};
    return last_covered.has_value();
}

bool tsRangeWalk::EndShortCut(int32_t last_covered_row) {
    const bool covers_any = last_covered_row >= current_row_;
    if (covers_any) current_row_ = last_covered_row;
    // Whatever ended it lies within the next stretch.
    next_short_cut_ = {passed_.column, MovedBound(current_row_, kStretch + 1)};
    // With a stretch of 8 and row 20 covered, rows 21 to 28 are read singly and row 29 may try
    // again.
    return covers_any;
}

void tsRangeWalk::Advance() {
    if (pieces_[piece_].section == Section::kLinked && linked_ == Linked::kAllAtOnce) return NextPiece();
    passed_.row = current_row_;
}

void tsRangeWalk::NextPiece() {
    if (++piece_ < pieces_.size()) passed_ = {pieces_[piece_].cells.left, pieces_[piece_].cells.top - 1};
}
