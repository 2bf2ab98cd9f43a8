#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <set>
#include <vector>

#include "model/cells/range.h"
#include "sheet/content/sheet_types.h"
#include "sheet/undo/undo.h"

class tsTessera;

/// Gives the lines of a range another order, and puts them back. Cells keep their look.
class tsLineReordering {
public:
    /// `order` has for each place the line that goes there; both count from 0.
    tsLineReordering(Axis axis, const tsRange& range, std::vector<int32_t> order)
        : axis_(axis), range_(range) {
        SetOrder(std::move(order));
    }

    void Apply(tsTessera& sheet);
    void Revert(tsTessera& sheet);

    /// What it takes back when it runs `way`.
    [[nodiscard]] tsReordering GetReverse(tsWay way) const {
        return {axis_, range_, way == tsWay::kUndo ? targets_ : sources_};
    }
    /// Something has changed without a record where `way` begins. Answers what that is on the other side: the
    /// same for cells that have moved elsewhere. Lines that have come among the sorted ones stay where they
    /// are. Nothing if cells beside sorted lines have gone with others there, or if a formula would read
    /// other cells in the end.
    [[nodiscard]] std::optional<tsSheetChanges> Follow(const tsSheetChange& change, tsWay way);

    [[nodiscard]] Axis GetAxis() const { return axis_; }
    [[nodiscard]] const tsRange& GetRange() const { return range_; }

private:
    using Places = std::shared_ptr<const std::vector<int32_t>>;

    void SetOrder(std::vector<int32_t> order);
    [[nodiscard]] tsCellPosition PlaceAfter(tsCellPosition cell, const Places& places) const;
    void MoveCells(tsTessera& sheet, const Places& places) const;

    /// A cell's own style moves with it. One that lands under another range style takes its whole look along.
    [[nodiscard]] std::vector<tsStyleCell> StylesToCarry(tsTessera& sheet) const;
    /// The lines across the sorted ones in which a range style covers only some of those.
    [[nodiscard]] std::set<int32_t> UnevenlyStyledLines(tsTessera& sheet) const;
    void SwapStyles(tsTessera& sheet);

    /// Which cells formulas name by their distance along the sorted lines. Those change what they read.
    enum class Reads : uint8_t { kNone, kOwnLine, kOtherLines };
    [[nodiscard]] Reads FindReads(const tsTessera& sheet) const;
    /// Whether other cells stand beside single lines, or a formula names some of them, and so cannot go
    /// along.
    [[nodiscard]] bool HasTies(const tsTessera& sheet) const;

    /// Lines have gone from among the sorted ones, which were in the range `former`.
    [[nodiscard]] std::optional<tsSheetChanges> LeaveOut(const tsDeletion& deletion, const tsRange& former,
                                                         tsWay way);

    Axis axis_;
    tsRange range_;
    Places sources_;  ///< For each place, the line that the sort puts there.
    Places targets_;  ///< For each line, the place that it gets.
    std::vector<tsStyleCell> swapped_styles_;
    Reads reads_ = Reads::kNone;
    bool has_ties_ = false;
    bool has_lost_lines_ = false;  ///< That were in other places before.
};
