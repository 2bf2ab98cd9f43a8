#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "sheet/undo/changed_places.h"
#include "sheet/undo/list_growth.h"

class tsCellFormula;
class tsLostReferences;
class tsTessera;

/// Names a step in the Undo and Redo menu items: an item of their string list.
enum class tsUndoAction : uint32_t {
    kNone = 0,
    kDelete,
    kInsert,
    kMove,
    kCellValue,
    kStyle,
    kStyleSheets,
    kBorders,
    kColumnWidth,
    kRowHeight,
    kSelection,
    kCellName,
    kHide,
    kShow,
    kColumnPageBreak,
    kRowPageBreak,
    kFill,
    kMovedCells,
    kDeadReferences,
    kPrintArea,
};

/// Which way a record runs next.
enum class tsWay : bool { kUndo, kRedo };

[[nodiscard]] constexpr tsWay Opposite(tsWay way) {
    return way == tsWay::kUndo ? tsWay::kRedo : tsWay::kUndo;
}

class tsUndoMove;

/// One after the other.
using tsSheetChanges = std::vector<tsSheetChange>;

/// One change to a sheet, described well enough to take it back and to make it again.
/// A record is made before its change, and takes what it needs from the sheet then.
class tsUndo {
public:
    explicit tsUndo(tsUndoAction action) : action_(action) {}
    tsUndo(const tsUndo&) = delete;
    tsUndo& operator=(const tsUndo&) = delete;
    virtual ~tsUndo() = default;

    [[nodiscard]] tsUndoAction GetActionId() const { return action_; }
    /// Whether the host's program has made the change, and not a person.
    [[nodiscard]] bool IsPrograms() const { return is_programs_; }
    void SetPrograms(bool is_programs) { is_programs_ = is_programs; }
    /// What `Undo` and `Redo` may overwrite.
    [[nodiscard]] virtual tsReach GetReach() const = 0;
    /// Asked before the record runs, with the places that have changed without one. False if it would destroy
    /// such a change: then it is left out for good, and the others of its step run without it.
    [[nodiscard]] virtual bool Spares(const tsChangedPlaces& changes) { return !changes.Meet(GetReach()); }
    /// Null for a record that restores something where it was, and so may be left out.
    [[nodiscard]] virtual const tsUndoMove* AsMove() const { return nullptr; }
    [[nodiscard]] virtual tsUndoMove* AsMove() { return nullptr; }
    /// False for one that only goes with the others of its step. Nobody would choose to undo just that.
    [[nodiscard]] virtual bool IsWorthAStep() const { return true; }
    /// Whether it has just done nothing, as the host had another record in the place of its own or another
    /// value than it had left there, or was busy. Or it has found no cell to which it could have gone.
    [[nodiscard]] virtual bool AwaitsHost() const { return false; }
    /// For a record that is a step by itself, and the next one that would be. True if they are one change
    /// that a person makes bit by bit: it then undoes both.
    virtual bool TakeOver(const tsUndo& /*next*/) { return false; }
    /// Whether it would change or take away a picture that has been locked since.
    [[nodiscard]] virtual bool MeetsLockedPicture() const { return false; }
    /// Whether it would change locks or hidden lines while the program forbids the person the command that
    /// opens or shows them.
    [[nodiscard]] virtual bool IsForbidden(const tsTessera&, tsWay) const { return false; }
    /// Whether it would lock cells that are open, or the other way round, or the same with hidden contents.
    [[nodiscard]] virtual bool ChangesLocks(const tsTessera&) const { return false; }
    /// Goes along with cells that have moved without a record. Not called when all that it reaches has gone,
    /// nor for a `tsUndoMove`.
    virtual void Follow(tsTessera&, const tsSheetChange&) {}
    /// For a record that may size lines, but needs no layout meanwhile: their axis. The sheet is laid out
    /// once for all of these that run one after the other.
    [[nodiscard]] virtual std::optional<Axis> GetSizedAxis() const { return std::nullopt; }
    /// What the record keeps for the one cell that it reaches, if that is a formula.
    [[nodiscard]] virtual const tsCellFormula* GetFormula() const { return nullptr; }
    /// Not null for a record that follows with its cell alone, as it keeps no formula. A step may have a
    /// great many of these, and so moves their cells for many changes at once, without calling `Follow`.
    [[nodiscard]] virtual tsCellPosition* GetPlainCell() { return nullptr; }
    /// Its cell has gone, and no program has deleted that. True if the record keeps contents, which are to
    /// come back as near as they can.
    [[nodiscard]] virtual bool OutlastCell() { return false; }
    /// Whether it has outlasted its cell, and has yet to find another one.
    [[nodiscard]] virtual bool SeeksCell() const { return false; }
    virtual void Undo(tsTessera& sheet) = 0;
    virtual void Redo(tsTessera& sheet) = 0;

private:
    tsUndoAction action_;
    bool is_programs_ = false;
};

