#pragma once

#include <map>
#include <optional>

#include "model/cells/range.h"
#include "model/formula/memos/block_runs.h"
#include "model/formula/memos/tally.h"
#include "model/sheet_access.h"

/// Remembers what the cells of a column, or of some whole rows, come to. Their order is that in which
/// formulas read a range: column by column, and each from top to bottom.
///
/// What it knows of a few cells, and of many together, serves every range that contains them, wherever that
/// begins. It takes in only values that are at hand: it computes nothing and calls nobody. Every change of a
/// cell or of its result must be told to `Forget`.
class tsCellStrip {
public:
    [[nodiscard]] static tsCellStrip OfColumn(int32_t column) { return {column, 1, kEndOfSheet}; }
    [[nodiscard]] static tsCellStrip OfRows(int32_t top, int32_t bottom) { return {0, top, bottom}; }

    [[nodiscard]] bool IsOfRows(int32_t top, int32_t bottom) const {
        return top_ == top && height_ == bottom - top + 1;
    }

    void Forget(tsCellPosition cell);

    /// Adds the cells from `first` to `last`. Ends before a cell whose value is not at hand, and answers the
    /// last one that it has added, or none.
    std::optional<tsCellPosition> Count(tsTessera& sheet, tsCellPosition first, tsCellPosition last,
                                        tsTally& tally);

private:
    /// Tells the cells' order.
    using Place = int64_t;

    /// So few cells are read again faster than remembered.
    static constexpr int32_t kBlockSize = 32;
    static constexpr int32_t kBlocksInGroup = 512;
    static constexpr int32_t kGroupSize = kBlockSize * kBlocksInGroup;
    using Group = tsBlockRuns<tsTally>;

    tsCellStrip(int32_t left, int32_t top, int32_t bottom)
        : left_(left), top_(top), height_(Place{bottom} - top + 1) {}

    [[nodiscard]] Place PlaceOf(tsCellPosition cell) const {
        return (cell.column - left_) * height_ + (cell.row - top_);
    }
    [[nodiscard]] tsCellPosition CellAt(Place place) const {
        return {static_cast<int32_t>(place / height_) + left_, static_cast<int32_t>(place % height_) + top_};
    }
    /// `end` when no cell from `first` to before that is stored.
    [[nodiscard]] Place NextStored(tsTessera& sheet, Place first, Place end) const;

    // The cells from `first` to before `end` are added, and the answer is the end of what has been.

    /// Reads no cell again of which it knows.
    Place AddRemembered(tsTessera& sheet, Place first, Place end, tsTally& tally);
    /// Only the longest run of whole blocks that is at hand.
    Place AddBlocks(tsTessera& sheet, Place first, Place end, tsTally& tally);
    Place AddCells(tsTessera& sheet, Place first, Place end, tsTally& tally) const;

    int32_t left_;
    int32_t top_;
    Place height_;
    std::map<Place, Group> groups_;  ///< Those with cells, by their first place.

    // The latest answer, with which the next one mostly begins.

    Place latest_first_ = -1;
    Place latest_end_ = -1;
    tsTally latest_;
};
