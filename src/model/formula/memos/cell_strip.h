#pragma once

#include <array>
#include <bitset>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "model/cells/range.h"
#include "model/formula/memos/block_runs.h"
#include "model/formula/memos/cell_block.h"
#include "model/formula/memos/running_total.h"
#include "model/formula/memos/sum_steps.h"

/// Remembers what the cells of a column, or of some whole rows, hold, in the order in which formulas read a
/// range: column by column, and each from top to bottom.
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

    // These read the cells from `first` to `last`, and answer the last one that they have read, or none. They
    // end before a cell whose value is not at hand.

    /// Adds their values one after the other, rounding each time. Ends before one that does not go with the
    /// others.
    std::optional<tsCellPosition> Sum(tsTessera& sheet, tsCellPosition first, tsCellPosition last,
                                      tsTotal& total);
    std::optional<tsCellPosition> Count(tsTessera& sheet, tsCellPosition first, tsCellPosition last,
                                        tsTally& tally);
    /// Hands on their numbers.
    std::optional<tsCellPosition> Visit(tsTessera& sheet, tsCellPosition first, tsCellPosition last,
                                        const std::function<void(std::span<const double>)>& visit);

private:
    /// Tells the cells' order.
    using Place = int64_t;

    static constexpr int32_t kBlocksInGroup = 256;
    static constexpr int32_t kGroupSize = tsCellBlock::kSize * kBlocksInGroup;

    class Group {
    public:
        /// Null for one that is known to have no cells, and for one that has not been read.
        [[nodiscard]] std::unique_ptr<tsCellBlock>& Block(int32_t index) { return blocks_[index]; }
        /// All cells of the block are known.
        void SetKnown(int32_t index) { known_blocks_.set(index); }
        [[nodiscard]] bool IsKnown(int32_t index) const { return known_blocks_[index]; }
        [[nodiscard]] bool IsKnown() const { return known_blocks_.all(); }
        /// Forgets the block from its cell `offset` on.
        void Forget(int32_t index, int32_t offset);

        // Of known blocks: see `tsBlockRuns`.

        [[nodiscard]] const tsTally& Tally(int32_t first, int32_t length);
        [[nodiscard]] const tsSumSteps& StepsFrom(double magnitude, int32_t first, int32_t length);

    private:
        struct Steps {
            double magnitude;
            tsBlockRuns<tsSumSteps> runs = {};
        };

        std::array<std::unique_ptr<tsCellBlock>, kBlocksInGroup> blocks_;
        std::bitset<kBlocksInGroup> known_blocks_;
        tsBlockRuns<tsTally> tallies_;
        std::vector<Steps> steps_;
    };

    class Summer;
    class Counter;
    class Visitor;

    tsCellStrip(int32_t left, int32_t top, int32_t bottom)
        : left_(left), top_(top), height_(Place{bottom} - top + 1) {}

    [[nodiscard]] Place PlaceOf(tsCellPosition cell) const {
        return (cell.column - left_) * height_ + (cell.row - top_);
    }
    [[nodiscard]] tsCellPosition CellAt(Place place) const {
        return {static_cast<int32_t>(place / height_) + left_, static_cast<int32_t>(place % height_) + top_};
    }

    /// Answers the end of what `reader` has taken.
    template <typename Reader>
    Place Read(tsTessera& sheet, Place first, Place end, Reader& reader);
    template <typename Reader>
    Place ReadGroup(tsTessera& sheet, Group& group, Place first, Place end, Reader& reader);
    [[nodiscard]] std::optional<tsCellPosition> LastRead(Place first, Place end) const {
        return end > first ? std::optional(CellAt(end - 1)) : std::nullopt;
    }

    /// None when no cell from `first` to before `end` is stored.
    [[nodiscard]] std::optional<Place> FindStored(tsTessera& sheet, Place first, Place end) const;
    /// Reads the blocks from `first` on that end by `end`. Answers how many are known then.
    [[nodiscard]] int32_t ReadWholeBlocks(tsTessera& sheet, Group& group, Place first, Place end) const;
    /// Reads the block that begins with `first` down to `end`, as far as that can be done. Null without
    /// cells.
    tsCellBlock* ReadBlock(tsTessera& sheet, Group& group, Place first, Place end) const;
    void ReadCells(tsTessera& sheet, tsCellBlock& block, Place first, Place end) const;

    /// Null the first time that it is asked for.
    [[nodiscard]] tsRunningTotal* FindRunningTotal(Place first, const tsTotal& total);
    /// Adds the numbers of the cells from `first` to `last` without learning them. Answers the end of what it
    /// has added.
    [[nodiscard]] Place AddNumbers(tsTessera& sheet, Place first, tsCellPosition last, tsTotal& total) const;

    int32_t left_;
    int32_t top_;
    Place height_;
    std::map<Place, Group> groups_;               ///< Those with cells, by their first place.
    std::vector<tsRunningTotal> running_totals_;  ///< The one that was used last comes last.
};