/// A record that keeps a part of the sheet's state, and both ways exchanges it with the present one.
class tsUndoSwap : public tsUndo {
public:
    using tsUndo::tsUndo;

    void Undo(tsTessera& sheet) final { Swap(sheet); }
    void Redo(tsTessera& sheet) final { Swap(sheet); }

private:
    virtual void Swap(tsTessera& sheet) = 0;
};

/// A record that gives cells other positions. All older records go by these, so it cannot be left out.
class tsUndoMove : public tsUndo {
public:
    using tsUndo::tsUndo;

    [[nodiscard]] const tsUndoMove* AsMove() const final { return this; }
    [[nodiscard]] tsUndoMove* AsMove() final { return this; }
    /// Where it would destroy what has changed without a record, or change what has been locked since.
    [[nodiscard]] virtual tsReach GetStakes(tsWay way) const = 0;
    /// Where those changes are once it has run.
    [[nodiscard]] virtual tsChangedPlaces Carry(const tsChangedPlaces& changes, tsWay way) const = 0;
    /// Whether it would destroy the contents of this cell. Otherwise answers where the cell is then. A
    /// program may write into thousands of cells beside a step that has inserted as many rows.
    [[nodiscard]] virtual bool TakesAway(tsCellPosition& cell, tsWay way) const {
        tsChangedPlaces place;
        place.Add(tsAspect::kContents, tsRange::OfCell(cell));
        if (place.Meet(GetStakes(way))) return true;
        Carry(place, way).ForEach([&](tsAspect, const tsRange& range) { cell = range.TopLeft(); });
        return false;
    }
    /// Before it runs, it hears of the places that have changed without a record.
    virtual void Heed(const tsChangedPlaces&, tsWay) {}
    /// What it takes back when it runs `way`: the changes from the positions to which this leads to the
    /// present ones.
    [[nodiscard]] virtual tsSheetChanges GetReverse(const tsTessera& sheet, tsWay way) const = 0;
    /// Follows a change that left no record, and answers what that would have been at the positions to which
    /// this leads when it runs `way`. All beyond it follow that. Nothing when it cannot: then what it has
    /// done stays, and all beyond it follow that too.
    [[nodiscard]] virtual std::optional<tsSheetChanges> FollowThrough(tsTessera& sheet,
                                                                      const tsSheetChange& change,
                                                                      tsWay way) = 0;
    /// Leaves the cells at these places as they are, and answers what it has done to them, which is no part
    /// of it any more. Nothing if it goes as a whole.
    [[nodiscard]] virtual std::optional<tsSheetChanges> LeavePart(const tsTessera&, const tsChangedPlaces&) {
        return std::nullopt;
    }
    /// Those that its change kills. Null for one that kills none.
    [[nodiscard]] virtual tsLostReferences* LostReferences() { return nullptr; }
    /// Where the linked lists are once it has run, if it may move them.
    [[nodiscard]] virtual const std::vector<tsListRows>* GetListsBeyond() const { return nullptr; }
    /// Has the current cell leave those that it is about to take away. The host hears of that, and must not
    /// while it runs: nobody could tell which cells have moved by then.
    virtual void LeaveCells(tsTessera&, tsWay) const {}
    /// Those to select once it has run. Empty to select none.
    [[nodiscard]] virtual tsRange GetShownCells() const { return {}; }
    /// Whether it overwrites no cell, nor takes one away.
    [[nodiscard]] virtual bool KeepsAllCells() const { return false; }
    /// Whether it has run over contents, which the records beside it bring back.
    [[nodiscard]] virtual bool HasReplacedCells() const { return false; }
    /// Whether all that it would move has gone.
    [[nodiscard]] virtual bool IsIdle() const { return false; }
};
