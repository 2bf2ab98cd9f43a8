#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "model/cells/held_value.h"
#include "model/formula/evaluation/operand.h"
#include "model/formula/memos/range_folds.h"
#include "values/strings/text.h"

class tsCellData;
struct tsColumnMemos;

/// Visits what a range holds, column by column, in time proportional to that and not to the range's size.
/// It keeps positions only, so the sheet may change, or close, between its steps.
class tsRangeWalk {
public:
    /// How to treat the rows of a linked column that show records.
    enum class Linked : uint8_t {
        kIgnore,     ///< As any others: only stored cells count.
        kEachCell,   ///< A stop for each, in its place. The host may be asked for its value.
        kAllAtOnce,  ///< One stop for all of them, ahead of the column's other cells.
    };

    enum class Section : uint8_t { kStored, kAboveLinked, kLinked };

    struct Stop {
        tsCellRef reference;
        tsCellData* cell;  ///< Null in the linked section.
        Section section;
        int32_t last_row;                           ///< Of the section.
        const tsHeldValue* linked_value = nullptr;  ///< With `Linked::kEachCell`, unless the host fails.
    };

    /// What a short cut has come to: it has passed cells that are below the key, or knows the first one that
    /// is not, or neither.
    struct Skip {
        bool any = false;
        std::optional<tsCellPosition> match = {};
    };

    tsRangeWalk(const tsCellRange& range, Linked linked);

    /// The stop at which the walk is, until `Advance` leads to the next one. None at the end.
    [[nodiscard]] std::optional<Stop> Current();
    void Advance();
    /// The blank cells since the last stop, or since the top of the column, and this one.
    [[nodiscard]] tsRange Stretch() const {
        return {passed_.column, passed_.row + 1, passed_.column, current_row_};
    }
    /// `Advance` goes on behind this row of the stop's column.
    void SkipTo(int32_t row) { current_row_ = std::min(row, pieces_[piece_].cells.bottom); }
    /// A short cut over the stored cells from the current stop on that hold a real at this moment: copies as
    /// many of them as fit into `room`, and answers those. If there are any, `Advance` goes on behind them.
    [[nodiscard]] std::span<const double> TakeNumbers(std::span<double> room);

    // Short cuts over what the sheet remembers of the stored cells from the current stop on. After one that
    // succeeds, `Advance` goes on behind the cells that it has covered.

    /// Adds the cells to the tally.
    [[nodiscard]] bool Count(tsTally& tally);
    [[nodiscard]] Skip SkipValuesBelow(const VValue& key);
    [[nodiscard]] bool SkipTextsOtherThan(const VText& text);

private:
    struct Piece {
        tsRange cells;
        Section section;
    };

    void Split(const tsRange& bounds);
    void AddPiece(const tsRange& cells, Section section);
    [[nodiscard]] tsCellData* SeekStoredCell(const tsRange& cells);
    void NextPiece();
    [[nodiscard]] tsCellPosition Here() const { return {passed_.column, current_row_}; }
    [[nodiscard]] tsRange RestOfColumn() const;
    /// The memos by which a routine may pass many cells at once; null where that is not worth trying.
    [[nodiscard]] tsColumnMemos* BeginShortCut();
    /// Like `BeginShortCut`, for a short cut that ends with the column. Null also when few rows are left
    /// there.
    [[nodiscard]] tsColumnMemos* BeginColumnShortCut();
    bool EndFold(std::optional<tsCellPosition> last_covered);
    bool EndShortCut(int32_t last_covered_row);

    tsTessera* sheet_;
    Linked linked_;
    std::vector<Piece> pieces_;
    size_t piece_ = 0;
    tsCellPosition passed_;  // The last position dealt with; just above the piece at its start.
    int32_t current_row_ = 0;
    tsCellPosition next_short_cut_;  // None is tried before this.
};
