#pragma once

#include <optional>
#include <ranges>
#include <vector>

#include "core/listed_scope.h"
#include "sheet/content/follow_change.h"

class tsTessera;

/// For a scope, as that of a dialog: where the cells of a sheet go. The host's program may move them whenever
/// it has its turn.
class StCellMoves : public StListed<StCellMoves> {
public:
    explicit StCellMoves(const tsTessera& sheet) : sheet_(sheet) {}

    [[nodiscard]] bool IsEmpty() const { return changes_.empty(); }
    [[nodiscard]] size_t GetCount() const { return changes_.size(); }
    /// Where a cell is by now that stood there as the scope began, or after as many moves. Nothing if it has
    /// been deleted.
    [[nodiscard]] std::optional<tsCellPosition> Follow(tsCellPosition former, size_t count = 0) const {
        return PositionAfter(former, std::span(changes_).subspan(count));
    }

    /// Where the cells of ranges are by now, without what has come among them.
    [[nodiscard]] VCellRangeList Follow(VCellRangeList former) const {
        return RangesAfter(std::move(former), changes_);
    }

    /// The same for lines, with those that have come among them. None are left if they have been deleted.
    [[nodiscard]] tsLineSpan Follow(tsLineSpan former) const {
        for (const tsSheetChange& change : changes_) former = SpanAfter(former, change);
        return former;
    }

    /// For a block, which goes along only with lines that come or go. One that has all lines of the sheet
    /// keeps them.
    [[nodiscard]] tsRange Follow(tsRange former) const {
        for (const tsSheetChange& change : changes_) {
            const tsLineSpan* lines = LinesOf(change);
            if (lines && !former.IsWholeLines(Across(lines->axis))) former = BlockAfter(former, change);
        }
        return former;
    }

    /// For everything that moves cells.
    static void Note(const tsTessera& sheet, const tsSheetChange& change) {
        for (StCellMoves* moves : GetListed()) {
            if (&moves->sheet_ == &sheet) moves->changes_.push_back(change);
        }
    }

private:
    const tsTessera& sheet_;
    mutable tsSheetChanges changes_;
};
