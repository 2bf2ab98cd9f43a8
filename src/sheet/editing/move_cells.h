#pragma once

#include <optional>
#include <vector>

#include "model/cells/cell_names.h"
#include "model/cells/range.h"
#include "sheet/undo/formula_records.h"
#include "sheet/undo/undo.h"

struct tsBlockMove;

/// Moves a block to the top left cell `target` with its names, borders and styles; the references of formulas
/// follow. In a shift, the block is all that lies behind the deleted or inserted cells.
/// The grid grows where cells would leave it. It records all but that, and the selection, for undo.
void MoveCells(tsTessera& sheet, const tsRange& block, tsCellPosition target, tsMoveKind kind);

/// Moves only the cells, with their names and own styles, and the references.
void MoveCellsData(tsTessera& sheet, const tsRange& block, tsCellPosition target, tsMoveKind kind);
void MoveCellsData(tsTessera& sheet, const tsBlockMove& move);

class tsUndoMoveCellsData final : public tsUndoMove {
public:
    tsUndoMoveCellsData(const tsTessera& sheet, const tsRange& source, const tsRange& target, tsMoveKind kind,
                        std::vector<tsCellName> names);

    void Undo(tsTessera& sheet) override;
    void Redo(tsTessera& sheet) override;
    tsReach GetReach() const override { return tsReach::OfMove(source_.Union(target_)); }
    tsReach GetStakes(tsWay way) const override;
    tsChangedPlaces Carry(const tsChangedPlaces& changes, tsWay way) const override;
    tsSheetChange GetReverse(const tsTessera& sheet, tsWay way) const override;
    std::optional<tsSheetChanges> FollowThrough(tsTessera& sheet, const tsSheetChange& change,
                                                tsWay way) override;
    bool IsIdle() const override { return source_.IsEmpty(); }

private:
    struct Name {
        tsCellName before;                    ///< A step back it is there again,
        std::optional<tsCellPosition> after;  ///< unless a program has taken it from here, or given it anew.
    };

    void Move(tsTessera& sheet, const tsRange& from, const tsRange& to, tsMoveKind kind);
    void KeepNames(const tsTessera& sheet, std::vector<tsCellName> names);

    tsRange source_;
    tsRange target_;
    tsMoveKind kind_;
    bool came_from_outside_;  ///< Cells at the edge of the grid were deleted, with nothing behind them.
    std::vector<Name> names_;
    tsLostReferences references_;
};
