#pragma once

#include <memory>
#include <optional>
#include <ranges>
#include <vector>

#include "model/cells/cell_names.h"
#include "model/cells/range.h"
#include "model/formula/reference_adjustment.h"
#include "sheet/undo/formula_records.h"
#include "sheet/undo/undo.h"

/// Moves a block to the top left cell `target` with its names, borders and styles; the references of formulas
/// follow. In a shift, the block is all that lies behind the deleted or inserted cells.
/// The grid grows where cells would leave it. All but that, and the selection, is one step of Undo.
void MoveCells(tsTessera& sheet, const tsRange& block, tsCellPosition target, tsMoveKind kind,
               tsUndoAction action = tsUndoAction::kNone);

/// Moves only the cells, with their names and own styles, and the references.
void MoveCellsData(tsTessera& sheet, const tsRange& block, tsCellPosition target, tsMoveKind kind);
void MoveCellsData(tsTessera& sheet, const tsBlockMove& move);

/// Takes back a move that has left no record, and makes it again.
[[nodiscard]] std::unique_ptr<tsUndo> RecordOfMove(const tsTessera& sheet, const tsBlockMove& move);

class tsUndoMoveCellsData final : public tsUndoMove {
public:
    tsUndoMoveCellsData(const tsTessera& sheet, const tsBlockMove& move, std::vector<tsCellName> names,
                        bool has_replaced_cells);

    void Undo(tsTessera& sheet) override { Run(sheet, tsWay::kUndo); }
    void Redo(tsTessera& sheet) override { Run(sheet, tsWay::kRedo); }
    tsReach GetReach() const override { return tsReach::OfMove(GetCells()); }
    tsReach GetStakes(tsWay way) const override;
    tsChangedPlaces Carry(const tsChangedPlaces& changes, tsWay way) const override;
    bool HasReplacedCells() const override { return has_replaced_cells_; }
    bool TakesAway(tsCellPosition& cell, tsWay way) const override;
    tsSheetChanges GetReverse(const tsTessera& sheet, tsWay way) const override {
        return GetMoves(sheet, Opposite(way));
    }
    std::optional<tsSheetChanges> FollowThrough(tsTessera& sheet, const tsSheetChange& change,
                                                tsWay way) override;
    std::optional<tsSheetChanges> LeavePart(const tsTessera& sheet, const tsChangedPlaces& places) override;
    tsLostReferences* LostReferences() override { return &references_; }
    bool IsIdle() const override { return parts_.empty() || parts_.front().source.IsEmpty(); }

private:
    struct Name {
        tsCellName before;                    ///< A step back it is there again,
        std::optional<tsCellPosition> after;  ///< unless a program has taken it from here, or given it anew.
    };

    [[nodiscard]] tsRange GetCells() const;
    /// Those that it makes one after the other when it runs `way`.
    [[nodiscard]] tsSheetChanges GetMoves(const tsTessera& sheet, tsWay way) const;
    void Run(tsTessera& sheet, tsWay way);
    /// Calls `visit(from, to)`.
    template <typename Visitor>
    void ForEachMove(tsWay way, Visitor visit) const {
        if (way == tsWay::kRedo) {
            for (const tsBlockMove& part : parts_) visit(part.source, part.destination);
        } else {
            for (const tsBlockMove& part : parts_ | std::views::reverse) visit(part.destination, part.source);
        }
    }
    void KeepNames(const tsTessera& sheet, std::vector<tsCellName> names);

    std::vector<tsBlockMove> parts_;  ///< One, unless a program has parted the block since.
    tsMoveKind kind_;
    bool is_of_lines_;         ///< See `tsBlockMove`.
    bool has_replaced_cells_;  ///< Others in its step bring them back.
    bool came_from_outside_;   ///< Cells at the edge of the grid were deleted, with nothing behind them.
    std::vector<Name> names_;
    tsLostReferences references_;
};
